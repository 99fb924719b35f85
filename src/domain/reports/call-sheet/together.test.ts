/*
 * Checks the merging of two people's edits, starting from one layout that has two text boxes at
 * the top of its first page. Each test derives two edited layouts from a common one and hands over
 * all three: what both had read, then theirs, then mine. The tests share that start, so they rely
 * on edits returning a new layout.
 */
import { expect, test } from 'vitest'
import { defaultLayout } from './default-layout'
import { customOf, type Layout, rootId } from './layout'
import { deleteWidget, insertPiece, moveWidget, setCustom, setTextStyle, widget } from './layout-edits'
import { layoutsTogether } from './together'

const pageId = defaultLayout[rootId]!.nodes[0]!
/**
 * Files the widget's own node under a fixed id, so that the tests can name it in both versions.
 */
const put = (layout: Layout, id: string, name: 'Text' | 'Callout', index = 0) => {
  const piece = widget(name)
  const nodes = { [id]: piece.nodes[piece.id]! }
  return insertPiece(layout, { id, nodes }, { parent: pageId, index })
}
const read = put(put(defaultLayout, 'base', 'Text'), 'parking', 'Text', 1)
const write = (id: string, text: string) => (layout: Layout) => setCustom(layout, id, { text })
const text = (layout: Layout | undefined, id: string) => layout && customOf(layout, id)['text']

test('two fill different boxes of one page, and both stand there', () => {
  const theirs = put(write('base', 'Lot A')(read), 'new', 'Callout')
  const mine = setTextStyle(write('parking', 'Gate 3')(read), 'base', { align: 'center' })
  const together = layoutsTogether(read, theirs, mine)
  expect([text(together, 'base'), text(together, 'parking')]).toEqual(['Lot A', 'Gate 3'])
  expect(customOf(together!, 'base')['text-style']).toEqual({ align: 'center' })
  expect(together![pageId]!.nodes.slice(0, 3)).toEqual(['new', 'base', 'parking'])
})

test('in one and the same box both find their words', () => {
  expect(text(layoutsTogether(read, write('base', 'Lot A')(read), write('base', 'Pier')(read)), 'base')).toBe(
    'Lot A / Pier',
  )
  // Here the box wasn't empty when both read it. Each replaces "Lot", which must not come back,
  // and the other's word stands before one's own.
  const filled = write('base', 'Lot')(read)
  const mine = write('base', 'Pier')(filled)
  expect(text(layoutsTogether(filled, write('base', 'Dock')(filled), mine), 'base')).toBe('Dock / Pier')
})

test('what one deletes stays while the other writes in it; a place is where it was put last', () => {
  const gone = deleteWidget(read, 'base')
  expect(text(layoutsTogether(read, gone, write('base', 'Lot A')(read)), 'base')).toBe('Lot A')
  // Writing in another box doesn't bring the deleted one back.
  expect(layoutsTogether(read, gone, write('parking', 'x')(read))).not.toHaveProperty('base')
  const moved = moveWidget(read, 'parking', { parent: pageId, index: 0 })
  expect(layoutsTogether(read, write('base', 'Lot A')(read), moved)![pageId]!.nodes.slice(0, 2)).toEqual([
    'parking',
    'base',
  ])
})
