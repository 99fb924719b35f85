import type { Document } from '#domain/document'
import {
  type OutlineChoice,
  type OutlineField,
  type OutlineSection,
  outlineFields,
  outlineItems,
} from '#domain/exchange'
import type { ExportOptions } from './types'

const words: readonly OutlineField[] = ['title', 'description']
const beat: readonly OutlineField[] = [...words, 'storyline-colors', 'characters', 'locations', 'page-number']

export const outlinePresets = {
  treatment: { beats: beat, characters: words, storylines: words, locations: words },
  outline: { beats: beat, scenes: [...words, 'page-count', 'page-number'] },
  'basic-outline': { beats: words },
} satisfies Record<string, OutlineChoice>

/** The parts of an outline that a document has something for. */
export const outlineSections = (document: Document | undefined): OutlineSection[] =>
  (Object.keys(outlineFields) as OutlineSection[]).filter((section) => outlineItems(document, section).length > 0)

/** Facts that name somebody or something of another part. */
const partNamed: Partial<Readonly<Record<OutlineField, OutlineSection>>> = {
  'storyline-colors': 'storylines',
  characters: 'characters',
  'character-colors': 'characters',
  locations: 'locations',
}

/** What can be told of a part: only what the document knows. */
export const knownFields = (document: Document | undefined, section: OutlineSection): OutlineField[] =>
  outlineFields[section].filter((field) => {
    const part = partNamed[field]
    return part === undefined || outlineItems(document, part).length > 0
  })

/** Somebody has planned the story, so that there is more to tell than what its scenes say. */
export const isPlanned = (document: Document | undefined): boolean =>
  outlineSections(document).some((section) => section !== 'scenes')

/** What was chosen, or what is usual for a script with or without a plan. */
export const outlineChoice = (document: Document | undefined, { outline }: ExportOptions): OutlineChoice =>
  outline ?? outlinePresets[isPlanned(document) ? 'treatment' : 'outline']
