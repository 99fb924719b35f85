/*
 * Plays single mishaps between pages and a small server, step by step: lines that break, pages
 * that are killed, a server that is silent or refuses. A test types into an opened device, lets
 * time or turns go by, and compares the server's document with the page's and with what lies on
 * the disk. All tests share one stage. Where the order of messages matters, they use `turn` and
 * deliver the line by hand instead of waiting for rest.
 */
import { event } from '#page/core'
import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { turn } from '#page/sync/testing/turn'
import { encode } from '#protocol'
import { paragraphId, Stage, textOf, toasts, type } from './testing/stage'

const stage = new Stage()
/**
 * Taken off the stage and called without it, so these must not depend on how `this` is bound at
 * the call.
 */
const { rest, pass, opened } = stage

test('what one types the others see', async () => {
  const [ann, ben] = [await opened(), await opened()]
  type(ann, 0, 'x')
  await rest()
  expect([textOf(stage.server.document), textOf(ben.db?.document)]).toEqual(['x', 'x'])
  expect(ann.rests).toBe(true)
})

test('typed without a line, it survives the page and is sent once', async () => {
  const ann = await opened()
  ann.line!.cut()
  await rest()
  type(ann, 0, 'a')
  type(ann, 1, 'b')
  await rest()
  ann.kill()
  // The server has nothing yet, so what the next page shows can only come from the disk.
  expect(textOf(stage.server.document)).toBe('')
  ann.start()
  await pass(1_000)
  expect([textOf(ann.db?.document), textOf(stage.server.document)]).toEqual(['ab', 'ab'])
  expect(ann.rests).toBe(true)
  expect(await ann.storedWork()).toBeUndefined()
})

test('an acknowledgement that got lost makes nothing double', async () => {
  const ann = await opened()
  type(ann, 0, 'a')
  await turn()
  // Only the way up is delivered. The server has 'a', but the page loses its line before it hears
  // so, and can't tell whether to send it again.
  ann.line!.deliver('up')
  type(ann, 1, 'b')
  await turn()
  ann.line!.cut()
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('ab')
  expect(ann.rests).toBe(true)
})

test('a page that asks twice in a row for what it missed has it once', async () => {
  const [ann, ben] = [await opened(), await opened()]
  // Ann's line no longer counts as joined, so she misses what Ben types until she asks for it.
  ann.line!.joined = false
  type(ben, 0, 'missed')
  await rest()
  // Nothing is awaited between the two, so the second request doesn't wait for the answer to the
  // first. Applied twice, the text would read 'missedmissed'.
  for (const _again of [1, 2]) ann.system!.dispatch(event('rejoin-topic'))
  await rest()
  expect([textOf(ann.db?.document), textOf(stage.server.document)]).toEqual(['missed', 'missed'])
})

test('what is typed into a copy, before the last words of an earlier visit come back, goes on behind them', async () => {
  const ann = await opened()
  await pass(6_000)
  type(ann, 0, 'a')
  await turn()
  // Held here because `kill` clears the device's own reference, and 'a' is still to be delivered
  // over this line.
  const lateLine = ann.line!
  ann.kill()
  ann.start()
  for (let turns = 0; turns < 20; turns++) await turn()
  // The new page is ready without 'a', so 'b' is typed into a copy that lacks it. The result still
  // has to be 'ab' and not 'ba'.
  expect([ann.db?.ui.loading, textOf(ann.db?.document)]).toEqual(['done', ''])
  type(ann, 0, 'b')
  await turn()
  lateLine.deliver('up')
  await pass(1_000)
  expect([textOf(stage.server.document), textOf(ann.db?.document)]).toEqual(['ab', 'ab'])
})

test('while the server is silent, typed text is on the disk after a second; in the end the page says so', async () => {
  const ann = await opened()
  stage.server.silent = true
  type(ann, 0, 'a')
  await pass(1_100)
  type(ann, 1, 'b')
  await rest()
  const { syncSession, buffered } = (await ann.storedWork())!
  // 'a' was sent and waits for its answer as the one operation in flight; 'b' came later and lies
  // behind it as one buffered step.
  expect([syncSession?.inFlight?.ops.length, buffered.length]).toEqual([1, 1])
  const { line } = ann
  await pass(30_000)
  // After half a minute of silence the page has taken a new line but says nothing yet; the error
  // is expected only after another minute.
  expect(ann.line).not.toBe(line)
  expect(ann.db?.ui.syncError).toBeUndefined()
  await pass(60_000)
  expect(ann.db?.ui.syncError).toMatchObject({ title: 'Sync error', shown: true })
  stage.server.silent = false
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('ab')
})

test('a draft at rest is on the disk already, so a tenth of a second is enough for what is typed next', async () => {
  const ann = await opened()
  await pass(8_000)
  // Watched only from here on, so that what the opening wrote doesn't count. The steps typed next
  // must reach the disk without a single `put`.
  const record = vi.spyOn(IDBObjectStore.prototype, 'put')
  stage.server.silent = true
  type(ann, 0, 'a')
  await rest()
  type(ann, 1, 'b')
  await vi.advanceTimersByTimeAsync(100)
  await rest()
  ann.kill()
  expect(record).not.toHaveBeenCalled()
  // Whatever was still on its way up is thrown away, which leaves the disk as the only source of
  // 'ab'.
  for (const line of stage.server.lines) line.up.length = 0
  stage.server.silent = false
  ann.start()
  await pass(1_000)
  expect([textOf(stage.server.document), textOf(ann.db?.document)]).toEqual(['ab', 'ab'])
})

test('work that the server refuses is put aside there, and the document opens anew', async () => {
  const ann = await opened()
  stage.server.refusal = { code: 'invalid' }
  type(ann, 0, 'odd')
  await rest()
  expect(stage.server.forks).toHaveLength(1)
  expect(textOf(ann.db?.document)).toBe('')
  expect(ann.rests).toBe(true)
  expect(ann.db?.ui.forked).toBeFalsy()
  // One toast and no more: the notice of the reset, which names the reference.
  expect(toasts(ann)).toEqual([expect.stringContaining('reference')])
  expect(await ann.storedWork()).toBeUndefined()
})

test('a long script that is pasted arrives in pieces, also over a line that breaks', async () => {
  const ann = await opened()
  // Up to five characters a hundred times over, in 6,000 paragraphs, makes about 2.9 million
  // characters. That is more than the 2,000,000 allowed below for one message, so it can't go in
  // one piece.
  const paragraphs = Array.from({ length: 6_000 }, (_, index) => {
    const text = `${index} `.repeat(100)
    return { id: paragraphId(index + 10), kind: 'action', content: { text } }
  })
  ann.edit([['insert-paragraphs-after', { after: paragraphId(1), paragraphs }]])
  const sizes: number[] = []
  for (let turns = 0; turns < 8; turns++) {
    await turn()
    // Noted before the delivery, while the messages are still on the line.
    sizes.push(...ann.line!.up.map(({ length }) => length))
    ann.line!.deliver('up')
    ann.line!.deliver('down')
  }
  ann.line!.cut()
  type(ann, 0, 'a')
  await pass(5_000)
  expect(Math.max(...sizes)).toBeLessThan(2_000_000)
  // The 6,000 that were pasted and the one that was there before.
  expect(stage.server.document.order).toHaveLength(6_001)
  expect(textOf(stage.server.document)).toBe('a')
  expect(stage.server.document).toEqual(ann.db?.document)
})

test('a paragraph that no server takes is told, and the way out leads back to the script as it was', async () => {
  const ann = await opened()
  type(ann, 0, 'before')
  await rest()
  // Position 6 is right behind 'before'. The text has 17,825,792 characters.
  type(ann, 6, 'x'.repeat(17 * 1024 * 1024))
  await rest()
  const [button] = ann.db?.ui.prompt?.buttons ?? []
  expect(button?.label).toBe('Save a copy and reopen')
  // The last event of the button is the reset; the export before it is left out here.
  ann.system!.dispatch(button!.events!.at(-1)!)
  await pass(1_000)
  expect(textOf(ann.db?.document)).toBe('before')
  expect(ann.rests).toBe(true)
})

test('a fault of the server only delays; one that lasts is told', async () => {
  const ann = await opened()
  stage.server.refusal = { code: 'fault', message: 'The disk of this server is full.' }
  type(ann, 0, 'a')
  await pass(6_000)
  // Six seconds of refusals pass without a word; after sixteen in all the server's own message is
  // shown, once.
  expect(toasts(ann)).toEqual([])
  await pass(10_000)
  expect(toasts(ann)).toEqual(['The disk of this server is full.'])
  stage.server.refusal = undefined
  await pass(5_000)
  expect(textOf(stage.server.document)).toBe('a')
  expect(ann.rests).toBe(true)
})

test('unreadable work is dropped only when the server has it', async () => {
  // `fetch` gives the first of these each time, so the `shift` further down turns a dead network
  // into a server that answers with a reference.
  const answers = [
    async () => Promise.reject(new TypeError('no network')),
    async () => new Response(encode({ references: { 'drafts\u001fdraft': 'R7' } })),
  ]
  vi.stubGlobal(
    'fetch',
    vi.fn(() => answers[0]!()),
  )
  const ann = await opened()
  const step = { topic: ['drafts', 'draft'], writeId: 'gone', ops: [] } as const
  // No record exists for this step to belong to. The call fails, yet the disk then holds work that
  // the next page can't read.
  await expect(ann.system!.components.localDb.run('db/add-wip', step)).rejects.toThrow('db--no-record')
  ann.kill()
  ann.start()
  await pass(1_000)
  // The report couldn't be handed over, so the work stays on the disk and the script can't be
  // edited.
  expect(ann.db?.ui.readOnly).toBe(true)
  expect(await ann.storedWork()).toBeDefined()
  answers.shift()
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(ann.db?.ui.readOnly).toBe(false)
  expect(await ann.storedWork()).toBeUndefined()
})

test('leaving keeps unsent work, and a settled draft opens again without the server', async () => {
  const ann = await opened()
  ann.line!.cut()
  type(ann, 0, 'a')
  await turn()
  ann.system!.dispatch(event('switch-topic', { topic: ['desk'] }))
  await pass(1_000)
  expect(ann.db?.document).toBeUndefined()
  ann.system!.dispatch(event('switch-topic', { topic: ['drafts', 'draft'] }))
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('a')
  ann.system!.dispatch(event('switch-topic', { topic: ['desk'] }))
  await rest()
  // With the line cut again, the text has to come from what this machine kept.
  ann.line!.cut()
  ann.system!.dispatch(event('switch-topic', { topic: ['drafts', 'draft'] }))
  await rest()
  expect(textOf(ann.db?.document)).toBe('a')
})

test('the desk knows which draft was open last', async () => {
  const ann = await opened()
  expect(ann.db?.currentAccount?.userSettings.lastEditedDraft).toBe('draft')
})

test('a crash keeps the unsent words and leads to the desk', async () => {
  const ann = await opened()
  ann.line!.cut()
  type(ann, 0, 'a')
  await rest()
  ann.system!.dispatch(event('crash', { message: 'broken' }))
  await rest()
  expect(ann.db?.topic).toEqual(['desk'])
  // The page that crashed is gone as well, so the letter must have been on the disk by then.
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('a')
})
