/*
 * Follows tagged things of a script through tagging, cutting, splitting, merging and removal. The
 * edit functions give operations; `apply` runs them on a document and `read` works out the
 * breakdown, whose places and scenes are then compared. Most tests start from `twice`, tagged once
 * when the module loads, so applying operations must leave the document they are applied to as it
 * was.
 */
import { expect, test } from 'vitest'
import { type Document, newDocument, newParagraph, type Paragraph } from '#domain/document'
import {
  applyOps,
  deleteOps,
  invertOps,
  type ParagraphOp,
  splitParagraphOp,
  transformBatches,
} from '#domain/operations'
import { type Breakdown, breakdownOf } from './breakdown'
import { categoriesIn, newCategories } from './categories'
import {
  acceptSuggestionsOps,
  changeCategoryOps,
  mergeTaggingsOps,
  removeTaggingOps,
  splitTaggingOps,
  tagAsNewOps,
  tagSceneOps,
  tagTextOps,
} from './edits'
import { listedName, taggingById } from './taggings'

const paragraph = (withId: string, kind: string, text: string): Paragraph =>
  newParagraph(kind, { withId, content: { text } })

/**
 * `car one` and `ines` stand in the scene `hall`, `car two` in `road`. The fixed ids let tests
 * name a paragraph directly.
 */
const script = newDocument('velmorapro', [
  paragraph('hall', 'scene', 'INT. TOLL HOUSE - DAY'),
  paragraph('car one', 'action', 'The red car stops. Ines leaves the car.'),
  paragraph('ines', 'character', 'INES (V.O.)'),
  paragraph('road', 'scene', 'EXT. SEABED ROAD - NIGHT'),
  paragraph('car two', 'action', 'A car burns.'),
])
const categories = { cast: 'cast', set: 'set' }

const apply = (document: Document, ...ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!
const read = (document: Document) => breakdownOf(document, categories)
/**
 * Offsets are looked up in the untagged `script`, so they fit other documents only while that
 * paragraph's text is the same. `from` skips earlier finds: from 12 on, “car” in `car one` is
 * found at 35, not at 8.
 */
const word = (paragraphId: string, text: string, from = 0) => {
  const start = script.paragraphs[paragraphId]!.content!.text.indexOf(text, from)
  return { paragraphId, field: 'content', start, end: start + text.length }
}
/**
 * The document must be the one that the breakdown was read from, or the offsets cut out other
 * words. A thing without places gives an empty list.
 */
const wordsOf = (document: Document, { places }: Breakdown, taggingId: string) =>
  (places.get(taggingId)?.occurrences ?? []).map(({ paragraphId, start, end }) =>
    document.paragraphs[paragraphId]!.content!.text.slice(start, end),
  )

const tagged = tagAsNewOps(script, word('car one', 'red car'), { name: 'Red car', category: 'vehicles' })
const car = tagged.taggingId
/**
 * One thing at three places: 4 to 11 and 35 to 38 in `car one`, 2 to 5 in `car two`. The later
 * tags join it by the id that `tagAsNewOps` handed out.
 */
const twice = apply(
  script,
  ...tagged.ops,
  ...tagTextOps(word('car one', 'car', 12), car),
  ...tagTextOps(word('car two', 'car'), car),
)

test('a thing is where its words are, and a scene names its set and its cast', () => {
  const breakdown = read(twice)
  expect(wordsOf(twice, breakdown, car)).toEqual(['red car', 'car', 'car'])
  expect(breakdown.places.get(car)?.sceneIds).toEqual(['hall', 'road'])
  const { taggingIds, suggestions } = breakdown.scenes.get('hall')!
  expect(taggingIds).toEqual([car])
  // The names come without “INT.”, “DAY” and “(V.O.)”, and no longer in capitals.
  expect(suggestions.map(({ name, category }) => [name, category])).toEqual([
    ['Toll House', 'set'],
    ['Ines', 'cast'],
  ])
  // Both proposals become tags beside the car, which makes three, and nothing is left to suggest.
  const accepted = read(apply(twice, ...acceptSuggestionsOps(twice, 'hall', suggestions)))
  expect(accepted.scenes.get('hall')).toMatchObject({ suggestions: [], taggingIds: { length: 3 }, namedIds: [] })
  // Who speaks in another scene, too, is there without anybody having tagged them.
  const also = apply(twice, ...acceptSuggestionsOps(twice, 'hall', suggestions), [
    'insert-paragraphs-after',
    { orderPath: ['document', 'order'], after: 'car two', paragraphs: [paragraph('ines two', 'character', 'INES')] },
  ])
  expect(read(also).scenes.get('road')?.namedIds).toHaveLength(1)
})

test('words that are cut take their tagging out of sight, and bring it back', () => {
  const alone = apply(script, ...tagged.ops)
  const cut: ParagraphOp[] = [
    ['change-content', { id: 'car one', textOps: deleteOps(0, alone.paragraphs['car one']!.content!) }],
  ]
  const without = apply(alone, ...cut)
  expect(read(without).places.has(car)).toBe(false)
  // Undoing the cut has to bring back the tag along with the letters.
  expect(read(apply(without, ...invertOps(cut))).places.get(car)?.sceneIds).toEqual(['hall'])
  // Offset 7 lies inside “red car”, 4 to 11. Both halves keep the id: “red” ends the first
  // paragraph, and “ car” with its blank starts the second.
  const split = apply(alone, splitParagraphOp(['document', 'order'], alone.paragraphs['car one']!, 7))
  expect(wordsOf(split, read(split), car)).toEqual(['red', ' car'])
})

test('a thing goes when it is nowhere any more, not before', () => {
  // Besides its words, the car now has a tag on the scene `road` itself, which needs no words.
  const inScene = apply(twice, ...tagSceneOps(car, 'road'))
  const remove = (document: Document, part?: Parameters<typeof removeTaggingOps>[3]) =>
    apply(document, ...removeTaggingOps(document, read(document), car, part))
  // Only the tags on words go here; the one on the scene keeps the thing alive until the next step
  // removes it.
  const onlyScene = remove(inScene, { paragraphIds: ['car one', 'car two'] })
  expect(read(onlyScene).places.get(car)).toEqual({ sceneIds: ['road'], occurrences: [] })
  expect(taggingById(remove(onlyScene, { sceneId: 'road' }), car)).toBeUndefined()
  // With `inScene` the words inside the scene lose their tags too, so “car” in `car two` goes and
  // the two places in `car one` stay.
  const offRoad = remove(inScene, { sceneId: 'road', inScene: new Set(['road', 'car two']) })
  expect(read(offRoad).places.get(car)).toMatchObject({ sceneIds: ['hall'], occurrences: { length: 2 } })
  // Without a part, every place goes, and the paragraph must equal the one that was never tagged.
  const gone = remove(inScene)
  expect(gone.paragraphs['car one']).toEqual(script.paragraphs['car one'])
  expect(taggingById(gone, car)).toBeUndefined()
})

test('a word that was split off takes all its places in the paragraph along, and merging brings them back', () => {
  // Naming the paragraph is enough: both of its places move to the new id, and only `car two`
  // stays with the old one.
  const { taggingId, ops } = splitTaggingOps(twice, read(twice), car, ['car one'])!
  const split = apply(twice, ...ops)
  expect([wordsOf(split, read(split), taggingId), wordsOf(split, read(split), car)]).toEqual([
    ['red car', 'car'],
    ['car'],
  ])
  // The list holds the target `car` as well, which must survive being merged into itself.
  const merge = mergeTaggingsOps(split, car, [taggingId, car])
  const merged = apply(split, ...merge)
  expect(wordsOf(merged, read(merged), car)).toEqual(['red car', 'car', 'car'])
  expect(read(merged).places.has(taggingId)).toBe(false)
  expect(apply(merged, ...invertOps(merge))).toEqual(split)
})

test('what was told of a thing goes along when it is merged', () => {
  const { taggingId, ops } = tagAsNewOps(twice, word('ines', 'INES'), { name: 'Automobile', category: 'vehicles' })
  const described = apply(twice, ...ops, [
    'set-fields',
    { id: taggingId, old: {}, new: { description: { text: 'Needs a tow.' }, images: ['b.png'], imageKey: 'b.png' } },
  ])
  // `car` was given no description or images, so it takes over those of the thing that disappears.
  // Undoing the merge must give them back.
  const merge = mergeTaggingsOps(described, car, [taggingId])
  const merged = apply(described, ...merge)
  expect(taggingById(merged, car)).toMatchObject({ description: { text: 'Needs a tow.' }, images: ['b.png'] })
  expect(apply(merged, ...invertOps(merge))).toEqual(described)
})

// Words all in capitals are lowered; the first letter is raised, and in mixed writing the others
// stay as they are.
test.each([
  ['INES', 'Ines'],
  ['ines varga', 'Ines varga'],
  ['Ines Varga', 'Ines Varga'],
  ['THE RED CAR', 'The red car'],
])('%s is listed as %s', (text, name) => expect(listedName({ content: { text } })).toBe(name))

test('what somebody tags while somebody else merges counts as the same thing', () => {
  const other = tagAsNewOps(twice, word('ines', 'INES'), { name: 'Automobile', category: 'vehicles' })
  const start = apply(twice, ...other.ops)
  const merge = mergeTaggingsOps(start, car, [other.taggingId])
  // Both batches start from the same state. The second tags “burns” with an id that the merge does
  // away with, so it is carried over the merge and must count for `car`.
  const [, [late = []]] = transformBatches([merge], [tagTextOps(word('car two', 'burns'), other.taggingId)])
  const both = apply(apply(start, ...merge), ...late)
  expect(wordsOf(both, read(both), car)).toContain('burns')
})

test('what is kept of other scenes is right after each change of the things', () => {
  const ines = tagAsNewOps(twice, word('car two', 'burns'), { name: 'Ines', category: 'cast' })
  // The order matters: Ines has to exist before she is tagged in a scene or merged. Changes that
  // depend on the current state take the document as it is by then.
  const changes: ((document: Document) => readonly ParagraphOp[])[] = [
    () => ines.ops,
    () => tagTextOps(word('ines', 'INES'), car),
    (document) => changeCategoryOps(document, [car], 'cast'),
    () => tagSceneOps(ines.taggingId, 'road'),
    (document) => mergeTaggingsOps(document, car, [ines.taggingId]),
    (document) => changeCategoryOps(document, [car], 'vehicles'),
  ]
  let document = twice
  // Each round goes on from the document read in the round before, so a stale result kept from
  // there would differ from the one read from the copy.
  for (const change of changes) {
    document = apply(document, ...change(document))
    // Of a copy nothing is kept.
    expect(read(document)).toEqual(read(structuredClone(document)))
  }
})

test('the usual categories follow the language of their project; what somebody named stays', () => {
  const { tags } = newCategories(1)
  const [cast, extra, ...others] = Object.values(tags)
  const own = { ...Object.fromEntries(others.map((tag) => [tag.id, tag])), [extra!.id]: { ...extra!, label: 'Crowd' } }
  // Shares its label with a usual category but has its own id, so translating by label alone would
  // wrongly rename it.
  const added = { id: 'own', label: 'Cast', color: 'red', createdAt: 2 }
  const inFrench = categoriesIn({ ...own, [cast!.id]: cast!, own: added }, 'fr')
  expect([cast!.id, extra!.id, 'own'].map((id) => inFrench[id]!.label)).toEqual(['Rôles', 'Crowd', 'Cast'])
  // A label in French must still be known as a usual one, or the way back to English would not
  // restore the same tags.
  expect(categoriesIn(categoriesIn(tags, 'fr'), 'en')).toEqual(tags)
})
