import { type ReactNode, Suspense, useEffect, useLayoutEffect } from 'react'
import { event, logger, type ModalEntry, type Modals, type ModalView, view } from '#page/core'
import { useLayer } from '../layer'
import { beginningOf } from './dialog-stack'
import { ModalHost } from './modal-host'

const log = logger('modal')

/** The id of the title of every dialog that `open-modal` shows; it names the dialog. */
export const modalTitleId = 'ui-prompt-title'
/** A question has its own: it may lie over another dialog. */
export const questionTitleId = 'ui-question-title'

/** Work that must end by itself. */
const lasting: ReadonlySet<keyof Modals> = new Set(['spinner'])

const reachable = 'input:enabled, textarea:enabled, select:enabled, button:enabled, a[href]'

/**
 * A dialog gets the keyboard with the first thing that can have it. That may come late, with the dialog's code or with
 * what it looks up, and nothing has the keyboard when the dialog took the place of another one.
 */
function LateFocus() {
  const dialog = useLayer()
  useLayoutEffect(() => {
    const begin = () => {
      const place = document.activeElement
      if (place !== dialog && place !== document.body) return dialog.contains(place)
      if (!dialog.matches(':modal')) return false
      const start = beginningOf(dialog) ?? dialog.querySelector<HTMLElement>(reachable)
      start?.focus()
      return start !== null
    }
    if (begin()) return
    const drawn = new MutationObserver(() => {
      if (begin()) drawn.disconnect()
    })
    drawn.observe(dialog, { childList: true, subtree: true, attributeFilter: ['disabled'] })
    return () => drawn.disconnect()
  }, [dialog])
  return null
}

const Modal = view<{ entry: ModalEntry }>('kit/modal', ({ entry }, { subscribe, system }) => {
  const Dialog = system.registry('modals')[entry.modalKey] as ModalView<keyof Modals> | undefined
  if (!Dialog) {
    log.error(`Nobody draws the dialog '${entry.modalKey}'`)
    return null
  }
  const content: ReactNode = (
    <Suspense key={entry.modalKey}>
      <Dialog info={entry.info as never} />
      <LateFocus />
    </Suspense>
  )
  const isQuestion = entry.modalKey === 'prompt'
  // Escape says what "Cancel" says, which may lead back to where the question came from.
  const cancelEvent = isQuestion ? subscribe('open-prompt-spec')?.cancelEvent : undefined
  const closeEvents = [event('close-modal'), ...(cancelEvent ? [cancelEvent] : [])]
  return (
    <ModalHost
      open={entry.open}
      background={entry.background}
      closeEvent={lasting.has(entry.modalKey) ? undefined : closeEvents}
      aria-labelledby={isQuestion ? questionTitleId : modalTitleId}
    >
      {content}
    </ModalHost>
  )
})

/** The one dialog that the state says is open, and the question that lies over it. */
export const ModalRegistry = view('kit/modal-registry', (_props, { subscribe, system }) => {
  const entry = subscribe('modal-entry')
  const isOpen = entry?.open === true
  // What is chosen in it counts at once, also for whoever leaves the page right after.
  useEffect(() => {
    if (isOpen) void system.complete()
  }, [isOpen])
  if (!entry) return null
  const entries = entry.below ? [entry.below, entry] : [entry]
  return entries.map((each, index) => <Modal key={index} entry={each} />)
})
