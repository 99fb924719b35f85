import { type MouseEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal, flushSync } from 'react-dom'
import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { awaitText, isWriting } from '../keyboard'
import { LayerProvider, useLayer } from '../layer'
import { isOpen, type OpenValue } from '../open'
import { beginningOf, enterDialog, leaveDialog, topDialog } from './dialog-stack'
import { endKeysIn } from './ended-key'
import { keepKeyboard } from './keep-keyboard'
import { usePresence } from './presence'

export interface ModalHostProps {
  /** A flag's key, or the fact itself. */
  open: OpenValue
  /** What Escape and a press beside the content ask for; without it the dialog stays. */
  closeEvent?: Events
  onClose?: () => void
  /** Called just before either. */
  beforeClose?: () => void
  /** A colour over the page, in place of the usual one. */
  background?: string
  id?: string
  role?: 'dialog' | 'alertdialog'
  'aria-label'?: string
  'aria-labelledby'?: string
  'aria-describedby'?: string
  className?: string
  /** The content alone, above the page: no backdrop, and nothing that closes it. */
  inline?: boolean
  children?: ReactNode
}

const leaveMs = 100

const swallow = (event: { preventDefault: () => void; stopPropagation: () => void }) => {
  event.preventDefault()
  event.stopPropagation()
}

/** A closed dialog gives the keyboard back to the field that had it, but Chromium 156 puts the caret at its start. */
function keepSelection(): () => void {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined
  return () => {
    const field = document.activeElement
    if (range && field instanceof HTMLElement && field.isContentEditable && field.contains(range.startContainer))
      selection?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset)
  }
}

/**
 * The button behind the menu or popover that has the keyboard. The browser would give the keyboard back to an entry of
 * it, which is gone by then.
 */
function openingButton(): HTMLElement | undefined {
  let element = document.activeElement
  for (;;) {
    const popup = element?.closest('[role=menu], [role=dialog]:not(dialog)')
    if (!popup) return element instanceof HTMLElement && element !== document.activeElement ? element : undefined
    element =
      document.getElementById(popup.getAttribute('aria-labelledby') ?? '') ??
      document.querySelector(`[aria-controls="${CSS.escape(popup.id)}"]`)
  }
}

/**
 * Fields that take the keyboard as soon as they are drawn give it back to the text. They do so while they are put into
 * the dialog, or in its first moments; whoever comes later, with a password or a screen reader, wants to be there.
 */
function keepFocusOut(dialog: HTMLElement): () => void {
  const drawn = new MutationObserver(() => undefined)
  drawn.observe(dialog, { childList: true, subtree: true })
  let isNew = true
  const frame = requestAnimationFrame(() => requestAnimationFrame(() => (isNew = false)))
  const giveBack = ({ relatedTarget }: FocusEvent) => {
    const isBeingDrawn = drawn.takeRecords().length > 0
    const isOutside = relatedTarget instanceof HTMLElement && !dialog.contains(relatedTarget)
    if ((isNew || isBeingDrawn) && isOutside && isWriting()) relatedTarget.focus()
  }
  dialog.addEventListener('focusin', giveBack)
  return () => {
    cancelAnimationFrame(frame)
    drawn.disconnect()
    dialog.removeEventListener('focusin', giveBack)
  }
}

/** Whoever presses into a dialog that came while they wrote goes on writing when it is gone. */
function rememberWriting(dialog: HTMLElement): () => void {
  let goOn: (() => void) | undefined
  const remember = () => {
    const field = document.activeElement
    if (!(field instanceof HTMLElement) || dialog.contains(field)) return
    const restoreSelection = keepSelection()
    goOn = () => {
      field.focus()
      restoreSelection()
    }
  }
  dialog.addEventListener('pointerdown', remember, { capture: true })
  return () => {
    dialog.removeEventListener('pointerdown', remember, { capture: true })
    if (document.activeElement === document.body) goOn?.()
  }
}

type DialogProps = Omit<ModalHostProps, 'open' | 'closeEvent' | 'onClose' | 'beforeClose' | 'inline'> & {
  open: boolean
  close: (() => void) | undefined
}

/** The element itself covers the window; its content lies in the middle. */
function DialogElement({ open, close, background, className, children, ...attributes }: DialogProps) {
  const [dialog, setDialog] = useState<HTMLDialogElement | null>(null)
  const closeNow = useRef(close)
  closeNow.current = close
  /** Since the last press, everything happened beside the content. */
  const staysBeside = useRef(false)

  useLayoutEffect(() => {
    if (!dialog || !open) return
    if (isWriting()) {
      // Shown without `show`, which would take the keyboard. Who wants to answer presses into it.
      dialog.setAttribute('open', '')
      dialog.dataset['beside'] = ''
      const stopKeepingOut = keepFocusOut(dialog)
      const goOnWriting = rememberWriting(dialog)
      return () => {
        stopKeepingOut()
        delete dialog.dataset['beside']
        dialog.close()
        goOnWriting()
      }
    }
    const restoreSelection = keepSelection()
    const button = openingButton()
    const stopAwaiting = awaitText()
    if (!dialog.open) dialog.showModal()
    beginningOf(dialog)?.focus()
    enterDialog(dialog)
    return () => {
      stopAwaiting()
      leaveDialog(dialog)
      dialog.close()
      const place = document.activeElement
      if (place === document.body || dialog.contains(place) || place?.closest('[data-closed]')) button?.focus()
      restoreSelection()
    }
  }, [dialog, open])

  useLayoutEffect(() => (dialog && open ? endKeysIn(dialog) : undefined), [dialog, open])
  useEffect(() => (dialog && open ? keepKeyboard(dialog) : undefined), [dialog, open])

  useEffect(() => {
    if (!dialog || !open) return
    // On the window: menus inside the dialog close themselves first and stop the key.
    const press = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing || topDialog() !== dialog) return
      event.preventDefault()
      closeNow.current?.()
    }
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [dialog, open])

  const beside = (event: MouseEvent) => event.target === dialog
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape is heard above
    <dialog
      ref={setDialog}
      // The state alone says what is open. Without this, Chromium 156 closes at the second Escape, prevented or not.
      {...{ closedby: 'none' }}
      onCancel={(event) => event.preventDefault()}
      className={cn('kit-dialog', className)}
      style={background === undefined ? undefined : { background }}
      onMouseDown={(event) => {
        staysBeside.current = beside(event)
      }}
      onMouseUp={(event) => {
        // The click that follows belongs to what both places have in common, which may be the dialog again.
        if (!beside(event)) staysBeside.current = false
      }}
      onClick={(event) => {
        event.stopPropagation()
        if (staysBeside.current && beside(event)) closeNow.current?.()
        staysBeside.current = false
      }}
      onDragEnter={swallow}
      onDragOver={swallow}
      onDrop={swallow}
      {...attributes}
    >
      {dialog && (
        <LayerProvider value={dialog}>
          <div className="kit-dialog-content">{children}</div>
        </LayerProvider>
      )}
    </dialog>
  )
}

/** Shows its children in a modal dialog while it is open. */
export const ModalHost = view<ModalHostProps>('kit/modal-host', (props, context) => {
  const { system, subscribe, dispatch } = context
  const { open: source, closeEvent, onClose, beforeClose, inline, children, ...attributes } = props
  const open = isOpen(subscribe, source)
  const content = usePresence(open, children, leaveMs)
  const layer = useLayer()
  if (content === null) return null
  if (inline) return createPortal(content, layer)
  // At once: the next key belongs to what lies below.
  const close = () =>
    flushSync(() => {
      beforeClose?.()
      onClose?.()
      dispatchAll(dispatch, closeEvent)
      system.flush()
    })
  return (
    <DialogElement {...attributes} open={open} close={closeEvent || onClose ? close : undefined}>
      {content}
    </DialogElement>
  )
})
