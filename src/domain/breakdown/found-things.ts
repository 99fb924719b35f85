import { type Document, type Paragraph, richTextOf, richtextKeys } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Breakdown, marksAndNames, type Occurrence } from './breakdown'
import { insert, mark } from './steps'
import { entityNameKey, nameKeyOf, newTagging, type Tagging, taggingsByName, taggingsOrder } from './taggings'

// The assistant tags too. What it finds are taggings of their own, each with the run that found it, also where somebody has
// tagged the same thing: then they count as that one. So a run can go again, and takes nothing along that people did.

/** Something that a scene needs, in the words of its text. */
export interface FoundThing {
  name: string
  category: Id
}

const spoken = new Set(['character', 'parenthetical', 'dialogue', 'dual'])

const overlaps = (one: Occurrence, other: Occurrence): boolean =>
  one.paragraphId === other.paragraphId && one.field === other.field && one.start < other.end && other.start < one.end

const isPartOfWord = (letter: string | undefined): boolean => letter !== undefined && /[\p{L}\p{N}]/u.test(letter)

/** Wherever a text has these words, whatever their case. */
function placesOf(paragraph: Paragraph, words: string): Occurrence[] {
  const wanted = words.toLowerCase()
  return richtextKeys(paragraph).flatMap((field) => {
    const text = richTextOf(paragraph, field)?.text.toLowerCase() ?? ''
    const found: Occurrence[] = []
    for (let start = text.indexOf(wanted); start >= 0; start = text.indexOf(wanted, start + 1)) {
      const end = start + wanted.length
      if (!isPartOfWord(text[start - 1]) && !isPartOfWord(text[end]))
        found.push({ paragraphId: paragraph.id, field, start, end })
    }
    return found
  })
}

/** Where one would mark it: in what is to be seen, else where it is spoken of first. */
function wordsFor(paragraphs: readonly Paragraph[], name: string): Occurrence[] {
  const seen = paragraphs.filter(({ kind }) => !spoken.has(kind)).flatMap((paragraph) => placesOf(paragraph, name))
  if (seen.length > 0) return seen
  const heard = paragraphs.filter(({ kind }) => kind !== 'character')
  return heard.flatMap((paragraph) => placesOf(paragraph, name)).slice(0, 1)
}

/** Marks what was found in a scene. Words that stand for something already are left alone, and so is what isn't there. */
export function tagFoundOps(
  document: Document,
  paragraphIds: readonly Id[],
  things: readonly FoundThing[],
  runId: Id,
): ParagraphOp[] {
  const paragraphs = paragraphIds.flatMap((id) => document.paragraphs[id] ?? [])
  const taken = paragraphs.flatMap((paragraph) => marksAndNames(paragraph).marks.map(({ occurrence }) => occurrence))
  const own = new Map<string, Id>()
  for (const id of document.production?.['taggings'] ?? []) {
    const tagging = document.paragraphs[id] as Paragraph & Tagging
    if (tagging?.foundBy === runId) own.set(nameKeyOf(tagging), id)
  }
  const known = taggingsByName(document)
  const taggings: Paragraph[] = []
  const marks: ParagraphOp[] = []
  // "The red car" is no car of its own.
  for (const { name, category } of things.toSorted((a, b) => b.name.length - a.name.length)) {
    const places = wordsFor(paragraphs, name).filter((place) => !taken.some((other) => overlaps(place, other)))
    if (places.length === 0) continue
    taken.push(...places)
    const key = entityNameKey(category, name)
    if (!own.has(key)) {
      const tagging = newTagging(name, {
        category,
        foundBy: runId,
        ...(known.has(key) && { mergedInto: known.get(key)!.id }),
      })
      own.set(key, tagging.id)
      taggings.push(tagging)
    }
    marks.push(...mark(places, own.get(key)))
  }
  return [...insert(document, taggings), ...marks]
}

interface Found {
  taggings: readonly (Paragraph & Tagging)[]
  occurrences: readonly Occurrence[]
}

/** What a run has tagged, as far as it is still there. */
export function foundBy(document: Document, runId: Id): Found {
  const taggings = (document.production?.['taggings'] ?? [])
    .map((id) => document.paragraphs[id] as (Paragraph & Tagging) | undefined)
    .filter((tagging) => tagging !== undefined)
    .filter((tagging) => tagging.foundBy === runId)
  if (taggings.length === 0) return { taggings, occurrences: [] }
  const ids = new Set(taggings.map(({ id }) => id))
  const occurrences = document.order
    .flatMap((id) => document.paragraphs[id] ?? [])
    .flatMap((paragraph) => marksAndNames(paragraph).marks)
    .flatMap(({ taggingId, occurrence }) => (ids.has(taggingId) ? occurrence : []))
  return { taggings, occurrences }
}

/** Whether somebody has said more of it than its name. */
const isDescribed = ({ sceneIds = {}, description, images = [] }: Tagging): boolean =>
  Object.values(sceneIds).some(Boolean) || images.length > 0 || Boolean(description?.text.trim())

/** Takes away what a run has tagged. A thing stays where people have named it in a scene or described it. */
export function removeFoundOps(document: Document, { scenes }: Breakdown, runId: Id): ParagraphOp[] {
  const { taggings, occurrences } = foundBy(document, runId)
  const gone = taggings.filter((tagging) => !isDescribed(tagging))
  const ids = new Set(taggings.map(({ id }) => id))
  // Nobody has begun with a scene in which nothing else is tagged.
  const left = [...scenes].flatMap(([id, { taggingIds, namedIds }]) => {
    const tagged = taggingIds.filter((taggingId) => !namedIds.includes(taggingId))
    const isOnlyFound = tagged.length > 0 && tagged.every((taggingId) => ids.has(taggingId))
    return isOnlyFound && document.paragraphs[id]?.breakdownStatus === 'tagged' ? id : []
  })
  return [
    ...mark(occurrences, undefined),
    ...taggings
      .filter(isDescribed)
      .map(({ id }): ParagraphOp => ['set-fields', { id, old: { foundBy: runId }, new: { foundBy: undefined } }]),
    ...(gone.length > 0 ? [['remove-paragraphs-after', { orderPath: taggingsOrder, paragraphs: gone }] as const] : []),
    ...left.map(
      (id): ParagraphOp => [
        'set-fields',
        { id, old: { breakdownStatus: 'tagged' }, new: { breakdownStatus: undefined } },
      ],
    ),
  ]
}
