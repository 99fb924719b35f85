import { type ReactNode, Suspense, useEffect, useLayoutEffect } from 'react'
import { event, logger, type Modals, type ModalView, view } from '#page/core'
import { useLayer } from '../layer'
import { ModalHost } from './modal-host'

const log = logger('modal')

/** The id of the title of every dialog that `open-modal` shows; it names the dialog. */
export const modalTitleId = 'ui-prompt-title'

/** Work that must end by itself. */
const lasting: ReadonlySet<keyof Modals> = new Set(['spinner'])

const reachable = 'input:enabled, textarea:enabled, select:enabled, button:enabled, a[href]'

/** A dialog whose code came after it was opened begins where it would have begun. */
function LateFocus() {
  const dialog = useLayer()
  useLayoutEffect(() => {
    if (document.activeElement !== dialog) return
    const start = dialog.querySelector<HTMLElement>('[data-autofocus]') ?? dialog.querySelector<HTMLElement>(reachable)
    start?.focus()
  }, [dialog])
  return null
}

/** The one dialog that the state says is open. */
export const ModalRegistry = view('kit/modal-registry', (_props, { subscribe, system }) => {
  const entry = subscribe('modal-entry')
  const isOpen = entry?.open === true
  // What is chosen in it counts at once, also for whoever leaves the page right after.
  useEffect(() => {
    if (isOpen) void system.complete()
  }, [isOpen])
  if (!entry) return null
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
  return (
    <ModalHost
      open={entry.open}
      background={entry.background}
      closeEvent={lasting.has(entry.modalKey) ? undefined : event('close-modal')}
      aria-labelledby={modalTitleId}
    >
      {content}
    </ModalHost>
  )
})
