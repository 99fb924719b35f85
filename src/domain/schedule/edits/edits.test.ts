/*
 * Runs schedule edits on small boards written as a line of text and compares the line, or single
 * fields, that come out. An edit only returns operations, so the tests pass them to `after`, which
 * applies them and checks on the way that they can be inverted. Edits that build on one another
 * are computed from the document the one before returned. Others are computed from the same
 * document on purpose of the case, where two people act at once or a board is replaced meanwhile.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, completeOps, invertOps, type ParagraphOp, takeBack } from '#domain/operations'
import { entityById, newEntity } from '../entities'
import { scheduleIndex } from '../schedule-index'
import { boardOf, rowsOf } from '../testing/small-board'
import { viewOnSuccessor } from '../views'
import {
  addBannerAbove,
  addView,
  breakDayAfter,
  carryOver,
  changeAvailability,
  chooseSet,
  completeSettings,
  createStrip,
  deleteSplit,
  duplicateBoard,
  editField,
  linkResource,
  makeWorkingDay,
  markDayOff,
  moveRows,
  newBoard,
  newBoardVersion,
  omitSheet,
  orderInboxByPlace,
  readClock,
  readHours,
  readMinutes,
  readPages,
  removeDay,
  setFields,
  setScheduleSetting,
  splitStrip,
  storeForecast,
  toggleSetup,
  toggleTravel,
  unlinkResource,
  unomitSheet,
  unschedule,
  withGroups,
} from '.'

/** What an edit makes of a document, which it can always take back. */
function after(document: Document, ops: readonly ParagraphOp[]): Document {
  // The operations are completed against the document as it was before the edit, since the
  // inversion below works on the completed ones.
  const complete = completeOps({ document }, ops)
  const done = applyOps({ document }, complete).document!
  const back = applyOps({ document: done }, invertOps(complete)).document!
  // Only the rows and their order are compared here, so a field that is not restored would go
  // unnoticed.
  expect(rowsOf(back, document)).toBe(rowsOf(document, document))
  return done
}

// In a line the rows of the days stand before the bar and the inbox behind it. `D1` is a day
// break, a name with an underscore is a banner, other names are strips, and `DAY` is a break that
// the edit made. The ids may come in any order: `d c a` behind `D2` still arrives as `a c d`, the
// order on the board. When `D1` goes behind `_n`, the strips `a b` are left without a day and fall
// into the inbox, while the banner disappears.
test.each<[what: string, rows: string, ids: string, list: 'days' | 'inbox', after: string | undefined, result: string]>(
  [
    ['from the inbox to a day', 'D1 a D2 | b c', 'b c', 'days', 'a', 'D1 a b c D2 |'],
    ['rows from everywhere keep their order', 'D1 a b D2 c | d', 'd c a', 'days', 'D2', 'D1 b D2 a c d |'],
    ['behind one of themselves', 'D1 a b c d |', 'b d', 'days', 'b', 'D1 a b d c |'],
    ['a strip to the front is on the first day', 'D1 a b |', 'b', 'days', undefined, 'D1 b a |'],
    ['a day break alone: what it passes changes its day', 'D1 a D2 b c |', 'D2', 'days', 'b', 'D1 a b D2 c |'],
    ['a day with its strips', 'D1 a D2 b _n c |', 'D2 b _n c', 'days', undefined, 'D2 b _n c D1 a |'],
    ['the first break down: what it leaves has no day', 'D1 a b _n c |', 'D1', 'days', '_n', 'D1 c | a b'],
    ['into the inbox go strips alone', 'D1 a D2 _n b | c', 'D2 _n b', 'inbox', undefined, 'D1 a | b c'],
    ['an empty board gets its first day', '| a b c', 'c a', 'days', undefined, 'DAY a c | b'],
    ['what is gone meanwhile is passed over', 'D1 a |', 'a x', 'inbox', 'y', 'D1 | a'],
  ],
)('moves: %s', (_what, rows, ids, list, target, result) => {
  const document = boardOf(rows)
  const ops = moveRows(document, ids.split(' '), { boardId: 'board', list, after: target })
  expect(rowsOf(after(document, ops), document)).toBe(result)
})

test('strips that wait are brought together by place, in the order of the sets’ numbers', () => {
  const set = (text: string, categoryNumber?: number) => ({ content: { text }, categoryNumber })
  // The part of a name before the dash is the place, whatever its case, so `Loc - North` and `loc
  // - south` belong together.
  const document = boardOf('| a b c d e', { hall: set('Loc - North', 4), quay: set('Bay', 3) })
  const south = newEntity(
    'production/resource',
    { category: 'set', tagType: 'tag/set', ...set('loc - south', 2) },
    'south',
  )
  document.paragraphs = { ...document.paragraphs, south }
  const sets: Record<Id, Id> = { b: 'quay', c: 'hall', d: 'south', e: 'quay' }
  // The place with the lowest number comes first: south has 2 and brings hall with its 4 along,
  // which gives `d c`. The quay has 3 and follows with `b e`, in the order they had. `a` has no
  // set and goes last.
  expect(
    rowsOf(
      after(
        document,
        orderInboxByPlace(document, 'board', (id) => sets[id]),
      ),
      document,
    ),
  ).toBe('| d c b e a')
})

test('groups stay together: they move as one, and nothing is put between them', () => {
  const document = boardOf('D1 a b D2 c d | e', {
    a: { groupId: 'g' },
    b: { groupId: 'g' },
    e: { groupId: 'g' },
    d: {},
  })
  // The ids asked for keep their place in front, and the missing members of their groups follow in
  // board order, from the inbox as well.
  expect(withGroups(document, 'board', ['b', 'd'])).toEqual(['b', 'd', 'a', 'e'])
  const move = (ids: Id[], target: Id) =>
    rowsOf(after(document, moveRows(document, ids, { boardId: 'board', list: 'days', after: target })), document)
  // The target `a` is inside the group, so `d` lands behind `b`, the last member that stands
  // there.
  expect(move(['d'], 'a')).toBe('D1 a b d D2 c | e')
  // A day break is the exception: it may part a group.
  expect(move(['D2'], 'a')).toBe('D1 a D2 b c d | e')
  // `moveRows` moves just the ids it is given, so a member can change its place within the group,
  // and `e` stays in the inbox. Whoever wants the whole group moved has to call `withGroups`
  // first.
  expect(move(['b'], 'D1')).toBe('D1 b a D2 c d | e')
})

test('two people who drag at once both have their way', () => {
  const document = boardOf('D1 a b c D2 d | e f')
  const complete = (ops: readonly ParagraphOp[]) => completeOps({ document }, ops)
  const first = complete(moveRows(document, ['a', 'b'], { boardId: 'board', list: 'days', after: 'd' }))
  // Computed from the same document as the first edit, not from its result. The operations must
  // therefore still fit after rows around `c` have moved.
  const second = complete(unschedule(document, 'board', ['c']))
  expect(rowsOf(applyOps({ document }, [...first, ...second]).document!, document)).toBe('D1 D2 d a b | e f c')
})

test('a day that is taken away leaves its strips, the first one leaves them in the inbox', () => {
  const document = boardOf('D1 a D2 b _n c D3 d | e')
  const without = (dayId: Id) => rowsOf(after(document, removeDay(document, dayId)), document)
  expect(without('D2')).toBe('D1 a b c D3 d | e')
  // Without a day before it, `a` has nowhere to go but the end of the inbox.
  expect(without('D1')).toBe('D2 b _n c D3 d | e a')
})

test('breaks and banners stand where they were asked for', () => {
  const document = boardOf('D1 a b | c')
  expect(rowsOf(after(document, breakDayAfter(document, 'a')), document)).toBe('D1 a DAY b | c')
  expect(rowsOf(after(document, addBannerAbove(document, 'a', 'n')), document)).toBe('D1 new a b | c')
  // `c` waits in the inbox, where no day can begin, so there are no operations.
  expect(breakDayAfter(document, 'c')).toEqual([])
})

test('what was split off can go again, and what came of it stays', () => {
  const document = boardOf('D1 a | b', { a: { resourceIds: { hall: true }, shootDuration: 90 } })
  const split = after(document, splitStrip(document, 'a', { id: 'a2', now: 1 }))
  expect(rowsOf(split, document)).toBe('D1 a new | b')
  expect(split.paragraphs['a2']).toMatchObject({ splitOf: 'a', resourceIds: { hall: true } })
  // The part shares the resources of its strip but not the duration, which would otherwise be
  // counted twice.
  expect(split.paragraphs['a2']).not.toHaveProperty('shootDuration')
  const twice = after(split, splitStrip(split, 'a2', { id: 'a3', now: 2 }))
  const left = after(twice, deleteSplit(twice, 'a2'))
  // With `a2` gone, `a3` must hang on `a`, or its link would lead to a strip that no longer
  // exists.
  expect(left.paragraphs['a3']).toMatchObject({ splitOf: 'a' })
  expect(rowsOf(left, document)).toBe('D1 a new | b')
  // `a` was not split off from anything, so it cannot be deleted this way.
  expect(deleteSplit(document, 'a')).toEqual([])
})

test('an omitted scene waits in the inbox until it is shot after all', () => {
  // `b` gets another sheet, so omitting `scene` must leave it on its day.
  const document = boardOf('D1 a b |', { b: { sheetId: 'other' } })
  const omitted = after(document, omitSheet(document, 'board', 'scene'))
  expect(rowsOf(omitted, document)).toBe('D1 b | a')
  expect(omitted.paragraphs['a']).toMatchObject({ omitted: true })
  // Only the mark is checked here, not where the strip stands afterwards.
  expect(after(omitted, unomitSheet(omitted, 'board', 'scene')).paragraphs['a']?.['omitted']).toBeUndefined()
})

test('a strip that no script has gets the next number', () => {
  const document = boardOf('D1 a | b')
  const made = after(document, createStrip(document, 'board', { id: 'c', now: 1, createdBy: 'ada' }))
  expect(rowsOf(made, document)).toBe('D1 a | b new')
  expect(scheduleIndex(made).boards['board']?.strips['c']?.number).toBe('8')
})

test('the first word about a scene holds for all its strips, the next one for a strip alone', () => {
  const document = boardOf('D1 a |')
  const once = after(document, editField(document, 'a', 'shots', 5))
  // This has to start from `once`: where a value goes depends on what is stored already. The 5
  // went to the scene, so the 6 goes to the strip and leaves the scene as it is.
  const twice = after(once, editField(once, 'a', 'shots', 6))
  expect([twice.paragraphs['a']?.['shots'], twice.paragraphs['scene']?.['shots']]).toEqual([6, 5])
})

test('setup and travel come and go; a way takes as long wherever it is gone', () => {
  const document = boardOf('D1 a |', { scene: { setupTime: 30 } })
  const without = after(document, toggleSetup(document, 'a'))
  expect(scheduleIndex(without).boards['board']?.strips['a']?.times?.setup).toBe(0)
  // Switched on again, the setup takes 60 and not the 30 typed before, so that time is not brought
  // back.
  expect(scheduleIndex(after(without, toggleSetup(without, 'a'))).boards['board']?.strips['a']?.times?.setup).toBe(60)

  const travelsOf = (film: Document) => {
    const { strips } = scheduleIndex(film).boards['board']!
    return ['b', 'c'].map((id) => strips[id]!.times!.travel)
  }
  const at = (set: Id) => ({ resourceIds: { [set]: true } })
  const film = boardOf('D1 a b D2 _x c D3 |', { a: at('hall'), b: at('quay'), c: at('quay') })
  // The resources are read anew from the document being toggled, since the second toggle has to
  // see what the first one left.
  const toggled = (before: Document) =>
    after(before, toggleTravel(before, scheduleIndex(before).scenes.resources, { from: 'hall', to: 'quay' }))
  // `b` follows a strip at another set and needs 60 minutes of travel; `c` is at the same set as
  // `b` and needs none.
  expect(travelsOf(film)).toEqual([60, 0])
  expect(travelsOf(toggled(film))).toEqual([0, 0])
  expect(travelsOf(toggled(toggled(film)))).toEqual([60, 0])
  // The new name puts the quay at the same place as the hall, in spite of the capitals, so the way
  // between them drops to 0.
  const rooms = after(film, [setFields('quay', { content: { text: 'HALL - Attic' } })])
  expect(travelsOf(rooms)).toEqual([0, 0])
  // Toggling works in this direction, too: a way that took nothing by itself gets 60 minutes.
  expect(travelsOf(toggled(rooms))).toEqual([60, 0])
  const addresses = [setFields('quay', { address: '1 Quay' }), setFields('hall', { address: '7 Mudflats' })]
  // Different addresses count for more than a shared place in the names, so there is a way to go
  // again.
  expect(travelsOf(after(rooms, addresses))).toEqual([60, 0])
})

const datesOf = (document: Document) => {
  // `slice(5)` cuts off the year: `2026-05-04` becomes `05-04`.
  const { dayIds, days } = scheduleIndex(document).boards['board']!
  return dayIds.map((id) => days[id]?.date?.slice(5)).join(' ')
}

test('a day off moves all days behind it; a date that is worked on again gets a day of its own', () => {
  const document = boardOf('D1 a D2 b D3 c |')
  expect(datesOf(document)).toBe('05-04 05-05 05-06')
  const off = after(document, markDayOff(document, 'board', '2026-05-05'))
  // `D2` and `D3` each move on by one date; no row is moved or removed.
  expect(datesOf(off)).toBe('05-04 05-06 05-07')
  expect(markDayOff(off, 'board', '2026-05-05')).toEqual([])
  const on = after(off, makeWorkingDay(off, 'board', '2026-05-05'))
  // The date gets a new, empty day, so `D2` and `D3` keep the dates they had moved to.
  expect([rowsOf(on, document), datesOf(on)]).toEqual(['D1 a DAY D2 b D3 c |', '05-04 05-05 05-06 05-07'])
  expect(makeWorkingDay(on, 'board', '2026-05-05')).toEqual([])

  const long = boardOf('D1 D2 D3 D4 D5 D6 |')
  const saturday = after(long, makeWorkingDay(long, 'board', '2026-05-09'))
  // Six days end on Friday the 8th and Monday the 11th when the weekend is off. The Saturday gets
  // a seventh day of its own, and the 11th stays where it was.
  expect(datesOf(saturday)).toBe('05-04 05-05 05-06 05-07 05-08 05-09 05-11')
  // Marking the Saturday off does not remove its day. All seven remain, so the last two move to
  // the 11th and 12th.
  expect(datesOf(after(saturday, markDayOff(saturday, 'board', '2026-05-09')))).toBe(
    '05-04 05-05 05-06 05-07 05-08 05-11 05-12',
  )
})

test('the first date of its own leaves a board those that the whole schedule has', () => {
  const plain = boardOf('D1 D2 |')
  const document = { ...plain, format: { scheduleSettings: { daysOff: { '2026-05-05': true } } } }
  // `D2` skips the 5th of the whole schedule and the 6th of the board. Had the board's first own
  // date replaced the shared ones, `D2` would fall on the 5th.
  expect(datesOf(after(document, markDayOff(document, 'board', '2026-05-06')))).toBe('05-04 05-07')
})

test('a new board has a strip for each scene of what was published last', () => {
  const document = boardOf('D1 a |', { v1: {} })
  const version = (id: Id, publishedAt: number, sheetIds: Id[]) =>
    newEntity('schedule/script-version', { scriptId: 'script', publishedAt, sheetIds }, id)
  // The later version is listed first, so a choice by position in the list rather than by
  // `publishedAt` would take the wrong one.
  const published: Document = {
    ...document,
    production: { ...document.production, scriptVersions: ['new', 'old'] },
    paragraphs: {
      ...document.paragraphs,
      scene2: newEntity('schedule/sheet', { heading: '' }, 'scene2'),
      new: version('new', 2, ['scene', 'scene2']),
      old: version('old', 1, ['scene']),
    },
  }
  const made = after(published, newBoard(published, { id: 'second', now: 1, withFirstDay: true }))
  const board = entityById(made, 'schedule/board', 'second')
  // The number is the count of boards plus one, here 1 + 1, as no name was given.
  expect(board).toMatchObject({ title: { text: 'Board 2' }, scriptVersions: { script: 'new' } })
  expect([board?.days.length, board?.inbox.length]).toEqual([1, 2])
})

// Minutes come out, so `1:30` is 60 + 30, and hours may go beyond a day: `30:00` is 1800. Empty
// text is a valid answer without a value, which is not the same as `unreadable`. Minutes over 59
// and a third part are refused.
test.each([
  ['', { value: undefined }],
  ['45', { value: 45 }],
  ['1:30', { value: 90 }],
  ['30:00', { value: 1800 }],
  ['1:00:30', 'unreadable'],
  ['1:75', 'unreadable'],
  ['soon', 'unreadable'],
] as const)('reads a duration: %s', (typed, read) => expect(readMinutes(typed)).toEqual(read))

// `10` is read as hours and gives 10 × 60, but 90 is too much for hours and stays 90 minutes.
test.each([
  ['10', 600],
  ['10:30', 630],
  ['90', 90],
] as const)('a lone number is hours where a day is meant: %s', (typed, value) =>
  expect(readHours(typed)).toEqual({ value }),
)

// The value is minutes since midnight: `7:30 pm` is 19 × 60 + 30, and `12 am` is 0, which must not
// be taken for no value. Minutes need two digits, and an hour over 12 does not go with `pm`.
test.each([
  ['', { value: undefined }],
  ['7', { value: 420 }],
  ['0730', { value: 450 }],
  ['7:30 pm', { value: 1170 }],
  ['12 am', { value: 0 }],
  ['25:00', 'unreadable'],
  ['13 pm', 'unreadable'],
  ['7:5', 'unreadable'],
] as const)('reads a time of day: %s', (typed, read) => expect(readClock(typed)).toEqual(read))

test('reads lengths of scenes', () => {
  expect(readPages('1 1/4')).toEqual({ value: 67 })
  // Zero and empty text both mean no length, while text without a number is refused.
  expect([readPages('0'), readPages(''), readPages('abc')]).toEqual([
    { value: undefined },
    { value: undefined },
    'unreadable',
  ])
})

test('a resource that was taken off stays off until somebody links it again', () => {
  const document = boardOf('D1 a |', { scene: { resourceIds: { hall: true, quay: true } } })
  const resourcesOf = (each: Document) => scheduleIndex(each).boards['board']?.strips['a']?.resourceIds
  // The hall is linked on the scene, yet it is taken off the strip alone, which has to remember
  // the exclusion.
  const without = after(document, unlinkResource(document, 'a', 'hall'))
  expect(resourcesOf(without)).toEqual(['quay'])
  expect(resourcesOf(after(without, linkResource(without, 'a', 'hall')))).toEqual(['hall', 'quay'])
  const day = after(document, linkResource(document, 'D1', 'hall'))
  // Here the link was the day's own, so removing it is enough and no exclusion is left behind.
  expect(after(day, unlinkResource(day, 'D1', 'hall')).paragraphs['D1']?.['excludedResourceIds']).toBeUndefined()
})

test('dates on which somebody can come are added, cut out and taken back; whoever has none can always come', () => {
  // Reassigned by each `change`, so the ranges below build on one another and their order matters.
  let document = boardOf('D1 a |')
  const change = (range: string, available: boolean) => {
    // A single day has no second part and ends where it begins.
    const [from = '', to = from] = range.split('–').map((day) => `2026-05-${day}`)
    document = after(document, changeAvailability(document, 'hall', { from, to }, available))
    return entityById(document, 'production/resource', 'hall')?.availability?.map(
      (left) => `${left.from.slice(-2)}–${left.to.slice(-2)}`,
    )
  }
  expect(change('04–08', true)).toEqual(['04–08'])
  // Ends given the wrong way round are swapped. 09–12 touches 04–08, so the two become one range.
  expect(change('12–09', true)).toEqual(['04–12'])
  // Cutting a day out of the middle leaves a range on either side of it.
  expect(change('06', false)).toEqual(['04–05', '07–12'])
  expect(change('12', false)).toEqual(['04–05', '07–11'])
  // When the last range goes, the field goes as well: an empty list would otherwise have to mean
  // the same as none.
  expect(change('04–11', false)).toBeUndefined()
})

test('a strip that is shot somewhere else needs that place in place of the one before', () => {
  // The old set may be linked on the strip itself or come from its scene; it has to disappear in
  // both cases.
  for (const who of ['a', 'scene']) {
    const document = boardOf('D1 a |', { [who]: { resourceIds: { hall: true } } })
    const moved = after(document, chooseSet(document, 'a', 'quay', 'hall'))
    expect(scheduleIndex(moved).boards['board']?.strips['a']).toMatchObject({
      mainSetId: 'quay',
      resourceIds: ['quay'],
    })
  }
})

test('a schedule is set up once, and degrees stay as warm as they were in other units', () => {
  const document = boardOf('D1 a |', { D1: { weather: { high: 20, low: -5, sunrise: 400 } } })
  const complete = after(document, completeSettings(document, '2026-05-04'))
  expect(complete.format?.['scheduleSettings']).toMatchObject({ startDate: '2026-05-04', setupComplete: true })
  // Once setup is complete, another start date changes nothing.
  expect(completeSettings(complete, '2027-01-01')).toEqual([])
  const imperial = after(complete, setScheduleSetting(complete, 'unitSystem', 'imperial'))
  // 20 × 9/5 + 32 is 68 and -5 × 9/5 + 32 is 23. The sunrise is no temperature and stays as it is.
  expect(imperial.paragraphs['D1']?.['weather']).toEqual({ high: 68, low: 23, sunrise: 400 })
  expect(setScheduleSetting(imperial, 'unitSystem', 'imperial')).toEqual([])
})

// Each edit is done in two orders, before the board is replaced and after it with `carryOver`, and
// both must give the same successor.
test.each<[what: string, edit: (document: Document) => ParagraphOp[]]>([
  [
    'strips go to another day',
    (document) => moveRows(document, ['a', 'd'], { boardId: 'board', list: 'days', after: 'c' }),
  ],
  ['strips are taken off', (document) => unschedule(document, 'board', ['b'])],
  ['a strip of the inbox comes first', (document) => moveRows(document, ['d'], { boardId: 'board', list: 'days' })],
  ['a day begins', (document) => breakDayAfter(document, 'a')],
  ['a day ends', (document) => removeDay(document, 'D2')],
  [
    'a day begins and gets a strip',
    (document) => {
      const begun = breakDayAfter(document, 'a')
      // The move is computed after the break is in place, because the operations are applied one
      // behind the other.
      return [...begun, ...moveRows(after(document, begun), ['d'], { boardId: 'board', list: 'days', after: 'b' })]
    },
  ],
  ['a strip is split', (document) => splitStrip(document, 'b', { id: 'b2', now: 1 })],
  ['a time is typed', (document) => editField(document, 'c', 'setupTime', 30)],
  ['a banner goes', (document) => unschedule(document, 'board', ['_x'])],
])('what is decided while a board is replaced holds on its successor: %s', (_what, edit) => {
  const document = boardOf('D1 a b _x D2 c | d')
  const replace = (board: Document) =>
    after(board, newBoardVersion(board, 'board', { id: 'next', now: 2, scriptVersions: {}, archivedName: 'Old' }))
  // Reduces a board to what both orders can share. Ids, creation times and the targets of links
  // differ between the two runs, so rows go by the name of their original, and of `splitOf` only
  // its presence counts.
  const read = (board: Document) => {
    const { days, inbox } = entityById(board, 'schedule/board', 'next')!
    return [...days, '|', ...inbox].map((id) => {
      const {
        id: _id,
        copyOf,
        createdAt: _at,
        splitOf,
        ...fields
      } = (board.paragraphs[id] ?? {}) as Record<string, unknown>
      // A row whose original is not in the starting document was made by the edit and is called
      // `new`; the bar keeps its own name.
      const name = document.paragraphs[copyOf as Id] ? copyOf : id === '|' ? id : 'new'
      return { name, isPart: splitOf !== undefined, fields }
    })
  }
  const ops = edit(document)
  // The edit was computed before the replacement, so it lands on the archived board, which is the
  // state `carryOver` expects.
  const late = after(replace(document), ops)
  expect(read(after(late, carryOver(late, ops, ['board'])))).toEqual(read(replace(after(document, ops))))
})

test('a board is made once more with all that is decided on it, and goes its own way from then on', () => {
  const small = boardOf('D1 a _n D2 b | c')
  const split = after(small, splitStrip(small, 'a', { id: 'a2', now: 1 }))
  const named = after(split, addView(split, 'board', { id: 'nights', name: 'Nights', viewKind: 'board' }))
  const document = after(named, duplicateBoard(named, 'board', { id: 'copy', now: 2, name: 'Rain plan' }))
  const [old, copy] = ['board', 'copy'].map((id) => entityById(document, 'schedule/board', id)!)
  expect(document.production?.['boards']).toEqual(['board', 'copy'])
  // Copying must leave the original untouched, down to its lists.
  expect(old).toEqual(entityById(named, 'schedule/board', 'board'))
  expect(copy).toMatchObject({ title: { text: 'Rain plan' }, settings: old!.settings })
  expect(copy!.main).toBeUndefined()
  const kinds = (ids: readonly Id[]) => ids.map((id) => document.paragraphs[id]!.kind)
  expect(kinds(copy!.days)).toEqual(kinds(old!.days))
  expect(copy!.inbox).toHaveLength(1)
  expect(document.paragraphs[copy!.boardViews![0]!]!.content?.text).toBe('Nights')
  const [, first, part] = copy!.days
  // The part points to the copy of `a`, not to `a` itself, so that the two boards share no strips.
  expect(entityById(document, 'schedule/strip', part)).toMatchObject({ splitOf: first })
  const moved = after(document, unschedule(document, 'copy', [first!]))
  expect(entityById(moved, 'schedule/board', 'board')).toEqual(old)
})

test('of two boards that take one place at once the first stays, with what was decided on the second', () => {
  const document = boardOf('D1 a b | c')
  const replace = (board: Document, id: Id) =>
    after(board, newBoardVersion(board, 'board', { id, now: 2, scriptVersions: {}, archivedName: 'Old' }))
  // The second replacement starts from `board` again, although `next` has taken its place already.
  const both = replace(replace(document, 'next'), 'double')
  const second = entityById(both, 'schedule/board', 'double')!
  // `c` goes behind the second board's `a`, and a day begins behind its `b`. All of this names
  // rows of `double` alone, so `carryOver` has to find their twins on `next`.
  const ops = [
    setFields('double', { archived: true }),
    ...moveRows(both, second.inbox, { boardId: 'double', list: 'days', after: second.days[1] }),
    ...breakDayAfter(both, second.days[2]!),
  ]
  const late = after(both, ops)
  const carried = after(late, carryOver(late, ops, ['board', 'double']))
  const first = entityById(carried, 'schedule/board', 'next')!
  expect(first.days.map((id) => carried.paragraphs[id]?.['copyOf']).slice(0, 4)).toEqual(['D1', 'a', 'c', 'b'])
  // Four rows and the new day make five. `archived` was set on `double` only and must not be
  // carried along, or the board that stays would be archived, too.
  expect([first.days.length, first.inbox, first.archived]).toEqual([5, [], undefined])
})

test('a forecast is written down in the degrees of the schedule, beside what was typed', () => {
  const plain = boardOf('D1 |', { D1: { weather: { conditions: 'Low water at noon', high: 50 } } })
  const document = { ...plain, format: { scheduleSettings: { unitSystem: 'imperial' as const } } }
  const asked = after(document, storeForecast(document, 'D1', { high: 0, low: -5 }, { now: 7, date: '2026-05-04' }))
  const sky = { conditions: 'Low water at noon', high: 32, low: 23, updated: 7 }
  // The forecast of 0 and -5 is stored as 32 and 23, under its date on the board rather than on
  // the day. The typed conditions are kept, while the typed high of 50 gives way.
  expect(entityById(asked, 'schedule/board', 'board')?.skies).toEqual({ '2026-05-04': sky })
  const metric = after(asked, setScheduleSetting(asked, 'unitSystem', 'metric'))
  // A change of units converts stored forecasts as well, back to 0 and -5.
  expect(entityById(metric, 'schedule/board', 'board')?.skies).toEqual({ '2026-05-04': { ...sky, high: 0, low: -5 } })
})

test('a view goes on on the board that takes the place of its own', () => {
  const named = ['days', 'nights'].reduce(
    (board, id) => after(board, addView(board, 'board', { id, name: id, viewKind: 'board' })),
    boardOf('D1 a | b'),
  )
  const made = { id: 'next', now: 2, scriptVersions: {}, archivedName: 'Old' }
  const document = after(named, newBoardVersion(named, 'board', made))
  const id = viewOnSuccessor(document, 'next', 'nights')
  expect(id).not.toBe('nights')
  // The name shows that the id leads to the copy of this view and not to that of `days`.
  expect(document.paragraphs[id]!.content?.text).toBe('nights')
  // On its own board a view keeps its id.
  expect(viewOnSuccessor(document, 'board', 'nights')).toBe('nights')
})

test('a strip that somebody else has put on another day since stays there when one takes back where one put it', () => {
  const start = boardOf('D1 a b D2 c D3 d |')
  // The parameter hides the helper `after` in here, so the operations are completed directly. They
  // are also needed in that form for `takeBack` below.
  const put = (document: Document, after: Id) =>
    completeOps({ document }, moveRows(document, ['a'], { boardId: 'board', list: 'days', after }))
  const own = put(start, 'c')
  const moved = applyOps({ document: start }, own).document!
  for (const [place, result] of [
    ['d', 'D1 b D2 c D3 d a |'],
    ['D3', 'D1 b D2 c D3 a d |'],
  ] as const) {
    // Computed from `moved`, where `a` stands behind `c` already, as the other person saw it.
    const others = put(moved, place)
    const now = applyOps({ document: moved }, others)
    // `takeBack` is told of the later operations too. `a` therefore stays on `D3`, where they put
    // it, instead of returning to `D1`.
    const { ops } = takeBack(now, own, [others])
    expect(rowsOf(applyOps(now, ops).document!, start)).toBe(result)
  }
})
