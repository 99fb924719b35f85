import {
  type CueParts,
  cueParts,
  type Document,
  type ElementFormat,
  type Paragraph,
  type RichText,
  type SceneHeadingParts,
  sceneHeadingParts,
} from '#domain/document'
import { changedKeys } from '#domain/operations/copy-record'
import { commonEnds } from './common-ends'
import { elementFormatOf, type LayoutFormat } from './layout-format'
import { columnLines, continuedLines, imageLines, lines } from './lines'

/**
 * What a paragraph takes, wherever on the pages it comes to stand. All heights are in lines. What is asked of thousands
 * of paragraphs at every edit stands right here, so that their formats needn't be looked up again.
 */
export interface Row {
  paragraph: Paragraph
  format: ElementFormat
  lines: readonly string[]
  lineHeight: number
  lineUnits: number
  /** Without the space before. */
  height: number
  spaceBefore: number
  /** No page ends behind it: a heading, a cue. */
  staysWithNext: boolean
  /** It asks for a new page. */
  beginsPage: boolean
  /** A page may end inside it. */
  canBeCut: boolean
  headingLevel: number
  /** Names in the cues that it has, in lower case. */
  speakers: readonly string[]
  /** Lines that each of them says right here, where cue and speech are one paragraph. */
  spokenLines?: readonly number[]
  cue?: CueParts
  heading?: SceneHeadingParts
  /** The same cue where it takes up a speech again, if it needs more lines then. */
  continued?: Row
}

type Speech = Pick<Row, 'speakers' | 'spokenLines'>

const nobody: Speech = { speakers: [] }

function speechOf(paragraph: Paragraph): Speech {
  const { kind, content, character, rightCharacter } = paragraph
  const nameIn = (cue: RichText | undefined) => cueParts(cue?.text ?? '').name
  if (kind === 'character') return { speakers: [nameIn(content) || []].flat() }
  if (kind !== 'dual') return nobody
  const { left, right } = columnLines(paragraph)
  const sides = [
    { name: nameIn(character), lines: left.text.length },
    { name: nameIn(rightCharacter), lines: right.text.length },
  ].filter(({ name }) => name)
  return { speakers: sides.map(({ name }) => name), spokenLines: sides.map(({ lines }) => lines) }
}

export function layOutParagraph(paragraph: Paragraph, format: LayoutFormat, ownLines = lines(paragraph, format)): Row {
  const own = elementFormatOf(paragraph, format)
  const lineHeight = (own.lineHeight ?? 1) * (own.fontScale ?? 1)
  const lineUnits = ownLines.length * lineHeight + imageLines(paragraph, format)
  const text = paragraph.content?.text ?? ''
  const { kind } = paragraph
  const { speakers, spokenLines } = speechOf(paragraph)
  const longer = kind === 'character' && own.autoContd ? continuedLines(paragraph, format) : ownLines
  return {
    paragraph,
    format: own,
    lines: ownLines,
    lineHeight,
    lineUnits,
    height: lineUnits + (own.paddingTop ?? 0) + (own.paddingBottom ?? 0),
    spaceBefore: own.spaceBefore ?? 0,
    staysWithNext: own.keep === false,
    beginsPage: own.newPage ?? false,
    canBeCut: kind !== 'dual' && kind !== 'image' && !own.twoColumn,
    headingLevel: own.headingLevel ?? 0,
    speakers,
    spokenLines,
    cue: kind === 'character' ? cueParts(text) : undefined,
    heading: kind === 'scene' && !paragraph.omitted ? sceneHeadingParts(text) : undefined,
    continued: longer.length > ownLines.length ? layOutParagraph(paragraph, format, longer) : undefined,
  }
}

/** The paragraphs of the main order, and what each takes. */
export interface LaidOut {
  document: Pick<Document, 'order' | 'paragraphs'>
  paragraphs: readonly Paragraph[]
  rows: readonly Row[]
}

const nothing: LaidOut = { document: { order: [], paragraphs: {} }, paragraphs: [], rows: [] }

/** The paragraphs in their order. Where only texts have changed, nobody looks up all the thousands of others. */
function inOrder({ order, paragraphs }: LaidOut['document'], old: LaidOut): Paragraph[] {
  const isWhole = old.document.order === order && old.paragraphs.length === order.length
  const changed = isWhole ? changedKeys(old.document.paragraphs, paragraphs) : undefined
  if (!changed || [...changed].some((id) => !paragraphs[id])) {
    const present: Paragraph[] = []
    for (const id of order) if (paragraphs[id]) present.push(paragraphs[id])
    return present
  }
  const present = old.paragraphs.slice()
  for (const id of changed)
    for (let at = order.indexOf(id); at >= 0; at = order.indexOf(id, at + 1)) present[at] = paragraphs[id]!
  return present
}

/** Lays out the main order. A paragraph that is the same object as before keeps its row. */
export function layOutOrder(document: LaidOut['document'], format: LayoutFormat, old = nothing): LaidOut {
  const present = inOrder(document, old)
  const { head, tail } = commonEnds(old.paragraphs, present)
  const oldTail = old.rows.length - tail
  const known = new Map(old.rows.slice(head, oldTail).map((row) => [row.paragraph, row]))
  const between = present
    .slice(head, present.length - tail)
    .map((paragraph) => known.get(paragraph) ?? layOutParagraph(paragraph, format))
  return { document, paragraphs: present, rows: old.rows.slice(0, head).concat(between, old.rows.slice(oldTail)) }
}
