/*
 * Two handlers run the window of layout suggestions: one opens or closes it, the other writes the
 * suggestions into the document. Neither changes anything itself; they return dispatches and
 * document operations. The toggle asks for the search before it opens the window, and applying
 * uses the suggestions that are stored at that moment.
 */
import { keyList, keyText, valueAt } from '#domain/paths'
import { defineEvents, event, type NoParams } from '#page/core'

declare module '#page/core' {
  interface Modals {
    'auto-adjust-layout': undefined
  }
  interface Events {
    /** Small changes of the layout that bring the script to its page target; they are shown before they are made. */
    'toggle-auto-adjust-layout': NoParams
    'apply-layout-suggestions': NoParams
  }
}

export const events = defineEvents({
  'toggle-auto-adjust-layout': ({ db, read }) => {
    const { modal } = db.ui
    if (modal?.open && modal.modalKey === 'auto-adjust-layout') return { dispatch: [event('close-modal')] }
    // Remembers that the settings were open, so that closing the suggestions leads back to their
    // 'page' page.
    const fromSettings = modal?.open && modal.modalKey === 'settings-dialog'
    return {
      dispatch: [
        event('find-layout-tweaks', { targetPages: read('page-target') }),
        event('open-modal', {
          modalKey: 'auto-adjust-layout',
          ...(fromSettings && { onClose: event('open-settings', { page: 'page' }) }),
        }),
      ],
    }
  },
  'apply-layout-suggestions': ({ db, read }) => {
    const found = read('layout-suggestions')?.suggestions ?? {}
    // Puts 'format' before each suggested key, so the path ['page', 'width'] becomes ['format',
    // 'page', 'width'], and pairs it with whatever `value` returns.
    const inDocument = (value: (key: string) => unknown) =>
      Object.fromEntries(Object.keys(found).map((key) => [keyText(['format', ...keyList(key)]), value(key)]))
    const old = inDocument((key) => valueAt(db.document?.format, keyList(key)))
    return {
      ...(Object.keys(found).length > 0 && { docOps: [['set-fields', { old, new: inDocument((key) => found[key]) }]] }),
      dispatch: [event('close-modal')],
    }
  },
})
