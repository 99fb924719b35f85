import {
  cueParts,
  type Document,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  richTextOf,
  richtextKeys,
  sceneHeadingParts,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { entityNameKey, nameKeyOf, type Tagging, taggingById, taggingsOf } from './taggings'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of scenes: how far their breakdown is; absent: not begun. */
    breakdownStatus?: 'tagged' | 'done'
    scriptDay?: string
    synopsis?: string
  }
}

/** A run of marked text. */
export interface Occurrence {
  paragraphId: Id
  field: string
  start: number
  end: number
}

/** Where a tagging is, in the order of the script. */
export interface TaggingPlaces {
  sceneIds: readonly Id[]
  occurrences: readonly Occurrence[]
}

/** A role or a set that the script names and nobody has tagged. */
export interface Suggestion {
  key: string
  name: string
  category: Id
}

export interface SceneBreakdown {
  taggingIds: readonly Id[]
  /** Those of them that are there only because the scene names them. */
  namedIds: readonly Id[]
  suggestions: readonly Suggestion[]
}

export interface Breakdown {
  /** Only those that are somewhere; a tagging whose words were cut comes back with them. */
  places: ReadonlyMap<Id, TaggingPlaces>
  scenes: ReadonlyMap<Id, SceneBreakdown>
}

/** The categories whose things are known by their names. */
export interface NamedCategories {
  cast?: Id | undefined
  set?: Id | undefined
}

interface Reading {
  marks: readonly { taggingId: Id; occurrence: Occurrence }[]
  /** Who speaks, or where the scene is; also as call sheets have it. */
  names: readonly { name: string; asListed: string; occurrence: Occurrence }[]
}

const nothing: Reading = { marks: [], names: [] }

/** Paragraphs never change in place, so each is read once. */
const readings = new WeakMap<Paragraph, Reading>()

function marksIn(paragraph: Paragraph): Reading['marks'] {
  return richtextKeys(paragraph).flatMap((field) =>
    (richTextOf(paragraph, field)?.ranges ?? []).flatMap(({ start, end, attrs }) => {
      const taggingId = attrs['production-tagging']
      return taggingId ? [{ taggingId, occurrence: { paragraphId: paragraph.id, field, start, end } }] : []
    }),
  )
}

/** Names as call sheets have them, whatever the script's case. */
const asName = (text: string) => text.replace(/(^|[\s\-.(]|['’](?=\p{L}{2}))\p{L}/gu, (letter) => letter.toUpperCase())

const cueName = (text: string) => cueParts(text).name
const placeName = (text: string) => sceneHeadingParts(text).location

const namedFields: Readonly<Record<string, readonly [field: string, nameIn: (text: string) => string][]>> = {
  scene: [['content', placeName]],
  character: [['content', cueName]],
  dual: [
    ['character', cueName],
    ['rightCharacter', cueName],
  ],
}

function namesIn(paragraph: Paragraph): Reading['names'] {
  return (namedFields[paragraph.kind] ?? []).flatMap(([field, nameIn]) => {
    const text = paragraphPlainText(paragraph, field)
    const name = nameIn(text).trim()
    const start = Math.max(0, text.toLowerCase().indexOf(name.toLowerCase()))
    const occurrence = { paragraphId: paragraph.id, field, start, end: start + name.length }
    return name === '' ? [] : [{ name, asListed: asName(name), occurrence }]
  })
}

/** What is marked in a paragraph, and what it names. */
export function marksAndNames(paragraph: Paragraph): Reading {
  let reading = readings.get(paragraph)
  if (!reading) {
    const found = { marks: marksIn(paragraph), names: namesIn(paragraph) }
    readings.set(paragraph, (reading = found.marks.length + found.names.length > 0 ? found : nothing))
  }
  return reading
}

export const covers = (outer: Occurrence, { field, start, end }: Occurrence): boolean =>
  outer.field === field && outer.start <= start && outer.end >= end

/** Where everything is that a script's film needs, and what it names without anybody having said so. */
export function breakdownOf(document: Document, categories: NamedCategories): Breakdown {
  const taggings = taggingsOf(document)
  const byName = new Map(taggings.toReversed().map((tagging) => [nameKeyOf(tagging), tagging]))
  const places = new Map<Id, { sceneIds: Set<Id>; occurrences: Occurrence[] }>()
  const scenes = new Map<Id, { taggingIds: Set<Id>; namedIds: Set<Id>; suggestions: Map<string, Suggestion> }>()
  const placesOf = ({ id }: Tagging) => {
    const found = places.get(id) ?? { sceneIds: new Set(), occurrences: [] }
    places.set(id, found)
    return found
  }
  const wholeScenes = new Map<Id, Tagging[]>()
  for (const id of document.production?.['taggings'] ?? []) {
    const tagging = taggingById(document, id)
    const { sceneIds } = (document.paragraphs[id] ?? {}) as Partial<Tagging>
    for (const sceneId in sceneIds)
      if (tagging) wholeScenes.set(sceneId, [...(wholeScenes.get(sceneId) ?? []), tagging])
  }

  let sceneId: Id | undefined
  const addToScene = (tagging: Tagging, isNamed = false) => {
    if (sceneId === undefined) return
    placesOf(tagging).sceneIds.add(sceneId)
    const { taggingIds, namedIds } = scenes.get(sceneId)!
    if (!isNamed) namedIds.delete(tagging.id)
    else if (!taggingIds.has(tagging.id)) namedIds.add(tagging.id)
    taggingIds.add(tagging.id)
  }
  for (const paragraph of paragraphsOfOrder({ document })) {
    if (paragraph.kind === 'scene') {
      sceneId = paragraph.omitted ? undefined : paragraph.id
      if (sceneId !== undefined)
        scenes.set(sceneId, { taggingIds: new Set(), namedIds: new Set(), suggestions: new Map() })
      for (const tagging of wholeScenes.get(paragraph.id) ?? []) addToScene(tagging)
    }
    const { marks, names } = marksAndNames(paragraph)
    for (const { taggingId, occurrence } of marks) {
      const tagging = taggingById(document, taggingId)
      if (!tagging) continue
      placesOf(tagging).occurrences.push(occurrence)
      addToScene(tagging)
    }
    const category = paragraph.kind === 'scene' ? categories.set : categories.cast
    if (category === undefined || sceneId === undefined) continue
    for (const { name, asListed, occurrence } of names) {
      // Marked as somebody, it is nobody else, whatever it says.
      const isMarked = marks.some(
        (mark) => covers(mark.occurrence, occurrence) && taggingById(document, mark.taggingId)?.category === category,
      )
      if (isMarked) continue
      const key = entityNameKey(category, name)
      const known = byName.get(key)
      if (known) addToScene(known, true)
      else scenes.get(sceneId)!.suggestions.set(key, { key, category, name: asListed })
    }
  }
  return {
    places: new Map([...places].map(([id, found]) => [id, { ...found, sceneIds: [...found.sceneIds] }])),
    scenes: new Map(
      [...scenes].map(([id, { taggingIds, namedIds, suggestions }]) => [
        id,
        { taggingIds: [...taggingIds], namedIds: [...namedIds], suggestions: [...suggestions.values()] },
      ]),
    ),
  }
}
