import type { OrderPath, Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

export const footnoteOrder: OrderPath = ['document', 'footnotes']

declare module '#page/core' {
  interface Subscriptions {
    /** Those that the text refers to, in its order. */
    'cited-footnotes': () => readonly Id[]
    /** What these cite, each once. */
    'cited-sources': () => readonly Paragraph[]
  }
  interface Events {
    /** A new one at the caret, which goes on into its text. */
    'insert-footnote': NoParams
    'edit-footnote': { footnoteId: Id }
    /** To its number in the text, with the caret behind it. */
    'go-to-footnote': { footnoteId: Id }
  }
}
