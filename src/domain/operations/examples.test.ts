/*
 * Runs small scripts through the paragraph operations and compares the resulting text, orders and
 * fields. Where two writers edit at once, both lists are completed against the same start, carried
 * over each other by `transformBatches` and applied in either order, and the two ends have to
 * agree. The server tests feed messages one by one through `acceptOps`, with what was accepted
 * before as the log. The tests of taking back apply an undo and hand its `since` to the next
 * `takeBack`, so that earlier edits can still be found.
 */
import { describe, expect, test } from 'vitest'
import { richText } from '#domain/document/rich-text'
import type { Document, DocumentState, OrderPath, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { followServer, takeBack } from './agreement'
import { applyOps, compileOps } from './compile'
import { completeOps } from './complete'
import { invertOps, normaliseSplit } from './invert'
import { opFocus, opParagraphIds } from './places'
import { acceptOps } from './simulation/server'
import { mergeOpLists, squash } from './squash'
import { textDifferences } from './text-diff'
import { transformBatches } from './transform'
import type { Batches, ParagraphOp } from './types'

const main: OrderPath = ['document', 'order']
const stash: OrderPath = ['document', 'stash']
const inBox: OrderPath = ['document', 'paragraphs', 'box', 'order']

/**
 * The text defaults to the id, which is what lets the helpers below work out positions and deleted
 * text from an id alone. `fields` is spread last, so it can replace the kind and even the content.
 */
const paragraph = (id: Id, text = id, fields: Partial<Paragraph> = {}): Paragraph => ({
  id,
  kind: 'action',
  content: richText(text),
  ...fields,
})

/** Paragraphs that are called like their text, and an empty box in the stash. */
function script(...texts: string[]): { document: Document } {
  // The texts have to differ from each other and from 'box', because they become the keys of
  // `paragraphs`: a repeated text would stand twice in `order` with one paragraph behind it, and
  // the box comes last and would overwrite a line of its name.
  const all = [...texts.map((text) => paragraph(text)), paragraph('box', '', { kind: 'stash-item', order: [] })]
  return { document: { paragraphs: Object.fromEntries(all.map((p) => [p.id, p])), order: texts, stash: ['box'] } }
}

/**
 * Reads the texts through the order, so an order that names a paragraph which is gone throws here
 * instead of passing unnoticed. Without `ids` it reads the main order.
 */
const textsAt = ({ document }: DocumentState, ids: readonly Id[] = document!.order) =>
  ids.map((id) => document!.paragraphs[id]!.content!.text)

const type = (id: Id, pos: number, insert: string): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos, insert }] },
]
/**
 * The cut text is taken from the id, so the paragraph must still hold its first text:
 * `split('abcd', 2, 'n')` deletes 'cd' at 2 and brings 'n' with 'cd'. After earlier typing in the
 * same list the operation has to be written out by hand.
 */
const split = (id: Id, pos: number, newId: Id): ParagraphOp => [
  'split',
  { id, cutOps: [{ pos, delete: id.slice(pos) }], secondParagraph: paragraph(newId, id.slice(pos)) },
]
/**
 * Joins at `target.length`, so the target must still hold its id as text. `text` is for a second
 * paragraph that was typed into earlier in the same list: `merge('a', 'b', 'bx')` inserts 'bx' at
 * 1.
 */
const merge = (target: Id, second: Id, text = second): ParagraphOp => [
  'merge',
  { target, secondParagraph: paragraph(second), joinOps: [{ pos: target.length, insert: text }] },
]
/**
 * Takes out all of the text but leaves the paragraph itself in the script, unlike `remove`.
 */
const erase = (id: Id): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, delete: id }] }]
/**
 * With `after` undefined the paragraphs go to the front of the script. More than one id makes a
 * single insert that keeps them in the order given.
 */
const add = (after: Id | undefined, ...ids: Id[]): ParagraphOp => [
  'insert-paragraphs-after',
  { after, orderPath: main, paragraphs: ids.map((id) => paragraph(id)) },
]
/**
 * Names no `after`; `completeOps` finds the place, and makes several removals of it where the ids
 * don't stand together.
 */
const remove = (...ids: Id[]): ParagraphOp => [
  'remove-paragraphs-after',
  { orderPath: main, paragraphs: ids.map((id) => paragraph(id)) },
]
/**
 * `toAfter` undefined means the front of the target order. `toPath` has to be given for a move
 * into the box.
 */
const move = (ids: Id[], toAfter: Id | undefined, toPath = main): ParagraphOp => [
  'paragraphs/move',
  { ids, toPath, toAfter },
]

describe('when two writers edit at once', () => {
  // `first` is what reached the script earlier and `second` what came later, which decides the
  // rows where both want the same thing. Neither writer knows of the other's list: positions and
  // neighbours in both refer to `start`, or to what the same list did before.
  test.each<[rule: string, start: string[], first: ParagraphOp[], second: ParagraphOp[], result: string[]]>([
    [
      'a new line comes behind all of the text that somebody else cuts',
      ['ab'],
      [split('ab', 0, 'all')],
      [add('ab', 'new'), split('ab', 1, 'b')],
      ['', 'a', 'b', 'new'],
    ],
    [
      "at one place the later one's paragraph stands in front",
      ['a', 'b'],
      [add('a', '1')],
      [add('a', '2')],
      ['a', '2', '1', 'b'],
    ],
    [
      'a paragraph added to a moved scene goes with it',
      ['a', 'b', 'c'],
      [move(['a', 'b'], 'c')],
      [add('a', 'x')],
      ['c', 'a', 'x', 'b'],
    ],
    [
      'a move goes behind what was added at its target',
      ['a', 'b', 'c'],
      [add('a', 'x')],
      [move(['c'], 'a')],
      ['a', 'x', 'c', 'b'],
    ],
    [
      'a scene moved next to deleted text stays in the script',
      ['a', 'k', 's'],
      [remove('s')],
      [move(['k'], 's')],
      ['a', 'k'],
    ],
    [
      'of two moves of one paragraph the later one stands',
      ['a', 'b', 'c'],
      [move(['a'], 'b')],
      [move(['a'], 'c')],
      ['b', 'c', 'a'],
    ],
    ['the same move twice happens once', ['a', 'b'], [move(['a'], 'b')], [move(['a'], 'b')], ['b', 'a']],
    [
      'a removal takes its paragraphs from wherever they were moved',
      ['a', 'b', 'c', 'd'],
      [move(['b'], 'd')],
      [remove('b', 'c')],
      ['a', 'd'],
    ],
    [
      'typing behind a cut goes into the new paragraph',
      ['abcd'],
      [split('abcd', 2, 'n')],
      [type('abcd', 3, 'x')],
      ['ab', 'cxd'],
    ],
    [
      'typing between two cuts stays between them',
      ['abcd'],
      [split('abcd', 1, 'n')],
      [split('abcd', 3, 'm'), type('abcd', 2, 'x')],
      ['a', 'bxc', 'd'],
    ],
    [
      'two cuts at one place make one new paragraph, with what both typed',
      ['ab'],
      [split('ab', 1, 'n'), type('n', 0, '1')],
      [split('ab', 1, 'm'), type('m', 0, '2')],
      ['a', '21b'],
    ],
    [
      'typing into a joined paragraph finds its new place',
      ['ab', 'cd'],
      [merge('ab', 'cd')],
      [type('cd', 1, 'x')],
      ['abcxd'],
    ],
    ['the same join twice happens once', ['ab', 'cd'], [merge('ab', 'cd')], [merge('ab', 'cd')], ['abcd']],
    [
      'deleting the first of two joined paragraphs leaves the second',
      ['ab', 'cd', 'e'],
      [merge('ab', 'cd')],
      [remove('ab')],
      ['cd', 'e'],
    ],
    [
      'deleting the second of two joined paragraphs leaves the first',
      ['ab', 'cd', 'e'],
      [merge('ab', 'cd')],
      [remove('cd')],
      ['ab', 'e'],
    ],
    [
      'two who join the same paragraph with different ones and delete what they get leave its text once at the most',
      ['a', 'b', 'c'],
      [merge('a', 'b'), remove('a')],
      [merge('b', 'c'), remove('a')],
      ['b', 'c'],
    ],
    [
      'a deleted paragraph stays where the other one writes',
      ['a', 'b', 'c', 'd'],
      [remove('a', 'b', 'c')],
      [type('b', 1, 'x')],
      ['bx', 'd'],
    ],
    [
      'also where it was joined to another one then',
      ['a', 'b', 'c'],
      [type('b', 1, 'x'), merge('a', 'b', 'bx')],
      [remove('b')],
      ['abx', 'c'],
    ],
    [
      'also where it was cut in two then',
      ['ab', 'c'],
      [
        type('ab', 0, 'x'),
        ['split', { id: 'ab', cutOps: [{ pos: 2, delete: 'b' }], secondParagraph: paragraph('n', 'b') }],
      ],
      [remove('ab')],
      ['xa', 'b', 'c'],
    ],
    [
      'whoever cuts and pastes a paragraph takes along what the other one writes',
      ['a', 'b', 'c'],
      [type('a', 1, 'x')],
      [remove('a'), add('c', 'a')],
      ['b', 'c', 'ax'],
    ],
    [
      'whoever takes a deletion back has what the other one writes',
      ['a', 'b', 'c'],
      [type('a', 1, 'x')],
      [remove('a', 'b'), add(undefined, 'a', 'b')],
      ['ax', 'b', 'c'],
    ],
    [
      'what somebody only takes out of a deleted paragraph leaves it deleted',
      ['a', 'b'],
      [remove('a')],
      [erase('a')],
      ['b'],
    ],
  ])('%s', (_rule, texts, first, second, result) => {
    const start = script(...texts)
    // Both are completed against `start` and not against each other's result, since that is the
    // state in which each writer made the changes.
    const [a, b] = [completeOps(start, first), completeOps(start, second)]
    // The first half of the result is `a` as it must run after `b`, the second half is `b` as it
    // must run after `a`. The empty defaults stand for a side that gets no batch back.
    const [[aAfter = []], [bAfter = []]] = transformBatches([a], [b])
    // Both ways round have to give the one expected text. A rule that depended on who applies what
    // first would leave the two writers with different scripts. For typing behind a cut, 'x' at 3
    // in 'abcd' has to land at 1 in 'cd' one way, and move along with the cut the other way.
    expect(textsAt(applyOps(applyOps(start, a), bAfter))).toEqual(result)
    expect(textsAt(applyOps(applyOps(start, b), aAfter))).toEqual(result)
  })

  test('a scene dropped into a box that is deleted meanwhile stays in the script', () => {
    const start = script('a', 'b')
    // The drop takes 'a' out of the script and makes it the box's only line, so deleting the box
    // alone would lose it.
    const dropped = completeOps(start, [move(['a'], undefined, inBox)])
    const deleted: ParagraphOp[] = [
      ['remove-paragraphs-after', { orderPath: stash, paragraphs: [start.document.paragraphs.box!] }],
    ]
    // The loop swaps the roles, so it is enough to look at the second list each time. In both
    // orders 'a' has to be back in front of 'b', and the stash has to be empty: a line that was
    // merely moved into a box does not keep the box alive.
    for (const [first, second] of [
      [dropped, deleted],
      [deleted, dropped],
    ] as const) {
      const [, [secondAfter = []]] = transformBatches([first], [second])
      const end = applyOps(applyOps(start, first), secondAfter)
      expect([textsAt(end), end.document.stash]).toEqual([['a', 'b'], []])
    }
  })

  // Here the box survives, unlike in the test above, because new text was put into it: a line
  // typed there, or words cut off 'Anew' and placed there through `parentOrder`. `script` is the
  // main order that remains, so the first row keeps 'Anew' and the second is left with 'A'.
  test.each<[what: string, written: ParagraphOp[], script: string[]]>([
    [
      'the line that the other one writes in it',
      [['insert-paragraphs-after', { orderPath: inBox, paragraphs: [paragraph('x', '')] }], type('x', 0, 'new')],
      ['Anew'],
    ],
    [
      'the words that the other one cuts off and puts there',
      [
        [
          'split',
          {
            id: 'Anew',
            parentOrder: inBox,
            newAfter: 'front',
            cutOps: [{ pos: 1, delete: 'new' }],
            secondParagraph: paragraph('x', 'new'),
          },
        ],
      ],
      ['A'],
    ],
  ])('a box that one deletes stays with %s', (_what, written, texts) => {
    // Cutting 'Anew' at 1 gives 'A' and 'new', so in both rows the box ends up with the same text
    // 'new' and one expectation serves for both.
    const start = script('Anew')
    const deleted: ParagraphOp[] = [
      ['remove-paragraphs-after', { orderPath: stash, paragraphs: [start.document.paragraphs.box!] }],
    ]
    for (const [first, second] of [
      [written, deleted],
      [deleted, written],
    ] as const) {
      const [[firstAfter = []], [secondAfter = []]] = transformBatches([first], [second])
      const end = applyOps(applyOps(start, first), secondAfter)
      // If the box were gone, `order` would be undefined and `textsAt` would fall back to the main
      // order. That reads 'Anew' or 'A', so the comparison with 'new' would still fail.
      expect([end.document.stash, textsAt(end, end.document.paragraphs.box?.order)]).toEqual([['box'], ['new']])
      expect(textsAt(end)).toEqual(texts)
      // Compares the whole state and not just the texts, so a leftover paragraph outside of any
      // order would be noticed too.
      expect(applyOps(applyOps(start, second), firstAfter)).toEqual(end)
    }
  })

  test('each keeps the fields that only one of them set, and the later value of the others', () => {
    const start = script('a')
    // Both forms of a nested field are used below: `first` sets `format` as one object, `second`
    // names the path format, width through `keyText`. They must still be recognised as touching
    // the same width.
    const set = (fields: Record<string, unknown>): ParagraphOp[] => [['set-fields', { id: 'a', old: {}, new: fields }]]
    const first = set({ color: 'red', format: { newPage: true, width: 3 } })
    const second = set({ color: 'blue', [keyText(['format', 'width'])]: 5 })
    const [[firstAfter = []], [secondAfter = []]] = transformBatches([first], [second])
    const end = applyOps(applyOps(start, first), secondAfter)
    // `newPage` was set by the first alone and stays. Color and width were set by both, so the
    // later 'blue' and 5 win over 'red' and 3.
    expect(end.document.paragraphs.a).toMatchObject({ color: 'blue', format: { newPage: true, width: 5 } })
    expect(applyOps(applyOps(start, second), firstAfter)).toEqual(end)
  })

  const set = (id: Id, fields: Record<string, unknown>): ParagraphOp => ['set-fields', { id, old: {}, new: fields }]

  test('letters with which several bring a paragraph back are there once, those that somebody types there twice', () => {
    const start = script('a')
    const back = (text: string): ParagraphOp[] => [
      ['insert-paragraphs-after', { orderPath: main, after: 'a', paragraphs: [paragraph('x', text)] }],
    ]
    const server: ParagraphOp[] = []
    // Each copy is carried over everything accepted so far. The first brings 'one', the second
    // adds just the ' two' that is missing, and the third adds nothing, as its whole text is there
    // already.
    for (const next of [back('one'), back('one two'), back('one two')])
      server.push(...(transformBatches([server], [next])[1][0] ?? []))
    expect(textsAt(applyOps(start, server))).toEqual(['a', 'one two'])
    // The copy 'one' is the same on both sides and counts once, but each '!' is a keystroke of its
    // own. Carrying the list over itself therefore leaves 'one!!'.
    const typed = [...back('one'), type('x', 3, '!')]
    const [, [alsoTyped = []]] = transformBatches([typed], [typed])
    expect(textsAt(applyOps(start, [...typed, ...alsoTyped]))).toEqual(['a', 'one!!'])
  })

  test('whoever writes in a deleted paragraph brings back no words that another one had taken out of it', () => {
    const start = script('abcd', 'e')
    const take = (pos: number, text: string): ParagraphOp => [
      'change-content',
      { id: 'abcd', textOps: [{ pos, delete: text }] },
    ]
    const server: ParagraphOp[] = []
    // All three lists were made on 'abcd', so each is completed against `start` and then carried
    // over the server's list. The second writes 'x' and takes out 'd', the third writes 'y' and
    // takes out 'abc'. Their typing brings the paragraph back, but none of the four old letters
    // may return with it.
    for (const next of [[remove('abcd')], [take(3, 'd'), type('abcd', 0, 'x')], [take(0, 'abc'), type('abcd', 1, 'y')]])
      server.push(...(transformBatches([server], [completeOps(start, next)])[1][0] ?? []))
    expect(textsAt(applyOps(start, server))).toEqual(['yx', 'e'])
  })

  test('a box of the stash goes into no other one where the line before it does', () => {
    // Leaves the script empty and the stash as box, b, a, so that both lines stand loose behind
    // the box before one writer drops them into it.
    const start = applyOps(script('a', 'b'), [['paragraphs/move', { ids: ['b', 'a'], toPath: stash, toAfter: 'box' }]])
    const into = completeOps(start, [['paragraphs/move', { ids: ['b', 'a'], fromPath: stash, toPath: inBox }]])
    // The new box is placed behind a line that is on its way into 'box': once between the two
    // lines, once behind both. It has to stay in the stash next to 'box' instead of following the
    // line it was put after, which is what an added paragraph does when a scene moves.
    for (const after of ['b', 'a']) {
      const box = paragraph('new', '', { kind: 'stash-item', order: [] })
      const added: ParagraphOp[] = [['insert-paragraphs-after', { orderPath: stash, after, paragraphs: [box] }]]
      const [[intoAfter = []], [addedAfter = []]] = transformBatches([into], [added])
      const end = applyOps(applyOps(start, into), addedAfter)
      expect([end.document!.stash, end.document!.paragraphs['box']!.order]).toEqual([
        ['box', 'new'],
        ['b', 'a'],
      ])
      expect(applyOps(applyOps(start, added), intoAfter)).toEqual(end)
    }
  })

  // A line with a beat arrives in the stash and is then moved to the front of the script. The last
  // two rows use it once as the first and once as the second list, since the beat must stay with
  // 'b' either way.
  const fromStash: ParagraphOp[] = [
    ['insert-paragraphs-after', { orderPath: stash, paragraphs: [paragraph('x', 'x', { beatId: 'beat' })] }],
    ['paragraphs/move', { ids: ['x'], fromPath: stash, toPath: main }],
  ]

  // `begun` is applied before the two writers start, so both know of it. In `result` a line that
  // carries a beat reads as its text and the beat. The join in the first row stays because both of
  // its halves were deleted by the other writer; deleting one half takes away just that half.
  test.each<[what: string, begun: ParagraphOp[], first: ParagraphOp[], second: ParagraphOp[], result: string[]]>([
    [
      'two lines that one joins and the other deletes stay, also where a locked page begins',
      [set('b', { lockedPage: '7' })],
      [merge('a', 'b')],
      [remove('a', 'b')],
      ['ab', 'c'],
    ],
    [
      'a beat begins at one line, where the later one has it',
      [],
      [set('a', { beatId: 'beat' })],
      [set('b', { beatId: 'beat' })],
      ['a', 'b beat', 'c'],
    ],
    [
      'a line that comes back from the stash leaves its beat to the one that has it now',
      [],
      fromStash,
      [set('b', { beatId: 'beat' })],
      ['x', 'a', 'b beat', 'c'],
    ],
    ['… whoever was first', [], [set('b', { beatId: 'beat' })], fromStash, ['x', 'a', 'b beat', 'c']],
  ])('%s', (_what, begun, first, second, result) => {
    const start = applyOps(script('a', 'b', 'c'), begun)
    const [a, b] = [completeOps(start, first), completeOps(start, second)]
    const [[aAfter = []], [bAfter = []]] = transformBatches([a], [b])
    for (const { document } of [applyOps(applyOps(start, a), bAfter), applyOps(applyOps(start, b), aAfter)]) {
      const lines = document.order.map((id) => document.paragraphs[id]!)
      // `join` writes an undefined beat as nothing, which leaves 'a ' with a blank behind it;
      // `trim` takes that off, so a line without a beat compares as its plain text.
      expect(lines.map(({ content, beatId }) => [content!.text, beatId].join(' ').trim())).toEqual(result)
    }
  })
})

// `first` and `second` are whole lists, yet what counts is how each differs from `old`. From a, b
// the one keeps a, b and adds 2 while the other drops a, which gives b, 2. Where nothing is left,
// the field is undefined and not an empty list.
test.each<[what: string, old: string[], first: string[], second: string[], both: string[] | undefined]>([
  ['both add', [], ['1'], ['2'], ['1', '2']],
  ['both add to some', ['a'], ['a', '1'], ['a', '2'], ['a', '1', '2']],
  ['one adds, the other removes', ['a', 'b'], ['b'], ['a', 'b', '2'], ['b', '2']],
  ['one adds, the other sorts', ['a', 'b'], ['a', '1', 'b'], ['b', 'a'], ['b', 'a', '1']],
  ['both remove', ['a', 'b'], ['a'], ['b'], undefined],
])('a list that two set as a whole keeps what each did: %s', (_what, old, first, second, both) => {
  const start = applyOps(script('a'), [['set-fields', { id: 'a', old: {}, new: { images: old } }]])
  // Completing against `start` is needed here: `transformBatches` sees no document, so the old
  // list, from which additions and removals are told, has to come with the operations.
  const set = (images: string[]) => completeOps(start, [['set-fields', { id: 'a', old: {}, new: { images } }]])
  const [[firstAfter = []], [secondAfter = []]] = transformBatches([set(first)], [set(second)])
  const end = applyOps(applyOps(start, set(first)), secondAfter)
  expect(end.document.paragraphs.a!.images).toEqual(both)
  expect(applyOps(applyOps(start, set(second)), firstAfter)).toEqual(end)
})

describe('applying operations', () => {
  test('a main order takes line feeds in dual dialogue only; the stash takes them anywhere', () => {
    const lines = paragraph('x', 'one\ntwo')
    const insert = (orderPath: OrderPath, added: Paragraph): ParagraphOp[] => [
      ['insert-paragraphs-after', { orderPath, paragraphs: [added] }],
    ]
    // The same paragraph is refused with the kind 'action' and taken with the kind 'dual', so the
    // kind decides and not the text. Without an `after` it goes to the front, ahead of 'a' and, in
    // the stash, ahead of the box.
    expect(() => applyOps(script('a'), insert(main, lines))).toThrow('Newlines outside of dual')
    expect(textsAt(applyOps(script('a'), insert(main, { ...lines, kind: 'dual' })))).toEqual(['one\ntwo', 'a'])
    expect(applyOps(script('a'), insert(stash, lines)).document.stash).toEqual(['x', 'box'])
  })

  test('what can not be carried out throws, and leaves the state as it was', () => {
    const start = script('a')
    // A copy is needed, as comparing `start` with itself would pass even if it had been changed in
    // place.
    const before = structuredClone(start)
    // The first operation of the list is valid and the second fails, so this also shows that the
    // 'x' typed before the failure does not stay behind in `start`.
    expect(() => applyOps(start, [type('a', 0, 'x'), type('gone', 0, 'x')])).toThrow('Paragraph not found')
    expect(() => applyOps(start, [type('a', 0, 'x'), add('gone', 'x')])).toThrow('Insert target element not found')
    expect(() => applyOps(start, [['insert-paragraphs-after', { paragraphs: [{ id: 'x', kind: '' }] }]])).toThrow(
      'Paragraph kind missing',
    )
    expect(start).toEqual(before)
  })

  test('an order in a paragraph that is gone is not brought back by a late arrival', () => {
    const { document } = script('a')
    // Unlike the failures above this one passes without an error. No paragraph 'gone' may be made
    // up just to hold the order that the move aims at.
    const late: ParagraphOp = ['paragraphs/move', { ids: ['a'], toPath: ['document', 'paragraphs', 'gone', 'order'] }]
    expect(applyOps({ document }, [late]).document.paragraphs.gone).toBeUndefined()
  })

  test('a field set and taken away again leaves no trace', () => {
    const start = script('a')
    const ops = completeOps(start, [
      ['set-fields', { id: 'a', old: {}, new: { [keyText(['format', 'newPage'])]: true } }],
    ])
    const changed = applyOps(start, ops)
    expect(changed.document.paragraphs.a!.format).toEqual({ newPage: true })
    // Inverting has to take away the `format` object that was made for the one field. `toEqual`
    // overlooks undefined properties, but an empty `format` left behind would fail.
    expect(applyOps(changed, invertOps(ops))).toEqual(start)
  })

  test('the changes of a list carry it out one by one', () => {
    const start = script('abcd')
    // The paragraph is set before its id enters the order, so at no step does the order name a
    // paragraph that isn't there.
    expect(compileOps(start, [add('abcd', 'x')])).toEqual([
      { path: ['document', 'paragraphs', 'x'], set: paragraph('x') },
      { path: main, after: 'abcd', items: ['x'] },
    ])
  })
})

describe('completing operations', () => {
  test('paragraphs picked here and there are moved and removed block by block, in the order they were picked', () => {
    const start = script('a', 'b', 'c', 'd', 'e')
    // 'd' and 'a' are not neighbours, so the move falls into two. The second block has to go
    // behind the first and not directly behind 'b', or the result would be b, a, d.
    const moves = completeOps(start, [move(['d', 'a'], 'b')])
    expect(moves).toHaveLength(2)
    expect(textsAt(applyOps(start, moves))).toEqual(['b', 'd', 'a', 'c', 'e'])
    const removals = completeOps(start, [remove('d', 'a', 'b')])
    // 'a' and 'b' are neighbours and make one removal at the front, 'd' makes another behind 'c'.
    // The block at the front comes first here although 'd' was picked first.
    expect(removals.map(([, params]) => 'after' in params && params.after)).toEqual([undefined, 'c'])
    expect(textsAt(applyOps(start, removals))).toEqual(['c', 'e'])
  })

  test('a join that adds a space is the join and the space', () => {
    const start = script('ab', 'cd')
    const joinOps = [{ pos: 2, insert: ' cd' }]
    // The second paragraph holds 'cd' but ' cd' is inserted. Kept apart, the merge inserts just
    // what the paragraph held, and the space is an ordinary text change, so inverting can restore
    // both paragraphs exactly.
    const ops = completeOps(start, [['merge', { target: 'ab', secondParagraph: paragraph('cd'), joinOps }]])
    expect(ops.map(([kind]) => kind)).toEqual(['merge', 'change-content'])
    expect(textsAt(applyOps(start, ops))).toEqual(['ab cd'])
    expect(applyOps(applyOps(start, ops), invertOps(ops))).toEqual(start)
  })

  test('what changes nothing is left out', () => {
    const start = script('a', 'b')
    // Each of these looks like a change but asks for what is already so: empty typing, 'b' behind
    // 'a' where it stands, the kind it has, a color that isn't set, and formatting without
    // attributes.
    const idle: ParagraphOp[] = [
      type('a', 0, ''),
      move(['b'], 'a'),
      ['set-fields', { id: 'a', old: {}, new: { kind: 'action', color: undefined } }],
      ['change-content', { id: 'a', textOps: [{ pos: 0, retain: 1, attrs: {} }] }],
    ]
    expect(completeOps(start, idle)).toEqual([])
  })
})

test('a split at the very end is an insert', () => {
  const secondParagraph = paragraph('n', '')
  // With no `cutOps` nothing leaves 'a', so all that remains is a new paragraph behind it.
  // `parentOrder` becomes the `orderPath` and the split paragraph becomes `after`.
  expect(normaliseSplit(['split', { id: 'a', parentOrder: main, cutOps: [], secondParagraph }])).toEqual([
    'insert-paragraphs-after',
    { after: 'a', orderPath: main, paragraphs: [secondParagraph] },
  ])
})

test('keystrokes in a row become one operation, or none', () => {
  // Hides the outer `erase`, which deletes a whole paragraph's text; this one takes a position and
  // the letters.
  const erase = (pos: number, text: string): ParagraphOp => [
    'change-content',
    { id: 'a', textOps: [{ pos, delete: text }] },
  ]
  // `squash` returns one group when the two became one operation and two groups when they stay
  // apart. The levels in the expected values are therefore group, operation and text changes.
  const joined = (a: ParagraphOp, b: ParagraphOp) =>
    squash(a, b).map((group) => group.map(([, params]) => 'textOps' in params && params.textOps))
  expect(joined(type('a', 1, 'x'), type('a', 2, 'y'))).toEqual([[[{ pos: 1, insert: 'xy' }]]])
  // 'y' typed at 1 lands in front of the 'x' and doesn't continue it at 2, so the two stay apart.
  expect(joined(type('a', 1, 'x'), type('a', 1, 'y'))).toHaveLength(2)
  expect(joined(type('a', 1, 'x'), type('b', 2, 'y'))).toHaveLength(2)
  // 'xyz' typed at 1 covers 1 to 4, so deleting the 'z' at 3 just shortens it. The next two lines
  // delete backwards, where the position moves down to 0, and forwards, where it stays at 1.
  expect(joined(type('a', 1, 'xyz'), erase(3, 'z'))).toEqual([[[{ pos: 1, insert: 'xy' }]]])
  expect(joined(erase(1, 'b'), erase(0, 'a'))).toEqual([[[{ pos: 0, delete: 'ab' }]]])
  expect(joined(erase(1, 'b'), erase(1, 'c'))).toEqual([[[{ pos: 1, delete: 'bc' }]]])
  expect(mergeOpLists([type('a', 1, 'x')], [erase(1, 'x')])).toEqual([])
  expect(mergeOpLists(undefined, [erase(1, 'x')])).toHaveLength(1)
})

test('the server refuses a message that brings a paragraph twice, or rests on what never was', () => {
  const { document } = script('a')
  // The log is empty, so the second 'x' clashes with the one from the same message. In the next
  // line neither the document nor the log knows a 'b'.
  expect(() => acceptOps(document, [], [[add('a', 'x'), add('a', 'x')]])).toThrow('Paragraph is there already')
  expect(() => acceptOps(document, [], [[type('b', 0, 'x')]])).toThrow('Paragraph not found')
})

test('a paragraph that two writers bring back keeps what each typed into it', () => {
  const order = ['p2', 'p3', 'p4']
  const paragraphs = Object.fromEntries(order.map((id) => [id, paragraph(id, '')]))
  const empty: { document: Document } = { document: { order, paragraphs } }
  const join = (target: Id, second: Id): ParagraphOp => [
    'merge',
    { target, secondParagraph: paragraph(second, ''), joinOps: [] },
  ]
  const typed = completeOps(empty, [type('p3', 0, 'B')])
  // Carries 'B' in the paragraph and in `joinOps`, since this writer joins after typing. That is
  // also why it is completed below against the state with `typed` applied.
  const joinTyped: ParagraphOp = [
    'merge',
    { target: 'p2', secondParagraph: paragraph('p3', 'B'), joinOps: [{ pos: 0, insert: 'B' }] },
  ]
  // The first moves 'p3' behind 'p4' and joins it there, the second joins 'p4' to 'p3' and types
  // 'A', the third types 'B' and joins 'p3' to 'p2'. All three started from `empty`, so they pull
  // the same paragraph in three directions.
  const writers = [
    completeOps(empty, [move(['p3'], 'p4'), join('p4', 'p3')]),
    completeOps(empty, [join('p3', 'p4'), type('p3', 0, 'A')]),
    [...typed, ...completeOps(applyOps(empty, typed), [joinTyped])],
  ]
  let { document } = empty
  const log: Batches[] = []
  for (const ops of writers) {
    // Each message was made on the old document, so it is accepted against the whole log. What
    // goes into the log is `own`, the message as accepted, because the next one has to be carried
    // over what really happened.
    const accepted = acceptOps(document, log.flat(), [ops])
    document = accepted.document
    log.push(accepted.own)
  }
  // Sorting leaves open which paragraph a letter ends up in and where. A lost letter or one that
  // is there twice would still fail.
  expect([...textsAt({ document }).join('')].sort()).toEqual(['A', 'B'])
})

test.each([
  [['removes', 'cuts', 'writes']],
  [['removes', 'writes', 'cuts']],
  [['cuts', 'removes', 'writes']],
  [['writes', 'removes', 'cuts']],
] as const)('a paragraph that one removes, one cuts in two and one writes in is there once: first who %s', (order) => {
  const start = script('a', 'abcd')
  const cut = completeOps(start, [split('abcd', 2, 'n')])
  // 'n' exists once the cut is made, so the '!' is completed against the state behind the cut. 'x'
  // at 1 belongs to the first half and '!' at 2 to the end of the second, which gives 'axb' and
  // 'cd!' whatever the order of arrival.
  const does = {
    removes: completeOps(start, [remove('abcd')]),
    cuts: [...cut, ...completeOps(applyOps(start, cut), [type('n', 2, '!')])],
    writes: completeOps(start, [type('abcd', 1, 'x')]),
  }
  let { document } = start
  const log: Batches[] = []
  for (const who of order) {
    const accepted = acceptOps(document, log.flat(), [does[who]])
    document = accepted.document
    log.push(accepted.own)
  }
  expect(textsAt({ document })).toEqual(['a', 'axb', 'cd!'])
})

test('what others brought back stays as they have it, and earlier edits still find their letters there', () => {
  const start = script('a', 'y', 'b')
  const typed = completeOps(start, [type('y', 0, 'Oh, ')])
  const written = applyOps(start, typed)
  const removal = completeOps(written, [remove('y')])
  const gone = applyOps(written, removal)
  const copy: ParagraphOp = ['insert-paragraphs-after', { after: 'a', paragraphs: [paragraph('y', 'So: Oh, y')] }]
  // The '!' is completed against the state that has the copy, whose text 'So: Oh, y' is 9 long, so
  // it is typed at the very end.
  const back = [...completeOps(gone, [copy]), ...completeOps(applyOps(gone, [copy]), [type('y', 9, '!')])]

  const now = applyOps(gone, back)
  // Taking the removal back must not add a second 'y' or replace the others' text. `undo.since`
  // then tells the next `takeBack` where the letters went: 'Oh, ' was typed at 0 and is now found
  // at 4, which leaves 'So: y!'.
  const undo = takeBack(now, removal, [back])
  const undone = applyOps(now, undo.ops)
  expect(textsAt(undone)).toEqual(['a', 'So: Oh, y!', 'b'])
  expect(textsAt(applyOps(undone, takeBack(undone, typed, undo.since).ops))).toEqual(['a', 'So: y!', 'b'])
})

test('a title that others brought no more back with its line is still there for whoever takes its letters back', () => {
  const start = script('a', 'b')
  const typed: ParagraphOp[] = [['change-content', { id: 'b', field: 'title', textOps: [{ pos: 0, insert: 'Pier' }] }]]
  const written = applyOps(start, typed)
  const removal = completeOps(written, [remove('b')])
  const gone = applyOps(written, removal)
  // The others bring 'b' back from its plain text, so the title 'Pier' is missing from their copy
  // although the removal had it.
  const back = completeOps(gone, [add('a', 'b')])
  const now = applyOps(gone, back)
  const undo = takeBack(now, removal, [back])
  const undone = applyOps(now, undo.ops)
  const before = applyOps(undone, takeBack(undone, typed, undo.since).ops)
  // Taking the typing back removes the four letters but not the field, so an empty title remains.
  expect(before.document!.paragraphs['b']).toEqual({ ...paragraph('b'), title: richText('') })
})

test('a beat that others have let begin at a line which they brought back returns to the one that comes back later', () => {
  const beat = { beatId: 'beat' }
  const start = applyOps(script('a', 'b', 'c'), [['set-fields', { id: 'a', old: {}, new: beat }]])
  const theirs = paragraph('b', 'b', beat)
  // Runs one removal, lets the others bring paragraphs back to `orderPath`, takes the removal
  // back, and returns the ids of the lines that have a beat then. The text check inside also
  // covers the stash case: 'b' has to be back in the script and there once.
  const beatsAfter = (removals: ParagraphOp[], orderPath: OrderPath, ...paragraphs: Paragraph[]) => {
    const removal = completeOps(start, removals)
    const gone = applyOps(start, removal)
    const back = completeOps(gone, [['insert-paragraphs-after', { orderPath, paragraphs }]])
    const now = applyOps(gone, back)
    const undone = applyOps(now, takeBack(now, removal, [back]).ops)
    expect(textsAt(undone)).toEqual(['a', 'b', 'c'])
    return undone.document!.order.filter((id) => undone.document!.paragraphs[id]!.beatId)
  }
  expect(beatsAfter([remove('a', 'b')], main, theirs)).toEqual(['a'])
  expect(beatsAfter([remove('a', 'b')], stash, theirs)).toEqual(['a'])
  expect(beatsAfter([remove('a'), remove('b')], main, theirs)).toEqual(['a'])
  // Here the others brought 'a' back as well, without its beat. No line comes back later to claim
  // it, so the beat stays at 'b'.
  expect(beatsAfter([remove('a', 'b')], main, paragraph('a'), theirs)).toEqual(['b'])
})

test('where others have decided since, one has nothing to take back, and earlier edits still have', () => {
  const start = script('a', 'b', 'c')
  const set = (fields: object): ParagraphOp => ['set-fields', { id: 'b', old: {}, new: { ...fields } }]
  const first = completeOps(start, [set({ start: 1, color: 'red' })])
  const begun = applyOps(start, first)
  const own = completeOps(begun, [move(['b'], undefined, inBox), set({ start: 2, name: 'Pier' })])
  const edited = applyOps(begun, own)
  // The others decide anew on two of the own changes, the place and `start`, and leave `name`
  // alone. Taking back may therefore touch just `name`.
  const others = completeOps(edited, [
    ['paragraphs/move', { ids: ['b'], fromPath: inBox, toAfter: 'c' }],
    set({ start: 3 }),
  ])
  const now = applyOps(edited, others)
  const undo = takeBack(now, own, [others])
  const undone = applyOps(now, undo.ops)
  expect(undone.document!.order).toEqual(['a', 'c', 'b'])
  expect(undone.document!.paragraphs['b']).toMatchObject({ start: 3, color: 'red' })
  expect(undone.document!.paragraphs['b']).not.toHaveProperty('name')
  // `color` was set by `first` and by nobody since, so it goes. `start` would return to being
  // unset, but the others' 3 stands here too.
  const before = applyOps(undone, takeBack(undone, first, undo.since).ops)
  expect(before.document!.paragraphs['b']).toEqual({ ...paragraph('b'), start: 3 })
})

test('the caret follows what was done last, and stands before what was removed', () => {
  // Completed first, because the removal as written doesn't say what stands before 'b', and that
  // is where the caret goes.
  const [removal] = completeOps(script('a', 'b'), [remove('b')])
  expect(opFocus(removal!)).toEqual({ paragraphId: 'a', orderPath: main })
  expect(opFocus(split('ab', 1, 'n'))).toMatchObject({ paragraphId: 'n', offset: 0 })
  // The caret stands behind the typed text: 3 plus the 4 letters of 'word' is 7.
  expect(opFocus(type('x', 3, 'word'))).toMatchObject({ paragraphId: 'x', offset: 7 })
  expect(opParagraphIds([merge('ab', 'cd'), type('x', 0, 'y')])).toEqual(new Set(['ab', 'cd', 'x']))
})

test('two who exchange a text for the same alternate at once exchange it once, and each can take that back', () => {
  const start = script('The gulls get up.', 'She waits for him.')
  const [line, alternate] = start.document.order.map((id) => start.document.paragraphs[id]!) as [Paragraph, Paragraph]
  // Called twice to get two equal but separate lists, as if two writers had each chosen the
  // alternate. Applied one after the other without being adjusted, they would not describe the
  // text they meet.
  const exchange = () =>
    completeOps(start, [
      ...textDifferences(line, { ...line, content: alternate.content! }),
      ...textDifferences(alternate, { ...alternate, content: line.content! }),
    ])
  const [own, others] = [exchange(), exchange()]
  // The own exchange is applied already and still waiting when the others' arrives. `waiting` is
  // the own list as it stands after theirs, and `takeBack` needs it to see what happened since the
  // operations it takes back.
  const both = followServer(applyOps(start, own), [others], [own])
  expect(textsAt(both.state)).toEqual(['She waits for him.', 'The gulls get up.'])
  const { ops } = takeBack(both.state, others, both.waiting)
  expect(textsAt(applyOps(both.state, ops))).toEqual(textsAt(start))
})
