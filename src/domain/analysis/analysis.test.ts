/*
 * Checks the analysis index and the slugline colours on small documents and rules built by hand.
 * The index is tested for the links it finds and for handing back the same objects when nothing
 * has changed; the colours are followed from the rules through `sluglineColorMap` to the answer
 * for one heading. The last test covers the order of breakdown tags.
 */
import { describe, expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document/types'
import { updateAnalysisIndex } from './analysis-index'
import {
  duplicateSluglineRules,
  orderedBreakdownTags,
  type SluglineRule,
  sceneSluglineColor,
  sluglineColorMap,
} from './slugline-colors'

const references = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, true as const]))
const documentOf = (paragraphs: Paragraph[], fields: Partial<Document> = {}): Document => ({
  paragraphs: Object.fromEntries(paragraphs.map((each) => [each.id, each])),
  order: [],
  ...fields,
})

describe('the analysis index', () => {
  // Each odd paragraph plays a case: "gone" exists in no document, "bible" just in the other one,
  // "nobody" has a blank name, and the stashed "item" leads through its child "scene" to the beat.
  const document = documentOf(
    [
      { id: 'beat', kind: 'outline/beat', references: references('anna', 'ben', 'plot', 'gone', 'bible') },
      { id: 'anna', kind: 'outline/character', title: { text: 'Anna' }, scriptName: 'ANNA K.', color: 'red' },
      { id: 'ben', kind: 'outline/character', title: { text: 'Ben' }, color: 'blue' },
      { id: 'nobody', kind: 'outline/character', title: { text: ' ' } },
      { id: 'plot', kind: 'outline/plot', color: 'green' },
      { id: 'house', kind: 'outline/location', title: { text: 'House' } },
      { id: 'item', kind: 'stash-item', order: ['scene'] },
      { id: 'scene', kind: 'scene', beatId: 'beat' },
    ],
    { stash: ['item'] },
  )
  const bible = documentOf([{ id: 'bible', kind: 'outline/character', color: 'pink' }])

  test('links beats with their story elements', () => {
    const { paragraphs, names, characterColors } = updateAnalysisIndex(document, undefined, bible)
    expect(paragraphs?.beat).toMatchObject({
      stashLinked: true,
      storylineColors: new Set(['green']),
      linkedCharacterColors: new Set(['red', 'blue', 'pink']),
    })
    expect(['anna', 'gone'].map((id) => paragraphs?.[id]?.referencedBy)).toEqual([new Set(['beat']), new Set(['beat'])])
    expect(names).toEqual({ locations: new Set(['house']), characters: new Set(['anna k.', 'ben']) })
    expect(characterColors).toEqual({ 'anna k.': 'red', ben: 'blue' })
  })

  test('stays the same object where nothing changed, and forgets what is gone', () => {
    const index = updateAnalysisIndex(document)
    // `toBe` compares identity: the copied document is a new object, yet the index must come back
    // as the old one.
    expect(updateAnalysisIndex({ ...document }, index)).toBe(index)
    // The beat held all the references, so without it no entry is left and the `paragraphs` key is
    // dropped, while the unchanged names keep their object.
    const { beat, ...paragraphs } = document.paragraphs
    const without = updateAnalysisIndex({ ...document, paragraphs }, index)
    expect(without.paragraphs).toBeUndefined()
    expect(without.names).toBe(index.names)
    expect(updateAnalysisIndex(documentOf([]), index)).toEqual({})
  })
})

describe('slugline colours', () => {
  const rules = (...list: [intExt: string, timeOfDay: string, color: string][]): Record<string, SluglineRule> =>
    Object.fromEntries(
      list.map(([intExt, timeOfDay, color], index) => [`r${index}`, { id: `r${index}`, intExt, timeOfDay, color }]),
    )
  // r0 and r1 both normalise to int|day, and the earlier one decides; r3 has no time and so
  // catches exteriors whose time no rule names.
  const own = rules(
    ['INT.', 'Day', '#ABC'],
    ['int', 'day', '#000000'],
    ['', 'late night', '#111111'],
    ['ext', '', '#222222'],
    ['int', 'night', '#333333'],
    ['I/E', '', '#444444'],
  )

  // "#ABC" is widened to "#aabbcc", LATE NIGHT is matched before the shorter NIGHT, and an
  // interior at dawn finds neither a rule for its time nor one for interiors at any time.
  test.each([
    ['INT. HOUSE - DAY', '#aabbcc'],
    ['INT. HOUSE - LATE NIGHT', '#111111'],
    ['INT. HOUSE — NIGHT', '#333333'],
    ['EXT. STREET - DAWN', '#222222'],
    ['INT./EXT. CAR - DAY', '#444444'],
    ['INT. HOUSE - DAWN', undefined],
  ])('%s is %s', (heading, color) => expect(sceneSluglineColor(sluglineColorMap(own), { heading })).toBe(color))

  test('a strip wins over its scene, and that over the heading', () => {
    const colors = sluglineColorMap(undefined)
    // The scene's own night beats DAY in the heading, giving int|night; the strip's EXT. then
    // replaces just the interior, giving ext|night.
    const scene = { heading: 'INT. HOUSE - DAY', timeOfDay: 'night' }
    expect([sceneSluglineColor(colors, scene), sceneSluglineColor(colors, scene, { intExt: 'EXT.' })]).toEqual([
      '#afc5ff',
      '#5273ce',
    ])
  })

  test('dusk looks like sunset where nobody said otherwise', () =>
    expect(sceneSluglineColor(sluglineColorMap(undefined), { heading: 'EXT. PIER - DUSK' })).toBe('#e07820'))

  test.each([
    ['EXT. QUAI - CRÉPUSCULE', undefined, '#e07820'],
    ['INT. PHARE - NUIT', undefined, '#afc5ff'],
    ['INT. LIGHTHOUSE - DAY', rules(['int', 'jour', '#555555']), '#555555'],
  ])('a time of day has its colour in every language: %s', (heading, own, color) =>
    expect(sceneSluglineColor(sluglineColorMap(own), { heading })).toBe(color),
  )

  test.each(['NIGHT (1977)', 'NIGHT [CONTINUOUS]'])(
    'what else a heading says of its time changes no colour: %s',
    (time) =>
      expect(sceneSluglineColor(sluglineColorMap(undefined), { heading: `INT. HOUSE - ${time}` })).toBe('#afc5ff'),
  )

  test('the first of two equal rules counts', () => {
    // Unlisted ids follow in the order of the record's keys, so with an empty order r0 precedes
    // r1; listing r1 first turns that round.
    expect(duplicateSluglineRules(own, [])).toEqual(new Set(['r1']))
    expect(duplicateSluglineRules(own, ['r1', 'r0'])).toEqual(new Set(['r0']))
    expect(sluglineColorMap({}).byPair.size).toBe(0)
  })
})

test('breakdown tags stand as ordered, the others behind them by age', () => {
  // `createdAt` is 3, 1, 2, 1 for t0 to t3: t2 is placed by the order, "gone" is skipped, and t1
  // and t3 tie at 1 and are sorted by id.
  const tags = Object.fromEntries([3, 1, 2, 1].map((createdAt, index) => [`t${index}`, { id: `t${index}`, createdAt }]))
  expect(orderedBreakdownTags(tags, ['t2', 'gone']).map(({ id }) => id)).toEqual(['t2', 't1', 't3', 't0'])
})
