import { proseElementTable } from '#domain/document/element-tables'
import { listKinds, speechKinds } from '#domain/document/elements'
import { paragraphPlainText, richTextOf, richtextKeys } from '#domain/document/paragraph'
import { emptyRichText } from '#domain/document/rich-text'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { ElementKind, Paragraph } from '#domain/document/types'
import { contentToMarkdown, escapeSigns, type InlineContext } from './inline-writer'
import { detectLineKind, lineMarkerKind } from './line-kind'

/** What is written so far, and what the next paragraph's text depends on. */
export interface TextExportState extends Omit<InlineContext, 'format'> {
  text?: string
  /** Number of the last item or footnote, while they follow each other. */
  listNumber?: number
  footnoteNumber?: number
  previousKind?: ElementKind
  /** Where the script's pictures are. */
  imageBase?: string
}

const isSpeech = (kind: ElementKind | undefined) => speechKinds.has(kind ?? '')
const isInSpeech = ({ previousKind }: TextExportState) => previousKind === 'character' || isSpeech(previousKind)
const isBlank = (text: string) => !text.trim()

/** The text of a heading, a cue or another line that has no marks, as it is shown: in capitals. */
const capitals = (text: string) => escapeSigns(text.trim().toUpperCase())

/** With the sign that forces its kind, where the line would be read as another or begins with that sign itself. */
function forced(kind: ElementKind, sign: string, line: string, blankFollows = true): string {
  if (line.startsWith(sign)) return `${sign} ${line}`
  return detectLineKind(undefined, line, blankFollows) === kind ? line : sign + line
}

const cue = (line: string, hasSpeech: boolean) => forced('character', '@', line, !hasSpeech)

/** Lines of dialogue, each read by the one before it: one in brackets or in capitals says that it is no other kind. */
function dialogueLines(text: string, previous: ElementKind | undefined, goesOn: boolean, allowParens = false): string {
  const lines = text.split('\n').filter((line) => !isBlank(line))
  let before = previous
  return lines
    .map((line, index) => {
      const kind = detectLineKind(before, line, index === lines.length - 1 && !goesOn)
      const fits = kind === 'dialogue' || (allowParens && kind === 'parens')
      before = fits ? kind : 'dialogue'
      return fits ? line : `!${line}`
    })
    .join('\n')
}

/** Each side of a dual holds a whole speech. */
const speechLines = (text: string) => (isBlank(text) ? [] : [dialogueLines(text, 'character', false, true)])

/** Prose that would be taken for a list, a heading or a quotation says that it is none. */
const plainProse = (line: string) => (lineMarkerKind(line) ? line.replace(/^\d+(?=[.)])|^/, '$&\\') : line)

/** A paragraph's lines, without what parts them from those before. */
function paragraphLines(state: TextExportState, paragraph: Paragraph, next: Paragraph | undefined): string {
  const { kind, format } = paragraph
  const centered = (line: string) => (format?.align === 'center' ? `>${line.replace(/\\$/, '\\ ')}<` : line)
  const plain = paragraphPlainText(paragraph)
  const markdown = (field = 'content') =>
    contentToMarkdown(richTextOf(paragraph, field) ?? emptyRichText, { ...state, format })
  const item = (marker: string, text = markdown()) => `${'    '.repeat(paragraph.listLevel ?? 0)}${marker} ${text}`
  const action = (text: string) =>
    text
      .split('\n')
      .filter((line) => !isBlank(line))
      .map((line) => (line === line.toUpperCase() ? `!${centered(line)}` : forced('action', '!', centered(line))))
      .join('\n')

  switch (kind) {
    case 'title':
      return isBlank(plain) ? '' : `${plainProse(markdown())}\n${'='.repeat(Math.max(3, plain.length))}`
    case 'heading-1':
    case 'heading-2':
    case 'heading-3':
    case 'heading-4':
      return `${'#'.repeat(Number(kind.at(-1)))} ${markdown()}`
    case 'list':
      // A text that begins with a pair of brackets is no box to tick.
      return item('-', markdown().replace(/^\[[ xX]?\](?=\s|$)/, '\\$&'))
    case 'list-numbered':
      return item(`${state.listNumber}.`)
    case 'list-check':
      return item(`- [${paragraph.checked ? 'x' : ''}]`)
    case 'quote':
      return `> ${markdown()}`
    case 'footnote':
      return `[^${state.footnoteNumber}]: ${markdown()}`
    case 'image':
      return `![${plain}](${paragraph.imageKey ? `${state.imageBase ?? ''}/${paragraph.imageKey}` : (paragraph.imageSource ?? '')})`
    case 'scene': {
      const number = paragraph.sceneNumber ? formatSceneNumber(paragraph.sceneNumber) : ''
      if (isBlank(plain + number)) return ''
      return forced('scene', '.', centered(capitals(plain))) + (number && ` #${number}#`)
    }
    case 'character':
      return isBlank(plain) && !isSpeech(next?.kind) ? '' : cue(centered(capitals(plain)), isSpeech(next?.kind))
    case 'parens':
      return escapeSigns(plain.startsWith('(') ? plain : `(${plain})`)
    case 'dialogue':
      return isInSpeech(state)
        ? dialogueLines(centered(markdown()), state.previousKind, isSpeech(next?.kind))
        : centered(markdown())
    case 'dual': {
      const [left, right] = [markdown(), markdown('rightContent')]
      return [
        cue(capitals(paragraphPlainText(paragraph, 'character')), !isBlank(left)),
        ...speechLines(left),
        '',
        cue(`${capitals(paragraphPlainText(paragraph, 'rightCharacter'))} ^`.trim(), true),
        ...speechLines(right),
      ].join('\n')
    }
    case 'shot':
      return centered(capitals(plain))
    case 'transition': {
      const line = centered(capitals(plain))
      if (isBlank(plain) || line.startsWith('>')) return line
      // Other programs know a transition without its sign by this ending only.
      return line.endsWith('TO:') ? forced('transition', '> ', line) : `> ${line}`
    }
    case 'start-act':
    case 'end-act':
      return isBlank(plain) ? '' : `>_${capitals(plain)}_<`
  }
  if (Object.hasOwn(proseElementTable, kind)) return plainProse(markdown())
  return richtextKeys(paragraph)
    .map((field) => action(markdown(field)))
    .join('\n')
}

const nextNumber = (counts: boolean, number = 0) => (counts ? number + 1 : undefined)

/**
 * Adds a paragraph to the text. With the one that follows it, cues and speeches are written so that they are read back
 * as such.
 */
export function paragraphToText(state: TextExportState, paragraph: Paragraph, next?: Paragraph): TextExportState {
  const { kind, format } = paragraph
  const counted: TextExportState = {
    ...state,
    listNumber: nextNumber(kind === 'list-numbered', state.listNumber),
    footnoteNumber: nextNumber(kind === 'footnote', state.footnoteNumber),
  }
  const lines = paragraphLines(counted, paragraph, next)
  const inSpeech = isSpeech(kind) && isInSpeech(state)
  if (inSpeech && isBlank(lines)) return state
  const sameRun = inSpeech || (listKinds.has(kind) && listKinds.has(state.previousKind ?? '')) || kind === 'footnote'
  const newPage = (format?.newPage && !Object.hasOwn(proseElementTable, kind)) || kind === 'start-act'
  const pageBreak = newPage ? (sameRun ? '===\n\n' : '\n===\n') : ''
  const piece = `${pageBreak}${sameRun ? '' : '\n'}${lines}`
  return { ...counted, previousKind: kind, text: state.text === undefined ? piece : `${state.text}\n${piece}` }
}

/** The text of paragraphs in their order, on top of what a given state holds. */
export const writeParagraphs = (paragraphs: readonly Paragraph[], state: TextExportState = {}): string =>
  paragraphs.reduce((written, paragraph, index) => paragraphToText(written, paragraph, paragraphs[index + 1]), state)
    .text ?? ''
