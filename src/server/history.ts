import type { Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import type { HistoryEntry, Id } from '#protocol'
import type { Services } from './context'
import type { ChangeRow } from './store/rows'

export const historyEntry = ({ version, accountId, time, ops }: ChangeRow): HistoryEntry => ({
  id: String(version),
  accountId,
  time,
  ops: ops.flat(),
})

const insertion = (paragraph: Paragraph): ParagraphOp => ['insert-paragraphs-after', { paragraphs: [paragraph] }]

/** What an operation did to one paragraph, as operations on it alone. A move leaves its text as it is. */
function partFor(id: Id, op: ParagraphOp): ParagraphOp[] | undefined {
  const [kind, params] = op
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      const paragraph = params.paragraphs.find((other) => other.id === id)
      if (!paragraph) return undefined
      return params.orderOnly ? [] : [[kind, { paragraphs: [paragraph] }]]
    }
    case 'change-content':
    case 'set-fields':
      return params.id === id ? [op] : undefined
    case 'split':
      if (params.secondParagraph.id === id) return [insertion(params.secondParagraph)]
      return params.id === id ? [['change-content', { id, textOps: params.cutOps }]] : undefined
    case 'merge':
      if (params.secondParagraph.id === id)
        return [['remove-paragraphs-after', { paragraphs: [params.secondParagraph] }]]
      return params.target === id ? [['change-content', { id, textOps: params.joinOps }]] : undefined
    case 'paragraphs/move':
      return params.ids.includes(id) ? [] : undefined
  }
}

/** Everything that happened to a paragraph, oldest first, beginning with how it came to be. */
export function paragraphHistory({ store }: Pick<Services, 'store'>, draftId: Id, id: Id): HistoryEntry[] {
  // Ids are plain letters, digits and signs, so they stand in the stored text as they are.
  const changes = store.list('changes', 'draftId = ? AND instr(ops, ?) > 0 ORDER BY version', draftId, id)
  const entries = changes.flatMap((change) => {
    const parts = change.ops.flat().map((op) => partFor(id, op))
    if (parts.every((part) => part === undefined)) return []
    return [{ ...historyEntry(change), ops: parts.flatMap((part) => part ?? []) }]
  })
  const [first] = entries[0]?.ops ?? []
  if (first?.[0] === 'insert-paragraphs-after') return entries
  const start = store.first('snapshots', 'draftId = ? ORDER BY changeId LIMIT 1', draftId)
  const original = start?.document.paragraphs[id]
  if (!start || !original) return entries
  const { changeId, authorId = '', createdAt } = start
  return [{ id: String(changeId), accountId: authorId, time: createdAt, ops: [insertion(original)] }, ...entries]
}
