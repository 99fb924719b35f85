/*
 * Gathers the paragraphs of an outline section by section and writes them as Markdown.
 * outlineToMarkdown fetches the items of a section, then turns the title and content of each into
 * text, as far as the choice asks for them. The title of an act travels on its first beat, where
 * actHeading picks it up again.
 */
import { inWordsOf } from '#domain/document/edition-words'
import { type OwnWord, ownWords } from '#domain/document/own-words'
import { richTextOf } from '#domain/document/paragraph'
import { paragraphsOfOrder } from '#domain/document/queries'
import type { Document, Edition, Paragraph } from '#domain/document/types'
import { actTitles, readBoard } from '#domain/outline/board'
import { contentToMarkdown } from './inline-writer'

/** What can be told of each part of an outline. */
export const outlineFields = {
  beats: [
    'title',
    'description',
    'storyline-colors',
    'characters',
    'character-colors',
    'locations',
    'page-count',
    'page-number',
  ],
  scenes: ['title', 'description', 'character-colors', 'page-count', 'page-number'],
  characters: ['title', 'description'],
  storylines: ['title', 'description'],
  locations: ['title', 'description'],
} as const

export type OutlineSection = keyof typeof outlineFields
/**
 * The list for beats holds every field that the other sections use, so its members serve for all;
 * a field added to another section has to stand there too.
 */
export type OutlineField = (typeof outlineFields)['beats'][number]

/** Parts of an outline, each with what is wanted of it. */
export type OutlineChoice = Partial<Readonly<Record<OutlineSection, readonly OutlineField[]>>>

/** The beats as the story tells them; the first of each act bears its name, and those without a place come last. */
export function outlineBeats(
  document: Document | undefined,
  { withInbox = true, edition = 'velmorapro' }: { withInbox?: boolean; edition?: Edition } = {},
): Paragraph[] {
  const { acts, inbox } = readBoard({ document })
  const { language, say } = ownWords(document)
  const titles = actTitles(acts, inWordsOf(edition, say('Act'), language))
  const parts = acts.map(({ beats }, index) => ({ title: titles[index]!, beats }))
  // The act a beat carries itself is taken off and only the first beat of a part gets the title,
  // so each heading appears once; a part without beats leaves no trace of its title.
  return [...parts, ...(withInbox ? [{ title: say('Inbox'), beats: inbox }] : [])].flatMap(({ title, beats }) =>
    paragraphsOfOrder({ document }, undefined, beats).map(({ act: _act, ...beat }, index) =>
      index === 0 ? { ...beat, act: title } : beat,
    ),
  )
}

export const outlineItems = (document: Document | undefined, section: OutlineSection): Paragraph[] => {
  // Beats come with the defaults here, inbox included; outlineToMarkdown calls outlineBeats itself
  // to pass on its own settings.
  if (section === 'beats') return outlineBeats(document)
  return section === 'scenes'
    ? paragraphsOfOrder({ document }).filter(({ kind }) => kind === 'scene')
    : paragraphsOfOrder({ document }, ['document', 'outline', section])
}

export const actHeading = ({ act }: Paragraph): string => (act ? `### ${act}\n` : '')

/** The outline: story elements with their descriptions, then the beats in their acts. Without a choice it is all told. */
export function outlineToMarkdown(
  document: Document,
  {
    choice = outlineFields,
    withInbox = true,
    edition = 'velmorapro',
  }: { choice?: OutlineChoice; withInbox?: boolean; edition?: Edition } = {},
): string {
  const { paragraphs } = document
  const { language, say } = ownWords(document)
  const markdown = (paragraph: Paragraph, field: string) => {
    const text = richTextOf(paragraph, field)
    return text ? contentToMarkdown(text, { paragraphs }).trim() : ''
  }
  const section = (heading: OwnWord, name: OutlineSection, untitled = '') => {
    const fields = choice[name] ?? []
    const items = name === 'beats' ? outlineBeats(document, { withInbox, edition }) : outlineItems(document, name)
    // A section missing from the choice has no fields and is left out with its heading, as is one
    // without items.
    if (items.length === 0 || fields.length === 0) return []
    return [
      `## ${inWordsOf(edition, say(heading), language)}\n`,
      ...items.map((item) => {
        const title = fields.includes('title') ? markdown(item, 'title') || untitled : ''
        const text = fields.includes('description') ? markdown(item, 'content') : ''
        return actHeading(item) + (title && `*${title}*\n`) + (text && `${text}\n\n`)
      }),
    ]
  }
  return [
    ...section('Storylines', 'storylines'),
    ...section('Characters', 'characters'),
    ...section('Locations', 'locations'),
    ...section('Beats', 'beats', say('Untitled')),
  ].join('\n')
}
