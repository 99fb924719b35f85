import { type Document, orderIds, type Paragraph } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'
import type { Breakdown, Occurrence, Suggestion } from './breakdown'
import { insert, link, mark } from './steps'
import { entityNameKey, nameKeyOf, newTagging, type Tagging, taggingById, taggingsOrder } from './taggings'

// Every edit is a list of operations for the document that it is given.

type Selection = Occurrence

/** Marks a text as a thing that there is already. */
export const tagTextOps = (selection: Selection, taggingId: Id): ParagraphOp[] => mark([selection], taggingId)

/** Whoever tags something in a scene has begun with it; taken back, that goes, too. */
export function begunOps({ paragraphs }: Document, sceneId: Id): ParagraphOp[] {
  const scene = paragraphs[sceneId]
  return scene && scene.breakdownStatus === undefined
    ? [['set-fields', { id: sceneId, old: {}, new: { breakdownStatus: 'tagged' } }]]
    : []
}

/** Marks a text as something new. */
export function tagAsNewOps(
  document: Document,
  selection: Selection,
  { name, category }: { name: string; category: Id },
): { taggingId: Id; ops: ParagraphOp[] } {
  const tagging = newTagging(name, { category })
  return { taggingId: tagging.id, ops: [...insert(document, [tagging]), ...mark([selection], tagging.id)] }
}

/** The same for what may have been found by the assistant: it becomes somebody's own with that, and stays when the rest goes. */
export function tagAsKnownOps(document: Document, selection: Selection, tagging: Tagging): ParagraphOp[] {
  if (tagging.foundBy === undefined) return tagTextOps(selection, tagging.id)
  const { content, category, id } = tagging
  const { taggingId, ops } = tagAsNewOps(document, selection, { name: content.text, category })
  return [...ops, ...mergeTaggingsOps(applyOps({ document }, ops).document!, taggingId, [id])]
}

/** A thing that a scene needs without any words for it. */
export const tagSceneOps = (taggingId: Id, sceneId: Id): ParagraphOp[] => [link(taggingId, 'sceneIds', sceneId, true)]

export const tagSceneAsNewOps = (
  document: Document,
  sceneId: Id,
  { name, category }: { name: string; category: Id },
): ParagraphOp[] => insert(document, [newTagging(name, { category, sceneIds: { [sceneId]: true } })])

export interface SuggestionInScene {
  sceneId: Id
  suggestion: Suggestion
}

/** What a script names becomes tagged, in this order and in the scenes that name it, as long as they do. */
export const acceptFoundOps = (document: Document, found: readonly SuggestionInScene[]): ParagraphOp[] =>
  insert(
    document,
    found.map(({ sceneId, suggestion: { name, category } }) =>
      newTagging(name, { category, sceneIds: { [sceneId]: 'named' } }),
    ),
  )

export const acceptSuggestionsOps = (
  document: Document,
  sceneId: Id,
  suggestions: readonly Suggestion[],
): ParagraphOp[] =>
  acceptFoundOps(
    document,
    suggestions.map((suggestion) => ({ sceneId, suggestion })),
  )

/** All taggings that count as this one. */
const mergedInto = (document: Document, taggingId: Id): (Paragraph & Tagging)[] =>
  orderIds({ document }, taggingsOrder).flatMap((id) =>
    taggingById(document, id)?.id === taggingId ? [document.paragraphs[id] as Paragraph & Tagging] : [],
  )

interface RemovedPart {
  paragraphIds?: readonly Id[]
  /** With all that is marked in it. */
  sceneId?: Id
  /** The paragraphs of that scene. */
  inScene?: ReadonlySet<Id>
}

/**
 * Takes a tagging off some paragraphs, off a scene or, without a part, away. It goes for good when it is nowhere any
 * more.
 */
export function removeTaggingOps(
  document: Document,
  { places }: Breakdown,
  taggingId: Id,
  { paragraphIds, sceneId, inScene }: RemovedPart = {},
): ParagraphOp[] {
  const { occurrences = [] } = places.get(taggingId) ?? {}
  const isWhole = !paragraphIds && sceneId === undefined
  const isMeant = ({ paragraphId }: Occurrence) =>
    isWhole || paragraphIds?.includes(paragraphId) === true || inScene?.has(paragraphId) === true
  const taggings = mergedInto(document, taggingId)
  const scenes = taggings.flatMap(({ id, sceneIds = {} }) => Object.keys(sceneIds).map((scene) => [id, scene] as const))
  const leftScenes = isWhole ? [] : scenes.filter(([, scene]) => scene !== sceneId)
  const unmarked = mark(occurrences.filter(isMeant), undefined)
  if (occurrences.every(isMeant) && leftScenes.length === 0)
    return [...unmarked, ['remove-paragraphs-after', { orderPath: taggingsOrder, paragraphs: taggings }]]
  return [
    ...unmarked,
    ...scenes.filter(([, scene]) => scene === sceneId).map(([id, scene]) => link(id, 'sceneIds', scene, false)),
  ]
}

/**
 * The others count as this one from now on, wherever they are. What was told of them is told of it, as far as nobody has
 * said anything else there.
 */
export function mergeTaggingsOps(document: Document, toId: Id, fromIds: readonly Id[]): ParagraphOp[] {
  const others = [...new Set(fromIds)].flatMap((id) => {
    const tagging = taggingById(document, id)
    return tagging && tagging.id !== toId ? tagging : []
  })
  const target = taggingById(document, toId)
  if (!target || others.length === 0) return []
  const { description, images, imageKey } = target
  const pictures = [...new Set([target, ...others].flatMap((tagging) => tagging.images ?? []))]
  const told = {
    description: [target, ...others].find((tagging) => tagging.description?.text.trim())?.description,
    images: pictures.length > 0 ? pictures : undefined,
    imageKey: [target, ...others].find((tagging) => tagging.imageKey)?.imageKey,
  }
  const isNew = told.description !== description || pictures.length > (images?.length ?? 0)
  return [
    ...others.map(
      ({ id, mergedInto }): ParagraphOp => ['set-fields', { id, old: { mergedInto }, new: { mergedInto: toId } }],
    ),
    ...(isNew ? [['set-fields', { id: toId, old: { description, images, imageKey }, new: told }] as const] : []),
  ]
}

/** Some of a tagging's words become a thing of their own, with the same name. */
export function splitTaggingOps(
  document: Document,
  { places }: Breakdown,
  taggingId: Id,
  paragraphIds: readonly Id[],
): { taggingId: Id; ops: ParagraphOp[] } | undefined {
  const tagging = taggingById(document, taggingId)
  const occurrences = places.get(taggingId)?.occurrences.filter(({ paragraphId }) => paragraphIds.includes(paragraphId))
  if (!tagging || !occurrences?.length) return undefined
  const split = newTagging(tagging.content.text, { category: tagging.category, withId: newId() })
  return { taggingId: split.id, ops: [...insert(document, [split]), ...mark(occurrences, split.id)] }
}

/** The script goes on naming it as it is called now, whatever it is called from now on. */
export const keepNameOp = (tagging: Tagging): ParagraphOp => link(tagging.id, 'nameKeys', nameKeyOf(tagging), true)

/** An element that the script calls otherwise than before. */
export interface Respelling extends Suggestion {
  taggingId: Id
  formerKeys: readonly string[]
  /** What somebody has made of its new name meanwhile: it is the same one. */
  acceptedId?: Id
}

/** What these were called before is free for others. */
export const respellOps = (document: Document, respellings: readonly Respelling[]): ParagraphOp[] =>
  respellings.flatMap(({ taggingId, acceptedId = '', formerKeys, key, name, category }) => {
    const accepted = taggingById(document, acceptedId)
    const text = accepted?.content.text ?? name
    const respelled = mergedInto(document, taggingId).flatMap((tagging): ParagraphOp[] => {
      const { id, content, nameKeys = {} } = tagging
      const known = Object.keys(nameKeys)
      const former = (known.length > 0 ? known : [nameKeyOf(tagging)]).filter((each) => formerKeys.includes(each))
      if (former.length === 0 && id !== taggingId) return []
      const isCalledSo = known.length === 0 || formerKeys.includes(entityNameKey(category, content.text))
      return [
        ...(isCalledSo ? [['set-fields', { id, old: { content }, new: { content: { text } } }] as const] : []),
        ...(known.length > 0
          ? [...former.map((each) => link(id, 'nameKeys', each, false)), link(id, 'nameKeys', key, true)]
          : []),
      ]
    })
    return [...respelled, ...(accepted ? mergeTaggingsOps(document, taggingId, [accepted.id]) : [])]
  })

export const changeCategoryOps = (document: Document, taggingIds: readonly Id[], category: Id): ParagraphOp[] =>
  taggingIds.flatMap((id): ParagraphOp[] => {
    const tagging = taggingById(document, id)
    return tagging && tagging.category !== category
      ? [
          keepNameOp(tagging),
          ['set-fields', { id: tagging.id, old: { category: tagging.category }, new: { category } }],
        ]
      : []
  })
