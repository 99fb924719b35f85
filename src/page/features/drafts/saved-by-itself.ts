/*
 * Answers the shortcut for saving with a toast that the text is saved automatically; the command
 * only dispatches the event, and the handler stores nothing itself.
 */
import { defineEvents, event, type NoParams } from '#page/core'
import type { CommandEntry } from '../commands'

declare module '#page/core' {
  interface Events {
    'say-saved-by-itself': NoParams
  }
}

/** Many press it out of habit, and want to know that their text is safe. */
export const commands: readonly CommandEntry[] = [
  {
    shortcut: { mod: true, key: 's' },
    events: [event('say-saved-by-itself')],
    for: 'all',
    whenAny: ['editable-document'],
    hidden: true,
    inFocus: 'any',
  },
]

export const events = defineEvents({
  'say-saved-by-itself': ({ db, translate }) => {
    // Only the wording depends on the app; the toast is the same and goes after two seconds.
    const text =
      db.appId === 'quorvel'
        ? translate('command.saved-document', 'We save your document automatically')
        : translate('command.saved-script', 'We save your script automatically')
    return { dispatch: [event('add-toast', { bubble: true, icon: 'phosphor/check', duration: 2000, text })] }
  },
})
