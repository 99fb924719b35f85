import {
  cueParts,
  type Document,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  richTextOf,
  richtextKeys,
  sceneHeadingParts,
  titleCase,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { entityNameKey, type Tagging, taggingById, taggingsByName } from './taggings'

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
  /** Where it plays, as its heading says. */
  setId?: Id
  suggestions: readonly Suggestion[]
}

export interface Breakdown {
  /** Only those that are somewhere; a tagging whose words were cut comes back with them. */
  places: ReadonlyMap<Id, TaggingPlaces>
  scenes: ReadonlyMap<Id, SceneBreakdown>
}

/** The categories whose things are known by their names. */
export interface NamedCategories {
  cast?: Id
  set?: Id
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
    return name === '' ? [] : [{ name, asListed: titleCase(name), occurrence }]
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

/** All things of a film. The same object as long as none of them changes. */
interface Things {
  readonly paragraphs: readonly (Paragraph | undefined)[]
  readonly categories: NamedCategories
  readonly byName: ReadonlyMap<string, Tagging>
  /** Those that somebody gave to a scene as a whole. */
  readonly ofScene: ReadonlyMap<Id, readonly Tagging[]>
  /** Those that were tagged because a scene names them: they are there as long as it does. */
  readonly namedIn: ReadonlyMap<Id, readonly Tagging[]>
}

const allThings = new WeakMap<readonly Id[], Things>()
const noIds: readonly Id[] = []

const sameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, index) => item === b[index])

function thingsOf(document: Document, { cast, set }: NamedCategories): Things {
  const ids = document.production?.['taggings'] ?? noIds
  const paragraphs = ids.map((id) => document.paragraphs[id])
  const known = allThings.get(ids)
  const isForThese = known?.categories.cast === cast && known?.categories.set === set
  if (known && isForThese && sameList(known.paragraphs, paragraphs)) return known
  const ofScene = new Map<Id, Tagging[]>()
  const namedIn = new Map<Id, Tagging[]>()
  for (const [index, id] of ids.entries()) {
    const tagging = taggingById(document, id)
    const { sceneIds = {} } = (paragraphs[index] ?? {}) as Partial<Tagging>
    for (const sceneId in sceneIds) {
      const list = sceneIds[sceneId] === 'named' ? namedIn : ofScene
      if (tagging) list.set(sceneId, [...(list.get(sceneId) ?? []), tagging])
    }
  }
  const things = { paragraphs, categories: { cast, set }, byName: taggingsByName(document), ofScene, namedIn }
  allThings.set(ids, things)
  return things
}

/** A scene with all its paragraphs, or what stands before the first one. */
interface Section {
  readonly paragraphs: readonly Paragraph[]
  things: Things
  /** What each mark in it stood for, and what each name. */
  readonly markedThings: ReadonlyMap<Id, Tagging | undefined>
  readonly named: ReadonlyMap<string, Id | undefined>
  /** Absent: nothing in it is in a scene. */
  readonly sceneId: Id | undefined
  readonly marked: readonly (readonly [taggingId: Id, occurrence: Occurrence])[]
  readonly scene: SceneBreakdown
}

/** By their first paragraph: after a letter only its own scene is read again. */
const sections = new WeakMap<Paragraph, Section>()

function readSection(document: Document, things: Things, paragraphs: readonly Paragraph[]): Section {
  const [heading] = paragraphs as readonly [Paragraph]
  const sceneId = heading.kind === 'scene' && !heading.omitted ? heading.id : undefined
  const { categories, byName, ofScene, namedIn } = things
  const marked: [Id, Occurrence][] = []
  const taggingIds = new Set(sceneId === undefined ? [] : ofScene.get(sceneId)?.map(({ id }) => id))
  const accepted = new Set(sceneId === undefined ? [] : namedIn.get(sceneId)?.map(({ id }) => id))
  const namedIds = new Set<Id>()
  const suggestions = new Map<string, Suggestion>()
  const markedThings = new Map<Id, Tagging | undefined>()
  let setId: Id | undefined
  const named = new Map<string, Id | undefined>()
  for (const paragraph of paragraphs) {
    const { marks, names } = marksAndNames(paragraph)
    for (const { taggingId, occurrence } of marks) {
      const tagging = taggingById(document, taggingId)
      markedThings.set(taggingId, tagging)
      if (!tagging) continue
      marked.push([tagging.id, occurrence])
      namedIds.delete(tagging.id)
      taggingIds.add(tagging.id)
    }
    const category = paragraph.kind === 'scene' ? categories.set : categories.cast
    if (category === undefined) continue
    for (const { name, asListed, occurrence } of names) {
      // Marked as somebody, it is nobody else, whatever it says.
      const meant = marks
        .filter((mark) => covers(mark.occurrence, occurrence))
        .map(({ taggingId }) => taggingById(document, taggingId))
        .find((tagging) => tagging?.category === category)
      const key = entityNameKey(category, name)
      const known = byName.get(key)
      if (category === categories.set) setId = (meant ?? known)?.id
      if (meant) continue
      named.set(key, known?.id)
      if (!known) suggestions.set(key, { key, category, name: asListed })
      else if (!taggingIds.has(known.id)) {
        if (!accepted.has(known.id)) namedIds.add(known.id)
        taggingIds.add(known.id)
      }
    }
  }
  const scene = {
    taggingIds: [...taggingIds],
    namedIds: [...namedIds],
    ...(setId !== undefined && { setId }),
    suggestions: [...suggestions.values()],
  }
  return { paragraphs, things, markedThings, named, sceneId, marked, scene }
}

/** Whether the section would be read the same with these things: a new one concerns few scenes. */
function isStillRight(document: Document, section: Section, things: Things): boolean {
  const { things: before, sceneId = '', markedThings, named } = section
  if (before === things) return true
  const { cast, set } = things.categories
  if (before.categories.cast !== cast || before.categories.set !== set) return false
  for (const list of ['ofScene', 'namedIn'] as const)
    if (!sameList(before[list].get(sceneId) ?? noIds, things[list].get(sceneId) ?? noIds)) return false
  for (const [id, thing] of markedThings) if (taggingById(document, id) !== thing) return false
  for (const [key, id] of named) if (things.byName.get(key)?.id !== id) return false
  section.things = things
  return true
}

function sectionsOf(document: Document, things: Things): Section[] {
  const all = paragraphsOfOrder({ document })
  const starts = all.flatMap(({ kind }, index) => (index === 0 || kind === 'scene' ? index : []))
  return starts.map((start, index) => {
    const paragraphs = all.slice(start, starts[index + 1])
    const known = sections.get(paragraphs[0]!)
    if (known && sameList(known.paragraphs, paragraphs) && isStillRight(document, known, things)) return known
    const section = readSection(document, things, paragraphs)
    sections.set(paragraphs[0]!, section)
    return section
  })
}

/** Where everything is that a script's film needs, and what it names without anybody having said so. */
export function breakdownOf(document: Document, categories: NamedCategories): Breakdown {
  const places = new Map<Id, { sceneIds: Id[]; occurrences: Occurrence[] }>()
  const scenes = new Map<Id, SceneBreakdown>()
  const placesOf = (taggingId: Id) => {
    let found = places.get(taggingId)
    if (!found) places.set(taggingId, (found = { sceneIds: [], occurrences: [] }))
    return found
  }
  for (const { sceneId, marked, scene } of sectionsOf(document, thingsOf(document, categories))) {
    for (const [taggingId, occurrence] of marked) placesOf(taggingId).occurrences.push(occurrence)
    if (sceneId === undefined) continue
    scenes.set(sceneId, scene)
    for (const taggingId of scene.taggingIds) placesOf(taggingId).sceneIds.push(sceneId)
  }
  return { places, scenes }
}
