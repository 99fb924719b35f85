import { cueParts, type DocumentState, type Paragraph, richText, richTextOf, subRichText } from '#domain/document'
import { defaultField, deleteOps, insertOps, type ParagraphOp } from '#domain/operations'

const cueFields = ({ kind }: Paragraph): readonly string[] => {
  if (kind === 'dual') return ['character', 'rightCharacter']
  return kind === 'character' ? [defaultField] : []
}

/**
 * Somebody has another name from now on: cues that say the old one follow, with what stands in brackets behind it, also
 * where a scene waits in the stash. Others may only mention the name, in action or speech, and stay as they were written.
 */
export function renameCuesOps({ document }: DocumentState, from: string, to: string): ParagraphOp[] {
  const [old, name] = [from.trim().toLowerCase(), to.trim()]
  if (!old || !name || !document) return []
  return Object.values(document.paragraphs).flatMap((paragraph) =>
    cueFields(paragraph).flatMap((field): ParagraphOp[] => {
      const cue = richTextOf(paragraph, field)
      if (!cue || cueParts(cue.text).name !== old) return []
      const start = cue.text.length - cue.text.trimStart().length
      const said = subRichText(cue, start, old.length)
      const insert = said.text === said.text.toUpperCase() ? name.toUpperCase() : name
      if (insert === said.text) return []
      const { attrs = {} } = said.ranges?.[0] ?? {}
      // Inside the old name, so that a comment on it stays there.
      const textOps = [
        ...insertOps(start + 1, richText(insert, [{ start: 0, end: insert.length, attrs }])),
        ...deleteOps(start, subRichText(said, 0, 1)),
        ...deleteOps(start + insert.length, subRichText(said, 1)),
      ]
      return [['change-content', { id: paragraph.id, field, textOps }]]
    }),
  )
}
