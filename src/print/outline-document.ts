/*
 * Writes an outline as a flat list of paragraphs, section by section. Titles, order and links come
 * from the document, while pages, lengths, scenes and speakers come from its analysis, so the two
 * must match. Scenes and outline elements are brought to the same shape, a name and a text, and
 * then share one way of being written. Empty lines are dropped on the way, and so are sections
 * that end up with nothing but their heading.
 */
import {
  type Document,
  type Edition,
  type ElementFormat,
  emptyRichText,
  formatSceneNumber,
  inWordsOf,
  type OwnWord,
  ownWords,
  type Paragraph,
  paragraphsOfOrder,
  type RichText,
  richText,
  richTextOf,
  type TextRange,
} from '#domain/document'
import { type OutlineField, type OutlineSection, outlineBeats, outlineFields } from '#domain/exchange'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, formatPageLength, pageLabel } from '#domain/layout'
import { lookUp } from '#domain/look-up'
import { namesOfElement } from '#domain/outline'
import { capitals } from './text-runs'

export interface OutlineOptions {
  /** The sections to print, each with its fields; everything when absent. */
  sections?: Readonly<Record<string, ReadonlySet<string>>>
  /**
   * Beats that are not yet placed are left out unless this is true.
   */
  inboxBeats?: boolean
  edition?: Edition
}

const titles: Readonly<Record<OutlineSection, OwnWord>> = {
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
  // Empty parts are skipped before joining, so no separator is left over at the start, at the end
  // or between two gaps.
  for (const part of parts.filter((own) => own.text)) {
    if (text) text += between
    // Must run after the separator is added and before the part itself, since the length so far is
    // the part's start. With '● Mara' (6 characters) and a separator of 5, a dot that was at 0 to
    // 1 in the next part moves to 11 to 12.
    for (const { start, end, attrs } of part.ranges ?? [])
      ranges.push({ start: start + text.length, end: end + text.length, attrs })
    text += part.text
  }
  return richText(text, ranges)
}

const plain = (text: string | undefined): RichText => ({ text: text ?? '' })
/**
 * The range covers the dot only, so a name joined to it keeps the colour of the text.
 */
const dot = (color: string | undefined): RichText =>
  color ? { text: '●', ranges: [{ start: 0, end: 1, attrs: { 'text-color': color } }] } : emptyRichText

/** The outline of a script as a text of its own, to be printed as prose is. */
export function outlineDocument(
  document: Document,
  analysis: DocumentAnalysis,
  title: string,
  { sections, inboxBeats, edition = 'velmorapro' }: OutlineOptions = {},
): Document {
  const { language, say } = ownWords(document)
  const paragraphs: Paragraph[] = []
  // Empty content writes nothing and uses up no id; callers can pass lines that may turn out
  // empty.
  const write = (kind: string, content: RichText, format?: ElementFormat) => {
    if (content.text) paragraphs.push({ id: `outline ${paragraphs.length}`, kind, content, ...(format && { format }) })
  }

  // References to paragraphs that are gone or of another kind are passed over.
  const linked = (item: Paragraph, kind: string) =>
    Object.keys(item.references ?? {}).flatMap((id) => {
      const target = document.paragraphs[id]
      return target?.kind === kind ? [target] : []
    })

  // Name and colour are chosen separately: the result can be '● Mara', 'Mara', a dot alone, or
  // empty when neither is shown.
  const element = (own: Pick<Paragraph, 'color' | 'title'>, hasName: boolean, hasColor: boolean) =>
    joined([hasColor ? dot(own.color) : emptyRichText, hasName ? plain(own.title?.text) : emptyRichText], ' ')

  /** Who speaks in a scene, as far as the outline has a colour for them. */
  const speakersOf = (sceneId: Id) =>
    paragraphsOfOrder({ document }, ['document', 'outline', 'characters']).filter((character) =>
      [...namesOfElement(character)].some((name) => lookUp(analysis.characters, name)?.sceneIds.includes(sceneId)),
    )

  function writeItem(item: Paragraph, shows: (field: OutlineField) => boolean, name: RichText, text: RichText): void {
    const node = analysis.nodes[item.id]
    // A scene names those who speak in it, according to the analysis; other items name the
    // characters they refer to.
    const characters = item.kind === 'scene' ? speakersOf(item.id) : linked(item, 'outline/character')
    const showsPlots = shows('storyline-colors')
    // Facts that aren't asked for, or that the analysis has no node for, become empty texts and
    // vanish when joined.
    const facts = [
      ...linked(item, 'outline/plot').map((own) => element(own, showsPlots, showsPlots)),
      ...characters.map((own) => element(own, shows('characters'), shows('character-colors'))),
      ...linked(item, 'outline/location').map((own) => element(own, shows('locations'), false)),
      plain(node && shows('page-count') ? formatPageLength(node.lineUnits, { suffix: true })?.trim() : ''),
      plain(node && shows('page-number') ? `p. ${pageLabel(analysis, node.page)}` : ''),
    ]
    // The facts line gets its format only if a description follows, so this has to be known before
    // that line is written.
    const hasText = shows('description') && text.text
    if (shows('title')) write('heading-3', name.text ? name : plain(say('Untitled')))
    write('general', joined(facts, '  ·  '), hasText ? { keep: false } : undefined)
    if (hasText) write('general', text)
  }

  function writeScene(id: Id, shows: (field: OutlineField) => boolean): void {
    // The first paragraph is the scene's heading and the second serves as its description,
    // whatever its kind. A scene without a heading is not written.
    const [heading, first] = (analysis.nodes[id]?.paragraphIds ?? []).map((own) => document.paragraphs[own])
    if (!heading) return
    const number = formatSceneNumber(analysis.sceneNumbers[id] ?? {})
    // Number and heading are set apart by two spaces, as in '1  INT. HALL'; an empty number leaves
    // no gap.
    const name = plain(`${number && `${number}  `}${capitals(heading.content?.text ?? '')}`)
    writeItem(heading, shows, name, first?.content ?? emptyRichText)
  }

  write('title', plain(title))
  // Sections follow the order of outlineFields, not that of the sections asked for.
  for (const section of Object.keys(outlineFields) as OutlineSection[]) {
    // Without sections everything is shown. Once they are given, a section that is missing from
    // them or has no fields is skipped.
    const fields = sections ? sections[section] : new Set<string>(outlineFields[section])
    if (!fields?.size) continue
    const shows = (field: OutlineField) => fields.has(field)
    // The index that the heading is about to take. If the list is only one longer when the section
    // is done, the heading stands alone and is removed again.
    const heading = paragraphs.length
    // Translated first, then put into the words of the edition: 'Beats' is printed as 'Blocs' in a
    // French outline of the edition 'quorvel'.
    write('heading-1', plain(inWordsOf(edition, say(titles[section]), language)))
    if (section === 'scenes') for (const id of analysis.idsByKind['scene'] ?? []) writeScene(id, shows)
    else
      for (const item of section === 'beats'
        ? outlineBeats(document, { withInbox: inboxBeats === true, edition })
        : paragraphsOfOrder({ document }, ['document', 'outline', section])) {
        // Only an item that carries an act opens a new heading; those after it without one stay
        // beneath it.
        if (item.act) write('heading-2', plain(item.act))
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
