import { makeDualDialogue, newParagraph } from '#domain/document/builders'
import { headingKinds, listKinds, speechKinds } from '#domain/document/elements'
import { deleteRange, insertWithMarks, subRichText } from '#domain/document/rich-text'
import { parseSceneNumber } from '#domain/document/scene-number'
import type { ElementKind, Paragraph, RichText } from '#domain/document/types'
import { type Id, isUuid } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import { markdownInlineToRichText } from './inline-marks'
import { actTitle, centeredText, detectLineKind, lineMarker, withoutMarker } from './line-kind'

export interface ReaderOptions {
  /** What a line is that nothing marks: `action` in a script, `general` in prose. */
  defaultKind?: ElementKind
  /** A document from its first line on: what is underlined there is its title. */
  isDocument?: boolean
  /** Of copied quotations: their ids → the sources that they are from. */
  quotations?: Readonly<Record<string, Id>>
  /** Addresses of pictures that have a copy elsewhere. */
  images?: Readonly<Record<string, string>>
}

const imagePattern = /(?<!\\)!\[[^[\]]*\]\([^()\s]+\)(?:\{[^{}]*\})?/
const imageParts = /^!\[([^[\]]*)\]\(([^()\s]+)\)(?:\{([^{}]*)\})?$/

/** A line that is a picture; its size, when given in inches, becomes one in points. */
function imageFields(line: string, images: ReaderOptions['images'] = {}): Partial<Paragraph> | undefined {
  const [, alt, source, braces = ''] = imageParts.exec(line) ?? []
  if (alt === undefined || source === undefined) return undefined
  const points = (side: string) => Number(new RegExp(`\\b${side}="?(\\d*\\.?\\d+)in`).exec(braces)?.[1] ?? 0) * 72
  const size = [points('width'), points('height')] as const
  return {
    content: { text: alt.trim() },
    ...(!source.startsWith('data:') && { imageSource: lookUp(images, source) ?? source }),
    ...(size[0] > 0 && size[1] > 0 && { imageSize: size }),
  }
}

const quotation = /<quotation id="([^"<>]*)">([^<]*)<\/quotation>/

/** Quotations that travelled as tags become quoted text with a footnote for the source. */
function quotationTagsToQuotes(content: RichText, quotations: ReaderOptions['quotations'] = {}): RichText {
  const found = quotation.exec(content.text)
  if (!found) return content
  const [tag, id, quoted] = found as unknown as [string, string, string]
  const source = lookUp(quotations, id)
  const pos = found.index
  let text = deleteRange(content, { pos, delete: tag })
  if (isUuid(source)) text = insertWithMarks(text, { pos, insert: '*', attrs: { footnote: source } })
  return quotationTagsToQuotes(insertWithMarks(text, { pos, insert: `“${quoted}”` }), quotations)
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

/** A line of a script without the signs that say what it is, and what these say besides the kind. */
function scriptLine(kind: ElementKind, line: string): [text: string, fields: Partial<Paragraph>] {
  const act = kind === 'end-act' && actTitle(line)
  if (act) return [act, {}]
  let text = centeredText(line) === undefined ? line.replace(forcingSigns[kind] ?? '', '') : line
  if (kind === 'character') text = text.replace(/\^$/, '')
  const number = kind === 'scene' ? sceneNumber.exec(text) : null
  if (number) text = text.slice(0, number.index).trimEnd()
  const centered = centeredText(text)
  return [
    centered ?? text,
    {
      ...(number && { sceneNumber: parseSceneNumber(number[1]!) }),
      ...(centered !== undefined && { format: { align: 'center' } }),
    },
  ]
}

/** The same for prose. */
function proseLine(kind: ElementKind, line: string): [text: string, fields: Partial<Paragraph>] {
  // What would be a marker is text behind a backslash.
  if (kind === 'general') return [line.replace(/^\\(?=-)|^(\d+)\\(?=[.)])/, '$1'), {}]
  const text = withoutMarker(line).trim()
  if (headingKinds.includes(kind)) return [text.replace(/^\*\*(.+)\*\*$/, '$1'), {}]
  return [text, kind === 'list-check' && lineMarker(line) === '[x]' ? { checked: true } : {}]
}

function lineToParagraph(kind: ElementKind, line: string, options: ReaderOptions): Paragraph {
  const image = imageFields(line, options.images)
  if (image) return newParagraph('image', image)
  const [text, fields] = options.defaultKind === 'general' ? proseLine(kind, line) : scriptLine(kind, line)
  const content = quotationTagsToQuotes(markdownInlineToRichText(text.trim()), options.quotations)
  return newParagraph(kind, { ...fields, content })
}

const startingOnNewPage = (paragraph: Paragraph): Paragraph =>
  paragraph.kind === 'end-act'
    ? { ...paragraph, kind: 'start-act' }
    : { ...paragraph, format: { ...paragraph.format, newPage: true } }

/** One text for each paragraph, with all blanks alike. Pictures stand on lines of their own. */
const splitTextLines = (text: string): string[] =>
  text
    .replaceAll('\0', '')
    .split(/\r\n|[\r\n]/)
    .flatMap((line) => (line.includes('![') ? line.split(new RegExp(`(${imagePattern.source})`)) : line))

/** Paragraphs at the end of a list that make up one speech, its cue first. */
function lastSpeech(paragraphs: readonly Paragraph[]): readonly Paragraph[] {
  const start = paragraphs.findLastIndex(({ kind }) => !speechKinds.has(kind))
  return paragraphs[start]?.kind === 'character' ? paragraphs.slice(start) : []
}

/** Reads pasted text, Fountain or Markdown into new paragraphs. Each line is one; blank lines only part them. */
export function textToParagraphs(text: string, options: ReaderOptions = {}): Paragraph[] {
  const { defaultKind = 'action', isDocument = false } = options
  const lines = splitTextLines(text)
  const isBlank = (index: number) => !lines[index]?.trim()
  const paragraphs: Paragraph[] = []
  let previous: ElementKind | undefined
  let newPage = false
  for (let index = 0; index < lines.length; index++) {
    const raw = lines[index]!
    const line = raw.replace(/\s/g, ' ').trim()
    if (!line) {
      // Where a page is broken within a speech, the blank line belongs to the break.
      if (!newPage) previous = undefined
      continue
    }
    if (/^={3,}$/.test(line)) {
      const above = paragraphs.at(-1)
      // In prose it underlines a heading.
      if (defaultKind !== 'general') newPage = true
      else if (above && !isBlank(index - 1))
        paragraphs.splice(-1, 1, { ...above, kind: isDocument && paragraphs.length === 1 ? 'title' : 'heading-1' })
      continue
    }
    const first = defaultKind !== 'general' && line.endsWith('^') ? lastSpeech(paragraphs) : []
    if (first.length && detectLineKind(undefined, line, false) === 'character') {
      const second = [lineToParagraph('character', line, options)]
      while (!isBlank(index + 1)) {
        index += 1
        second.push(lineToParagraph('dialogue', lines[index]!.replace(/\s/g, ' ').trim(), options))
      }
      const [dual] = makeDualDialogue([...first, ...second])!
      paragraphs.splice(-first.length, first.length, dual)
      previous = 'dual'
      continue
    }
    const kind = detectLineKind(previous, line, isBlank(index + 1), defaultKind)
    const paragraph = lineToParagraph(kind, line, options)
    const level = listKinds.has(kind) ? Math.ceil(raw.search(/\S/) / 4) : 0
    if (level) paragraph.listLevel = level
    paragraphs.push(newPage ? startingOnNewPage(paragraph) : paragraph)
    previous = paragraph.kind
    newPage = false
  }
  return paragraphs
}

/** A text of several lines as paragraphs of one kind; in speech an indented "(" begins a parenthetical. */
export function richTextLinesToParagraphs(kind: ElementKind, content: RichText): Paragraph[] {
  let end = 0
  return content.text.split(/(\r\n|\r|\n)/).flatMap((line, index) => {
    const isBreak = index % 2 === 1
    const start = end + line.length - line.trimStart().length
    end += line.length
    if (isBreak) return []
    const isParens = kind === 'dialogue' && line.startsWith('    (')
    return newParagraph(isParens ? 'parens' : kind, { content: subRichText(content, start, end - start) })
  })
}

export const headingLevelKind = (level: number): ElementKind => headingKinds[level - 1] ?? 'general'
