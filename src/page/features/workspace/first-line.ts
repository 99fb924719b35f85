import { orderIds, paragraphById, paragraphPlainText } from '#domain/document'
import { defineEvents, type NoParams } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A script without a word in it waits with the caret in its first line. */
    'focus-first-line': NoParams
  }
}

export const events = defineEvents({
  'focus-first-line': ({ db }) => {
    const [first, ...others] = orderIds(db)
    const paragraph = first && paragraphById(db, first)
    if (!paragraph || others.length > 0 || paragraphPlainText(paragraph) !== '' || db.ui.readOnly) return undefined
    return { dispatch: [['focus-paragraph', { paragraphId: first, offset: 0 }]] }
  },
})
