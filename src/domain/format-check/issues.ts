import {
  type DocumentState,
  mainOrder,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  wholePlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'

export type FormatIssueKind =
  | 'blank-line'
  | 'starts-with-space'
  | 'same-subsequent-char'
  | 'contains-parens'
  | 'dialogue-without-char'
  | 'char-without-dialogue'
  | 'parents-not-followed-by-dialogue'
  | 'parens-invalid-previous'
  | 'parenthetical-not-in-parens'
  | 'empty-beat-scenes'

/** Two issues with the same fields are the same issue. */
export interface FormatIssue {
  kind: FormatIssueKind
  /** Where it shows and is mended. */
  paragraphId: Id
  /** All that it is about. */
  ids: readonly Id[]
  messageArgs?: readonly number[]
}

const isBlank = (text: string) => text.trim() === ''

/** From the first opening bracket to the last closing one on the same line, behind what stands there before them. */
export const bracketsInText = /^([^(\n]*)(\(.*\))/m

/** The next cue, when the same character speaks on with nothing but speech in between. */
export function nextSameCharacter(paragraphs: readonly Paragraph[], index: number): Paragraph | undefined {
  const next = paragraphs.findIndex(({ kind }, at) => at > index && kind === 'character')
  const between = paragraphs.slice(index + 1, Math.max(index, next))
  const [cue, other] = [paragraphs[index], paragraphs[next]]
  if (!cue || !other || between.length === 0) return undefined
  if (between.some(({ kind }) => kind !== 'parens' && kind !== 'dialogue')) return undefined
  return paragraphPlainText(cue).toLowerCase() === paragraphPlainText(other).toLowerCase() ? other : undefined
}

/** A paragraph among the others, as the rules look at it. */
interface Place {
  text: string
  paragraph: Paragraph
  before: Paragraph | undefined
  after: Paragraph | undefined
  paragraphs: readonly Paragraph[]
  index: number
}

/** Columns without a word, and a picture that never came; a picture needs no words. */
const isEmpty = (paragraph: Paragraph) => !paragraph.imageKey && isBlank(wholePlainText(paragraph))

const isOneOf = (paragraph: Paragraph | undefined, ...kinds: string[]) => kinds.includes(paragraph?.kind ?? '')

/** What breaks a rule: the paragraph alone, or another one with it. Issues are listed in this order. */
const rules: Readonly<Partial<Record<FormatIssueKind, (place: Place) => boolean | Paragraph | undefined>>> = {
  'blank-line': ({ paragraph, before, after }) =>
    paragraph.kind !== 'scene' && isEmpty(paragraph) && !!(before || after),
  'starts-with-space': ({ text }) => text.startsWith(' ') && !isBlank(text),
  'same-subsequent-char': ({ paragraph, paragraphs, index }) =>
    isOneOf(paragraph, 'character') && nextSameCharacter(paragraphs, index),
  'contains-parens': ({ text, paragraph }) => isOneOf(paragraph, 'dialogue') && bracketsInText.test(text),
  'dialogue-without-char': ({ paragraph, before }) =>
    isOneOf(paragraph, 'dialogue') && !isOneOf(before, 'parens', 'dialogue', 'character'),
  'char-without-dialogue': ({ paragraph, after }) =>
    isOneOf(paragraph, 'character') && !isOneOf(after, 'parens', 'dialogue'),
  'parents-not-followed-by-dialogue': ({ paragraph, after }) =>
    isOneOf(paragraph, 'parens') && !isOneOf(after, 'dialogue'),
  'parens-invalid-previous': ({ paragraph, before }) =>
    isOneOf(paragraph, 'parens') && !isOneOf(before, 'dialogue', 'character'),
  'parenthetical-not-in-parens': ({ text, paragraph }) => isOneOf(paragraph, 'parens') && !/^\(.*\)$/s.test(text),
}

/** Scenes that were planned and never written. */
function emptyBeatScenes(paragraphs: readonly Paragraph[]): FormatIssue[] {
  const ids = paragraphs
    .filter((paragraph) => paragraph.kind === 'scene' && paragraph.beatId && isBlank(paragraphPlainText(paragraph)))
    .map(({ id }) => id)
  return ids[0] ? [{ kind: 'empty-beat-scenes', paragraphId: ids[0], ids, messageArgs: [ids.length] }] : []
}

/** All faults of form in the script, from the top; those of one paragraph in the order of the rules. */
export function formatIssues(state: DocumentState): FormatIssue[] {
  const paragraphs = paragraphsOfOrder(state, mainOrder)
  const issues = paragraphs.flatMap((paragraph, index) => {
    const { id } = paragraph
    const place: Place = {
      text: paragraphPlainText(paragraph),
      paragraph,
      before: paragraphs[index - 1],
      after: paragraphs[index + 1],
      paragraphs,
      index,
    }
    return Object.entries(rules).flatMap(([kind, breaks]): FormatIssue[] => {
      const broken = breaks(place)
      if (!broken) return []
      const ids = broken === true ? [id] : [id, broken.id]
      return [{ kind: kind as FormatIssueKind, paragraphId: id, ids }]
    })
  })
  return [...issues, ...emptyBeatScenes(paragraphs)]
}
