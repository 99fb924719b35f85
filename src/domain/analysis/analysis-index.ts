import { storyElementName } from '#domain/document/paragraph'
import { descendantIds } from '#domain/document/queries'
import type { Document, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keepOld, keepOldValues } from '#domain/layout/keep-old'

/** What the links between paragraphs and story elements say about one of them. */
export interface IndexEntry {
  /** The ids that the paragraph refers to. */
  references?: readonly Id[]
  /** The paragraphs that refer to this id. */
  referencedBy?: ReadonlySet<Id>
  /** Of beats: whether something in the stash belongs to it. */
  stashLinked?: boolean
  /** Of beats: the colours of its storylines and notes, and of its characters. */
  storylineColors?: ReadonlySet<string>
  linkedCharacterColors?: ReadonlySet<string | undefined>
}

export interface AnalysisIndex {
  paragraphs?: Readonly<Record<Id, IndexEntry>>
  /** Names of the document's story elements in lower case. */
  names?: { locations: ReadonlySet<string>; characters: ReadonlySet<string> }
  characterColors?: Readonly<Record<string, string | undefined>>
}

/** Beats to which something in the stash belongs. */
function stashLinkedBeats(document: Document): Set<Id> {
  const beats = new Set<Id>()
  for (const id of document.stash ?? []) {
    for (const beat of document.paragraphs[id]?.beatIds ?? []) beats.add(beat)
    for (const child of descendantIds({ document }, id)) {
      const beat = document.paragraphs[child]?.beatId
      if (beat) beats.add(beat)
    }
  }
  return beats
}

const colorsOf = (paragraphs: readonly Paragraph[], ...kinds: string[]) =>
  paragraphs.filter(({ kind }) => kinds.includes(kind)).map(({ color }) => color)

/**
 * Which paragraphs and story elements are linked with each other, and what follows for colours and names. Whatever
 * says the same as in the previous index is the same object. `bible` is
 * the document of the series that the script belongs to; its elements can be referred to as well.
 */
export function updateAnalysisIndex(document: Document, previous: AnalysisIndex = {}, bible?: Document): AnalysisIndex {
  const stashLinked = stashLinkedBeats(document)
  const entries: Record<Id, IndexEntry> = {}
  const referencedBy: Record<Id, Set<Id>> = {}
  const locations = new Set<string>()
  const characters = new Set<string>()
  const characterColors: Record<string, string | undefined> = {}

  for (const paragraph of Object.values(document.paragraphs)) {
    const { id, kind, title, color } = paragraph
    const references = Object.keys(paragraph.references ?? {}).filter((target) => paragraph.references?.[target])
    for (const target of references) (referencedBy[target] ??= new Set()).add(id)
    if (references.length) entries[id] = { references }
    if (kind === 'outline/location' && title?.text.trim()) locations.add(title.text.toLowerCase())
    const name = kind === 'outline/character' ? storyElementName(paragraph) : ''
    if (name.trim()) {
      characters.add(name)
      characterColors[name] = color
    }
    if (kind === 'outline/beat') {
      const targets = references.flatMap((target) => document.paragraphs[target] ?? bible?.paragraphs[target] ?? [])
      const linkedCharacterColors = new Set(colorsOf(targets, 'outline/character'))
      entries[id] = {
        ...entries[id],
        stashLinked: stashLinked.has(id),
        storylineColors: new Set(
          colorsOf(targets, 'outline/plot', 'document/note').filter((each) => each !== undefined),
        ),
        ...(linkedCharacterColors.size && { linkedCharacterColors }),
      }
    }
  }
  for (const [id, sources] of Object.entries(referencedBy)) entries[id] = { ...entries[id], referencedBy: sources }

  return keepOld(previous, {
    ...(Object.keys(entries).length && { paragraphs: keepOldValues(previous.paragraphs, entries) }),
    ...((locations.size || characters.size) && { names: keepOld(previous.names, { locations, characters }) }),
    ...(characters.size && { characterColors: keepOld(previous.characterColors, characterColors) }),
  })
}
