import { emptyRichText, paragraphById, richTextRuns } from '#domain/document'
import { defineEvents, event, uiValue } from '#page/core'
import { outlinePrompts } from './outline/mode'
import { withName } from './with-name'
import './types'

/** What writers go on typing behind is there before the assistant is: its words come late, and theirs are for it alone. */
export const doors = defineEvents({
  'open-tasks-sidebar': () => ({
    awaitText: 'here',
    dispatch: [event('show-right-sidebar-tab', { tab: 'tasks' }), event('focus-element', { id: 'task-request' })],
  }),
  'ask-about-note': ({ db }, { noteId }) => {
    const hasBegun = richTextRuns(uiValue(db, 'task-request') ?? emptyRichText).some(
      ({ text, attrs }) => text.trim() && !attrs['container-ref'],
    )
    return {
      dispatchAfter: [
        ...(hasBegun ? [] : [event('set-ui-value', { key: 'task-request', value: withName('', noteId, ' ') })]),
        event('open-tasks-sidebar'),
      ],
    }
  },
  'open-outline-prompts': () => ({
    awaitText: 'here',
    dispatch: [
      event('show-right-sidebar-tab', { mode: outlinePrompts }),
      event('focus-element', { id: 'outline-question' }),
    ],
  }),
  'new-ai-edit-session': ({ db, newId }, { paragraphId = db.ui.focusState?.paragraphId, presetId }) => {
    if (!paragraphById(db, paragraphId) || !paragraphId) return undefined
    const sessionKey = newId()
    return {
      awaitText: 'here',
      dispatch: [
        event('show-alternate-set', { paragraphId, sessionKey }),
        event('show-paragraph-history', { paragraphId, tab: 'alts', keepOpen: true }),
        ...(presetId ? [event('generate-ai-alternate', { paragraphId, sessionKey, presetId })] : []),
      ],
    }
  },
  'open-ai-prompts': (_context, { mode }) => ({ awaitText: 'here', dispatch: [event('choose-ai-prompt', { mode })] }),
})
