import { proseElementTable } from '#domain/document/element-tables'
import { listKinds, speechKinds } from '#domain/document/elements'
import { paragraphPlainText, richTextOf, richtextKeys } from '#domain/document/paragraph'
import { emptyRichText } from '#domain/document/rich-text'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { ElementKind, Paragraph } from '#domain/document/types'
import { listNumbers } from '#domain/layout/structure'
import { citation } from '#domain/notes/source-text'
import { endsSpeech } from './fountain-reader'
import { contentToMarkdown, type InlineContext } from './inline-writer'
import {
  actTitle,
  centeredText,
  detectLineKind,
  isParenthetical,
  lineMarkerKind,
  looksLikeCue,
  numberedHeading,
} from './line-kind'
import { isFencedCode } from './markdown-file'

/** What is written so far, and what the next paragraph's text depends on. */
export interface TextExportState extends Omit<InlineContext, 'format'> {
  text?: string
  /** Of the item that is written. */
  listNumber?: number
  /** Of the last footnote, while they follow each other. */
  footnoteNumber?: number
  previousKind?: ElementKind
  /** Where the script's pictures are. */
  imageBase?: string
  /** A copied piece, which any text may stand around when it is read again. */
  forPasting?: true
}

const isSpeech = (kind: ElementKind | undefined) => speechKinds.has(kind ?? '')
const isInSpeech = ({ previousKind }: TextExportState) => previousKind === 'character' || isSpeech(previousKind)
const isBlank = (text: string) => !text.trim()

/** With the sign that forces its kind, where the line would be read as another or begins with that sign itself. */
function forced(kind: ElementKind, sign: string, line: string, blankFollows = true): string {
  if (line.startsWith(sign)) return `${sign} ${line}`
  return detectLineKind(undefined, line, blankFollows) === kind ? line : sign + line
}

/** Other programs know a name by its capitals, and some scripts have none. */
function cue(line: string, hasSpeech: boolean): string {
  if (line.startsWith('@')) return `@ ${line}`
  const isRead = [line, line.replace(/(?<!\s)\s*\^$/, '')].every(
    (name) => looksLikeCue(name) && detectLineKind(undefined, name, !hasSpeech) === 'character',
  )
  return isRead ? line : `@${line}`
}

interface SpeechLine {
  line: string
  previous: ElementKind | undefined
  blankFollows: boolean
  allowParens: boolean
}

/** Pasted text is read line by line, so one in brackets or in capitals says that it is no other kind. */
function dialogueForPasting({ line, previous, blankFollows, allowParens }: SpeechLine): string {
  const kind = detectLineKind(previous, line, blankFollows)
  return kind === 'dialogue' || (allowParens && kind === 'parens') ? line : `!${line}`
}

/** In a file whatever stands below a cue is speech. */
const dialogueForFile = ({ line, allowParens }: SpeechLine): string =>
  isParenthetical(line) && !allowParens ? line.replace('(', '\\(') : line

function dialogueLines(
  { previousKind, forPasting }: TextExportState,
  text: string,
  { goesOn = false, allowParens = false } = {},
): string {
  const lines = text.split('\n').filter((line) => !isBlank(line))
  let previous = previousKind
  return lines
    .map((line, index) => {
      const blankFollows = index === lines.length - 1 && !goesOn
      const place = { line, previous, blankFollows, allowParens }
      previous = allowParens && isParenthetical(line) ? 'parens' : 'dialogue'
      return forPasting ? dialogueForPasting(place) : dialogueForFile(place)
    })
    .join('\n')
}

/** Behind the end of a page, or an aside, only what can be nothing else goes on with a speech. */
const takenUpAgain = (line: string, { format, aside }: Paragraph) =>
  (format?.newPage || aside) && endsSpeech(line) ? `!${line}` : line

/** Prose that would be taken for a list, a heading or a quotation says that it is none. */
const plainProse = (line: string) =>
  lineMarkerKind(line) || line.startsWith('+ ') ? line.replace(/^\d+(?=[.)])|^/, '$&\\') : line

/** A paragraph's lines, without what parts them from those before. */
function paragraphLines(state: TextExportState, paragraph: Paragraph, next: Paragraph | undefined): string {
  const { kind, format } = paragraph
  const centered = (line: string) => (format?.align === 'center' ? `>${line.replace(/\\$/, '\\ ')}<` : line)
  const plain = paragraphPlainText(paragraph)
  const markdown = (field = 'content', context: InlineContext = {}) =>
    contentToMarkdown(richTextOf(paragraph, field) ?? emptyRichText, {
      ...state,
      format,
      // Other programs take what stands in double brackets out of a script.
      isFountain: !Object.hasOwn(proseElementTable, kind),
      ...context,
    })
  /** Each side of a dual holds a whole speech. */
  const speechLines = (speech: string) =>
    isBlank(speech) ? [] : [dialogueLines({ ...state, previousKind: 'character' }, speech, { allowParens: true })]
  /** The text of a heading or a cue, as it is shown. */
  const capitals = (field?: string) => markdown(field, { capitals: true }).trim()
  const item = (marker: string, text = markdown()) => `${'    '.repeat(paragraph.listLevel ?? 0)}${marker} ${text}`
  const actionLine = (text: string) => {
    const line = centered(text)
    // Between its signs a line of a file is nothing else, and other programs would print a third one.
    if (centeredText(line) !== undefined && actTitle(line) === undefined && !state.forPasting) return line
    return text === text.toUpperCase() || looksLikeCue(text) ? `!${line}` : forced('action', '!', line)
  }
  const action = (text: string) =>
    text
      .split('\n')
      .filter((line) => !isBlank(line))
      .map(actionLine)
      .join('\n')

  switch (kind) {
    case 'title':
      return isBlank(plain) ? '' : `${plainProse(markdown())}\n${'='.repeat(Math.max(3, plain.length))}`
    case 'heading-1':
    case 'heading-2':
    case 'heading-3':
    case 'heading-4':
      return isBlank(plain) ? '' : `${'#'.repeat(Number(kind.at(-1)))} ${markdown()}`
    case 'list':
      // A text that begins with a pair of brackets is no box to tick.
      return item('-', markdown().replace(/^\[[ xX]?\](?=\s|$)/, '\\$&'))
    case 'list-numbered':
      return item(`${state.listNumber}.`)
    case 'list-check':
      return item(`- [${paragraph.checked ? 'x' : ''}]`)
    case 'quote':
      return `> ${markdown()}`
    case 'citation': {
      const source = state.paragraphs?.[paragraph.sourceId ?? '']
      const origin = source && contentToMarkdown(citation(source, { suffix: paragraph.locator }), state)
      return [...markdown().split('\n'), ...(origin ? [`— ${origin}`] : [])].map((line) => `> ${line}`).join('\n')
    }
    case 'footnote':
      return `[^${state.footnoteNumber}]: ${markdown()}`
    case 'image':
      return `![${plain}](${paragraph.imageKey ? `${state.imageBase ?? ''}/${paragraph.imageKey}` : (paragraph.imageSource ?? '')})`
    case 'scene': {
      const number = paragraph.sceneNumber ? formatSceneNumber(paragraph.sceneNumber) : ''
      if (isBlank(plain + number)) return ''
      const heading = centered(capitals())
      // Numbers on either side would be taken for the scene's.
      const isForced = numberedHeading(heading) !== undefined
      return (isForced ? `.${heading}` : forced('scene', '.', heading)) + (number && ` #${number}#`)
    }
    case 'character':
      return isBlank(plain) && !isSpeech(next?.kind) ? '' : cue(centered(capitals()), isSpeech(next?.kind))
    case 'parens':
      return plain.startsWith('(') ? markdown() : `(${markdown()})`
    case 'dialogue':
      return isInSpeech(state)
        ? takenUpAgain(dialogueLines(state, centered(markdown()), { goesOn: isSpeech(next?.kind) }), paragraph)
        : centered(markdown())
    case 'dual': {
      const [left, right] = [markdown(), markdown('rightContent')]
      const other = capitals('rightCharacter')
      // Nobody answers: only a file has to say that this is to be a dual dialogue.
      const isAlone = state.forPasting && isBlank(other + right)
      return [
        cue(capitals('character'), !isBlank(left)),
        ...speechLines(left),
        ...(isAlone ? [] : ['', cue(`${other} ^`.trim(), true), ...speechLines(right)]),
      ].join('\n')
    }
    case 'shot':
      return centered(capitals().replace(/^(?=[@.])/, '\\'))
    case 'transition': {
      const line = centered(capitals())
      if (isBlank(plain) || line.startsWith('>')) return line
      // Other programs know a transition without its sign by this ending only.
      return line.endsWith('TO:') ? forced('transition', '> ', line) : `> ${line}`
    }
    case 'start-act':
    case 'end-act':
      return isBlank(plain) ? '' : `>_${capitals()}_<`
  }
  if (Object.hasOwn(proseElementTable, kind)) return isFencedCode(plain) ? plain : plainProse(markdown())
  return richtextKeys(paragraph)
    .map((field) => action(markdown(field)))
    .join('\n')
}

/**
 * Adds a paragraph to the text. With the one that follows it, cues and speeches are written so that they are read back
 * as such.
 */
function paragraphToText(state: TextExportState, paragraph: Paragraph, next?: Paragraph): TextExportState {
  const { kind, format } = paragraph
  const counted: TextExportState = {
    ...state,
    footnoteNumber: kind === 'footnote' ? (state.footnoteNumber ?? 0) + 1 : undefined,
  }
  const lines = paragraphLines(counted, paragraph, next)
  const inSpeech = isSpeech(kind) && isInSpeech(state)
  const sameRun = inSpeech || (listKinds.has(kind) && listKinds.has(state.previousKind ?? '')) || kind === 'footnote'
  // Other programs know a heading, a cue and a transition only behind a blank line.
  const aside = paragraph.aside ? `${paragraph.aside}${sameRun ? '\n' : '\n\n'}` : ''
  if (inSpeech && isBlank(aside + lines)) return state
  const newPage = (format?.newPage && !Object.hasOwn(proseElementTable, kind)) || kind === 'start-act'
  const pageBreak = newPage ? (sameRun ? '===\n\n' : '\n===\n') : ''
  const piece = `${pageBreak}${sameRun ? '' : '\n'}${aside}${lines}`
  return { ...counted, previousKind: kind, text: state.text === undefined ? piece : `${state.text}\n${piece}` }
}

/** The text of paragraphs in their order, on top of what a given state holds. Lists count as they do on the page. */
export function writeParagraphs(paragraphs: readonly Paragraph[], state: TextExportState = {}): string {
  const numbers = listNumbers(paragraphs)
  const add = (written: TextExportState, paragraph: Paragraph, index: number) =>
    paragraphToText({ ...written, listNumber: numbers.get(paragraph.id) }, paragraph, paragraphs[index + 1])
  return paragraphs.reduce(add, state).text ?? ''
}
