/*
 * Checks proposals from the search for an order to the document with its operations applied. Films
 * generated from seeds are judged by what they cost, next to the same film laid in sorted order;
 * small boards written as a row of names are compared strip by strip. One test goes past the
 * proposal and holds the quick sums of `Filling` against a full run. The last ones apply an order
 * to a board that has changed, or twice at once.
 */
import { expect, test } from 'vitest'
import { seededChoices } from '#domain/choices'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, completeOps, transformBatches } from '#domain/operations'
import { dayAfter } from '../dates'
import { moveRows, unschedule } from '../edits'
import { scheduleIndex } from '../schedule-index'
import { filmCosts } from '../testing/film-costs'
import { generatedFilm } from '../testing/generated-film'
import { boardOf, rowsOf } from '../testing/small-board'
import { Filling } from './filling'
import { filmOf } from './film'
import { laidStrip } from './laid-strip'
import { cheapestStripOrder, layStrips } from './proposal'
import { compareKeys, stripSortKey } from './sort-key'

const boardIn = ({ production }: Document): Id => production!['boards']![0]!

/**
 * Where a strip finds no day, `layStrips` gives no operations at all, so this fails here and not
 * later with costs of an unchanged film.
 */
function laid(document: Document, order: readonly Id[]): Document {
  const { ops, remaining } = layStrips(document, scheduleIndex(document), boardIn(document), order)
  expect(remaining).toEqual([])
  return applyOps({ document }, ops).document!
}

/** Days that are longer than they may be with their lunch, though no strip alone is. */
function longDays(document: Document): Id[] {
  const { dayIds, days, strips } = scheduleIndex(document).boards[boardIn(document)]!
  return dayIds.filter((id) => {
    const { isOverscheduled, itemIds, dayLength } = days[id]!
    // What has no times counts as 0. A day with one strip of 600 minutes where 480 are allowed
    // isn't reported, as no order could make it shorter.
    const lengths = itemIds.map((each) => strips[each]?.times).map((times) => times && (times.shoot || times.estimate))
    return isOverscheduled && lengths.every((minutes = 0) => minutes <= dayLength)
  })
}

/** What was typed about scenes and strips, and isn't there any more as it was. */
const retyped = (before: Document, { paragraphs }: Document) =>
  Object.values(before.paragraphs).filter(
    (paragraph) =>
      (paragraph.kind === 'schedule/sheet' || 'shootDuration' in paragraph) && paragraphs[paragraph.id] !== paragraph,
  )

test('a proposal costs less than a sorted film, whatever the film', () => {
  const shares = Array.from({ length: 30 }, (_, seed) => {
    const film = generatedFilm(seed)
    const index = scheduleIndex(film)
    const boardId = boardIn(film)
    const keys = new Map(
      Object.keys(index.boards[boardId]!.strips).map((id) => [id, stripSortKey(laidStrip(film, index, boardId, id)!)]),
    )
    // The measure is the sorted order laid by the same `Filling`, so only the order makes the
    // difference.
    const plain = filmCosts(
      laid(
        film,
        [...keys.keys()].sort((a, b) => compareKeys(keys.get(a)!, keys.get(b)!)),
      ),
    )
    const proposal = laid(film, cheapestStripOrder(film, boardId))
    expect([longDays(proposal), retyped(film, proposal)], `film ${seed}`).toEqual([[], []])
    const found = filmCosts(proposal)
    // As many strips as the index knows: none was lost on the way or laid twice.
    expect(found, `film ${seed}`).toMatchObject({ strips: keys.size, mixedDays: 0 })
    expect(found.days, `days of film ${seed}`).toBeLessThanOrEqual(plain.days)
    expect(found.changes, `changes of film ${seed}`).toBeLessThanOrEqual(plain.changes)
    expect(found.sleepless, `short nights of film ${seed}`).toBe(0)
    return found.paidDays / plain.paidDays
  })
  // Of 30 sorted shares this is the sixteenth, so at least 16 films must come down to half the
  // paid days or less. A single film may do worse.
  expect(shares.sort((a, b) => a - b)[15]).toBeLessThanOrEqual(0.5)
}, 300_000)

test('nobody is called by day after a night where all days can come first, though somebody has dates', () => {
  for (let seed = 0; seed < 6; seed++) {
    const film = generatedFilm(seed, 120)
    const lead = Object.values(film.paragraphs).find((each) => each['tagType'] === 'tag/cast')!
    const availability = [{ from: dayAfter('2026-05-04', 10), to: dayAfter('2026-05-04', 60) }]
    const dated = { ...film, paragraphs: { ...film.paragraphs, [lead.id]: { ...lead, availability } } }
    expect(filmCosts(laid(dated, cheapestStripOrder(dated, boardIn(dated)))).sleepless, `film ${seed}`).toBe(0)
  }
}, 300_000)

test('what a change comes to is what the whole film comes to then', () => {
  for (let seed = 1; seed <= 8; seed++) {
    const choose = seededChoices(seed)
    const document = generatedFilm(seed, 60)
    const busy = Object.values(document.paragraphs).filter((each) => each['tagType'] === 'tag/cast' && choose(4) === 0)
    const availability = [{ from: dayAfter('2026-05-04', choose(30)), to: dayAfter('2026-06-08', choose(40)) }]
    // Only even seeds give people dates here. Where a film has none, `sumsOfChange` may also take
    // over later days that have shifted, so both ways are tried.
    if (seed % 2 === 0) for (const { id } of busy) Object.assign(document.paragraphs[id]!, { availability })
    const { film } = filmOf(document, scheduleIndex(document), boardIn(document))
    const order = film.groups.map((_, group) => group)
    const [filling, whole] = [new Filling(film), new Filling(film)]
    filling.run(Int32Array.from(order))
    for (let round = 0; round < 300; round++) {
      const from = choose(order.length)
      const count = 1 + choose(Math.min(9, order.length - from))
      const changed = order.toSpliced(from, count)
      const to = choose(changed.length + 1)
      changed.splice(to, 0, ...order.slice(from, from + count))
      const next = Int32Array.from(changed)
      // The range must cover where the block was and where it is now. Three groups moved from 2 to
      // 5 change places 2 to 7, so the end is 5 + 3 = 8, which is itself unchanged.
      const sums = filling.sumsOfChange(next, Math.min(from, to), Math.max(from, to) + count)
      whole.run(next)
      expect(sums, `film ${seed}, round ${round}`).toEqual(whole.sums)
      // Most changes are dropped, as in a search, so the next one is compared with the same run
      // again. One that is kept needs a new `run`, or `filling` would still know the old order.
      if (choose(3) > 0) continue
      order.splice(0, order.length, ...changed)
      filling.run(next)
    }
  }
})

const proposed = (document: Document) => laid(document, cheapestStripOrder(document, 'board'))

/** A scene takes two hours here where nothing else is said, and a day has eight. */
test.each<[what: string, rows: string, fields: Readonly<Record<Id, object>>, result: string]>([
  ['what is free is filled first', 'D1 a D2 _x | b c d e f', { a: { shootDuration: 360 } }, 'D1 a b D2 _x c d e f |'],
  ['omitted strips stay', 'D1 | a b', { a: { omitted: true } }, 'D1 b | a'],
  ['a strip that is longer than a day has one for itself', 'D1 | a b', { a: { shootDuration: 600 } }, 'D1 b DAY a |'],
  ['a group goes where others of it are', 'D1 a | b c', { a: { groupId: 'g' }, c: { groupId: 'g' } }, 'D1 a c b |'],
  [
    'a group stays together',
    'D1 a b | c d e',
    { c: { groupId: 'g' }, d: { groupId: 'g' }, e: { groupId: 'g' } },
    'D1 a b DAY c d e |',
  ],
  [
    'a group that is longer than a day goes on on the next one',
    'D1 | a b c',
    Object.fromEntries(['a', 'b'].map((id) => [id, { groupId: 'g', shootDuration: 300 }])),
    'D1 c a DAY b |',
  ],
  ['day and night are apart', 'D1 | a b', { a: { timeOfDay: 'NIGHT' } }, 'D1 b DAY a |'],
  [
    'a morning is day, an evening is night, and dusk goes with both',
    'D1 | a b c',
    { a: { timeOfDay: 'EVENING' }, b: { timeOfDay: 'THE NEXT MORNING' }, c: { timeOfDay: 'DUSK' } },
    'D1 b c DAY a |',
  ],
  [
    'they are apart in a French film, too',
    'D1 | a b c d',
    { a: { timeOfDay: 'NUIT' }, b: { timeOfDay: 'JOUR' }, c: { timeOfDay: 'SOIR' }, d: { timeOfDay: 'APRÈS-MIDI' } },
    'D1 b d DAY c a |',
  ],
  [
    'the way counts, also where it is only long in one direction',
    'D1 | a b',
    {
      a: { shootDuration: 240, resourceIds: { hall: true } },
      b: { shootDuration: 240, resourceIds: { quay: true } },
      hall: { movingTimes: { quay: 0 } },
    },
    'D1 b a |',
  ],
  [
    'people come on their dates',
    'D1 D2 D3 | a b',
    { a: { resourceIds: { hall: true } }, hall: { availability: [{ from: '2026-05-05', to: '2026-05-05' }] } },
    'D1 b D2 a D3 |',
  ],
  [
    'whose people share no date waits',
    'D1 | a b',
    { a: { resourceIds: { hall: true } }, hall: { availability: [] } },
    'D1 b | a',
  ],
])('%s', (_what, rows, fields, result) => {
  // Left of the bar are the days, right of it what waits; `DAY` is a new one. In the group that is
  // too long, `a` and `b` take 300 minutes each and are split: `c` and `a` fill 420 of 480 on D1,
  // and `b` needs another day.
  const document = boardOf(rows, fields)
  expect(rowsOf(proposed(document), document)).toBe(result)
})

test('where no day is left for somebody, nothing changes, and one learns for whom', () => {
  // `a` takes 120 minutes and D1 has only 60, while `hall` can't come later. `b` could be laid,
  // but one lost group is enough for no operations. `hall` is named and `quay` isn't, because it
  // has the fewest dates.
  const document = boardOf('D1 | a b', {
    a: { resourceIds: { hall: true, quay: true } },
    hall: { availability: [{ from: '2026-05-04', to: '2026-05-04' }] },
    quay: { availability: [{ from: '2026-05-01', to: '2026-06-30' }] },
    D1: { dayLength: 60 },
  })
  const order = cheapestStripOrder(document, 'board')
  expect(layStrips(document, scheduleIndex(document), 'board', order)).toEqual({
    ops: [],
    remaining: ['a'],
    missingIds: ['hall'],
  })
})

test.each([
  ['D1 a | b c', 360],
  ['D1 a b c d e | f', 600],
])('the days say how long is worked, also those that were full: %s', (rows, minutes) => {
  // Three strips of 120 minutes make 360. Five make 600, which is over the 480 of a day already,
  // so `f` goes elsewhere and D1 stays as it was.
  expect(scheduleIndex(proposed(boardOf(rows))).boards['board']?.days['D1']?.shownMinutes).toBe(minutes)
})

test('what a colleague moves while the order is searched stands', () => {
  const before = boardOf('D1 a D2 | b c d')
  const order = cheapestStripOrder(before, 'board')
  const moved = applyOps({ document: before }, moveRows(before, ['c'], { boardId: 'board', list: 'days', after: 'D2' }))
  // The order names `b`, `c` and `d`. By now `c` has a day and keeps it, and `a` waits but isn't
  // in the order, so it is left alone.
  const now = applyOps(moved, unschedule(moved.document!, 'board', ['a'])).document!
  expect(rowsOf(laid(now, order), before)).toBe('D1 b d D2 c | a')
})

test('two who ask for a proposal at once get one', () => {
  const document = boardOf('D1 | a b c d e')
  const order = cheapestStripOrder(document, 'board')
  const ask = () => completeOps({ document }, layStrips(document, scheduleIndex(document), 'board', order).ops)
  const first = ask()
  // Both make the new day's id from the same board, days and order, so the second batch, brought
  // behind the first, adds no other day for `e`.
  const [, second] = transformBatches([first], [ask()])
  const both = applyOps({ document }, [...first, ...second.flat()]).document!
  expect(rowsOf(both, document)).toBe('D1 a b c d DAY e |')
})
