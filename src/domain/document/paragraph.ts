import { keyList, type Path, valueAt } from '#domain/paths'
import type { Paragraph, RichText } from './types'

const content = ['content']
const titleAndContent = ['title', 'content']

const richTextFields: Readonly<Record<string, readonly string[] | undefined>> = {
  dual: ['character', 'content', 'rightCharacter', 'rightContent'],
  advert: ['content', 'rightContent'],
  'document/note': ['title'],
  'outline/beat': titleAndContent,
  'outline/plot': titleAndContent,
  'outline/character': titleAndContent,
  'outline/location': titleAndContent,
  'production/shot': [...titleAndContent, 'movement', 'equipment'],
}

/** The fields of a paragraph that hold rich text, in the order in which they are read. */
export const richtextKeys = ({ kind }: Pick<Paragraph, 'kind'>): readonly string[] => richTextFields[kind] ?? content

/** Two texts side by side: dual dialogue, or picture and sound. */
export const hasColumns = (paragraph: Pick<Paragraph, 'kind'>): boolean =>
  richtextKeys(paragraph).includes('rightContent')

/** Notes and cards have a title. They are no elements of a text, and none can be made of them. */
export const isTitled = (paragraph: Pick<Paragraph, 'kind'>): boolean => richtextKeys(paragraph)[0] === 'title'

/** A field, or a path into one, as keys that lead from the paragraph to its rich text. */
const fieldPath = (field: string | Path = 'content'): Path => (typeof field === 'string' ? keyList(field) : field)

export const richTextOf = (paragraph: Paragraph, field?: string | Path): RichText | undefined =>
  valueAt(paragraph, fieldPath(field)) as RichText | undefined

export const paragraphPlainText = (paragraph: Paragraph, field?: string | Path): string =>
  richTextOf(paragraph, field)?.text ?? ''

/** All of a paragraph's texts that there are, in the order in which they are read. */
export const textsOf = (paragraph: Paragraph): RichText[] =>
  richtextKeys(paragraph).flatMap((field) => richTextOf(paragraph, field) ?? [])

/** The paragraph with each of its texts changed. */
export const mapTexts = (paragraph: Paragraph, change: (text: RichText, field: string) => RichText): Paragraph => {
  const changed = { ...paragraph }
  for (const field of richtextKeys(paragraph)) {
    const text = richTextOf(paragraph, field)
    if (text) changed[field] = change(text, field)
  }
  return changed
}

/** All that a paragraph says, each of its texts below the one before. */
export const wholePlainText = (paragraph: Paragraph): string =>
  richtextKeys(paragraph)
    .map((field) => paragraphPlainText(paragraph, field))
    .join('\n')

/** The name by which the script knows a story element: that in its cues where it has one, else its title. */
export const storyElementName = ({ scriptName, title }: Paragraph): string =>
  (scriptName || title?.text || '').toLowerCase()
