/*
 * Plays several devices against one staged server, and checks what becomes of their words and
 * carets when lines drop, accounts change, rights end or another window takes a draft over. A test
 * usually opens devices, edits on them, lets time go by with `pass` or `turn`, and then compares
 * the server's document with what each device holds. The stage is shared by the whole file, and
 * its server is where accounts, refusals and closed drafts are set. The import on this line puts
 * an IndexedDB into the globals, and stays first so that it is there before the page's modules
 * load.
 */
import 'fake-indexeddb/auto'
import { describe, expect, test, vi } from 'vitest'
import { mainOrder, type OrderPath, orderIds } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppEvent, event } from '#page/core'
import { turn } from '#page/sync/testing/turn'
import { Device } from './testing/device'
import { paragraphId, Stage, textOf, toasts, type } from './testing/stage'

/**
 * The helpers are taken off the stage once, so they are called without it as `this`.
 */
const stage = new Stage()
const { pass, opened, rest } = stage

test('what one account left on the disk waits for it; another one neither sends nor replaces it', async () => {
  const device = await opened()
  // Lines are lost before she types, so 'ann ' can get no further than the disk before the device
  // is killed.
  const findLines = stage.loseLines()
  type(device, 0, 'ann ')
  await pass(1_000)
  device.kill()
  findLines()

  // Device and server change accounts together: this is a proper sign-in of somebody else on the
  // same disk.
  device.accountId = stage.server.accountId = 'ben'
  await opened(device)
  type(device, 0, 'ben ')
  device.line!.cut()
  await pass(3_000)
  // The exact text matters: 'ann ' beside it would mean that her words were sent under Ben's
  // account.
  expect(textOf(stage.server.document)).toBe('ben ')
  device.kill()

  device.accountId = stage.server.accountId = 'account'
  device.start()
  await pass(1_000)
  // Both were typed at position 0 of the same text, so either order is right. What counts is that
  // her words outlived Ben's session on the disk.
  expect(textOf(stage.server.document)).toMatch(/^(ann ben |ben ann )$/)
})

test('a page whose browser belongs to somebody else by now sends nothing in their name', async () => {
  const ann = await opened()
  // Only the server's side changes; the page still takes itself for the first account. Cutting the
  // line makes it connect again, which is when the difference can show.
  stage.server.accountId = 'ben'
  ann.line!.cut()
  type(ann, 0, 'a')
  await pass(3_000)
  expect(textOf(stage.server.document)).toBe('')
  expect(ann.replaced).toBe(true)

  stage.server.accountId = 'account'
  ann.kill()
  ann.start()
  await pass(1_000)
  // The word was held back, not dropped: with the right account again, the restarted page sends it
  // from the disk.
  expect(textOf(stage.server.document)).toBe('a')
})

test('a script that the server has every word of leaves the disk when its writer signs out in another window', async () => {
  const ann = await opened()
  type(ann, 0, 'a')
  // Long enough for the server to have the word and for the disk to have a record, which the next
  // line makes sure of. Without that check, the missing record at the end would prove nothing.
  await pass(10_000)
  expect(await ann.record()).toBeDefined()
  stage.server.accountId = undefined
  ann.line!.cut()
  await pass(3_000)
  // The record is expected to be gone once the page has been hidden after it was replaced.
  ann.system!.dispatch(event('page-hidden', { hidden: true }))
  await pass(1_000)
  expect([ann.replaced, await ann.record()]).toEqual([true, undefined])
})

test('words for a document that was archived meanwhile arrive when it is restored', async () => {
  const ann = await opened()
  // The refusal names the topic to go to, and that is where the page is expected next.
  stage.server.refusal = { code: 'forbidden', topic: ['desk'] }
  type(ann, 0, 'late')
  await rest()
  expect(ann.db?.topic).toEqual(['desk'])
  expect(toasts(ann)).toEqual([expect.stringContaining('archived')])
  // The words must not end up in a fork: they wait for the document itself, and arrive in it when
  // it is opened again.
  expect(stage.server.forks).toEqual([])
  stage.server.refusal = undefined
  ann.system!.dispatch(event('switch-topic', { topic: ['drafts', 'draft'] }))
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('late')
})

// Each row gives the path of a record that is reported with undefined as its value, which is how
// its loss reaches the page. Both kinds of loss must end in the same single toast and on the desk.
test.each([
  ['whoever loses the last share in an open draft', ['memberships', 'own']],
  ['whoever has a script open that leaves their project', ['scripts', 'script']],
])('%s is told, and led to the desk', async (_who, lost) => {
  const ann = await opened()
  stage.server.closed = true
  ann.system!.dispatch(event('records-changed', { queryResults: [[lost, undefined]] }))
  await rest()
  expect(ann.db?.topic).toEqual(['desk'])
  expect(toasts(ann)).toEqual([expect.stringContaining('no longer shared')])
})

test('without a line, a draft that is not on this machine says why it does not come', async () => {
  const findLines = stage.loseLines()
  const ann = stage.device()
  ann.start()
  // opening.ts waits 3 seconds for a connection before it explains itself, and repeats that 20
  // seconds later. After 5 seconds there is exactly one toast.
  await pass(5_000)
  expect(toasts(ann)).toEqual([expect.stringContaining('offline')])
  findLines()
  await pass(30_000)
  expect(ann.rests).toBe(true)
})

const line = (id: string, text: string) => ({ id, kind: 'action', content: { text } })

describe('two have words that the server lacks, in a line that a third one takes away', () => {
  const ends: [what: string, end: (third: Device) => void][] = [
    ['removes', (third) => third.edit([['remove-paragraphs-after', { paragraphs: [line('x', 'The lamp turns.')] }]])],
    [
      'joins to the one before',
      (third) =>
        third.edit([
          [
            'merge',
            {
              target: paragraphId(1),
              secondParagraph: line('x', 'The lamp turns.'),
              joinOps: [{ pos: 0, insert: 'The lamp turns.' }],
            },
          ],
        ]),
    ],
    [
      'removes, and brings back',
      (third) => {
        // The line comes back under the same id but with its first text, so the words of the other
        // two must still find their way into it.
        third.edit([['remove-paragraphs-after', { paragraphs: [line('x', 'The lamp turns.')] }]])
        third.edit([['insert-paragraphs-after', { after: paragraphId(1), paragraphs: [line('x', 'The lamp turns.')] }]])
      },
    ],
  ]
  // Three ways to end the line, each with Ben back at once or 30 seconds after Ann, make six
  // cases. The delay decides whether he meets a document that already has her words.
  const cases = ends.flatMap(([what, end]) => [[what, 0, end] as const, [what, 30_000, end] as const])
  test.each(cases)('%s; the second comes back %i ms later', async (_what, later, end) => {
    const [ann, ben, cleo] = [await opened(), await opened(), await opened()]
    cleo.edit([['insert-paragraphs-after', { after: paragraphId(1), paragraphs: [line('x', 'The lamp turns.')] }]])
    await rest()
    ann.offline = ben.offline = true
    const write = (on: Device, pos: number, insert: string) =>
      on.edit([['change-content', { id: 'x', textOps: [{ pos, insert }] }]])
    // 'The lamp turns.' has 15 characters, so ' Nobody' goes to its end, and ' sees it.' follows
    // at 15 + 7 = 22. Ben's ' old' goes in after 'The', at 3.
    write(ann, 15, ' Nobody')
    write(ann, 22, ' sees it.')
    write(ben, 3, ' old')
    await pass(2_000)
    // The line ends on the server while both writers are still offline, so neither has heard of it
    // when writing.
    end(cleo)
    await pass(1_000)
    ann.offline = false
    if (later > 0) await pass(later)
    ben.offline = false
    await pass(60_000)
    const { document } = stage.server
    // Texts are joined without a separator because the words may stand in a line of their own or
    // at the end of the one before. Both give the same string, so one expectation serves all the
    // cases.
    expect(document.order.map((id) => document.paragraphs[id]!.content!.text).join('')).toBe(
      'The old lamp turns. Nobody sees it.',
    )
    for (const { db } of [ann, ben, cleo]) expect(db!.document).toEqual(document)
  })
})

test('a note that somebody deletes comes back with what two others were writing in it', async () => {
  const [ann, ben, cleo] = [await opened(), await opened(), await opened()]
  // `notes` is the path of the list of notes, `inNote` that of the order of lines within this one.
  const notes = ['document', 'notes']
  const inNote = ['document', 'paragraphs', 'note', 'order']
  const note = { id: 'note', kind: 'document/note', title: { text: 'Sea' }, content: { text: '' }, order: [] }
  const texts = [line('x', 'Salt.'), line('y', 'Wind.'), line('z', 'Rain.')]
  cleo.edit([
    ['insert-paragraphs-after', { orderPath: notes, paragraphs: [note] }],
    ['insert-paragraphs-after', { orderPath: inNote, paragraphs: texts }],
  ])
  await rest()
  ann.offline = ben.offline = true
  ann.edit([['change-content', { id: 'x', textOps: [{ pos: 5, insert: ' And foam.' }] }]])
  ben.edit([['change-content', { id: 'y', textOps: [{ pos: 5, insert: ' And gulls.' }] }]])
  // The lines go first and then the note, in one edit. Ann and Ben are offline, and each has added
  // to a different line.
  cleo.edit([
    ['remove-paragraphs-after', { orderPath: inNote, paragraphs: texts }],
    ['remove-paragraphs-after', { orderPath: notes, paragraphs: [note] }],
  ])
  await pass(1_000)
  ann.offline = ben.offline = false
  await pass(60_000)
  const { document } = stage.server
  expect(document.notes).toEqual(['note'])
  expect(document.paragraphs['note']).toMatchObject({ title: { text: 'Sea' } })
  const written = document.paragraphs['note']!.order!.map((id) => document.paragraphs[id]!.content!.text)
  // 'Rain.' stays away, since nobody wrote in it. The other two are sorted before comparing, so
  // the test doesn't depend on which of them comes back first.
  expect(written.toSorted()).toEqual(['Salt. And foam.', 'Wind. And gulls.'])
  for (const { db } of [ann, ben, cleo]) expect(db!.document).toEqual(document)
})

describe('somebody without a line removes what others go on writing in', () => {
  const notes = ['document', 'notes']
  const inNote = ['document', 'paragraphs', 'note', 'order']
  const note = { id: 'note', kind: 'document/note', title: { text: 'Sea' }, content: { text: '' }, order: [] }
  // Each text, such as 'y as it was.', has 12 characters, so a write at 12 goes to its end.
  const removed = ['x', 'y', 'z'].map((id) => line(id, `${id} as it was.`))
  const removal = (orderPath: OrderPath): ParagraphOp => ['remove-paragraphs-after', { orderPath, paragraphs: removed }]
  const all = (device: Device, orderPath: OrderPath) => {
    const document = device.db!.document!
    return orderIds({ document }, orderPath).map((id) => document.paragraphs[id]!.content!.text)
  }

  const writes = (id: string, pos: number, insert: string): ParagraphOp[] => [
    ['change-content', { id, textOps: [{ pos, insert }] }],
  ]
  // Cuts behind 'y as', at 4: the rest goes away there together with the space before it, and
  // becomes the text of the new line 'y2'.
  const cutY = (rest: string): ParagraphOp[] => [
    ['split', { id: 'y', cutOps: [{ pos: 4, delete: ` ${rest}` }], secondParagraph: line('y2', rest) }],
  ]
  // Pastes the lines under their old ids and with their old texts, so anything Ben wrote in them
  // has to be added by the merge.
  const paste: ParagraphOp = ['insert-paragraphs-after', { after: 'last', paragraphs: removed }]

  /** Ann edits without a line, and Ben meanwhile with one. */
  async function apart(orderPath: OrderPath, edits: readonly (ParagraphOp[] | 'undo')[], written: ParagraphOp[][]) {
    const [ann, ben] = [await opened(), await opened()]
    // The lines to be removed go between 'first' and 'last' in the main text. A new note has no
    // 'first' to put them after, so there `after` is left out.
    ben.edit([
      [
        'insert-paragraphs-after',
        { after: paragraphId(1), paragraphs: [line('first', 'first'), line('last', 'last')] },
      ],
      ['insert-paragraphs-after', { orderPath: notes, paragraphs: [note] }],
      [
        'insert-paragraphs-after',
        { orderPath, paragraphs: removed, ...(orderPath === mainOrder && { after: 'first' }) },
      ],
    ])
    await rest()
    ann.offline = true
    // Each entry is an edit of its own, so 'undo' takes back just the one before it. Ben writes
    // only after all of them, while none has reached him.
    for (const ops of edits) {
      if (ops === 'undo') ann.system!.dispatch(event('undo', {}))
      else ann.edit(ops)
      await pass(500)
    }
    for (const ops of written) ben.edit(ops)
    await pass(5_000)
    ann.offline = false
    await pass(60_000)
    return { ann, ben }
  }

  // A row holds Ann's edits, Ben's, and the lines with text that must be left. Of the lines she
  // removed, those that he wrote in or cut stay, and the others go. In the first row x and z are
  // gone, while y stands between 'first' and 'last' with ' And more.' at its end.
  test.each<
    [what: string, orderPath: OrderPath, edits: (ParagraphOp[] | 'undo')[], written: ParagraphOp[][], left: string[]]
  >([
    [
      'it stays in its place, once, with all words',
      mainOrder,
      [[removal(mainOrder)]],
      [writes('y', 12, ' And more.')],
      ['first', 'y as it was. And more.', 'last'],
    ],
    [
      'also when something else has to be sent first',
      mainOrder,
      [writes('last', 4, '!'), [removal(mainOrder)]],
      [writes('x', 0, 'Oh, ')],
      ['first', 'Oh, x as it was.', 'last!'],
    ],
    [
      'also where it was only cut in two',
      mainOrder,
      [[removal(mainOrder)]],
      [cutY('it was.')],
      ['first', 'y as', 'it was.', 'last'],
    ],
    [
      'what was written in and cut in two stays whole',
      mainOrder,
      [[removal(mainOrder)]],
      [writes('y', 12, ' And more.'), cutY('it was. And more.')],
      ['first', 'y as', 'it was. And more.', 'last'],
    ],
    [
      'pasted elsewhere, it has all words there',
      mainOrder,
      [[removal(mainOrder)], [paste]],
      [writes('y', 12, ' And more.')],
      ['first', 'last', 'x as it was.', 'y as it was. And more.', 'z as it was.'],
    ],
    [
      'taken back at once, it has all words',
      mainOrder,
      [[removal(mainOrder)], 'undo'],
      [writes('y', 12, ' And more.')],
      ['first', 'x as it was.', 'y as it was. And more.', 'z as it was.', 'last'],
    ],
    [
      'a note stays with what is written in it',
      inNote,
      [[removal(inNote), ['remove-paragraphs-after', { orderPath: notes, paragraphs: [note] }]]],
      [writes('z', 12, ' And more.')],
      ['z as it was. And more.'],
    ],
    [
      'a note stays with a new line in it',
      inNote,
      [[removal(inNote), ['remove-paragraphs-after', { orderPath: notes, paragraphs: [note] }]]],
      [
        [['insert-paragraphs-after', { orderPath: inNote, after: 'z', paragraphs: [line('new', '')] }]],
        writes('new', 0, 'More.'),
      ],
      ['More.'],
    ],
  ])('%s', async (_what, orderPath, edits, written, left) => {
    const { ann, ben } = await apart(orderPath, edits, written)
    // Empty lines are left out, so that the rows need to name only the lines with text.
    expect(all(ann, orderPath).filter((text) => text !== '')).toEqual(left)
    for (const { db } of [ann, ben]) expect(db!.document).toEqual(stage.server.document)
  })

  // After the sync only y is back, because Ben wrote in it. Undo brings x and z back around it,
  // and redo takes these two away again but leaves y with his words.
  test('whoever takes the removal back later has all words, and only then removes them', async () => {
    const { ann, ben } = await apart(mainOrder, [[removal(mainOrder)]], [writes('y', 12, ' And more.')])
    const found: string[][] = []
    for (const step of ['undo', 'redo'] as const) {
      ann.system!.dispatch(event(step, {}))
      await pass(1_000)
      // Read from Ben's document, so that each step must have reached him and not just have worked
      // for Ann.
      found.push(all(ben, mainOrder).filter((text) => text !== ''))
      expect(ann.db!.document).toEqual(stage.server.document)
    }
    expect(found).toEqual([
      ['first', 'x as it was.', 'y as it was. And more.', 'z as it was.', 'last'],
      ['first', 'y as it was. And more.', 'last'],
    ])
  })

  // The second case gives Ann an edit that is sent before the removal. In the first one `earlier`
  // is empty, and the removal stands alone.
  test.each([
    ['at once', []],
    ['after something else', [['change-content', { id: 'last', textOps: [{ pos: 4, insert: '!' }] }]]],
  ] satisfies [string, ParagraphOp[]][])(
    'and takes that back when it was sent %s: what came back already stays as it is',
    async (_when, earlier) => {
      const [ann, ben] = [await opened(), await opened()]
      ben.edit([
        [
          'insert-paragraphs-after',
          { after: paragraphId(1), paragraphs: [line('first', 'first'), ...removed, line('last', 'last')] },
        ],
      ])
      await rest()
      ann.offline = true
      ann.edit(earlier)
      await pass(2_000)
      ann.edit([removal(mainOrder)])
      ben.edit([['change-content', { id: 'y', textOps: [{ pos: 12, insert: ' And more.' }] }]])
      await pass(5_000)
      ann.offline = false
      await pass(60_000)
      // The text of y is 12 + 10 = 22 characters long by now, with ' And more.' at its end. This
      // is written after y has come back and before Ann's undo, which must not put an older text
      // in its place.
      ben.edit([['change-content', { id: 'y', textOps: [{ pos: 22, insert: ' Much.' }] }]])
      await pass(5_000)
      ann.system!.dispatch(event('undo', {}))
      await pass(5_000)
      const words = ['first', 'x as it was.', 'y as it was. And more. Much.', 'z as it was.']
      // The slice takes 'first' and the three lines, and drops the last line, whose text is 'last'
      // in one case and 'last!' in the other.
      expect(all(ann, mainOrder).slice(-5, -1)).toEqual(words)
      for (const { db } of [ann, ben]) expect(db!.document).toEqual(stage.server.document)
      expect(toasts(ann)).toEqual([])
      expect(stage.server.forks).toEqual([])
    },
  )
})

/**
 * A device that can fall asleep: nothing that was to happen there later does until it wakes. Then all of it happens at once,
 * before or after what the page hears.
 */
async function sleepyDevice() {
  const { setTimeout: real } = globalThis
  let due: (() => void)[] | undefined
  // Whether the device sleeps is asked when a timer fires, not when it is set. A timer from before
  // the sleep that comes due during it is therefore queued, while one that comes due after waking
  // runs at once.
  const own = (run: () => void, delay?: number) => real(() => (due ? due.push(run) : run()), delay)
  globalThis.setTimeout = own as typeof setTimeout
  const device = await opened()
  const wake = (heard: AppEvent, isLast: boolean) => {
    const hear = () => device.system!.dispatch(heard)
    const waiting = due ?? []
    // Cleared before the queue is run, so that timers firing from here on run directly and don't
    // land in a list that nobody reads any more.
    due = undefined
    for (const run of isLast ? [...waiting, hear] : [hear, ...waiting]) run()
  }
  const sleep = () => {
    due = []
    // From here on timers are set in the ordinary way. Otherwise those of a device opened during
    // the sleep would be held back too.
    globalThis.setTimeout = real
    return wake
  }
  return { device, sleep }
}

test.each([
  ['at once', false],
  ['after all that has come due', true],
])(
  'a window that slept while another took the document over, and hears of it %s, leaves the disk alone until its words are sent',
  async (_when, isLast) => {
    const { device: ann, sleep } = await sleepyDevice()
    type(ann, 0, 'late ')
    await turn()
    const wake = sleep()
    ann.line!.cut()
    // It has the same name as the sleeper, and so the same disk.
    const successor = await opened(new Device(ann.name, stage.server))
    // Another window has it open.
    ann.system!.components.topicLead.takeFree = async () => false
    const findLines = stage.loseLines()
    type(successor, 0, 'new ')
    await pass(5_000)
    // Taken after the successor has typed, so it marks the latest write on the disk. Had the
    // sleeper written there on waking, the id would be another one.
    const { writeId } = (await ann.storedWork())!

    wake(event('leader-changed', { name: 'draft' }), isLast)
    await pass(3_000)
    // All lines are still lost here, so the sleeper has words that it can't send, and yet must not
    // store them over those of its successor.
    expect((await ann.storedWork())?.writeId).toBe(writeId)
    findLines()
    await pass(30_000)
    // 'late ' can come only from the window that slept. Both typed at position 0, so either order
    // will do.
    expect(textOf(stage.server.document)).toMatch(/^(late new |new late )$/)
    expect([ann.db?.topic[0], successor.db?.topic[0]]).toEqual(['desk', 'drafts'])
  },
)

test('whoever loses the right while a message is on its way for the second time leaves the draft', async () => {
  const ann = await opened()
  type(ann, 0, 'One ')
  await pass(1_000)
  stage.server.closed = true
  // The refusal is dispatched by hand, after the server has been closed, and not brought about by
  // a message.
  ann.system!.dispatch(event('ops-refused', { id: 'taken already', error: { code: 'not-found' } }))
  await pass(1_000)
  expect(ann.db!.topic[0]).toBe('desk')
})

test('whoever opens a draft with words that the server lacks, and loses the right when it has them, leaves it', async () => {
  const ann = await opened()
  const findLines = stage.loseLines()
  type(ann, 0, 'One ')
  await pass(3_000)
  ann.kill()
  ann.start()
  // Of the shares nothing is on this machine.
  ann.system!.dispatch(event('records-changed', { queryResults: [[['memberships', 'own'], undefined]] }))
  await pass(1_000)
  // Without a line she can already write, from what the disk has. The loss of the right must come
  // later, with the server's answer.
  expect(ann.writes).toBe(true)

  const { server } = stage
  // Bound before the spy takes its place; calling `server.receive` inside the mock would call the
  // mock again without end.
  const receive = server.receive.bind(server)
  vi.spyOn(server, 'receive').mockImplementation((line, frame) => {
    receive(line, frame)
    // The message is passed on first and the draft closed afterwards, so the server has 'One '
    // although she loses the right with that very message.
    server.closed ||= frame.command[0] === 'ops-message'
  })
  findLines()
  await pass(60_000)
  expect([textOf(server.document), ann.db!.topic]).toEqual(['One ', ['desk']])
})

/** A page that has just begun to open a draft of which its disk has a record. */
async function opensAgain() {
  const ann = await opened()
  type(ann, 0, 'One ')
  await pass(20_000)
  ann.kill()
  ann.start()
  return ann
}

test('a window that is still loading a document when another one takes it over leaves it to that one', async () => {
  const ann = await opensAgain()
  // Loading is a passing state, so the loop goes turn by turn and stops as soon as it is reached.
  // While `loading` isn't 'done', 'leader-changed' in opening.ts goes straight on to 'step-back',
  // which leads to the desk.
  while (ann.db?.ui.loading !== 'draft-load') await turn()
  ann.system!.dispatch(event('leader-changed', { name: 'draft' }))
  await pass(5_000)
  expect(ann.db!.topic[0]).toBe('desk')
})

// The rows combine whether the disk has a record yet with whether there is a line, since the words
// have to reach the next window in each case.
test.each([
  ['right after it opened', 0, false],
  ['once the disk has a record of the document', 20_000, false],
  ['before the disk has any, without a line', 0, true],
  ['with a record, and without a line', 20_000, true],
])('a window that steps back %s leaves every word to the next one', async (_when, atRest, isOffline) => {
  const ann = await opened()
  type(ann, 0, 'One ')
  await pass(atRest)
  ann.offline = isOffline
  type(ann, 4, 'two ')
  ann.system!.dispatch(event('step-back', { name: 'draft' }))
  // Typed after the order to step back but before the window has left, so these words must be
  // handed over as well. They follow at 4 + 4 = 8.
  type(ann, 8, 'late ')
  await pass(500)
  expect(ann.db!.topic[0]).toBe('desk')
  const successor = await opened(new Device(ann.name, stage.server))
  // Typed at 0, in front of everything the first window left, so only one text is possible: 'Then
  // One two late '.
  type(successor, 0, 'Then ')
  await pass(30_000)
  expect(textOf(stage.server.document)).toBe('Then One two late ')
  expect(textOf(successor.db!.document)).toBe('Then One two late ')
  expect(stage.server.forks).toEqual([])
})

test('a text that comes from the disk is there only when one can write in it', async () => {
  const ann = await opensAgain()
  // There is no turn between the first sight of the document and the check, so even a short time
  // with a text that is still read-only would fail.
  while (!ann.db?.document) await turn()
  expect(ann.writes).toBe(true)
  expect(textOf(ann.db!.document)).toBe('One ')
})

test('the caret of somebody else stays with its text, whoever writes there and whenever the two arrive', async () => {
  const [ann, ben] = [await opened(), await opened()]
  type(ann, 0, 'Rain falls.')
  await pass(1_000)
  const { topic, document } = ann.system!.db
  const place = { paragraphId: document!.order[0]!, orderPath: ['document', 'order'], length: 0 } as const
  // The offset counts in the text as Ben has it, which may lack Ann's latest words or hold some of
  // his that she hasn't got yet.
  const arrives = (offset: number) =>
    ann.system!.process(
      event('remote-selection-received', { topic, accountId: 'ben', selection: { ...place, offset } }),
    )
  // Gives the text before the caret rather than its number, so that a caret on the wrong side of a
  // word shows at once.
  const before = () => {
    const { document, ui } = ann.system!.db
    return document!.paragraphs[place.paragraphId]!.content!.text.slice(0, ui.remoteSelections!['ben']!.offset)
  }
  arrives(4)
  expect(before()).toBe('Rain')
  type(ann, 0, 'Cold ')
  await turn()
  expect(before()).toBe('Cold Rain')
  // His next word is with the server before hers, and comes with the answer to that.
  type(ben, 4, ' hardly')
  await turn()
  ben.line!.deliver('up')
  // 'Rain hardly' has 11 characters in Ben's text, but Ann doesn't have ' hardly' yet. Counted in
  // hers, the caret would stand too far on, so it stays behind 'Cold Rain' until his word arrives.
  arrives(11)
  expect(before()).toBe('Cold Rain')
  await pass(1_000)
  expect(before()).toBe('Cold Rain hardly')
})

test('the caret of somebody who writes before one has heard of it goes along with every word of theirs', async () => {
  const ann = await opened()
  type(ann, 0, 'Rain falls')
  await pass(1_000)
  const { topic, document } = ann.system!.db
  const place = { paragraphId: document!.order[0]!, orderPath: ['document', 'order'], length: 0 } as const
  type(ann, 0, 'Cold ')
  await turn()
  ann.system!.process(
    event('remote-selection-received', { topic, accountId: 'ben', selection: { ...place, offset: 10 } }),
  )
  // Ben's edit builds on the last state that Ann shares with the server, so its position 10
  // doesn't count her unsent 'Cold '.
  const { baseId = 0 } = ann.system!.db.syncSession!
  const ops: ParagraphOp[] = [
    ['change-content', { id: place.paragraphId, textOps: [{ pos: 10, insert: ' on the town' }] }],
  ]
  ann.system!.process(event('remote-ops-message', { topic, ops: [ops], baseId, newBaseId: baseId + 1, sender: 'ben' }))
  await pass(1_000)
  // The caret starts at 10, moves by 5 for 'Cold ' and by 12 for ' on the town', which makes 27,
  // the end of the text.
  expect(ann.system!.db.ui.remoteSelections!['ben']!.offset).toBe('Cold Rain falls on the town'.length)
})

test('who leaves a draft takes the caret along', async () => {
  const { system } = await opened()
  const { topic, document } = system!.db
  const selection = {
    paragraphId: document!.order[0]!,
    orderPath: ['document', 'order'],
    offset: 0,
    length: 0,
  } as const
  for (const accountId of ['ben', 'cleo'])
    system!.process(event('remote-selection-received', { topic, accountId, selection }))
  // The list names those who are still there. Ben isn't in it, so his caret goes and Cleo's stays.
  system!.process(event('participants', { topic, participants: [{ accountId: 'cleo', connectionId: 'c' }] }))
  expect(Object.keys(system!.db.ui.remoteSelections!)).toEqual(['cleo'])
})
