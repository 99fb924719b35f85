import { paragraphPlainText, richTextOf, richtextKeys } from './paragraph'
import { emptyRichText, subRichText } from './rich-text'
import type { ElementKind, Paragraph, RichText } from './types'

/** A stretch of one of a paragraph's texts. */
export interface TextSpan {
  field: string
  start: number
  end: number
}

/** What is selected of one paragraph. */
export interface SelectedPart {
  paragraph: Paragraph
  /** There is always one, also where it is empty. */
  spans: readonly TextSpan[]
  /** The line itself is selected, not only its text: it goes where that goes. */
  isWhole: boolean
}

export const wholeSpans = (paragraph: Paragraph): TextSpan[] =>
  richtextKeys(paragraph).map((field) => ({ field, start: 0, end: paragraphPlainText(paragraph, field).length }))

export const spanText = (paragraph: Paragraph, { field, start, end }: TextSpan): RichText =>
  subRichText(richTextOf(paragraph, field) ?? emptyRichText, start, end - start)

export const hasSelectedText = ({ spans }: SelectedPart): boolean => spans.some(({ start, end }) => start < end)

/** The texts that are selected, each for itself. */
export const selectedTexts = ({ paragraph, spans }: SelectedPart): RichText[] =>
  spans.map((span) => spanText(paragraph, span))

/** What a text of a paragraph is when it stands alone: a piece of one of two speeches is a speech. */
export function kindOfText({ kind }: Paragraph, field: string): ElementKind {
  if (kind === 'dual') return /haracter$/.test(field) ? 'character' : 'dialogue'
  return kind === 'advert' ? 'action' : kind
}
