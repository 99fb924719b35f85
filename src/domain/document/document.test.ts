/*
 * Exercises the document model on small in-memory documents: walking its lists, building
 * paragraphs, remapping links of copies, cutting a branch copy and sizing images. Most cases get
 * their document from one helper that fills in what a case leaves unsaid, so that each names just
 * the fields it is about. Expected values are compared with toEqual, which takes a field set to
 * undefined for an absent one; some expectations below lean on that.
 */
import { describe, expect, test } from 'vitest'
import { isUuid } from '#domain/ids'
import { documentWithout } from './branch-scope'
import { makeAlternate, makeDualDialogue, newDocument, newParagraph } from './builders'
import { imageParagraphSize } from './image-size'
import { remapParagraphLinks } from './links'
import { descendantIds, nextId, orderIds, paragraphsOfOrder, previousId, spansLockedPages } from './queries'
import type { Document, DocumentState, Paragraph } from './types'

/**
 * Every paragraph is an action unless the case gives a kind, and the order lists all of them as
 * they come. The extra fields are laid on last, so a case can replace that order as well.
 */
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

describe('reading a document', () => {
  test('finds neighbours, and nothing beyond the ends or for strangers', () => {
    const state = stateOf([{ id: 'a' }, { id: 'b' }, { id: 'c' }])
    expect([previousId(state, undefined, 'a'), previousId(state, undefined, 'c')]).toEqual([undefined, 'b'])
    // The last paragraph has nothing after it, and an id that isn't in the order gets undefined
    // rather than the first entry.
    expect([nextId(state, undefined, 'c'), nextId(state, undefined, 'a'), nextId(state, undefined, 'x')]).toEqual([
      undefined,
      'b',
      undefined,
    ])
    // A path that leads through a paragraph which doesn't exist gives an empty list, as does a
    // state without a document, so callers can loop without asking first.
    expect(orderIds(state, ['document', 'paragraphs', 'gone', 'order'])).toEqual([])
    expect(orderIds({})).toEqual([])
  })

  test('passes over ids without a paragraph', () => {
    // The order names b, but the record has no such paragraph.
    const state = stateOf([{ id: 'a' }, { id: 'c' }], { order: ['a', 'b', 'c'] })
    expect(paragraphsOfOrder(state).map(({ id }) => id)).toEqual(['a', 'c'])
  })

  test('finds all that is inside a container, also where a damaged document has a circle', () => {
    // Here c holds d, and d holds c again. The walk has to end all the same, and c turns up among
    // its own descendants because d leads back to it. Both direct children come before what lies
    // deeper.
    const state = stateOf([{ id: 'a' }, { id: 'b' }, { id: 'c', order: ['d', 'b'] }, { id: 'd', order: ['c'] }])
    expect([...descendantIds(state, 'c')]).toEqual(['d', 'b', 'c'])
    // Each of the 50 paragraphs lists the next one twice, so a walk that didn't remember where it
    // had been would double its work at every level, up to 2^50 steps. The ids found are 1 to 50:
    // the last has no paragraph yet counts, and the start doesn't.
    const doubled = Array.from({ length: 50 }, (_, index) => ({ id: `${index}`, order: Array(2).fill(`${index + 1}`) }))
    expect(descendantIds(stateOf(doubled), '0').size).toBe(50)
  })

  test('tells paragraphs on different locked pages apart', () => {
    // Page 2 begins at c, so a and b lie before it, and c and d on it. Only the pair b and d
    // crosses the border.
    const paragraphs = [{ id: 'a' }, { id: 'b' }, { id: 'c', lockedPage: '2' }, { id: 'd' }]
    const locked = stateOf(paragraphs, { pageLock: { lockCount: 1 } })
    expect([spansLockedPages(locked, ['a', 'b']), spansLockedPages(locked, ['c', 'd'])]).toEqual([false, false])
    // Without a page lock the mark on c means nothing, and the same pair counts as being together.
    expect([spansLockedPages(locked, ['b', 'd']), spansLockedPages(stateOf(paragraphs), ['b', 'd'])]).toEqual([
      true,
      false,
    ])
  })
})

describe('making paragraphs', () => {
  test('gives each an id of its own unless one is named', () => {
    const original = newParagraph('advert', { withId: 'x', color: 'red' })
    // An advert has two columns by its format, hence the empty right one that nobody asked for.
    expect(original).toEqual({
      id: 'x',
      kind: 'advert',
      content: { text: '' },
      rightContent: { text: '' },
      color: 'red',
    })
    // The original is passed as fields here, with its id x and its kind advert. Neither is taken
    // over: the id is drawn anew, and the kind is the one in the first argument.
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
    // The cue goes to its own field and is left out of the content; the other lines of the speech
    // are joined by line breaks.
    expect(dual).toMatchObject({
      character: { text: 'ANNA' },
      content: { text: '(low)\nGo.' },
      rightCharacter: { text: 'BEN' },
      rightContent: { text: 'No.' },
    })
    // The action after the second speech ends the run and isn't replaced.
    expect(replaced).toEqual([...anna, ...ben])
    // With one speech the right side is there but empty, and the run's end serves as the end of
    // the speech.
    expect(makeDualDialogue(anna)).toMatchObject([{ rightCharacter: { text: '' }, rightContent: { text: '' } }, anna])
    // A run that begins with dialogue has no cue to put above the column.
    expect(makeDualDialogue(ben.slice(1))).toBeUndefined()
  })

  test('an alternate keeps the wording and the look alone', () => {
    // One range carries both a look and a change mark, to show that the mark is taken out of the
    // range and the range itself stays.
    const content = { text: 'Hi', ranges: [{ start: 0, end: 2, attrs: { b: true as const, ins: 'blue' } }] }
    const { id, ...rest } = makeAlternate({
      id: 'x',
      kind: 'scene',
      content,
      format: { bold: true },
      beatId: 'y',
      ins: true,
    })
    // The id is drawn at random, so it is checked for its form alone and kept out of the
    // comparison below.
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
  // Points to others in each way tested here: its beat, its list, its references and the links
  // within its text. The second link leads to a paragraph that gets no copy in any case.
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
    // Only the child has a copy. The beat is cleared, and the range from 4 to 9 vanishes because
    // the link was all it held; had the first link lost its target, its bold would have been a
    // reason to keep the range.
    expect(remapParagraphLinks(paragraph, { [child]: { id: copy } }, { allowMissing: true })).toEqual({
      ...paragraph,
      beatId: undefined,
      order: [copy],
      references: { [copy]: true },
      content: { text: 'see there', ranges: [{ start: 0, end: 3, attrs: { 'paragraph-link': copy, b: true } }] },
    })
  })

  // Each row supplies one replacement more than the last, so that the next gap is the one
  // reported. In the third, only the stranger linked from the text is left without one.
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
  // Something is removed here, and that alone costs the copy its stash, although script and beats
  // are both visible. Of the notes, n goes and m stays.
  expect(
    documentWithout(document!, { ...scope, excludedNotes: new Set(['n']), removedParagraphs: new Set(['b', 'n']) }),
  ).toEqual({ paragraphs: { a: document!.paragraphs.a }, order: ['a'], notes: ['m'], outline: { beats: ['x'] } })
  // Nothing is removed this time, but hidden beats are enough to drop the stash and empty the list
  // of beats. Both paragraphs and both notes stay.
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
  // The width shrinks from 1000 to 576, and the height by the same factor from 500 to 288, which
  // at 18 lines makes 16 for each line.
  expect(imageParagraphSize([1000, 500])).toEqual({ size: [576, 288], lines: 18, chars: 60 })
  // A tall image is held at 27 lines, half of the 54 on a page.
  expect(imageParagraphSize([10, 2000]).lines).toBe(27)
})
