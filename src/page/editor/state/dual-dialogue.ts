/*
 * Two events turn neighbouring speeches into one paragraph with two columns and split it up again.
 * Both work out the new paragraphs first, then swap them for the old ones at the same place, and
 * move the focus once the document has changed. The swap carries a mapping of text between old and
 * new, so that typing done elsewhere at the same time finds its new home.
 */
import {
  emptyRichText,
  mainOrder,
  makeDualDialogue,
  newParagraph,
  type OrderPath,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  paragraphsOfOrder,
  previousId,
  type RichText,
  richtextKeys,
  subRichText,
} from '#domain/document'
import { type Id, idMadeOf } from '#domain/ids'
import { handOver, type ParagraphOp, textMoves } from '#domain/operations'
import { defineEvents, event } from '#page/core'
import { selectedParts } from './block-selection'

declare module '#page/core' {
  interface Events {
    /** Two speeches that follow each other become one paragraph with two columns. */
    'create-dual-dialogue': { paragraphId?: Id; orderPath?: OrderPath }
    'break-dual': { paragraphId: Id; orderPath?: OrderPath }
  }
}

/** The speech of one column, each of its lines for itself. */
function linesOf(content: RichText): RichText[] {
  // The extra one skips the line break: in "It is\nlate" the first line covers 0 to 5 and the
  // second starts at 6.
  let start = 0
  return content.text.split('\n').map(({ length }) => {
    const line = subRichText(content, start, length)
    start += length + 1
    return line
  })
}

/** The same text in other paragraphs: what somebody else is just typing into the old ones goes on in the new. */
function replacement(
  after: Id | undefined,
  orderPath: OrderPath,
  old: readonly Paragraph[],
  paragraphs: readonly Paragraph[],
): ParagraphOp[] {
  // Without a paragraph before it, `after` is left out and not passed as undefined. Both
  // operations share this place, since the new text goes in where the old was taken out.
  const place = { ...(after && { after }), orderPath }
  return [
    ['remove-paragraphs-after', { ...place, paragraphs: old, goesOn: textMoves(old, paragraphs) }],
    ['insert-paragraphs-after', { ...place, paragraphs, goesOn: textMoves(paragraphs, old) }],
  ]
}

/**
 * Gives -1 where no name stands before the index.
 */
const cueBefore = (paragraphs: readonly Paragraph[], index: number) =>
  paragraphs.findLastIndex(({ kind }, each) => each < index && kind === 'character')

/** The speech of a cue beside the next one. Where nobody speaks after it, it stands beside the one right before it. */
function dualAround(paragraphs: readonly Paragraph[], cue: number): ReturnType<typeof makeDualDialogue> {
  // A negative index has to stop here, because `slice(-1)` would begin at the last paragraph.
  const dualFrom = (index: number) => (index < 0 ? undefined : makeDualDialogue(paragraphs.slice(index)))
  const made = dualFrom(cue)
  // A right column with a name or words means that somebody answers, and this pairing stands.
  if (!made || made[0].rightCharacter?.text || made[0].rightContent?.text) return made
  const withBefore = dualFrom(cueBefore(paragraphs, cue))
  // The earlier speech counts only if its dual takes in this very cue. With an action between the
  // two it doesn't, and the dual with an empty right side is kept.
  return withBefore?.[1].includes(paragraphs[cue]!) ? withBefore : made
}

export const events = defineEvents({
  'create-dual-dialogue': ({ db, translate }, { paragraphId, orderPath = mainOrder }) => {
    // The paragraph named in the event goes first, then a name among the selected blocks, then the
    // one with the caret.
    const cue = selectedParts(db).find(({ paragraph }) => paragraph.kind === 'character')?.paragraph.id
    const paragraphs = paragraphsOfOrder(db, orderPath)
    const start = paragraphs.findIndex(({ id }) => id === (paragraphId ?? cue ?? db.ui.focusState?.paragraphId))
    const isSpeech = paragraphs[start]?.kind === 'dialogue' || paragraphs[start]?.kind === 'parens'
    const made = dualAround(paragraphs, isSpeech ? cueBefore(paragraphs, start) : start)
    if (!made)
      return {
        dispatch: [
          event('add-toast', {
            kind: 'error',
            text: translate('editor.no-dual', 'Can only create duals from characters.'),
            duration: 3000,
          }),
        ],
      }
    const [dual, replaced] = made
    const after = previousId(db, orderPath, replaced[0]!.id)
    // The caret goes to the first column field still without text, or to the right speech if all
    // are filled.
    const empty = richtextKeys(dual).find((field) => !paragraphPlainText(dual, field)) ?? 'rightContent'
    return {
      docOps: [...replacement(after, orderPath, replaced, [dual]), ...handOver(replaced, dual, orderPath)],
      dispatchAfter: [
        event('clear-block-selection'),
        event('focus-paragraph', { paragraphId: dual.id, orderPath, field: empty, offset: 'end' }),
      ],
    }
  },
  'break-dual': ({ db }, { paragraphId, orderPath = mainOrder }) => {
    const dual = paragraphById(db, paragraphId)
    if (dual?.kind !== 'dual') return undefined
    // A column without name and words gives nothing, but words alone still get an empty name
    // before them. A line wholly in brackets, such as (low), becomes a parenthetical, any other a
    // dialogue line.
    const speech = (cue = emptyRichText, content = emptyRichText): Paragraph[] =>
      cue.text || content.text
        ? [
            newParagraph('character', { content: cue }),
            ...(content.text ? linesOf(content) : []).map((line) =>
              newParagraph(/^\(.*\)$/.test(line.text) ? 'parens' : 'dialogue', { content: line }),
            ),
          ]
        : []
    const written = [...speech(dual.character, dual.content), ...speech(dual.rightCharacter, dual.rightContent)]
    // An empty dual leaves one empty name, so there is a paragraph to hand over to and to focus.
    const speeches = written.length > 0 ? written : [newParagraph('character')]
    const kinds = speeches.map(({ kind }) => kind)
    // Ids are derived from the dual's id, the list of kinds and the position, so the same split
    // gives the same ids wherever it is made.
    const paragraphs = speeches.map((line, index) => ({ ...line, id: idMadeOf(dual.id, ...kinds, String(index)) }))
    const after = previousId(db, orderPath, paragraphId)
    return {
      docOps: [...replacement(after, orderPath, [dual], paragraphs), ...handOver([dual], paragraphs[0], orderPath)],
      dispatchAfter: [event('focus-paragraph', { paragraphId: paragraphs[0]!.id, orderPath, offset: 'end' })],
    }
  },
})
