import type { AnchorCopy } from '#domain/comments'
import {
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  type SelectedPart,
  type TextSpan,
  wholeSpans,
} from '#domain/document'
import { equal } from '#domain/equal'
import { type AppDb, type AppEvent, defineEvents, event } from '#page/core'
import { selectedText } from '#page/editor'
import { editKey, isBlank, stateOf, update, withoutDraft } from './state'

const mostParagraphs = 128

/** The words alone, with what is meant highlighted. */
function copyOf(paragraph: Paragraph, { field, start, end }: TextSpan): AnchorCopy {
  const text = paragraphPlainText(paragraph, field)
  const isPart = start < end && (start > 0 || end < text.length)
  const ranges = [{ start, end, attrs: { highlight: 'true' } }]
  return { id: paragraph.id, content: { text, ...(isPart && { ranges }) } }
}

/** Of a paragraph with several texts those that say something. */
function copiesOf({ paragraph, spans }: Pick<SelectedPart, 'paragraph' | 'spans'>): AnchorCopy[] {
  const copies = spans.map((span) => copyOf(paragraph, span))
  const written = copies.filter(({ content }) => content.text.trim())
  return written.length > 0 ? written : copies.slice(0, 1)
}

/** What the writer has selected, else the paragraph with the caret. */
function anchorsAtCaret(db: AppDb): AnchorCopy[] {
  const selected = selectedText(db)
  if (selected) return selected.parts.flatMap(copiesOf)
  const { paragraphId, field = 'content' } = db.ui.focusState ?? {}
  const paragraph = paragraphById(db, paragraphId)
  return paragraph ? [copyOf(paragraph, { field, start: 0, end: 0 })] : []
}

/** Words that would be lost if nothing but this thread were open. */
function unsentWords(db: AppDb): { discard: AppEvent; send: AppEvent } | undefined {
  const { composer, editing, drafts = {} } = stateOf(db)
  if (composer && !isBlank(drafts[composer.id]))
    return { discard: event('discard-composer'), send: event('send-comment', {}) }
  const words = drafts[editKey(editing ?? '')]
  const isChanged = !isBlank(words) && !equal(words, db.comments?.[editing ?? '']?.content)
  return isChanged ? { discard: event('cancel-comment-edit'), send: event('save-comment-edit') } : undefined
}

export const events = defineEvents({
  'new-comment-at': ({ db }, { paragraphId, useSelection }) => {
    const paragraph = paragraphById(db, paragraphId)
    const selected = anchorsAtCaret(db)
    const isSelected = !paragraph || (useSelection && selected.some(({ id }) => id === paragraph.id))
    const paragraphs = isSelected ? selected : copiesOf({ paragraph, spans: wholeSpans(paragraph) })
    return paragraphs.length > 0 ? { dispatch: [event('add-global-comment', { paragraphs })] } : undefined
  },
  'open-chat': () => ({ awaitText: 'here', dispatch: [event('toggle-chat', { open: true })] }),
  'add-global-comment': ({ db, newId, read, translate }, { paragraphs = [] }) => {
    if (!read('can-comment?')) return undefined
    const { composer, drafts } = stateOf(db)
    const again: AppEvent = event('add-global-comment', { paragraphs })
    if (composer && !isBlank(drafts?.[composer.id]))
      return { dispatch: [event('close-comment-thread', { next: again })] }
    const begun = { id: newId(), paragraphs: paragraphs.slice(0, mostParagraphs), visibility: 'public' as const }
    const text = translate(
      'comments.too-many',
      'Comments only support up to 128 paragraphs. We have reduced the selection to the first 128 for you.',
    )
    return {
      dbUpdates: [update(db, { composer: begun, openThread: undefined, editing: undefined })],
      awaitText: 'here',
      dispatchAfter: [
        event('fit-comment-margin'),
        // Without a line, or without room beside it, it is written in the panel.
        ...(paragraphs.length === 0 ? [event('show-left-sidebar-tab', { tab: 'comments' })] : []),
        event('select-comment-thread', { threadId: begun.id }),
      ],
      dispatch: paragraphs.length > mostParagraphs ? [event('add-toast', { kind: 'warn', text })] : [],
    }
  },
  'set-comment-draft': ({ db }, { key, content }) => ({
    dbUpdates: [
      update(db, { drafts: content === undefined ? withoutDraft(db, key) : { ...stateOf(db).drafts, [key]: content } }),
    ],
  }),
  'set-composer-visibility': ({ db }, { visibility }) => {
    const { composer } = stateOf(db)
    return composer && { dbUpdates: [update(db, { composer: { ...composer, visibility } })] }
  },
  'discard-composer': ({ db }) => {
    const { composer } = stateOf(db)
    return composer && { dbUpdates: [update(db, { composer: undefined, drafts: withoutDraft(db, composer.id) })] }
  },
  'close-comment-thread': ({ db, translate }, { next }) => {
    const follow = next ? [next] : []
    const words = unsentWords(db)
    if (!words)
      return {
        dbUpdates: [update(db, { openThread: undefined, composer: undefined, editing: undefined })],
        dispatchAfter: follow,
      }
    const close: AppEvent = event('close-comment-thread', next ? { next } : {})
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('comments.unsent', 'You have an unsent comment. Do you want to send it?'),
          buttons: [
            { label: translate('comments.discard', 'Discard'), events: [words.discard, close] },
            { label: translate('comments.send', 'Send'), primary: true, events: [words.send, close] },
          ],
        }),
      ],
    }
  },
  'select-comment-thread': ({ db, read }, { threadId, fromList }) => {
    const { composer } = stateOf(db)
    const isComposer = composer !== undefined && composer.id === threadId
    const [place] = isComposer ? read('composer-places') : read('thread-places', threadId ?? '')
    return {
      dbUpdates: isComposer ? [] : [update(db, { openThread: threadId })],
      dispatchAfter: [
        event('fit-comment-margin'),
        ...(place && (fromList || isComposer) && read('thread-shown-in', threadId ?? '') !== 'drawer'
          ? [event('scroll-to-text', { paragraphId: place.paragraphId, offset: place.start })]
          : []),
        event('show-open-thread'),
      ],
    }
  },
  /** A thread without a line, or without room beside it, stands in the panel. */
  'show-open-thread': ({ db, read }) => {
    const { openThread, composer } = stateOf(db)
    const id = openThread ?? composer?.id
    return id !== undefined && read('thread-shown-in', id) === 'panel' && !read('comments-shown?')
      ? { dispatch: [event('show-left-sidebar-tab', { tab: 'comments' })] }
      : undefined
  },
})
