import { makeDualDialogue, newParagraph } from '#domain/document/builders'
import { headingKinds, speechKinds } from '#domain/document/elements'
import { cutRichText, joinRichTexts, richText } from '#domain/document/rich-text'
import { parseSceneNumber } from '#domain/document/scene-number'
import type { ElementKind, Paragraph, RichText } from '#domain/document/types'
import { type Id, isUuid } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import type { NamedFootnotes } from './footnote-reader'
import { markdownInlineToRichText } from './inline-marks'
import { actTitle, centeredText, lineMarker, numberedHeading, withoutMarker } from './line-kind'

// One line as the paragraph that it is, once its kind is known.

export interface ReaderOptions {
  /** What a line is that nothing marks: `action` in a script, `general` in prose. */
  defaultKind?: ElementKind
  /** A document from its first line on: what is underlined there is its title. */
  isDocument?: boolean
  /** Of copied quotations: their ids → the sources that they are from. */
  quotations?: Readonly<Record<string, Id>>
  /** Addresses of pictures that have a copy elsewhere. */
  images?: Readonly<Record<string, string>>
  /** Without them "[^1]" is text. */
  footnotes?: NamedFootnotes
  /** Keeps pictures that stand in the text itself, for whoever stores them. */
  withPictures?: boolean
}

const imagePattern = /(?<!\\)!\[[^[\]]*\]\([^()\s]+\)(?:\{[^{}]*\})?/
const imageParts = /^!\[([^[\]]*)\]\(([^()\s]+)\)(?:\{([^{}]*)\})?$/

export const isPicture = (line: string): boolean => imageParts.test(line)

/** A line that is a picture; its size, when given in inches, becomes one in points. */
function imageFields(line: string, { images = {}, withPictures }: ReaderOptions): Partial<Paragraph> | undefined {
  const [, alt, source, braces = ''] = imageParts.exec(line) ?? []
  if (alt === undefined || source === undefined) return undefined
  const points = (side: string) => Number(new RegExp(`\\b${side}="?(\\d*\\.?\\d+)in`).exec(braces)?.[1] ?? 0) * 72
  const size = [points('width'), points('height')] as const
  return {
    content: { text: alt.trim() },
    ...((withPictures || !source.startsWith('data:')) && { imageSource: lookUp(images, source) ?? source }),
    ...(size[0] > 0 && size[1] > 0 && { imageSize: size }),
  }
}

const quotation = /<quotation id="([^"<>]*)">([^<]*)<\/quotation>/g

/** Quotations that travelled as tags become quoted text with a footnote for the source. */
function quotationTagsToQuotes(content: RichText, quotations: ReaderOptions['quotations'] = {}): RichText {
  const tags = [...content.text.matchAll(quotation)]
  if (tags.length === 0) return content
  const pieces = cutRichText(
    content,
    tags.flatMap(({ index, 0: tag }) => [index, index + tag.length]),
  )
  const quotes = tags.map(([, id, quoted]) => {
    const source = lookUp(quotations, id)
    const sign = isUuid(source) ? richText('*', [{ start: 0, end: 1, attrs: { footnote: source } }]) : undefined
    return joinRichTexts('', [{ text: `“${quoted}”` }, sign])
  })
  return joinRichTexts(
    '',
    pieces.map((piece, index) => (index % 2 === 0 ? piece : quotes[(index - 1) / 2]!)),
  )
}

/** The sign that says by force what a line is. */
const forcingSigns: Readonly<Record<string, RegExp | undefined>> = {
  scene: /^\./,
  character: /^@/,
  transition: /^>/,
  action: /^!/,
  dialogue: /^!/,
}

const sceneNumber = /(?<!\\)#([^#]*[^#\\])#$/

/** What stood there isn't in the file. Its number stays taken, and nobody shoots it. */
export const omittedLine = (kind: ElementKind, text: string): Partial<Paragraph> =>
  kind === 'scene' && /^omitted$/i.test(text.trim()) ? { omitted: true } : {}

/** A line of a script without the signs that say what it is, and what these say besides the kind. */
function scriptLine(kind: ElementKind, line: string): [text: string, fields: Partial<Paragraph>] {
  const act = kind === 'end-act' && actTitle(line)
  if (act) return [act, {}]
  let text = centeredText(line) === undefined ? line.replace(forcingSigns[kind] ?? '', '') : line
  if (kind === 'character') text = text.replace(/(?<![\s^])[\s^]+$/, '')
  let number: string | undefined
  if (kind === 'scene') {
    const found = sceneNumber.exec(text)
    const printed = found ? undefined : numberedHeading(line)
    if (found) text = text.slice(0, found.index).trimEnd()
    if (printed) text = printed.heading
    number = found?.[1] ?? printed?.number
  }
  const centered = centeredText(text)
  return [
    centered ?? text,
    {
      ...(number && { sceneNumber: parseSceneNumber(number) }),
      ...(centered !== undefined && { format: { align: 'center' } }),
      ...omittedLine(kind, text),
    },
  ]
}

/** The same for prose. */
function proseLine(kind: ElementKind, line: string): [text: string, fields: Partial<Paragraph>] {
  if (kind === 'general') return [line, {}]
  const text = withoutMarker(line).trim()
  if (headingKinds.includes(kind)) return [text.replace(/^\*\*(.+)\*\*$/, '$1'), {}]
  return [text, kind === 'list-check' && lineMarker(line) === '[x]' ? { checked: true } : {}]
}

export function lineToParagraph(kind: ElementKind, line: string, options: ReaderOptions): Paragraph {
  const image = imageFields(line, options)
  if (image) return newParagraph('image', image)
  const note = options.footnotes?.explainedBy(line)
  if (note)
    return newParagraph('footnote', {
      withId: note.id,
      content: markdownInlineToRichText(note.text),
    })
  const [text, fields] = options.defaultKind === 'general' ? proseLine(kind, line) : scriptLine(kind, line)
  const content = quotationTagsToQuotes(markdownInlineToRichText(text.trim(), options.footnotes), options.quotations)
  return newParagraph(kind, { ...fields, content })
}

export const startingOnNewPage = (paragraph: Paragraph): Paragraph =>
  paragraph.kind === 'end-act'
    ? { ...paragraph, kind: 'start-act' }
    : { ...paragraph, format: { ...paragraph.format, newPage: true } }

/** Pictures stand on lines of their own. */
export const withPicturesApart = (line: string): readonly string[] =>
  line.includes('![') ? line.split(new RegExp(`(${imagePattern.source})`)) : [line]

/** Paragraphs at the end of a list that make up one speech, its cue first. */
function lastSpeech(paragraphs: readonly Paragraph[]): readonly Paragraph[] {
  const start = paragraphs.findLastIndex(({ kind }) => !speechKinds.has(kind))
  return paragraphs[start]?.kind === 'character' ? paragraphs.slice(start) : []
}

/** Whether a cue says that it speaks at the same time as the one before it. */
export const speaksBeside = (paragraphs: readonly Paragraph[], cue: string): boolean =>
  cue.endsWith('^') && lastSpeech(paragraphs).length > 0

/** Makes one paragraph of the last speech and the one that stands beside it. */
export function putBesideLastSpeech(paragraphs: Paragraph[], second: readonly Paragraph[]): void {
  const first = lastSpeech(paragraphs)
  const both = [...first, ...second]
  const asides = both.flatMap(({ aside }) => aside ?? [])
  const dual = makeDualDialogue(both)![0]
  paragraphs.splice(-first.length, first.length, asides.length ? { ...dual, aside: asides.join('\n') } : dual)
}
