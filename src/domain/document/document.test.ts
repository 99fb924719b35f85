import { describe, expect, test } from 'vitest'
import { isUuid } from '#domain/ids'
import { documentWithout } from './branch-scope'
import { makeAlternate, makeDualDialogue, newDocument, newParagraph, replaceFootnotePlaceholders } from './builders'
import { imageParagraphSize } from './image-size'
import { remapParagraphLinks } from './links'
import { insertIdAfter, naturalSortKey } from './lists'
import { parseParagraphLink } from './paragraph'
import {
  beatsInScript,
  descendantIds,
  nextId,
  orderIds,
  paragraphsOfOrder,
  paragraphsOfOrderWithAlt,
  paragraphsWithGroup,
  previousId,
  spansLockedPages,
} from './queries'
import type { Document, DocumentState, Paragraph } from './types'

const stateOf = (
  paragraphs: (Partial<Paragraph> & { id: string })[],
  fields: Partial<Document> = {},
): DocumentState => ({
  document: {
    paragraphs: Object.fromEntries(paragraphs.map((each) => [each.id, { kind: 'action', ...each }])),
    order: paragraphs.map(({ id }) => id),
    ...fields,
  },
})
const ids = (paragraphs: readonly Paragraph[]) => paragraphs.map(({ id }) => id).join('')

describe('reading a document', () => {
  test('finds neighbours, and nothing beyond the ends or for strangers', () => {
    const state = stateOf([{ id: 'a' }, { id: 'b' }, { id: 'c' }])
    expect([previousId(state, undefined, 'a'), previousId(state, undefined, 'c')]).toEqual([undefined, 'b'])
    expect([nextId(state, undefined, 'c'), nextId(state, undefined, 'a'), nextId(state, undefined, 'x')]).toEqual([
      undefined,
      'b',
      undefined,
    ])
    expect(orderIds(state, ['document', 'paragraphs', 'gone', 'order'])).toEqual([])
    expect(orderIds({})).toEqual([])
  })

  test('passes over ids without a paragraph and takes them from the other version in a merge', () => {
    const state = stateOf([{ id: 'a', beatId: 'x' }], {
      order: ['a', 'b', 'c'],
      alt: { paragraphs: { a: { id: 'A', kind: 'action' }, b: { id: 'b', kind: 'action' } } },
    })
    expect(ids(paragraphsOfOrder(state))).toBe('a')
    expect(ids(paragraphsOfOrderWithAlt(state))).toBe('ab')
    expect(beatsInScript(state)).toEqual(['x'])
  })

  test('finds groups and descendants, also where a damaged document has a circle', () => {
    const state = stateOf([
      { id: 'a' },
      { id: 'b', groupId: 'g' },
      { id: 'c', order: ['d', 'b'] },
      { id: 'd', groupId: 'g', order: ['c'] },
    ])
    expect(paragraphsWithGroup(state, ['a', 'b', 'c', 'd'], 'g')).toEqual(['b', 'd'])
    expect(paragraphsWithGroup(state, ['a', 'b', 'c', 'd'], 'g', { contiguous: true })).toEqual(['b', 'c', 'd'])
    expect(paragraphsWithGroup(state, ['a', 'c'], 'g', { contiguous: true })).toEqual([])
    expect([...descendantIds(state, 'c')]).toEqual(['d', 'b', 'c'])
  })

  test('tells paragraphs on different locked pages apart', () => {
    const paragraphs = [{ id: 'a' }, { id: 'b' }, { id: 'c', lockedPage: '2' }, { id: 'd' }]
    const locked = stateOf(paragraphs, { pageLock: { lockCount: 1 } })
    expect([spansLockedPages(locked, ['a', 'b']), spansLockedPages(locked, ['c', 'd'])]).toEqual([false, false])
    expect([spansLockedPages(locked, ['b', 'd']), spansLockedPages(stateOf(paragraphs), ['b', 'd'])]).toEqual([
      true,
      false,
    ])
  })
})

describe('making paragraphs', () => {
  test('gives each an id of its own unless one is named', () => {
    const original = newParagraph('advert', { withId: 'x', color: 'red' })
    expect(original).toEqual({
      id: 'x',
      kind: 'advert',
      content: { text: '' },
      rightContent: { text: '' },
      color: 'red',
    })
    expect(isUuid(newParagraph('action', original).id)).toBe(true)
  })

  test('a new document has one empty paragraph', () => {
    const kinds = ({ order, paragraphs }: Document) => order.map((id) => paragraphs[id]?.kind)
    expect(kinds(newDocument('velmorapro'))).toEqual(['scene'])
    expect(kinds(newDocument('quorvel'))).toEqual(['title'])
  })

  test('a dual takes two speeches, or one', () => {
    const line = (kind: string, text: string) => newParagraph(kind, { content: { text } })
    const anna = [line('character', 'ANNA'), line('parens', '(low)'), line('dialogue', 'Go.')]
    const ben = [line('character', 'BEN'), line('dialogue', 'No.')]
    const [dual, replaced] = makeDualDialogue([...anna, ...ben, line('action', 'He stays.')])!
    expect(dual).toMatchObject({
      character: { text: 'ANNA' },
      content: { text: '(low)\nGo.' },
      rightCharacter: { text: 'BEN' },
      rightContent: { text: 'No.' },
    })
    expect(replaced).toEqual([...anna, ...ben])
    expect(makeDualDialogue(anna)).toMatchObject([{ rightCharacter: { text: '' }, rightContent: { text: '' } }, anna])
    expect(makeDualDialogue(ben.slice(1))).toBeUndefined()
  })

  test('footnotes find their placeholders as far as there are any', () => {
    const ranges = ['f1', 'f2'].map((footnote, start) => ({ start, end: start + 1, attrs: { footnote } }))
    expect(replaceFootnotePlaceholders({ text: 'So[footnote] it is.' }, ranges)).toEqual({
      text: 'So* it is.',
      ranges: [{ start: 2, end: 3, attrs: { footnote: 'f1' } }],
    })
  })

  test('an alternate keeps the wording and the look alone', () => {
    const content = { text: 'Hi', ranges: [{ start: 0, end: 2, attrs: { b: true as const, ins: 'blue' } }] }
    const { id, ...rest } = makeAlternate({
      id: 'x',
      kind: 'scene',
      content,
      format: { bold: true },
      beatId: 'y',
      ins: true,
    })
    expect(isUuid(id)).toBe(true)
    expect(rest).toEqual({
      kind: 'scene',
      content: { text: 'Hi', ranges: [{ start: 0, end: 2, attrs: { b: true } }] },
      format: { bold: true },
    })
  })
})

describe('links of a copy', () => {
  const [beat, child, stranger, copy] = [1, 2, 3, 4].map((n) => `00000000-0000-4000-8000-00000000000${n}`) as [
    string,
    string,
    string,
    string,
  ]
  const paragraph: Paragraph = {
    id: 'x',
    kind: 'scene',
    beatId: beat,
    order: [child],
    references: { [child]: true },
    content: {
      text: 'see there',
      ranges: [
        { start: 0, end: 3, attrs: { 'paragraph-link': child, b: true } },
        { start: 4, end: 9, attrs: { 'paragraph-link': stranger } },
      ],
    },
  }

  test('lead to the copies, and fall away where there is none', () => {
    expect(remapParagraphLinks(paragraph, { [child]: { id: copy } }, { allowMissing: true })).toEqual({
      ...paragraph,
      beatId: undefined,
      order: [copy],
      references: { [copy]: true },
      content: { text: 'see there', ranges: [{ start: 0, end: 3, attrs: { 'paragraph-link': copy, b: true } }] },
    })
  })

  test.each([
    [{}, 'Missing beat replacement'],
    [{ [beat]: { id: copy } }, 'Missing paragraph reference replacements'],
    [{ [beat]: { id: copy }, [child]: { id: copy } }, 'Missing paragraph link replacements'],
  ])('%j is not enough: %s', (replacements, message) =>
    expect(() => remapParagraphLinks(paragraph, replacements)).toThrow(message),
  )
})

test('a branch copy holds only its scope', () => {
  const { document } = stateOf([{ id: 'a' }, { id: 'b' }], {
    stash: ['s'],
    notes: ['n', 'm'],
    outline: { beats: ['x'] },
  })
  const scope = { scriptVisible: true, beatsVisible: true, shown: true, includedNotes: new Set(['m']) }
  expect(
    documentWithout(document!, { ...scope, excludedNotes: new Set(['n']), removedParagraphs: new Set(['b', 'n']) }),
  ).toEqual({ paragraphs: { a: document!.paragraphs.a }, order: ['a'], notes: ['m'], outline: { beats: ['x'] } })
  expect(
    documentWithout(document!, {
      ...scope,
      beatsVisible: false,
      excludedNotes: new Set(),
      removedParagraphs: new Set(),
    }),
  ).toEqual({ ...document, stash: undefined, outline: { beats: [] } })
})

test('an image is as wide as the text and as high as half a page at most', () => {
  expect(imageParagraphSize([1000, 500])).toEqual({ size: [576, 288], lines: 18, chars: 60 })
  expect(imageParagraphSize([10, 2000]).lines).toBe(27)
})

test('small lists', () => {
  expect(insertIdAfter(['a', 'b', 'c'], 'b', 'c')).toEqual(['a', 'b', 'c'])
  expect(insertIdAfter(['a', 'b', 'c'], undefined, 'c')).toEqual(['c', 'a', 'b'])
  expect([naturalSortKey('10.5 Ext '), naturalSortKey(' Bar 2')]).toEqual([
    [10.5, 'ext'],
    [Number.POSITIVE_INFINITY, 'bar 2'],
  ])
})

test('a link names a paragraph by "p" or "pid="', () => {
  const id = '0d6ec9c5-6a2c-4b0e-9d4b-3a7c6c1f2e11'
  expect([parseParagraphLink(`#p${id}`), parseParagraphLink(`x?pid=${id}`)]).toEqual([id, id])
  expect([parseParagraphLink(`pid=${id.toUpperCase()}`), parseParagraphLink(7)]).toEqual([undefined, undefined])
})
