import { expect, test } from 'vitest'
import { type Document, newParagraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import type { EventContext } from '#page/core'
import { events } from './scene-order'

const script = ['scene a', 'action a1', 'scene b', 'scene c', 'action c1']

/** The order of the paragraphs after a scene was dropped behind another one. */
function dropped(sceneId: string, targetId: string): readonly string[] | undefined {
  const paragraphs = script.map((text) => {
    const [kind = '', id = ''] = text.split(' ')
    return newParagraph(kind, { withId: id })
  })
  const order = paragraphs.map(({ id }) => id)
  const document: Document = { paragraphs: Object.fromEntries(paragraphs.map((one) => [one.id, one])), order }
  const nodes = Object.fromEntries(
    ['a', 'b', 'c'].map((id) => [id, { paragraphIds: order.filter((one) => one[0] === id) }]),
  )
  const context = { db: { document }, read: () => ({ nodes }) } as unknown as EventContext
  const ops = events['drop-scene-after'](context, { sceneId, targetId })?.docOps
  return ops && applyOps({ document }, ops).document?.order
}

test.each([
  ['down, with its text', 'a', 'b', ['b', 'a', 'a1', 'c', 'c1']],
  ['up', 'c', 'a', ['a', 'a1', 'c', 'c1', 'b']],
  ['where it is already', 'b', 'a', undefined],
  ['behind itself', 'a', 'a', undefined],
])('a scene is dropped %s', (_case, sceneId, targetId, order) => {
  expect(dropped(sceneId, targetId)).toEqual(order)
})

test('a scene that goes alone leaves its beat to the scenes that stay', () => {
  const scene = (id: string, beatId?: string) => newParagraph('scene', { withId: id, ...(beatId && { beatId }) })
  const order = [scene('a', 'storm'), scene('b'), scene('c', 'calm')]
  const document: Document = {
    paragraphs: Object.fromEntries(order.map((one) => [one.id, one])),
    order: order.map(({ id }) => id),
  }
  const nodes = Object.fromEntries(document.order.map((id) => [id, { paragraphIds: [id] }]))
  const context = { db: { document }, read: () => ({ nodes }) } as unknown as EventContext
  const ops = events['drop-scene-after'](context, { sceneId: 'a', targetId: 'c' })?.docOps ?? []
  const { paragraphs, order: next } = applyOps({ document }, ops).document!
  expect(next.map((id) => paragraphs[id]?.beatId)).toEqual(['storm', 'calm', undefined])
})
