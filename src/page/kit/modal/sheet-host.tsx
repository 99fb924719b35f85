import { type ReactNode, useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { event, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { useLayer } from '../layer'
import { isFlag, isOpen, type OpenValue } from '../open'
import { beginningOf, topDialog } from './dialog-stack'
import { usePresence } from './presence'

export interface UiSheetHostProps {
  open: OpenValue
  /** What Escape asks for, too; a flag closes by itself. */
  closeEvent?: Events
  onClose?: () => void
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
export const UiSheetHost = view<UiSheetHostProps>('kit/ui-sheet-host', (props, context) => {
  const { open: source, closeEvent, onClose, width, left = 0, centered, peek = false, className, children } = props
  const { subscribe, dispatch } = context
  const open = isOpen(subscribe, source)
  const content = usePresence(open || peek, children, slideMs)
  const narrow = subscribe('narrow-screen?')
  const layer = useLayer()
  const sheetWidth = typeof width === 'number' ? `${width}px` : (width ?? (narrow ? '100%' : '600px'))
  const sheet = useRef<HTMLElement>(null)
  const close = useRef(() => {})
  close.current = () => {
    onClose?.()
    dispatchAll(dispatch, closeEvent)
    if (isFlag(source)) dispatch(event('close-ui-flag', { key: source }))
  }
  useEffect(() => {
    const element = sheet.current
    if (!open || !element) return
    const before = document.activeElement
    const first = beginningOf(element) ?? element
    first.focus({ preventScroll: true })
    const press = (event: KeyboardEvent) => {
      const dialog = topDialog()
      const covered = dialog !== undefined && !dialog.contains(element)
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing || covered) return
      event.preventDefault()
      close.current()
    }
    window.addEventListener('keydown', press)
    return () => {
      window.removeEventListener('keydown', press)
      const place = document.activeElement
      if ((place === document.body || element.contains(place)) && before instanceof HTMLElement) before.focus()
    }
  }, [open])
  if (content === null) return null
  return createPortal(
    <section
      ref={sheet}
      tabIndex={-1}
      role={open ? (props.role ?? 'dialog') : undefined}
      aria-label={props['aria-label']}
      aria-labelledby={props['aria-labelledby']}
      inert={!open}
      className={cn('kit-sheet tw:fixed tw:top-0 tw:z-(--z-sheet) tw:max-w-full tw:outline-none', className)}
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
