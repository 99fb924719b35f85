import { type Document, emptyRichText, hasColumns, type Paragraph, type RichText, richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyTextOps, contentDiffOps, type ParagraphOp, transformBatches } from '#domain/operations'

interface Rewording {
  before: RichText
  after: RichText
}

/** What the assistant made of a paragraph that somebody had written. */
export interface LiveEdit extends Rewording {
  /** Who wrote it. */
  accountId: Id
  /** The same of what somebody else says at once. */
  right?: Rewording
}

declare module '#domain/document/types' {
  interface Document {
    /** By paragraph; each stays until its writer has taken or left it. */
    liveEdits?: Readonly<Record<Id, LiveEdit | undefined>>
  }
}

export function liveEdit(accountId: Id, before: Paragraph, after: Paragraph): LiveEdit {
  const [left, right] = ['content', 'rightContent'].map((field) => ({
    before: richTextOf(before, field) ?? emptyRichText,
    after: richTextOf(after, field) ?? emptyRichText,
  }))
  return { accountId, ...left!, ...(hasColumns(after) && { right }) }
}

/** Takes back what the assistant changed in a paragraph, as far as it still stands there. What people wrote since stays. */
export function takeBackEdit(paragraph: Paragraph, { right, ...left }: LiveEdit): ParagraphOp[] {
  const takeBack = (field: string, { before, after }: Rewording) => {
    const change = (to: RichText): ParagraphOp[][] => [
      [['change-content', { id: paragraph.id, field, textOps: contentDiffOps(after, to) }]],
    ]
    const [, own] = transformBatches(change(richTextOf(paragraph, field) ?? emptyRichText), change(before))
    return own.flat().filter(([kind, params]) => kind === 'change-content' && params.textOps.length > 0)
  }
  return [...takeBack('content', left), ...(right ? takeBack('rightContent', right) : [])]
}

/** A paragraph as people have written it. */
export function ownWords({ liveEdits }: Document, paragraph: Paragraph): Paragraph {
  const edit = liveEdits?.[paragraph.id]
  const own = { ...paragraph }
  for (const [kind, params] of edit ? takeBackEdit(paragraph, edit) : [])
    if (kind === 'change-content' && params.field)
      own[params.field] = applyTextOps(richTextOf(paragraph, params.field) ?? emptyRichText, params.textOps)
  return own
}
