/*
 * Checks what a tagging run marks in a small script of one scene, and what is left after the run
 * is taken back. Operations are made for one state of the document, so each step is applied before
 * the next is worked out from its result.
 */
import { expect, test } from 'vitest'
import { type Document, newDocument, newParagraph } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { breakdownOf } from './breakdown'
import { begunOps, tagAsKnownOps, tagAsNewOps, tagSceneOps } from './edits'
import { foundBy, removeFoundOps, tagFoundOps } from './found-things'
import { taggingsOf } from './taggings'

const lines = [
  ['hall', 'scene', 'INT. TOLL HOUSE - DAY'],
  ['arrival', 'action', 'The red car stops. Ines leaves the car with a carpet and an umbrella.'],
  ['ines', 'character', 'INES'],
  ['line', 'dialogue', 'My umbrella. And the boat?'],
] as const
const script = newDocument(
  'velmorapro',
  lines.map(([withId, kind, text]) => newParagraph(kind, { withId, content: { text } })),
)
const apply = (document: Document, ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!
const read = (document: Document) => breakdownOf(document, { cast: 'cast' })
const found = (document: Document, runId: string) =>
  foundBy(document, runId).occurrences.map(({ paragraphId, start, end }) =>
    document.paragraphs[paragraphId]!.content!.text.slice(start, end),
  )
/**
 * 'Umbrella' differs from the script in case, 'car' also begins 'carpet', and 'horse' is nowhere
 * in the text.
 */
const things = ['car', 'red car', 'Umbrella', 'boat', 'horse'].map((name) => ({ name, category: 'props' }))
const tag = (document: Document, runId: string) =>
  apply(document, [
    ...tagFoundOps(document, Object.keys(script.paragraphs), things, runId),
    ...begunOps(document, 'hall'),
  ])
const words = (text: string) => {
  const start = script.paragraphs['arrival']!.content!.text.indexOf(text)
  return { paragraphId: 'arrival', field: 'content', start, end: start + text.length }
}

test('a run marks whole words that are there, each once, and going again adds nothing', () => {
  const tagged = tag(script, 'run')
  // Longer names go first, so 'red car' takes its words and 'car' gets only the later one. The
  // umbrella is marked in the action and not in the dialogue; the boat is only spoken of, so its
  // first mention counts.
  expect(found(tagged, 'run')).toEqual(['red car', 'car', 'umbrella', 'boat'])
  expect(found(tag(tagged, 'again'), 'again')).toEqual([])
  const back = apply(tagged, removeFoundOps(tagged, read(tagged), 'run'))
  expect(taggingsOf(back)).toEqual([])
  // This covers the scene's status as well: only found things were tagged in it, so 'tagged' is
  // cleared again.
  expect(back.paragraphs).toEqual(script.paragraphs)
})

test('what people have tagged stays, before the run and after it', () => {
  // The run finds its umbrella in these same words, which are taken, and does not turn to the
  // dialogue instead.
  const { taggingId: mine, ops } = tagAsNewOps(script, words('umbrella'), { name: 'umbrella', category: 'props' })
  const before = apply(script, [...ops, ...begunOps(script, 'hall')])
  const tagged = tag(before, 'run')
  const car = taggingsOf(tagged).find(({ content }) => content.text === 'car')!
  const redCar = taggingsOf(tagged).find(({ content }) => content.text === 'red car')!
  // Tagging 'carpet' as the found car makes a new tagging without a run and merges the found one
  // into it. The red car stays because it is given to the scene.
  const later = [...tagAsKnownOps(tagged, words('carpet'), car), ...tagSceneOps(redCar.id, 'hall')]
  const after = apply(tagged, later)
  const back = apply(after, removeFoundOps(after, read(after), 'run'))
  expect(found(back, 'run')).toEqual([])
  const { places } = read(back)
  expect(taggingsOf(back).map(({ content }) => content.text)).toEqual(['umbrella', 'red car', 'car'])
  expect(places.get(mine)?.occurrences).toHaveLength(1)
  expect(back.paragraphs['hall']!.breakdownStatus).toBe('tagged')
})
