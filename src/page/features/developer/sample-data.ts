import { childOrder, newParagraph } from '#domain/document'
import { stashOrder } from '#domain/document/stash'
import type { ParagraphOp } from '#domain/operations'
import { defineEvents } from '#page/core'

declare module '#page/core' {
  interface Events {
    'send-many-ops': { count: number }
    'add-stashes': { count: number }
    'add-scripts': { count: number }
  }
}

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

export const events = defineEvents({
  'send-many-ops': ({ db }, { count }) => {
    const id = db.document?.order[0]
    const textOps = [{ pos: 0, insert: 'x' }]
    return id ? { docOps: numbers(count).map(() => ['change-content', { id, textOps }] as const) } : undefined
  },
  'add-stashes': ({ now }, { count }) => ({
    docOps: numbers(count).flatMap((number): ParagraphOp[] => {
      const item = newParagraph('stash-item', { name: `Stash ${number}`, createdAt: now, beatIds: [], order: [] })
      const text = newParagraph('action', { content: { text: `Kept for later, number ${number}.` } })
      return [
        ['insert-paragraphs-after', { orderPath: stashOrder, paragraphs: [item] }],
        ['insert-paragraphs-after', { orderPath: childOrder(item.id), paragraphs: [text] }],
      ]
    }),
  }),
  /** One after the other: each answer asks for the next. */
  'add-scripts': ({ db, newId }, { count }) =>
    count === 0
      ? { dispatch: [['fetch-desk', { force: true }]] }
      : {
          webRequest: {
            method: 'POST',
            path: '/scripts',
            params: { edition: db.appId, id: newId(), meta: { title: `Script ${count}` } },
            onSuccess: ['add-scripts', { count: count - 1 }],
            onFailure: ['noop'],
          },
        },
})
