import {
  cueParts,
  type Document,
  languageOf,
  type Paragraph,
  paragraphPlainText,
  type RichText,
  richTextOf,
  sceneHeadingParts,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { placeWords } from './language'

/** What one voice says without a break. Without a speaker it is the narrator's. */
export interface Speech {
  speaker?: string
  text: string
  /** What stands in parentheses in front of it. */
  manner?: string
}

/** A paragraph that can be heard. */
export interface SpokenLine {
  id: Id
  kind: string
  /** The heading of its scene. */
  sceneId?: Id
  speeches: readonly Speech[]
}

/** "EXT. PIER - DAY" as somebody reads it out: "exterior, pier, day". */
export function spokenHeading(text: string, language = 'en'): string {
  const { intExt, location, subLocation, timeOfDay } = sceneHeadingParts(text)
  const [inside, outside] = placeWords(language)
  const both = language === 'en' ? `${inside} and ${outside}` : `${inside}, ${outside}`
  return [{ int: inside, ext: outside, 'i/e': both, '': '' }[intExt], location, subLocation, timeOfDay]
    .map((part) => part.trim())
    .filter((part) => part)
    .join(', ')
}

/** What was deleted with changes shown is still in the text, but nobody says it. */
function standingText(content: RichText | undefined): string {
  const deleted = (content?.ranges ?? []).filter(({ attrs }) => attrs['del'])
  return deleted.reduceRight((text, { start, end }) => text.slice(0, start) + text.slice(end), content?.text ?? '')
}

/** Marks of the page that other programs leave in the text. */
const pageMarks = /\(\s*(?:more|cont(?:inued|['’.]*d)?\.?)\s*\)/gi

/** In two columns parentheses are lines of the speech itself. */
const parenthesisLines = /^[^\S\n]*\(.*\)[^\S\n]*$/gm

const spoken = (content: RichText | undefined): string =>
  standingText(content).replace(pageMarks, ' ').replace(/\s+/g, ' ').trim()
const spokenColumn = (content: RichText | undefined): string =>
  spoken({ text: standingText(content).replace(parenthesisLines, '') })

const speakerIn = (paragraph: Paragraph, field?: string): string => cueParts(paragraphPlainText(paragraph, field)).name

interface Around {
  speaker: string | undefined
  manner: string | undefined
  language: string
}

function speechesOf(paragraph: Paragraph, { speaker, manner, language }: Around): Speech[] {
  const said = (text: string, name?: string): Speech => (name ? { speaker: name, text } : { text })
  if (paragraph.kind === 'scene') return [said(spokenHeading(spoken(paragraph.content), language))]
  if (paragraph.kind === 'dialogue') return [{ ...said(spoken(paragraph.content), speaker), ...(manner && { manner }) }]
  if (paragraph.kind !== 'dual') return [said(spoken(paragraph.content))]
  return [
    said(spokenColumn(paragraph.content), speakerIn(paragraph, 'character')),
    said(spokenColumn(richTextOf(paragraph, 'rightContent')), speakerIn(paragraph, 'rightCharacter')),
  ]
}

/** Cues say who speaks and parentheses how: both are for the eye. */
const unspoken: ReadonlySet<string> = new Set(['character', 'parens', 'start-act', 'end-act', 'image'])

/** All of a script that can be heard, in its order. */
export function spokenLines(document: Document): SpokenLine[] {
  const { order, paragraphs } = document
  const language = languageOf(document)
  const lines: SpokenLine[] = []
  let sceneId: Id | undefined
  let speaker: string | undefined
  let manner: string | undefined
  for (const id of order) {
    const paragraph = paragraphs[id]!
    const { kind } = paragraph
    if (kind === 'scene') sceneId = id
    if (kind === 'character') speaker = speakerIn(paragraph)
    if (paragraph.del) continue
    const around = { speaker, manner, language }
    manner = kind === 'parens' ? spoken(paragraph.content).replace(/^\(|\)$/g, '') : undefined
    if (unspoken.has(kind)) continue
    const speeches = speechesOf(paragraph, around).filter(({ text }) => text)
    if (speeches.length) lines.push({ id, kind, sceneId, speeches })
  }
  return lines
}
