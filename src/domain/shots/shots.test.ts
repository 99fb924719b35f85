/*
 * Checks adding, moving and deleting shots through what a reader would see: the groups are boiled
 * down to text such as "3.1 stones" for each scene or day. Most tests start from one small script
 * and run the operations through `apply`, which returns the next document. Where two people edit
 * at once, both batches start from the same document and are transformed against each other before
 * they are applied. The last test uses a schedule board instead of the script.
 */
import { expect, test } from 'vitest'
import { type Document, newDocument, newParagraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, invertOps, type ParagraphOp, transformBatches } from '#domain/operations'
import { scheduleIndex } from '#domain/schedule'
import { shotById } from '#domain/schedule/shots'
import { boardOf } from '#domain/schedule/testing/small-board'
import { addShot, deleteShot, moveShot, setInShot } from './edits'
import { lostShots, type ShotGroup, shotsByScene, shotsOfBoard } from './groups'

const line = (withId: Id, kind: string, text: string) => newParagraph(kind, { withId, content: { text } })
const script = newDocument('velmorapro', [
  line('road', 'scene', 'EXT. SEABED ROAD - DAY'),
  line('flat', 'action', 'Flat stones.'),
  line('band', 'action', 'A band.'),
  line('gate', 'scene', 'INT. TOLL HOUSE - DAY'),
])
/**
 * The numbers start at 3, so `road` is scene 3 and `gate` is scene 4.
 */
const scenes = ['road', 'gate'].map((id, at) => ({ id, number: String(at + 3), text: id }))
const homes: Record<Id, Id> = { road: 'road', flat: 'road', band: 'road', gate: 'gate' }

const apply = (document: Document, ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!
const listed = (groups: readonly ShotGroup[]) =>
  Object.fromEntries(
    groups.map(({ id, shots }) => [id, shots.map(({ number, shot }) => `${number} ${shot.id}`).join(', ')]),
  )
const inScript = (document: Document, shown = scenes) =>
  listed(shotsByScene(document, shown, (id) => (document.order.includes(id) ? homes[id] : undefined)))
/**
 * Each shot is worked out on the document that already has the ones before it; otherwise each
 * would bring a list of its own.
 */
const withShots = (document: Document, ...shots: readonly Parameters<typeof addShot>[1][]) =>
  shots.reduce((current, shot) => apply(current, addShot(current, shot)), document)

const shot = (id: Id, paragraphId: Id) => ({ id, sceneId: homes[paragraphId]!, paragraphIds: [paragraphId] })

test('shots are numbered by their scenes, and stand there as the script goes on', () => {
  // `music` is added before `stones`, but `flat` comes before `band` in the script, so `stones` is
  // put in front of it. `whole` belongs to another scene and has no say in that.
  const document = withShots(script, shot('whole', 'gate'), shot('music', 'band'), shot('stones', 'flat'))
  expect(inScript(document)).toEqual({ road: '3.1 stones, 3.2 music', gate: '4.1 whole' })
  const moved = apply(document, moveShot(document, 'stones', 'after', 'music'))
  expect(inScript(moved).road).toBe('3.1 music, 3.2 stones')
  expect(inScript(apply(moved, moveShot(moved, 'stones', 'before', 'music')))).toEqual(inScript(document))
  expect(inScript(apply(document, deleteShot(document, 'music'))).road).toBe('3.1 stones')
})

// In the bare script there is no list yet, so each of the two brings one along. In the other case
// both add to the list that `old` made.
test.each([
  ['the first ones', script],
  ['further ones', withShots(script, shot('old', 'road'))],
])('two people who add %s at once both keep theirs', (_name, document) => {
  const [mine, yours] = ['mine', 'yours'].map((id) => addShot(document, shot(id, 'road')))
  // `theirs` is the batch of `yours` as it has to be once `mine` is in, and `own` is the reverse.
  const [theirs, own] = transformBatches([yours!], [mine!])
  const here = apply(apply(document, mine!), theirs.flat())
  const there = apply(apply(document, yours!), own.flat())
  expect(inScript(here)).toEqual(inScript(there))
  // Either order will do, as long as both documents agree on it.
  expect(inScript(here).road).toMatch(/mine.*yours|yours.*mine/)
  // What one of them takes back leaves the other's alone.
  expect(inScript(apply(there, invertOps(own.flat()))).road).toContain('yours')
})

test('a shot whose scene was cut stands where its lines went, or behind all others', () => {
  const document = withShots(script, shot('music', 'band'), shot('heading', 'gate'))
  const left = scenes.slice(0, 1)
  // `heading` covers only `gate`, which is still in the script but not among the scenes shown, so
  // it ends up with the lost ones. These have no scene number, hence "1" and not "4.1".
  expect(inScript(document, left)).toEqual({ road: '3.1 music', [lostShots]: '1 heading' })
})

test('a colleague who ticks somebody else takes nobody out of the picture', () => {
  const document = withShots(script, shot('two', 'road'))
  // Each operation names a single key under `cast`, not the whole record, so neither overwrites
  // the other.
  const [theirs] = transformBatches([setInShot('two', 'tomas', true)], [setInShot('two', 'ines', true)])
  const both = apply(apply(document, setInShot('two', 'ines', true)), theirs.flat())
  expect(shotById(both, 'two')?.cast).toEqual({ ines: true, tomas: true })
})

test('a scene that is shot in two parts has its shots once in a day, also after it was published again', () => {
  const board = boardOf('D1 a b D2 c | d')
  const before = apply(
    board,
    addShot(board, { id: 'wide', sceneId: 'heading', paragraphIds: ['heading'], sheetId: 'scene' }),
  )
  const sheet = { ...before.paragraphs['scene']!, id: 'again', previousSheetId: 'scene' }
  // Only the strips of D1 move to the new sheet; `c` on D2 stays with the old one, so the two days
  // reach the same shots by different sheets.
  const strips = ['a', 'b'].map((id) => ({ ...before.paragraphs[id]!, sheetId: 'again' }))
  const document: Document = {
    ...before,
    production: { ...before.production, sheets: ['scene', 'again'] },
    paragraphs: { ...before.paragraphs, again: sheet, a: strips[0]!, b: strips[1]! },
  }
  // `again` leads back to `scene`, so `close` joins the list of `wide` and becomes 7.2 instead of
  // starting a second list.
  const close = addShot(document, { id: 'close', sceneId: 'heading', paragraphIds: ['heading'], sheetId: 'again' })
  const read = (current: Document) => shotsOfBoard(current, scheduleIndex(current), 'board')
  expect(listed(read(before).days)).toEqual({ D1: '7.1 wide', D2: '7.1 wide' })
  // `a` and `b` on D1 show the same sheet, yet each shot is listed once.
  expect(listed(read(apply(document, close)).days)).toEqual({ D1: '7.1 wide, 7.2 close', D2: '7.1 wide, 7.2 close' })
})
