import { capsKinds } from '#domain/document/elements'
import { paragraphPlainText, richTextOf, richtextKeys } from '#domain/document/paragraph'
import { childOrder, paragraphsOfOrder } from '#domain/document/queries'
import { deleteRange, insertWithMarks } from '#domain/document/rich-text'
import type { Document, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { referenceList, withCitations } from '#domain/notes/citations'
import { actHeading, outlineToMarkdown } from './outline-text'
import { writeParagraphs } from './text-writer'

export interface TextOptions {
  /** What to write; the whole script when absent. */
  paragraphs?: readonly Paragraph[]
  imageBase?: string
}

/** The footnotes that a text names, in its order, as they are read. */
function footnotesOf(document: Document, paragraphs: readonly Paragraph[]): Paragraph[] {
  const cited = paragraphs.flatMap((paragraph) =>
    richtextKeys(paragraph).flatMap((field) =>
      (richTextOf(paragraph, field)?.ranges ?? []).flatMap(({ attrs }) => attrs.footnote ?? []),
    ),
  )
  return paragraphsOfOrder({ document }, undefined, [...new Set(cited)]).map((each) => withCitations(document, each))
}

/** A document as Fountain text, or as Markdown when it is prose, with its footnotes and what they cite behind it. */
export function documentToMarkdown(
  document: Document,
  { paragraphs = paragraphsOfOrder({ document }), imageBase }: TextOptions = {},
): string {
  const footnotes = footnotesOf(document, paragraphs)
  const context = {
    paragraphs: document.paragraphs,
    footnoteNumbers: Object.fromEntries(footnotes.map(({ id }, index) => [id, index + 1])),
    ...(imageBase !== undefined && { imageBase }),
  }
  const isProse = document.format?.defaultKind === 'general'
  // Text without an element, as other programs bring it along, is read back as what happens.
  const lines = isProse
    ? paragraphs
    : paragraphs.map((paragraph) => (paragraph.kind === 'general' ? { ...paragraph, kind: 'action' } : paragraph))
  const parts = [lines, footnotes, referenceList(document, paragraphs)].map((part) => writeParagraphs(part, context))
  return parts
    .filter((part) => part)
    .join('\n\n')
    .replace(/^\n+/, '')
}

/** Notes, or other containers, each with what it holds. */
const notesSectionToMarkdown = (document: Document, title: string, notes: readonly Paragraph[]): string =>
  [
    `## ${title}\n`,
    ...notes.map((note) => {
      const name = note.title?.text || note.name
      const children = writeParagraphs(paragraphsOfOrder({ document }, childOrder(note.id)), {
        paragraphs: document.paragraphs,
      })
      return [
        actHeading(note),
        name ? `*${name}*\n` : '',
        note.content?.text ? `${note.content.text}\n\n` : '',
        children ? `${children}\n\n` : '',
      ].join('')
    }),
  ].join('\n')

const sectionRule = '\n\n---\n\n'

/** What a script may bring along with its text. */
export type TextSection = 'outline' | 'notes' | 'stash'

const sectionWriters: Readonly<Record<TextSection, (document: Document) => string>> = {
  outline: (document) => outlineToMarkdown(document),
  notes: (document) => containersToMarkdown(document, 'Notes', 'notes'),
  stash: (document) => containersToMarkdown(document, 'Stash', 'stash'),
}

function containersToMarkdown(document: Document, title: string, order: string): string {
  const containers = paragraphsOfOrder({ document }, ['document', order])
  return containers.length ? notesSectionToMarkdown(document, title, containers) : ''
}

/** The sections that a document has something for. */
export const textSections = (document: Document): TextSection[] =>
  (Object.keys(sectionWriters) as TextSection[]).filter((section) => sectionWriters[section](document).trim())

/** The script, and behind it the sections that are wanted and not empty. */
export const documentToMarkdownSections = (
  document: Document,
  sections: readonly TextSection[],
  options: TextOptions = {},
): string =>
  [documentToMarkdown(document, options), ...sections.map((section) => sectionWriters[section](document))]
    .filter((text, index) => index === 0 || text.trim())
    .join(sectionRule)

/** The words alone, as they are shown. */
const paragraphsToPlainText = (paragraphs: readonly Paragraph[]): string =>
  paragraphs
    .map((paragraph) => {
      const text = richtextKeys(paragraph)
        .map((field) => paragraphPlainText(paragraph, field))
        .filter((line) => line)
        .join('\n')
      return capsKinds.has(paragraph.kind) ? text.toUpperCase() : text
    })
    .join('\n\n')

/** A piece of the text with its footnotes, which stand behind it under their numbers. */
export function pieceToPlainText(document: Document, paragraphs: readonly Paragraph[]): string {
  const footnotes = footnotesOf(document, paragraphs)
  const signs = new Map(footnotes.map(({ id }, index) => [id, `[${index + 1}]`]))
  const signOf = (id: Id) => signs.get(id) ?? ''
  return [
    paragraphsToPlainText(paragraphs.map((paragraph) => footnotesAsText(paragraph, signOf))),
    ...footnotes.map((footnote) => `${signOf(footnote.id)} ${paragraphsToPlainText([footnote])}`),
  ].join('\n\n')
}

/** The same as a text of its own, with the list of what it cites. */
export function documentToPlainText(document: Document, paragraphs = paragraphsOfOrder({ document })): string {
  const references = referenceList(document, paragraphs)
  const text = pieceToPlainText(document, paragraphs)
  return references.length > 0 ? `${text}\n\n${paragraphsToPlainText(references)}` : text
}

function footnotesAsText(paragraph: Paragraph, signOf: (id: Id) => string): Paragraph {
  const { content } = paragraph
  if (!content?.ranges) return paragraph
  const markers = content.ranges.filter(({ attrs }) => attrs.footnote)
  return {
    ...paragraph,
    content: markers.reduceRight(
      (text, { start: pos, attrs }) =>
        insertWithMarks(deleteRange(text, { pos, delete: '*' }), { pos, insert: signOf(attrs.footnote!) }),
      content,
    ),
  }
}
