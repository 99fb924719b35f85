import type { ReactNode } from 'react'
import { view } from '#page/core'
import { UiKitButton } from '#page/kit'
import './types'

/** The column between the sheet and the right sidebar. */
export const SidePanelColumn = view('editor.components.side-panel/view', (_props, { subscribe, system }) => {
  const panel = subscribe('side-panel')
  const Panel = panel === undefined ? undefined : system.registry('sidePanels')[panel]?.view
  if (!Panel) return null
  return (
    <aside
      className="tw:flex tw:shrink-0 tw:flex-col tw:transition-[width] tw:duration-(--time-slide)"
      style={{ width: subscribe('side-panel-width') }}
    >
      <Panel />
    </aside>
  )
})

interface PanelFrameProps {
  label: string
  /** Between the button that closes and the edge. */
  head: ReactNode
  onClose: () => void
  children: ReactNode
}

/** What a panel beside the page looks like: a row of tools level with the page's own, and a sheet below it. */
export const PanelFrame = view<PanelFrameProps>('editor.components.side-panel/frame', (props, { translate }) => {
  const { label, head, onClose, children } = props
  return (
    <section aria-label={label} className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col">
      <div className="tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-1 tw:px-2">
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('side-panel.close', 'Close')}
          onClick={onClose}
        />
        {head}
      </div>
      <div className="tw:mx-3 tw:mt-4 tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:rounded-t-xs tw:bg-page tw:shadow-(--page-shadow)">
        {children}
      </div>
    </section>
  )
})
