/*
 * Checks the marks a draft gets when it is compared with a stored snapshot, and the steps that
 * lead from one change to the next. Before each test a page is built from events and subscriptions
 * of the feature, with a draft that names the snapshot `white` as its base. The tests then put
 * other documents into the state or send edits, and read back the marks or the change list that
 * stepping leaves in the ui state. Functions that the feature registers as hooks are called
 * directly.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppEvent, at, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { subscriptions as ofDocument } from '#page/editor/state/document'
import { subscriptions } from './marks'
import * as stepping from './stepping'
import * as tracking from './tracking'

const line = (id: string, text: string): Paragraph => ({ id, kind: 'action', content: { text } })
/**
 * The order is taken from the same lines that fill the paragraph table, so the two agree. Just
 * these two fields are given, hence the cast.
 */
const script = (...lines: Paragraph[]): Document =>
  ({ order: lines.map(({ id }) => id), paragraphs: Object.fromEntries(lines.map((own) => [own.id, own])) }) as Document

const white = script(line('a', 'A gull.'), line('b', 'The tide turns.'), line('c', 'Night.'), line('d', 'Boats.'))
/**
 * Against `white`, `b` has gained a word, `c` is gone and `new` stands in its place, while `a` and
 * `d` are the same. That makes three changes: an edit, an insertion and a removal.
 */
const now = script(line('a', 'A gull.'), line('b', 'The old tide turns.'), line('new', 'Gulls.'), line('d', 'Boats.'))

/**
 * `current-draft` is read from the ui state here, so a test can swap the draft with a plain `set`,
 * for instance for one without a `trackingBaseId`.
 */
const open = { 'current-draft': () => at('ui', 'draft') }
const draft = { id: 'draft', trackingBaseId: 'white' }

let page: ReturnType<typeof testPage>

beforeEach(() => {
  // The snapshot is stored under the id that the draft's `trackingBaseId` names. Without that
  // match there would be no base document, and no mark could come from a comparison.
  page = testPage(
    { events: { ...stepping.events, ...tracking.events }, subscriptions: { ...ofDocument, ...subscriptions, ...open } },
    {
      topic: ['drafts', 'draft'],
      document: now,
      snapshots: { white: { id: 'white', draftId: 'draft', changeId: 1, document: white } },
      ui: { draft, changeAuthors: { b: 'samuel' } },
    },
    { 'current-draft-id': 'draft', 'draft-snapshots': [], 'collaborator-color': 'teal' },
  )
})

test('a draft marks what changed since its version, and whose change it is', () => {
  expect(page.read('paragraph-mark', 'a')).toBeUndefined()
  expect(page.read('paragraph-mark', 'b')).toMatchObject({ changed: true, owner: 'samuel' })
  expect(page.read('paragraph-mark', 'new')).toMatchObject({ ins: true })
  // The range may take in a space beside the word, so the slice is trimmed. The colour follows
  // from the default colouring by author: `b` belongs to `samuel`, and the collaborator colour is
  // given as teal.
  const [change] = page.read('text-changes', 'b')
  expect('The old tide turns.'.slice(change!.start, change!.end).trim()).toBe('old')
  expect(change!.className).toContain('collab-teal')
})

test('a scene that comes back from where it was omitted is new, and what is gone counts only where nothing new stands', () => {
  // The scene has an entry in `paragraphs` but none in `order`, which is how an omitted scene is
  // kept.
  const omitted = { ...white, paragraphs: { ...white.paragraphs, scene: line('scene', 'A pier.') } }
  const stars = (document: Document) => {
    page.change(
      set(['document'], document),
      set(['snapshots', 'white'], { id: 'white', draftId: 'draft', changeId: 1, document: omitted } as never),
    )
    // Gives one word for each marked paragraph: an insertion goes before something missing, and
    // that before an edit. A paragraph with none of the three drops out of the list.
    return document.order.flatMap((id) => {
      const { ins, deletionFollows, changed } = page.read('paragraph-mark', id) ?? {}
      return ins ? `${id} new` : deletionFollows ? `${id} missing` : changed ? `${id} changed` : []
    })
  }
  const [a, b, , d] = white.order.map((id) => white.paragraphs[id]!) as [Paragraph, Paragraph, Paragraph, Paragraph]
  // In the first script the scene stands where `c` was, so `b` reports nothing missing. In the
  // second `d` follows `b` at once, and the loss of `c` shows at `b`.
  expect(stars(script(a, b, line('scene', 'A pier.'), d))).toEqual(['scene new'])
  expect(stars(script(a, b, d))).toEqual(['b missing'])
  expect(stars(omitted)).toEqual([])
})

test('text that came with its revision from another program is marked in its colour, also where no changes are', () => {
  const attrs = { 'revised-mark': 'pink', 'fdx-revision': '2' }
  const content = { text: 'The old tide turns.', ranges: [{ start: 4, end: 7, attrs }] }
  // Without a `trackingBaseId` there is no base to compare with, so the mark has to come from the
  // `revised-mark` attribute in the text itself. Offsets 4 to 7 cover `old`.
  page.change(
    set(['document'], script(line('a', 'A gull.'), { ...line('b', ''), content })),
    set(['ui', 'draft'], { id: 'draft' }),
  )
  expect(page.read('paragraph-mark', 'a')).toBeUndefined()
  expect(page.read('text-changes', 'b')).toMatchObject([
    { start: 4, end: 7, className: 'changemark-ins by-hue hue-pink' },
  ])
})

test('a line that was cut where a locked page begins has not changed, but what is written in its halves has', () => {
  const place = { pos: 4, delete: 'tide turns.' }
  // Taking out `old ` brings `b` back to its wording in the base, so the split that follows is the
  // one thing left that could set it apart.
  page.edit(['change-content', { id: 'b', textOps: [{ pos: 4, delete: 'old ' }] }])
  // `splitFrom` is what lets the base be cut in the same place, so that `half` finds a counterpart
  // there and doesn't count as new.
  const secondParagraph = { ...line('half', 'tide turns.'), lockedPage: '2', splitFrom: 'b' }
  page.edit(['split', { id: 'b', parentOrder: ['document', 'order'], cutOps: [place], secondParagraph }])
  // With `new` gone, `d` comes right after `half`, and the missing `c` is reported there. A new
  // paragraph between them would have hidden that.
  page.edit(['remove-paragraphs-after', { orderPath: ['document', 'order'], paragraphs: [line('new', 'Gulls.')] }])
  expect(page.read('paragraph-mark', 'b')).toBeUndefined()
  expect(page.read('paragraph-mark', 'half')).toMatchObject({ ins: false, changed: false, deletionFollows: true })
  page.edit(['change-content', { id: 'half', textOps: [{ pos: 0, insert: 'high ' }] }])
  expect(page.read('paragraph-mark', 'b')).toBeUndefined()
  expect(page.read('text-changes', 'half')).toMatchObject([{ start: 0, end: 5 }])
})

test('what was cut and came back to its place has not moved', () => {
  const marked = (document: Document) => {
    // The record says that `c` was moved in both cases; its place compared with the base decides
    // whether that still shows.
    const changeRecord = { moved: new Set(['c']), paragraphChanges: {} }
    page.change(set(['document'], document), set(['ui', 'draft'], { ...draft, changeRecord } as never))
    return document.order.filter((id) => page.read('paragraph-mark', id)?.moved)
  }
  const [a, b, c, d] = white.order.map((id) => white.paragraphs[id]!) as [Paragraph, Paragraph, Paragraph, Paragraph]
  expect(marked(white)).toEqual([])
  // From the order alone `b` might as well be the one that moved. The recorded set settles that it
  // is `c`.
  expect(marked(script(a, c, b, d))).toEqual(['c'])
})

test('what is cut and put elsewhere is marked at once, in the window that does it, too', () => {
  page.change(set(['document'], white), set(['currentAccount'], { id: 'ida' } as never))
  const place = { orderPath: ['document', 'order'], paragraphs: [white.paragraphs['c']!] } as const
  const ops: ParagraphOp[] = [
    ['remove-paragraphs-after', { ...place, after: 'b' }],
    ['insert-paragraphs-after', { ...place, after: 'a' }],
  ]
  page.edit(...ops)
  // The same ops that were just applied are handed over by hand. The draft carries no change
  // record, so both the move and its owner `ida` have to come from what is noted in the ui state.
  tracking.noteOwnChanges(page.system, ops)
  page.system.flush()
  expect(page.db.document!.order).toEqual(['a', 'c', 'b', 'd'])
  expect(page.read('paragraph-mark', 'c')).toMatchObject({ moved: true, owner: 'ida' })
  expect(page.read('paragraph-mark', 'b')?.moved).not.toBe(true)
})

test('steps lead through all changes and begin again, also to the place of what was taken out', () => {
  const steps = [0, 1, 2, 3].map(() => {
    page.send('step-change', {})
    const { changes, index } = page.db.ui.changeList!
    return [changes[index]!.kind, changes[index]!.at]
  })
  // The kinds are sorted because the test doesn't fix the order in which they are visited. The
  // fourth step is back at index 0 of three changes, so one step backwards wraps to index 2.
  expect(
    steps
      .slice(0, 3)
      .map(([kind]) => kind)
      .sort(),
  ).toEqual(['change', 'insert', 'remove'])
  expect(steps[3]).toEqual(steps[0])
  // `c` no longer stands in the draft, so its removal has to point to a paragraph that does.
  expect(steps.every(([, at]) => now.order.includes(at!))).toBe(true)
  page.send('step-change', { backwards: true })
  expect(page.db.ui.changeList!.index).toBe(2)
})

test('a draft that was opened from this machine, or was cut off, asks since when changes are marked', () => {
  const joined = (trackingBaseId: string | undefined, ops: object[] = []): AppEvent =>
    ['topic-joined', { response: { topic: ['drafts', 'draft'], participants: [], trackingBaseId, ops } }] as never
  const asks = (event: AppEvent) => {
    const asked: AppEvent[] = []
    tracking.followJoinedBase({ db: page.db, dispatch: (next: AppEvent) => asked.push(next) } as never, event)
    return asked.length > 0
  }
  // The first join asks nothing, as it names the base the page already has and brings no ops. A
  // single op, another base or no base at all is enough to ask.
  expect([joined('white'), joined('white', [{}]), joined('blue'), joined(undefined)].map(asks)).toEqual([
    false,
    true,
    true,
    true,
  ])
})
