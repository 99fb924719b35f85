import { type Document, emptyRichText, type Paragraph, type RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyTextOps, contentDiffOps, type ParagraphOp, type TextOp, transformBatches } from '#domain/operations'

/** What the assistant made of a paragraph that somebody had written. */
export interface LiveEdit {
  /** Who wrote it. */
  accountId: Id
  before: RichText
  after: RichText
}

declare module '#domain/document/types' {
  interface Document {
    /** By paragraph; each stays until its writer has taken or left it. */
    liveEdits?: Readonly<Record<Id, LiveEdit | undefined>>
  }
}

/** Takes back what the assistant changed in a paragraph, as far as it still stands there. What people wrote since stays. */
export function takeBackEdit({ id, content = emptyRichText }: Paragraph, { before, after }: LiveEdit): TextOp[] {
  const change = (to: RichText): ParagraphOp[][] => [[['change-content', { id, textOps: contentDiffOps(after, to) }]]]
  const [, own] = transformBatches(change(content), change(before))
  return own.flat().flatMap(([kind, params]) => (kind === 'change-content' ? params.textOps : []))
}

/** A paragraph's text as people have written it. */
export function ownWords({ liveEdits }: Document, paragraph: Paragraph): RichText {
  const edit = liveEdits?.[paragraph.id]
  const { content = emptyRichText } = paragraph
  return edit ? applyTextOps(content, takeBackEdit(paragraph, edit)) : content
}
