import { endOfTextOps, isDelete, isInsert, type TextOp } from '#domain/operations'

/**
 * How edits of one text become steps that are taken back. What was deleted last comes back first, so writing and
 * deleting are steps of their own. Only a slip is forgotten: a few letters of a word that went at once, before the writer
 * went on. A step ends with a sentence, with a line and with a rest.
 */
export interface TextStep {
  textOps: readonly TextOp[]
  /** When the writer last added to it; steps that came back have no such time, and nothing is added to them. */
  at?: number
}

/** After such a rest, what is typed is a thought of its own. */
const rest = 1000
const lettersOfLine = 60
/** More than a word, or abbreviations such as those of a scene heading would be steps, too. */
const sentenceEnd = /\S\s+\S*\p{Sentence_Terminal}['"\p{Pe}\p{Pf}]*\s+$|[。！？]\p{Pe}*$|\n$/u
/** The beginning of a word that is longer than a letter, or a sign that is a word by itself. */
const wholeWord = /\s\S\S|\p{Ideographic}/u

const isSoon = ({ at }: TextStep, next: TextStep) => at !== undefined && next.at !== undefined && next.at - at <= rest

const writtenIn = (textOps: readonly TextOp[]) => textOps.map((op) => (isInsert(op) ? op.insert : '')).join('')

function isComplete(written: string, next: string): boolean {
  return /^\S/.test(next) && (sentenceEnd.test(written) || (written.length >= lettersOfLine && /\s$/.test(written)))
}

function goesOn(textOps: readonly TextOp[], edit: TextOp): boolean {
  const last = textOps.at(-1)
  const written = writtenIn(textOps)
  if (last && isInsert(last) && isInsert(edit))
    return edit.pos === endOfTextOps(textOps) && !isComplete(written, edit.insert)
  if (!last || !isDelete(edit)) return false
  if (isInsert(last)) return written.length === 1 && isSlip(textOps, edit)
  return written === '' && isDelete(last) && [edit.pos, edit.pos + edit.delete.length].includes(last.pos)
}

/** Whether no more than letters of a word go from the end of what was just written. */
function isSlip(textOps: readonly TextOp[], edit: TextOp | undefined): boolean {
  const last = textOps.at(-1)
  if (!last || !edit || !isInsert(last) || !isDelete(edit)) return false
  const kept = edit.pos - last.pos
  const isAtEnd = kept >= 0 && kept + edit.delete.length === last.insert.length
  return isAtEnd && !wholeWord.test((last.insert[kept - 1] ?? ' ') + edit.delete)
}

/** How many of the last steps in a text are one with its next edit. */
export function stepsContinuedBy(edit: TextStep, last: TextStep | undefined, before: TextStep | undefined): 0 | 1 | 2 {
  const [first, second, ...more] = edit.textOps
  if (!first || more.length > 0 || !last || !isSoon(last, edit)) return 0
  // Some letters are put in the place of others as they are typed, such as a dash.
  if (second) return isSlip(last.textOps, first) && isInsert(second) && second.pos === first.pos ? 1 : 0
  if (goesOn(last.textOps, first)) return 1
  const [slip, ...others] = last.textOps
  const wentOn = isInsert(first) && first.pos === slip?.pos && others.length === 0
  return wentOn && before && isSoon(before, last) && isSlip(before.textOps, slip) ? 2 : 0
}
