import { type ReactNode, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { useLayer } from '../layer'
import { isOpen, type OpenValue } from '../open'
import { usePresence } from './presence'

export interface UiSheetHostProps {
  open: OpenValue
  closeEvent?: Events
  /** Pixels, or any CSS length. */
  width?: number | string
  left?: number | string
  centered?: boolean
  /** Its last pixels stay in sight while it is closed. */
  peek?: boolean
  role?: string
  'aria-label'?: string
  'aria-labelledby'?: string
  className?: string
  children: ReactNode
}

const slideMs = 300
const peekHeight = 60

/** A sheet that comes down from the top edge and leaves the page usable beside it. */
export const UiSheetHost = view<UiSheetHostProps>('editor.components.ui.modal/sheet', (props, context) => {
  const { open: source, closeEvent, width, left = 0, centered, peek = false, className, children } = props
  const { subscribe, dispatch } = context
  const open = isOpen(subscribe, source)
  const content = usePresence(open || peek, children, slideMs)
  const narrow = subscribe('narrow-screen?')
  const layer = useLayer()
  const sheetWidth = typeof width === 'number' ? `${width}px` : (width ?? (narrow ? '100%' : '600px'))
  useEffect(() => {
    if (!open || !closeEvent) return
    const press = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) dispatchAll(dispatch, closeEvent)
    }
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [open, closeEvent, dispatch])
  if (content === null) return null
  return createPortal(
    <section
      role={open ? (props.role ?? 'dialog') : undefined}
      aria-label={props['aria-label']}
      aria-labelledby={props['aria-labelledby']}
      inert={!open}
      className={cn('kit-sheet tw:fixed tw:top-0 tw:z-(--z-sheet) tw:max-w-full', className)}
      data-open={open || undefined}
      style={{
        width: sheetWidth,
        left: narrow ? 0 : centered ? `calc(50% - ${sheetWidth} / 2)` : left,
        ...(peek && !open && { translate: `0 calc(-100% + ${peekHeight}px)` }),
      }}
    >
      <div className="tw:max-h-dvh tw:overflow-y-auto tw:rounded-b-xl tw:bg-popover tw:shadow-dialog">{content}</div>
    </section>,
    layer,
  )
})
