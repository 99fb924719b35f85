/*
 * Exercises undo and redo on a test page whose document has two paragraphs. The function open
 * builds that page and adds short names for local edits (here), edits by others (there), undo,
 * redo and what can be seen of the outcome. Cases written by hand make a few edits and then look
 * at the text, the document or the caret. A property test does the same with generated edits and
 * compares the page with SharedTexts, a simple model of both paragraphs. Where rests between keys
 * matter, fake timers stand in for the clock.
 */
import fc from 'fast-check'
import { afterEach, expect, test, vi } from 'vitest'
import { type Choose, listedChoices, pick } from '#domain/choices'
import type { Document } from '#domain/document'
import type { ParagraphOp, TextOp } from '#domain/operations'
import { at, type NoParams } from '#page/core'
import { testPage } from './testing/page'
import { event } from './types'
import { rememberRemoteOps } from './undo'

declare module '#page/core' {
  interface Events {
    'test-edit-there': { ops: readonly ParagraphOp[] }
    'test-watched': NoParams
  }
}

const document: Document = {
  order: ['a', 'b'],
  paragraphs: {
    a: { id: 'a', kind: 'action', content: { text: 'one', ranges: [{ start: 0, end: 3, attrs: { b: true } }] } },
    b: { id: 'b', kind: 'action', content: { text: 'two' } },
  },
}

/**
 * Marks a copy, because rememberRemoteOps is given the same operations without the mark.
 */
const asRemote = ([kind, params]: ParagraphOp) => [kind, { ...params, remote: true }] as ParagraphOp

/**
 * The ui argument is the state that the page starts with. The edit rule reads ui.readOnly at each
 * edit, so a test can close the document from the start or in between. The watcher listens to the
 * order of the document and to the flags, not to the paragraphs' texts.
 */
function open(ui = {}) {
  const page = testPage(
    {
      events: {
        'test-edit-there': ({ db }, { ops }) => ({ docOps: ops.map(asRemote), dbUpdates: rememberRemoteOps(db, ops) }),
      },
      editRules: { closed: ({ db }) => (db.ui.readOnly ? {} : undefined) },
      pathWatchers: {
        notes: {
          paths: [at('document', 'order'), at('ui', 'flags')],
          event: event('test-watched'),
        },
      },
    },
    { document, ui },
  )
  // Adds to the page object itself, so send, db and heard remain at hand beside the short names.
  return Object.assign(page, {
    here: page.edit,
    there: (...ops: ParagraphOp[]) => page.send('test-edit-there', { ops }),
    undo: () => page.send('undo'),
    redo: () => page.send('redo'),
    textOf: (id: string) => page.db.document?.paragraphs[id]?.content?.text,
    // Parameters of the latest focus-paragraph event, or undefined if none was sent; that is how
    // tests see whether undo moved the caret.
    focused: () => page.heard('focus-paragraph').at(-1),
  })
}

const insert = (id: string, pos: number, text: string): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos, insert: text }] },
]
type TextPlace = { paragraphId: string; offset: number }

afterEach(() => void vi.useRealTimers())

test('typing stays one step while somebody else types elsewhere', () => {
  const page = open()
  for (const [index, letter] of [...'xyz'].entries()) {
    page.here(insert('b', 3 + index, letter))
    page.there(insert('a', 3 + index, letter.toUpperCase()))
  }
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['oneXYZ', 'two'])
  page.redo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['oneXYZ', 'twoxyz'])
  // The mark in front makes the text !twoxyz, seven letters long, so the next local letter goes to
  // 7. It is a step of its own: the undo takes the question mark and leaves xyz.
  page.there(insert('b', 0, '!'))
  page.here(insert('b', 7, '?'))
  page.undo()
  expect(page.textOf('b')).toBe('!twoxyz')
})

test('typing stays one step while somebody else begins and removes other lines', () => {
  const page = open()
  const block = { after: 'a', paragraphs: [{ id: 'n', kind: 'action', content: { text: '' } }] }
  page.here(insert('b', 3, 'x'))
  // A paragraph of others comes and goes between the letters. It changes the order of the document
  // but not b, so x, y and z must still go in one undo.
  page.there(['insert-paragraphs-after', block])
  page.here(insert('b', 4, 'y'))
  page.there(['remove-paragraphs-after', block])
  page.here(insert('b', 5, 'z'))
  page.undo()
  expect(page.textOf('b')).toBe('two')
})

test('typing is taken back in one step, and comes back', () => {
  const page = open()
  for (const [index, letter] of [...'xyz'].entries()) page.here(insert('b', 3 + index, letter))
  const typed = page.db.document
  page.undo()
  expect(page.db.document).toEqual(document)
  page.redo()
  expect(page.db.document).toEqual(typed)
  page.undo()
  // A new edit after an undo gives up what could have been redone, so the redo below leaves b as
  // it is.
  page.here(insert('a', 0, '!'))
  page.redo()
  expect(page.textOf('b')).toBe('two')
})

test('what was typed before a rest stays when the words after it are taken back', () => {
  vi.useFakeTimers()
  const page = open()
  page.here(insert('b', 3, ' red'))
  vi.advanceTimersByTime(3000)
  page.here(insert('b', 7, ' x'))
  vi.advanceTimersByTime(3000)
  page.here(['change-content', { id: 'b', textOps: [{ pos: 8, delete: 'x' }] }])
  page.here(insert('b', 8, 'cat'))
  // The text is "two red cat" by now. Undo takes cat, then brings back the deleted x, then takes
  // the x that was typed after the first rest.
  for (const before of ['two red ', 'two red x', 'two red']) {
    page.undo()
    expect(page.textOf('b')).toBe(before)
  }
  page.undo()
  expect(page.textOf('b')).toBe('two')
})

/** Types with a rest where "~" stands, Backspace for each "<" and Home for "^". */
function typeInto({ here }: ReturnType<typeof open>, keys: string) {
  // What stands in front of the caret. Its length is the position of the next key, and Home
  // empties it so that typing goes on at 0.
  let before = 'two'
  let behind = ''
  for (const key of keys) {
    // Three seconds count as a rest, 90 milliseconds as going on. The time passes before the key
    // is handled, and a "~" itself edits nothing.
    vi.advanceTimersByTime(key === '~' ? 3000 : 90)
    if (key === '^') {
      behind = before + behind
      before = ''
    } else if (key === '<') {
      here(['change-content', { id: 'b', textOps: [{ pos: before.length - 1, delete: before.at(-1)! }] }])
      before = before.slice(0, -1)
    } else if (key !== '~') {
      here(insert('b', before.length, key))
      before += key
    }
  }
}
const times = (count: number, key: string) => key.repeat(count)
/**
 * It has 62 characters and no end of a sentence. Typed twice in a row, it has to be divided after
 * a blank: the first undo leaves one of the two and the blank behind it.
 */
const line = ' and the rain falls on the harbour and on the boats and on the'

// Each row holds a name, the keys for typeInto and the text expected after each undo. With " cat",
// three Backspaces and "dog", the text ends as "two dog"; undo gives "two " without dog, then "two
// cat" with the deleted word back, then "two".
test.each([
  ['what was deleted', ` It rains. A boat.~${times(8, '<')}~`, ['two It rains. A boat.', 'two It rains. ', 'two']],
  [
    'what was deleted at once',
    ` It rains. A boat.${times(8, '<')}`,
    ['two It rains. A boat.', 'two It rains. ', 'two'],
  ],
  ['a word that made way for another', ` cat${times(3, '<')}dog`, ['two ', 'two cat', 'two']],
  ['a word and its slips', ' teh <<<he caat<<t', ['two']],
  ['what a slip became', ` cats<${times(3, '<')}`, ['two cats', 'two']],
  ['what stands elsewhere', ' cats<^So ^A ', ['So two cat', 'two cat', 'two cats', 'two']],
  ['a sentence', ' "Is it rain?" 3.5 miles.\nGulls', ['two "Is it rain?" 3.5 miles.\n', 'two "Is it rain?" ', 'two']],
  ['an abbreviation and what follows', ' int. hall', ['two']],
  ['a sentence without blanks', '雨。船。', ['two雨。', 'two']],
  ['a line', `${line}${line}`, [`two${line} `, 'two']],
  ['what followed a rest', ' cat~ and~<~<', ['two cat an', 'two cat and', 'two cat', 'two']],
] as const)('%s comes back, or goes, in a step of its own', (_what, keys, steps) => {
  vi.useFakeTimers()
  const page = open()
  typeInto(page, keys)
  // The steps are gathered before they are compared, so a failure shows the whole way back and not
  // just its first wrong text.
  const seen = steps.map(() => {
    page.undo()
    return page.textOf('b')
  })
  expect(seen).toEqual(steps)
})

/** A letter stays in its place for ever. Edits here are counted: it came with one of them, and may have gone with one. */
interface Letter {
  letter: string
  /**
   * Number of the local edit that wrote it; 0 for the letters of the start and for those of
   * others.
   */
  came: number
  /**
   * Number of the local edit that deleted it. The letter stays in the list, since undo may bring
   * it back.
   */
  went?: number
  isTheirs?: boolean
  /**
   * Kept apart from went, because undo here must not bring back what others deleted.
   */
  theyTookIt?: boolean
}

/** Two texts in which somebody writes and deletes here while others do so there. */
class SharedTexts {
  readonly texts: Record<string, Letter[]> = {
    a: [...'one'].map((letter) => ({ letter, came: 0 })),
    b: [...'two'].map((letter) => ({ letter, came: 0 })),
  }
  /**
   * Counts local edits alone, so each number names a state that the writer here has brought about.
   */
  edits = 0
  /**
   * Grows with each letter that others write, which keeps those letters different from one
   * another.
   */
  #theirs = 0

  constructor(readonly page: ReturnType<typeof open>) {}

  shown = (id: string) => this.texts[id]!.filter(({ went, theyTookIt }) => went === undefined && !theyTookIt)

  write(id: string, offset: number, letter: string, isTheirs = false): void {
    const text = this.texts[id]!
    const came = isTheirs ? 0 : ++this.edits
    // What was taken out there comes back before what others wrote in its place.
    const next = text.indexOf(this.shown(id)[offset]!)
    // At the end of the text no letter is found, indexOf gives -1 and the new one goes last. If
    // the w of "two" was deleted, offset 1 finds the o, and the new letter lands behind the hidden
    // w.
    text.splice(next < 0 ? text.length : next, 0, { letter, came, isTheirs })
    this.page[isTheirs ? 'there' : 'here'](insert(id, offset, letter))
  }

  take(id: string, offset: number, byThem = false): void {
    const taken = this.shown(id)[offset]
    // Behind the last letter there is nothing to take, and no edit may be counted for it.
    if (!taken) return
    if (byThem) taken.theyTookIt = true
    else taken.went = ++this.edits
    // The offset was looked up before the letter was marked as gone, so it still fits the page,
    // which hasn't changed yet.
    const op: ParagraphOp = ['change-content', { id, textOps: [{ pos: offset, delete: taken.letter }] }]
    this.page[byThem ? 'there' : 'here'](op)
  }

  others(choose: Choose): void {
    const id = pick(choose, ['a', 'b'])
    // The offset may be that of the end, where writing appends and taking does nothing.
    const offset = choose(this.shown(id).length + 1)
    if (choose(3) === 0) this.take(id, offset, true)
    else this.write(id, offset, String.fromCodePoint(0xac00 + this.#theirs++), true)
  }

  /** What stood there after so many edits, without what others wrote and took out. */
  after = (edits: number) =>
    Object.values(this.texts).map((text) =>
      text
        .filter(
          ({ came, went = Infinity, isTheirs, theyTookIt }) =>
            !isTheirs && !theyTookIt && came <= edits && went > edits,
        )
        .map(({ letter }) => letter)
        .join(''),
    )
}

/**
 * Covers the letters that others write in the model, so they can be left out when only the
 * writer's own text counts.
 */
const theirs = /[\uac00-\ud7a3]/gu

test('whatever is written and deleted here and there, undo leads back over what stood there to what others did alone', () => {
  vi.useFakeTimers()
  // Runs 300 cases from a fixed seed. The generated numbers make all the choices, so fast-check
  // can shrink a failing list to a shorter one.
  fc.assert(
    fc.property(fc.array(fc.nat(1 << 20), { minLength: 30, maxLength: 200 }), (list) => {
      const choose = listedChoices(list)
      const shared = new SharedTexts(open())
      const { page } = shared
      const texts = () => ['a', 'b'].map((id) => page.textOf(id)!)
      for (let act = 0; act < list.length / 5; act++) {
        vi.advanceTimersByTime(pick(choose, [50, 50, 50, 3000]))
        const id = pick(choose, ['a', 'b', 'b'])
        // Either anywhere in the text or at its end, where people mostly type. While writing the
        // offset moves on with each key, while deleting it moves back, as Backspace does.
        let offset = choose(3) === 0 ? choose(shared.shown(id).length + 1) : shared.shown(id).length
        const count = 1 + choose(5)
        const isWriting = choose(3) > 0
        if (choose(4) === 0) shared.others(choose)
        else
          for (let key = 0; key < count; key++)
            if (isWriting) shared.write(id, Math.min(offset++, shared.shown(id).length), pick(choose, [...'xyz .']))
            else if (--offset >= 0) shared.take(id, offset)
      }
      // The model and the page must agree before anything is undone; otherwise a failure below
      // could come from the edits themselves.
      expect(texts()).toEqual(
        ['a', 'b'].map((id) =>
          shared
            .shown(id)
            .map(({ letter }) => letter)
            .join(''),
        ),
      )
      // The number only goes down. Each undo has to lead to a state that stood there no later than
      // the one found before; one undo may pass over several edits, and falling below 0 means that
      // no such state was found.
      let { edits } = shared
      while (page.db.ui.undoRedo?.undo?.length) {
        page.undo()
        const own = texts().map((text) => text.replace(theirs, ''))
        while (edits >= 0 && JSON.stringify(shared.after(edits)) !== JSON.stringify(own)) edits--
        expect(edits, `"${own.join('", "')}" never stood there`).toBeGreaterThanOrEqual(0)
      }
      // With no steps left, only letters that came with no local edit remain: those of the start,
      // even if deleted here, and those of others. What others took stays away.
      expect(texts()).toEqual(
        Object.values(shared.texts).map((text) =>
          text
            .filter(({ came, theyTookIt }) => came === 0 && !theyTookIt)
            .map(({ letter }) => letter)
            .join(''),
        ),
      )
    }),
    { numRuns: 300, seed: 1 },
  )
})

test('undo leaves a selection over several paragraphs, but not without its ends', () => {
  const select = () => {
    const [anchor, head] = ['a', 'c'].map((paragraphId) => ({ paragraphId, offset: 0 })) as [TextPlace, TextPlace]
    page.change({
      path: ['ui', 'blockSelection'],
      set: { active: true, orderPath: ['document', 'order'], anchor, head },
    })
  }
  const page = open()
  page.here([
    'insert-paragraphs-after',
    { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] },
  ])
  page.here(insert('c', 0, 'new'))
  select()
  // This takes only the word "new". Both ends of the selection still exist, so the caret isn't
  // sent anywhere; the next undo removes c, one of those ends.
  page.undo()
  expect(page.focused()).toBeUndefined()
  page.undo()
  expect(page.focused()).toMatchObject({ paragraphId: 'b' })
})

test('a selection whose upper end is taken back leaves the caret at the other one', () => {
  const page = open()
  // Without after the paragraph goes to the top, so c is the upper end of the selection although
  // it is its head.
  page.here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }])
  const [orderPath, anchor, head] = [
    ['document', 'order'],
    { paragraphId: 'a', offset: 0 },
    { paragraphId: 'c', offset: 0 },
  ] as const
  page.change(
    { path: ['ui', 'focusState'], set: { ...anchor, orderPath, field: 'content', length: 0 } },
    { path: ['ui', 'blockSelection'], set: { active: true, orderPath, anchor, head } },
  )
  page.undo()
  expect(page.focused()).toMatchObject(anchor)
})

test('a letter and its deletion leave nothing to take back', () => {
  const page = open()
  page.here(insert('b', 3, 's'))
  page.there(insert('a', 0, '!'))
  page.here(insert('a', 4, 'd'))
  page.there(insert('b', 0, '!'))
  page.here(['change-content', { id: 'a', textOps: [{ pos: 4, delete: 'd' }] }])
  // The d and its deletion cancel each other, so the first undo already reaches the s in b. The
  // second finds nothing more to take back.
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['!one', '!two'])
  page.undo()
  expect([page.textOf('a'), page.textOf('b')]).toEqual(['!one', '!two'])
})

test('what is written over selected words makes way for them in one step, also when its first letter was a slip', () => {
  const page = open()
  const edit = (...textOps: TextOp[]) => page.here(['change-content', { id: 'b', textOps }])
  // Deletion and first letter arrive as one edit, and the letters that follow join it: one undo
  // leads from "six" straight to "two".
  edit({ pos: 0, delete: 'two' }, { pos: 0, insert: 's' })
  for (const [place, letter] of [...'ix'].entries()) page.here(insert('b', place + 1, letter))
  page.undo()
  expect(page.textOf('b')).toBe('two')
  page.redo()
  expect(page.textOf('b')).toBe('six')
  edit({ pos: 0, delete: 'six' }, { pos: 0, insert: 'w' })
  // The line is empty now, yet one undo has to bring back "six", not the w.
  edit({ pos: 0, delete: 'w' })
  page.undo()
  expect(page.textOf('b')).toBe('six')
})

test('what was deleted comes back with its marks', () => {
  const page = open()
  page.here(['change-content', { id: 'a', textOps: [{ pos: 1, delete: 'ne' }] }])
  page.here(['remove-paragraphs-after', { paragraphs: [document.paragraphs['b']!] }])
  // The paragraph comes back first, then the letters. The whole document is compared, so the range
  // in a must again reach from 0 to 3.
  page.undo()
  page.undo()
  expect(page.db.document).toEqual(document)
})

test('the caret goes with what was put in the place of the whole text, and with what stood there', () => {
  const page = open()
  const { a, b } = document.paragraphs
  // Both operations are one edit and so one step. Undo puts the caret into b, the last paragraph
  // that came back, and redo into c.
  page.here(
    ['insert-paragraphs-after', { after: 'b', paragraphs: [{ id: 'c', kind: 'action', content: { text: 'new' } }] }],
    ['remove-paragraphs-after', { paragraphs: [a!, b!] }],
  )
  for (const [step, caret] of [
    ['undo', 'b'],
    ['redo', 'c'],
  ] as const) {
    page[step]()
    expect(page.focused()).toMatchObject({ paragraphId: caret })
  }
})

test('the caret stays in the text when the first paragraph goes that had it', () => {
  const page = open()
  // The paragraph stands at the top, so once it is gone there is none before it and the caret has
  // to go to the one that follows.
  page.here(['insert-paragraphs-after', { paragraphs: [{ id: 'c', kind: 'action', content: { text: '' } }] }])
  const focusState = { paragraphId: 'c', orderPath: ['document', 'order'], field: 'content', offset: 0, length: 0 }
  page.change({ path: ['ui', 'focusState'], set: focusState })
  page.undo()
  expect(page.focused()).toMatchObject({ paragraphId: 'a', offset: 0 })
})

test('the caret stays in the text when something is taken back that stands on no page', () => {
  const page = open()
  // A list of its own beside the order of the document. Taking back changes in it must not draw
  // the caret out of b.
  const orderPath = ['document', 'production', 'taggings']
  const [lamp, tide] = ['lamp', 'tide'].map((id) => ({ id, kind: 'production/tagging', content: { text: id } }))
  page.here(['insert-paragraphs-after', { orderPath, paragraphs: [lamp!] }])
  const focusState = { paragraphId: 'b', orderPath: ['document', 'order'], field: 'content', offset: 0, length: 0 }
  page.change({ path: ['ui', 'focusState'], set: focusState })
  page.here(['insert-paragraphs-after', { orderPath, after: 'lamp', paragraphs: [tide!] }])
  page.here(['set-fields', { id: 'lamp', old: {}, new: { sceneIds: { a: true } } }])
  page.undo()
  page.undo()
  expect(page.focused()).toBeUndefined()
})

test('an edit that is only half of what the writer does is taken back with the other half', () => {
  const page = open()
  page.here(['remove-paragraphs-after', { after: 'a', paragraphs: [document.paragraphs['b']!] }])
  // Sent between the two edits, it makes the second part of the first one's step, so a single undo
  // reverses both.
  page.send('join-next-edit')
  page.here(insert('a', 3, '!'))
  page.undo()
  expect(page.db.document).toEqual(document)
})

test('all that was written in a paragraph is taken back with what follows from it', () => {
  vi.useFakeTimers()
  const page = open()
  page.here(insert('b', 3, '!'))
  const before = page.db.document
  for (const [at, letter] of [...'abc'].entries()) {
    // Five seconds between the letters would make each a step of its own. Naming the paragraph
    // below gathers them all into one, while the edit in b from before stays.
    vi.advanceTimersByTime(5000)
    page.here(insert('a', at, letter))
  }
  page.send('join-next-edit', { paragraphId: 'a' })
  page.here(insert('b', 0, 'follows'))
  page.undo()
  expect(page.db.document).toEqual(before)
})

test('what is done for the whole production is no step, and those before it still find their places', () => {
  const page = open()
  page.here(insert('b', 3, ' red'))
  // This edit is no step but moves the text: " red" stood at 3 and now stands at 5, where undo and
  // redo have to find it.
  page.here(['change-content', { id: 'b', textOps: [{ pos: 0, insert: '- ' }], noUndo: true }])
  page.undo()
  expect(page.textOf('b')).toBe('- two')
  page.redo()
  expect(page.textOf('b')).toBe('- two red')
})

test('undo leaves alone what others did meanwhile', () => {
  const page = open()
  page.here(insert('b', 0, 'my '))
  page.there(insert('b', 0, 'their '), insert('a', 3, '!'))
  // The text is now "- their my two". The two undos take "- " and "my ", each from the place where
  // it stands by then.
  page.here(insert('b', 0, '- '))
  page.undo()
  page.undo()
  expect(page.textOf('b')).toBe('their two')
  expect(page.textOf('a')).toBe('one!')
  page.redo()
  expect(page.textOf('b')).toContain('my ')
})

test('a refused undo can be tried again', () => {
  const page = open()
  page.here(insert('b', 3, '!'))
  page.change({ path: ['ui', 'readOnly'], set: true })
  // The rule refuses the edit that undo makes. The step has to remain, or the second undo would
  // have nothing to take back.
  page.undo()
  expect(page.textOf('b')).toBe('two!')
  page.change({ path: ['ui', 'readOnly'], set: false })
  page.undo()
  expect(page.textOf('b')).toBe('two')
})

test('a document that a rule closes takes what others do, and nothing else', () => {
  const page = open({ readOnly: true })
  page.here(insert('a', 0, 'x'))
  page.there(insert('a', 0, 'y'))
  expect(page.textOf('a')).toBe('yone')
})

test('operations that could never be sent are refused before they are in the document', () => {
  const page = open()
  // A null as the new value of a field makes the edit throw; the unchanged document shows that
  // this happens before anything is applied.
  expect(() => page.here(['set-fields', { id: 'a', old: {}, new: { color: null } }])).toThrow()
  expect(page.db.document).toEqual(document)
})

test('watchers hear of what changes in the document, and of nothing else', () => {
  const page = open()
  page.here(['insert-paragraphs-after', { after: 'a', paragraphs: [{ id: 'n', kind: 'action' }] }])
  // Typing changes the paragraph's text and not the order, so it adds no second event to the one
  // from the insertion.
  page.here(insert('a', 0, 'x'))
  expect(page.heard('test-watched')).toHaveLength(1)
})

test('what a step does beside the document is taken back and done again with it', () => {
  const page = open()
  page.here(insert('a', 0, 'x'))
  // Here keepOpen only tells the two events apart. The cast is needed because close-modal is
  // declared without parameters.
  const [back, again] = [true, false].map((keepOpen) => event('close-modal', { keepOpen } as never))
  // Attaches the pair to the step just made: undo sends back, redo sends again.
  page.send('edited-beside', { back: back!, again: again! })
  page.undo()
  expect(page.heard('close-modal')).toEqual([{ keepOpen: true }])
  page.redo()
  expect(page.heard('close-modal')).toEqual([{ keepOpen: true }, { keepOpen: false }])
})
