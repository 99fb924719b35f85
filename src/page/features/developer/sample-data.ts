/*
 * Handlers that flood the app with made-up data, each returning a description of effects instead
 * of acting itself. The edits and the stashes come out as one batch of operations. The comments
 * and scripts go one request at a time: a success sends the same event again with a count lower by
 * one, until it reaches zero. A failed request therefore ends its chain early.
 */
import { childOrder, emptyRichText, newParagraph } from '#domain/document'
import { stashOrder } from '#domain/edits'
import type { ParagraphOp } from '#domain/operations'
import { type AppEvent, defineEvents, event } from '#page/core'
import type { NewComment } from '#protocol'

declare module '#page/core' {
  interface Events {
    'send-many-ops': { count: number }
    'add-stashes': { count: number }
    'add-scripts': { count: number }
    /** On the first paragraphs in turn. */
    'add-bulk-comments': { paragraphs?: number; total?: number }
  }
}

/**
 * Counts from 1, so numbers(3) is [1, 2, 3] and the first label reads "Stash 1". Zero gives an
 * empty list and so no operations.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

export const events = defineEvents({
  'send-many-ops': ({ db }, { count }) => {
    // Without a document, or with an empty one, there is no id and nothing happens. Otherwise each
    // operation puts an x at the very start of the same first paragraph.
    const id = db.document?.order[0]
    const textOps = [{ pos: 0, insert: 'x' }]
    return id ? { docOps: numbers(count).map(() => ['change-content', { id, textOps }] as const) } : undefined
  },
  'add-stashes': ({ now }, { count }) => ({
    docOps: numbers(count).flatMap((number): ParagraphOp[] => {
      // The stash must go in before its text, because the second operation's path leads into the
      // order of the item that the first one inserts.
      const item = newParagraph('stash-item', { name: `Stash ${number}`, createdAt: now, beatIds: [], order: [] })
      const text = newParagraph('action', { content: { text: `Kept for later, number ${number}.` } })
      return [
        ['insert-paragraphs-after', { orderPath: stashOrder, paragraphs: [item] }],
        ['insert-paragraphs-after', { orderPath: childOrder(item.id), paragraphs: [text] }],
      ]
    }),
  }),
  'add-bulk-comments': ({ db, newId }, { paragraphs = 10, total = 500 }) => {
    const { document, topic } = db
    const text = document?.order.slice(0, paragraphs).flatMap((id) => document.paragraphs[id] ?? []) ?? []
    // The remainder walks the chosen paragraphs backwards: with ten of them, total 500 picks index
    // 0, 499 picks 9 and 498 picks 8. With no paragraphs the remainder is NaN, so nothing is found
    // and the next line stops.
    const about = text[total % text.length]
    // The topic is looked at again for each comment, so the chain also ends once the writer has
    // left the drafts.
    if (topic[0] !== 'drafts' || !about || total === 0) return undefined
    const content = about.content ?? emptyRichText
    const comment: NewComment = {
      id: newId(),
      topic,
      content: { text: `Comment ${total}` },
      visibility: 'public',
      info: { paragraphs: [{ id: about.id, content }] },
    }
    // The number of paragraphs travels along unchanged, or the next round would fall back to ten.
    const next: AppEvent = event('add-bulk-comments', { paragraphs, total: total - 1 })
    return { backendRequests: [{ request: ['create-draft-comment', comment], notifyError: true, onSuccess: next }] }
  },
  /** One after the other: each answer asks for the next. */
  'add-scripts': ({ db, newId }, { count }) =>
    count === 0
      ? { dispatch: [event('fetch-desk', { force: true })] }
      : {
          webRequest: {
            method: 'POST',
            path: '/scripts',
            params: { edition: db.appId, id: newId(), meta: { title: `Script ${count}` } },
            onSuccess: event('add-scripts', { count: count - 1 }),
            onFailure: event('noop'),
          },
        },
})
