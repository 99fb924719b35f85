import {
  childOrder,
  type Document,
  emptyRichText,
  type Paragraph,
  paragraphsOfOrder,
  type RichText,
  richText,
  richTextOf,
  type TextRange,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, formatPageLength } from '#domain/layout'

/** What can be said of an item of the outline. */
export const outlineFields = [
  'title',
  'description',
  'storyline-colors',
  'characters',
  'character-colors',
  'locations',
  'page-count',
  'page-number',
] as const
export type OutlineField = (typeof outlineFields)[number]

export const outlineSections = ['beats', 'scenes', 'characters', 'storylines', 'locations'] as const
export type OutlineSection = (typeof outlineSections)[number]

export interface OutlineOptions {
  /** The sections to print, each with its fields; everything when absent. */
  sections?: Readonly<Record<string, ReadonlySet<string>>>
  inboxBeats?: boolean
}

const titles: Readonly<Record<OutlineSection, string>> = {
  beats: 'Beats',
  scenes: 'Scenes',
  characters: 'Characters',
  storylines: 'Storylines',
  locations: 'Locations',
}

/** Texts one behind the other; marks stay on what they marked. */
function joined(parts: readonly RichText[], between: string): RichText {
  let text = ''
  const ranges: TextRange[] = []
  for (const part of parts.filter((own) => own.text)) {
    if (text) text += between
    for (const { start, end, attrs } of part.ranges ?? [])
      ranges.push({ start: start + text.length, end: end + text.length, attrs })
    text += part.text
  }
  return richText(text, ranges)
}

const plain = (text: string | undefined): RichText => ({ text: text ?? '' })
const dot = (color: string | undefined): RichText =>
  color ? { text: '●', ranges: [{ start: 0, end: 1, attrs: { 'text-color': color } }] } : emptyRichText

/** The outline of a script as a text of its own, to be printed as prose is. */
export function outlineDocument(
  document: Document,
  analysis: DocumentAnalysis,
  title: string,
  { sections, inboxBeats }: OutlineOptions = {},
): Document {
  const paragraphs: Paragraph[] = []
  const write = (kind: string, content: RichText) => {
    if (content.text) paragraphs.push({ id: `outline ${paragraphs.length}`, kind, content })
  }

  const linked = (item: Paragraph, kind: string) =>
    Object.keys(item.references ?? {}).flatMap((id) => {
      const target = document.paragraphs[id]
      return target?.kind === kind ? [target] : []
    })

  function writeItem(item: Paragraph, shows: (field: OutlineField) => boolean, name: RichText, text: RichText): void {
    const node = analysis.nodes[item.id]
    const withColor = (kind: string, names: boolean, colors: boolean) =>
      linked(item, kind).map((element) =>
        joined([colors ? dot(element.color) : emptyRichText, names ? plain(element.title?.text) : emptyRichText], ' '),
      )
    const facts = [
      ...withColor('outline/plot', shows('storyline-colors'), shows('storyline-colors')),
      ...withColor('outline/character', shows('characters'), shows('character-colors')),
      ...withColor('outline/location', shows('locations'), false),
      plain(node && shows('page-count') ? formatPageLength(node.lineUnits, { suffix: true })?.trim() : ''),
      plain(node && shows('page-number') ? `p. ${node.page + 1}` : ''),
    ]
    if (shows('title')) write('heading-3', name.text ? name : plain('Untitled'))
    write('general', joined(facts, '  ·  '))
    if (shows('description')) write('general', text)
  }

  /** The beats in their order; those that still lie in the inbox come last, if at all. */
  function beats(): Paragraph[] {
    const inbox = paragraphsOfOrder({ document }, ['document', 'outline', 'acts'])
      .filter((act) => act.inbox)
      .flatMap((act) => paragraphsOfOrder({ document }, childOrder(act.id, 'beats')))
    const placed = paragraphsOfOrder({ document }, ['document', 'outline', 'beats'])
    return [...placed.filter((beat) => !inbox.includes(beat)), ...(inboxBeats ? inbox : [])]
  }

  function writeScene(id: Id, shows: (field: OutlineField) => boolean): void {
    const [heading, first] = (analysis.nodes[id]?.paragraphIds ?? []).map((own) => document.paragraphs[own])
    if (heading) writeItem(heading, shows, heading.content ?? emptyRichText, first?.content ?? emptyRichText)
  }

  write('title', plain(title))
  for (const section of outlineSections) {
    const fields = sections ? sections[section] : new Set<string>(outlineFields)
    if (!fields?.size) continue
    const shows = (field: OutlineField) => fields.has(field)
    const heading = paragraphs.length
    write('heading-1', plain(titles[section]))
    if (section === 'scenes') for (const id of analysis.idsByKind['scene'] ?? []) writeScene(id, shows)
    else
      for (const item of section === 'beats'
        ? beats()
        : paragraphsOfOrder({ document }, ['document', 'outline', section])) {
        if (item.act) write('heading-2', plain(/^\d+$/.test(item.act) ? `Act ${item.act}` : item.act))
        writeItem(item, shows, richTextOf(item, 'title') ?? emptyRichText, item.content ?? emptyRichText)
      }
    // A heading above nothing.
    if (paragraphs.length === heading + 1) paragraphs.pop()
  }
  return {
    order: paragraphs.map(({ id }) => id),
    paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
  }
}
