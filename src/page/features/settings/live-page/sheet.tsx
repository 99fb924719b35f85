import type { ReactNode } from 'react'
import { buildDocumentFormat, type DocumentFormat } from '#domain/document'
import { type ViewContext, view } from '#page/core'
import { cn } from '#page/kit'
import './live-page.css'

/** The format of the open document as it is on paper; a narrow window has shorter lines. */
export function paperFormat({ subscribe, appId }: ViewContext): DocumentFormat {
  const { format, customElements } = subscribe('document') ?? {}
  return buildDocumentFormat(appId, { ...(format && { format }), ...(customElements && { customElements }) })
}

/** The ground of the live page. It stays in sight while the settings below it scroll. */
export const Stage = ({ children }: { children: ReactNode }) => (
  <div className="tw:sticky tw:top-0 tw:z-1 tw:-mx-6 tw:bg-container tw:px-6 tw:pt-2 tw:pb-4 tw:max-md:-mx-4 tw:max-md:px-4">
    <div className="live-stage">{children}</div>
  </div>
)

interface LiveSheetProps {
  /** Of the text's edges, in characters from the left of the paper. */
  left: number
  width: number
  className?: string
  children: ReactNode
}

/** A piece of the paper, with lines where the text begins and ends. */
export const LiveSheet = view<LiveSheetProps>('settings/live-sheet', (props) => {
  const { left, width, className, children } = props
  return (
    <div className={cn('live-sheet', className)}>
      {[left, left + width].map((cells) => (
        <span key={cells} className="live-edge" style={{ left: `calc(${cells} * var(--cell))` }} />
      ))}
      {children}
    </div>
  )
})
