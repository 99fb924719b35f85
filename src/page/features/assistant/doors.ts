import type { SelectedWords } from '#domain/assistant'
import { emptyRichText, paragraphById, paragraphPlainText, richTextRuns } from '#domain/document'
import type { Id } from '#domain/ids'
import { type AppDb, defineEvents, event, set, uiValue } from '#page/core'
import { outlinePrompts } from './outline/mode'
import { withName } from './with-name'
import './types'

/** The words of a paragraph that somebody has selected; nothing where that is all it says. */
function selectedIn({ ui: { focusState }, document }: AppDb, paragraphId: Id): SelectedWords | undefined {
  const { offset = 'end', length = 0, field = '' } = focusState?.paragraphId === paragraphId ? focusState : {}
  const text = paragraphPlainText(document!.paragraphs[paragraphId]!, field)
  if (offset === 'end' || text.slice(offset, offset + length).trim() === '') return undefined
  const [before, after] = [text.slice(0, offset), text.slice(offset + length)]
  return `${before}${after}`.trim() ? { field, before, after } : undefined
}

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
    const words = selectedIn(db, paragraphId)
    return {
      awaitText: 'here',
      dbUpdates: [set(['ui', 'aiSelection'], words && { sessionKey, words })],
      dispatch: [
        event('show-alternate-set', { paragraphId, sessionKey }),
        event('show-paragraph-history', { paragraphId, tab: 'alts', keepOpen: true }),
        ...(presetId ? [event('generate-ai-alternate', { paragraphId, sessionKey, presetId })] : []),
      ],
    }
  },
  'open-ai-prompts': (_context, { mode }) => ({ awaitText: 'here', dispatch: [event('choose-ai-prompt', { mode })] }),
})
