/*
 * Omits a scene from a short script and brings it back, checking the script, the beat and the
 * stash on the way. The second half works on the state that the first one left, so a fault in
 * omitting can show up in the return, too.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, paragraphById, paragraphsOfOrder } from '#domain/document'
import { applyOps } from '#domain/operations'
import { omitSceneOps, unomitSceneOps } from './omitted-scene'
import { stashOrder } from './stashed'

const lines = [
  ['scene', 'Int. Hall'],
  ['action', 'Rain.'],
  ['scene', 'Ext. Pier'],
  ['action', 'Gulls.'],
  ['scene', 'Int. Car'],
] as const

const written = (state: Parameters<typeof paragraphsOfOrder>[0]) =>
  paragraphsOfOrder(state).map(({ content }) => content?.text)

// First, middle and last scene: the first has no paragraph before it to be put behind, the last no
// scene after it to end it.
test.each([0, 2, 4])('the scene at line %i leaves its number and its beat behind, and comes back whole', (index) => {
  const paragraphs = lines.map(([kind, text], at) =>
    newParagraph(kind, {
      withId: `p${at}`,
      content: { text },
      ...(kind === 'scene' && { sceneNumber: { number: at } }),
      ...(at === index && { beatId: 'beat' }),
    }),
  )
  const script = { document: newDocument('velmorapro', paragraphs) }
  const omitted = applyOps(script, omitSceneOps(script, `p${index}`, { itemId: 'item', placeholderId: 'line' })!)
  // The last scene is a heading alone, so one line gives way to the placeholder instead of two.
  expect(written(omitted)).toEqual(
    lines.map(([, text]): string => text).toSpliced(index, index === 4 ? 1 : 2, 'OMITTED'),
  )
  expect(paragraphById(omitted, 'line')?.sceneNumber).toEqual({ number: index })
  const beginsBeat = (state: typeof omitted) => paragraphsOfOrder(state).flatMap(({ id, beatId }) => (beatId ? id : []))
  expect(beginsBeat(omitted)).toEqual(['line'])
  // A placeholder is itself a `scene`, and only its `omitted` flag keeps it from being omitted
  // again.
  expect(omitSceneOps(omitted, 'line', { itemId: 'x', placeholderId: 'y' })).toBeUndefined()

  const back = applyOps(omitted, unomitSceneOps(omitted, paragraphById(omitted, 'item')!))
  expect(written(back)).toEqual(written(script))
  expect(beginsBeat(back)).toEqual([`p${index}`])
  expect(paragraphsOfOrder(back, stashOrder)).toEqual([])
})
