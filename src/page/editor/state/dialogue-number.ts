import type { Id } from '#domain/ids'
import { defineEvents } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** As typed; an empty text takes the number away, and what isn't a number changes nothing. */
    'set-dialogue-number': { paragraphId: Id; value: string }
  }
}

export const events = defineEvents({
  'set-dialogue-number': ({ db }, { paragraphId, value }) => {
    const before = db.document?.paragraphs[paragraphId]?.dialogueNumber
    const text = value.trim()
    const dialogueNumber = text === '' ? undefined : Number(text)
    if (dialogueNumber === before || (text !== '' && !/^\d{1,6}$/.test(text)) || dialogueNumber === 0) return undefined
    return {
      docOps: [['set-fields', { id: paragraphId, old: { dialogueNumber: before }, new: { dialogueNumber } }]],
    }
  },
})
