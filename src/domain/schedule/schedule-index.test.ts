/*
 * Holds the schedule index to two measures. A property test makes random edits to a sample
 * schedule and, after each, compares the index that was carried along with one made from nothing,
 * then with a plain sum over the rows of each board. The other tests build small boards by hand
 * and check worked dates, times, letters and shares, or that untouched parts stay the same
 * objects. Document and index have to move in step: each new index is made from the edited
 * document and the index of the document before it.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type Document, newSchedule, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { pageEighths } from '#domain/layout'
import { applyOps, type ParagraphOp } from '#domain/operations'
import type { BoardIndex } from './board-index'
import { type Board, type Entities, type Entity, type EntityKind, entitiesOf, entityById, newEntity } from './entities'
import { type ScheduleIndex, scheduleIndex } from './schedule-index'
import { workText } from './strip-texts'
import { sampleSchedule } from './testing/sample-schedule'

/** What the index says, without what it remembers. */
const said = ({ scenes, boards }: ScheduleIndex) => ({
  scenes: scenes.facts,
  boards: Object.values(boards).map(({ madeOf: _kept, ofAll: _ofAll, parts: _parts, ...board }) => board),
})

const inside = (id: Id, field: string) => ['document', 'paragraphs', id, field]

/** One edit as somebody could make it, chosen by four numbers. */
function someEdit(
  { paragraphs, production }: Document,
  [what, first, second, third]: readonly number[],
): ParagraphOp[] {
  // Wraps around, so that each number fits a list of whatever length. An empty list gives
  // undefined in spite of the type, because a remainder by 0 is NaN.
  const pick = <T>(list: readonly T[], by: number): T => list[by % list.length]!
  const all = Object.values(paragraphs)
  const ofKind = <K extends EntityKind>(kind: K) =>
    all.filter((each) => each.kind === kind) as (Paragraph & Entity<K>)[]
  const board = pick(ofKind('schedule/board'), first!)
  const lists = [...board.days, ...board.inbox]
  const set = (id: Id, field: string, value: unknown): ParagraphOp[] => [
    ['set-fields', { id, old: {}, new: { [field]: value } }],
  ]
  // Round, so that a day is often exactly full, and a strip often says that it needs nothing.
  const minutes = 60 * (third! % 8)
  const strip = pick(ofKind('schedule/strip'), second!)
  const resource = pick(ofKind('production/resource'), second!)
  // Moves have two of the twelve remainders, since they change the most; only 11 reaches the
  // default.
  switch (what! % 12) {
    case 0:
    case 1: {
      const from = board.days.length === 0 || third! % 3 === 0 ? 'inbox' : 'days'
      // Takes one to four neighbours from one of the first nine places. With second 11 and third 6
      // that is slice(2, 5) of the inbox. Day rows can be among them, so strips may change their
      // day or end up before the first one.
      const ids = board[from].slice(second! % 9, (second! % 9) + 1 + (third! % 4))
      const target = pick(lists, third!)
      const to = board.inbox.includes(target) ? 'inbox' : 'days'
      // Nothing to move, or the target is itself being moved and can't be what the others are put
      // behind.
      if (ids.length === 0 || ids.includes(target)) return []
      return [
        ['paragraphs/move', { ids, fromPath: inside(board.id, from), toPath: inside(board.id, to), toAfter: target }],
      ]
    }
    case 2:
      // `third` chooses both field and value: 3 sets shootDuration to 180, 8 sets pageLines to 0.
      // A 0 is an answer of the strip's own and must not fall back to the sheet.
      return set(strip.id, pick(['shootDuration', 'setupTime', 'pageLines'], third!), minutes)
    case 3:
      return set(strip.id, 'omitted', strip.omitted ? undefined : true)
    case 4:
      return set(strip.id, pick(['resourceIds', 'excludedResourceIds'], third!), { [resource.id]: true })
    case 5:
      // Undefined sets no limit, an empty list leaves no date at all, and the range allows some
      // dates.
      return set(resource.id, 'availability', pick([undefined, [], [{ from: '2026-05-05', to: '2026-05-20' }]], third!))
    case 6:
      return set(board.id, 'settings', {
        startDate: '2026-05-04',
        daysOff: { '2026-05-06': true },
        dayLength: minutes,
      })
    case 7: {
      const sheet = pick(ofKind('schedule/sheet'), second!)
      // When `first` is divisible by 3 the sheet says nothing, so strips without a value of their
      // own have to be estimated or count 0.
      return set(sheet.id, pick(['shootDuration', 'pageLines', 'setupTime'], third!), first! % 3 ? minutes : undefined)
    }
    case 8:
      // A merged id is followed only once that resource has left the production's list, so this
      // matters together with the removal below. Both picks can also hit the same resource, which
      // then links to itself.
      return set(resource.id, pick(['mergedIds', 'linkedResources'], third!), {
        [pick(ofKind('production/resource'), third!).id]: true,
      })
    case 9:
      // Without any day the pick is undefined, and the field goes to a strip instead.
      return set(pick(ofKind('schedule/day'), second!)?.id ?? strip.id, 'dayLength', minutes)
    case 10:
      // A day put in between takes over the rows behind it, up to the next day.
      return [
        [
          'insert-paragraphs-after',
          {
            orderPath: inside(board.id, 'days'),
            after: pick(board.days, third!),
            paragraphs: [newEntity('schedule/day', {})],
          },
        ],
      ]
    default:
      return [
        [
          'remove-paragraphs-after',
          {
            orderPath: ['document', 'production', 'resources'],
            paragraphs: [paragraphs[pick(production!['resources']!, third!)]!],
          },
        ],
      ]
  }
}

/**
 * Date.parse reads a bare date as UTC and this writes UTC, so the time zone of the machine can't
 * shift a day.
 */
const dateOf = (time: number) => new Date(time).toISOString().slice(0, 10)

/** The days of a board as somebody adds them up, row by row. Where a strip is shot is taken over from the index. */
function addedUp(document: Document, board: Entity<'schedule/board'>, { strips }: BoardIndex) {
  const { startDate = '', daysOff = {}, dayLength = 480 } = board.settings ?? {}
  const days: { date: string; minutes: number; eighths: number; isOverscheduled: boolean }[] = []
  const times: Record<Id, [start: number, end: number]> = {}
  // One day early, because the loop below steps forward before it looks. A board with days needs a
  // valid start date, or toISOString throws.
  let date = Date.parse(startDate) - 86_400_000
  let longest = dayLength
  let clock = 480
  let setBefore: Id | undefined
  let guessed = 0
  for (const id of board.days) {
    const day = entityById(document, 'schedule/day', id)
    if (day) {
      // Goes on at least one date, then past weekends and days off: with Wednesday 6 May off,
      // Tuesday the 5th is followed by Thursday the 7th.
      do date += 86_400_000
      while ([0, 6].includes(new Date(date).getUTCDay()) || daysOff[dateOf(date)])
      days.push({ date: dateOf(date), minutes: 0, eighths: 0, isOverscheduled: false })
      // Clock, guess and last set begin anew with each day, so there is no travel from the evening
      // before.
      longest = day.dayLength ?? dayLength
      clock = 480
      guessed = 0
      setBefore = undefined
    }
    const today = days.at(-1)
    // Rows before the first day have no date and count for nothing.
    if (!today) continue
    const pause = entityById(document, 'schedule/banner', id)?.shootDuration ?? 0
    today.minutes += pause
    clock += pause
    const strip = entityById(document, 'schedule/strip', id)
    if (strip && !strip.omitted) {
      const sheet = entityById(document, 'schedule/sheet', strip.sheetId)
      const set = strips[id]!.mainSetId
      // The time is kept at the set one goes to, under the set one comes from. Without a set on
      // either side there is no travel.
      const way =
        !set || !setBefore || set === setBefore
          ? 0
          : (entityById(document, 'production/resource', set)?.movingTimes?.[setBefore] ?? 60)
      const eighths = pageEighths(strip.pageLines ?? sheet?.pageLines ?? 0)
      const needed = (strip.setupTime ?? sheet?.setupTime ?? 0) + (strip.shootDuration ?? sheet?.shootDuration ?? 0)
      // The start is read before the clock moves on, so travel lies within the strip. The estimate
      // of 15 minutes an eighth steps in only if setup and shooting together are 0.
      times[id] = [clock, (clock += way + (needed || eighths * 15))]
      today.minutes += way + needed
      // Kept apart from the stated minutes, and added even where a setup time is given: a page
      // with 60 minutes of setup moves the clock by 60, but weighs 60 + 120 against the length of
      // the day.
      if (!(strip.shootDuration ?? sheet?.shootDuration)) guessed += eighths * 15
      today.eighths += eighths
      setBefore = set
    }
    // A day that is exactly full is not over. Set again at each row, so the last one decides.
    today.isOverscheduled = today.minutes + guessed > longest
  }
  return { days, times }
}

/** The same as the index has it. */
const indexed = ({ dayIds, days, strips }: BoardIndex) => ({
  days: dayIds.map((id) => {
    const { date, minutes, eighths, isOverscheduled } = days[id]!
    return { date, minutes, eighths, isOverscheduled }
  }),
  times: Object.fromEntries(
    Object.entries(strips).flatMap(([id, { times }]) =>
      times?.start === undefined ? [] : [[id, [times.start, times.end]]],
    ),
  ),
})

// Comparing two indexes alone would miss a mistake that both make, hence the separate sum. The
// fixed seed repeats the same edits on each run.
test('after any edits days and hours are what one adds up, and the index that followed says what a new one does', () => {
  const start = sampleSchedule({ scenes: 14, days: 3, resources: 12, boards: 2 })
  const number = fc.nat(1000)
  fc.assert(
    fc.property(fc.array(fc.tuple(number, number, number, number), { maxLength: 12 }), (edits) => {
      let document = start
      let index = scheduleIndex(document)
      for (const edit of edits) {
        document = applyOps({ document }, someEdit(document, edit)).document!
        index = scheduleIndex(document, index)
        expect(said(index)).toEqual(said(scheduleIndex(document)))
        for (const board of entitiesOf(document, 'schedule/board', document.production!['boards']))
          expect(indexed(index.boards[board.id]!)).toEqual(addedUp(document, board, index.boards[board.id]!))
      }
    }),
    { seed: 1 },
  )
})

test("what an edit doesn't touch stays the same object", () => {
  const document = sampleSchedule({ scenes: 14, days: 3, resources: 12, boards: 2 })
  const before = scheduleIndex(document)
  const [main, other] = document.production!['boards']!
  const [firstDay, strip] = (document.paragraphs[main!] as unknown as Board).days
  const edit: ParagraphOp = ['set-fields', { id: strip!, old: {}, new: { setupTime: 5 } }]
  const after = scheduleIndex(applyOps({ document }, [edit]).document!, before)
  expect(after.boards[other!]).toBe(before.boards[other!])
  // Gives the ids whose entry is another object after the edit.
  const same = (part: 'days' | 'strips') =>
    Object.keys(after.boards[main!]![part]).filter(
      (id) => after.boards[main!]![part][id] !== before.boards[main!]![part][id],
    )
  // Clocks start afresh each day, so five more minutes of setup reach no other day.
  expect(same('days')).toEqual([firstDay])
  // Those behind it begin later.
  expect(same('strips').length).toBeLessThan(6)
})

/** A board with one scene of a page for each strip; `days` and `inbox` name entities that are given or made. */
function boardOf(
  entities: Readonly<Record<string, [kind: EntityKind, fields?: object]>>,
  {
    resources = {},
    ...board
  }: Partial<Board> & { resources?: Readonly<Record<Id, Partial<Entities['production/resource']>>> },
): BoardIndex {
  const made = Object.entries(entities).map(([id, [kind, fields]]) =>
    newEntity(kind, fields as Entities[EntityKind], id),
  )
  // The only sheet is scene 12 with 54 lines, which is 8 eighths or an estimate of 120 minutes.
  // Resources are sets unless told otherwise. Given settings replace the default ones whole, start
  // date included.
  const document: Document = {
    ...newSchedule(),
    production: { boards: ['board'], sheets: ['page'], resources: Object.keys(resources) },
    paragraphs: Object.fromEntries(
      [
        ...made,
        newEntity('schedule/sheet', { heading: 'INT. HALL - DAY', pageLines: 54, sceneNumber: { number: 12 } }, 'page'),
        newEntity(
          'schedule/board',
          { title: { text: '' }, days: [], inbox: [], settings: { startDate: '2026-05-01' }, ...board },
          'board',
        ),
        ...Object.entries(resources).map(([id, fields]) =>
          newEntity('production/resource', { content: { text: id }, category: 'x', tagType: 'tag/set', ...fields }, id),
        ),
      ].map((paragraph) => [paragraph.id, paragraph]),
    ),
  }
  return scheduleIndex(document).boards['board']!
}

const strip = (fields: object = {}): ['schedule/strip', object] => ['schedule/strip', { sheetId: 'page', ...fields }]

test('days lie on working dates, and those that were taken off stand before the next one', () => {
  // 1 May is a Friday; the Saturday is worked as an extra day, the Sunday is not, so the third day
  // is Monday the 4th.
  const { days } = boardOf(
    { one: ['schedule/day'], two: ['schedule/day'], three: ['schedule/day'] },
    {
      days: ['one', 'two', 'three'],
      settings: { startDate: '2026-05-01', daysOff: { '2026-05-05': true }, extraWorkingDays: { '2026-05-02': true } },
    },
  )
  expect([days['one']?.date, days['two']?.date, days['three']?.date]).toEqual([
    '2026-05-01',
    '2026-05-02',
    '2026-05-04',
  ])
  const later = boardOf(
    { one: ['schedule/day'], two: ['schedule/day'] },
    {
      days: ['one', 'two'],
      settings: { startDate: '2026-05-04', daysOff: { '2026-05-05': true, '2026-05-09': true } },
    },
  ).days['two']
  // The 9th is off too, but lies after this day and so isn't listed.
  expect(later).toMatchObject({ date: '2026-05-06', weekday: 3, daysOffBefore: ['2026-05-05'], number: 2, count: 2 })
})

test('strips follow each other in time, with banners, setup and travel; what is omitted adds nothing', () => {
  const { days, strips } = boardOf(
    {
      day: ['schedule/day', { dayLength: 300 }],
      banner: ['schedule/banner', { content: { text: 'Low water' }, shootDuration: 30 }],
      first: strip({ shootDuration: 100, setupTime: 20, resourceIds: { hall: true } }),
      omitted: strip({ shootDuration: 500, omitted: true }),
      second: strip({ shootDuration: 60, resourceIds: { quay: true } }),
      guessed: strip({ resourceIds: { quay: true } }),
    },
    {
      days: ['day', 'banner', 'first', 'omitted', 'second', 'guessed'],
      resources: { hall: {}, quay: { movingTimes: { hall: 15 } } },
    },
  )
  // The call at 480 and the banner's 30 give 510; 20 of setup and 100 of shooting end at 630.
  expect(strips['first']?.times).toMatchObject({ setup: 20, travel: 0, total: 120, start: 510, end: 630 })
  expect(strips['omitted']?.times).toBeUndefined()
  // The omitted strip is passed over, so travel counts from hall: 15 + 60 from 630 is 705.
  expect(strips['second']).toMatchObject({
    previousId: 'first',
    times: { travel: 15, total: 75, start: 630, end: 705 },
  })
  expect(strips['guessed']).toMatchObject({ overflowsDay: true, times: { total: 0, estimate: 120, end: 825 } })
  // Stated are 30 + 120 + 75 = 225 minutes; only with the estimated 120 does the day come to 345
  // and pass its 300.
  expect(days['day']).toMatchObject({ minutes: 225, isOverscheduled: true, eighths: 24, setId: 'hall' })
  expect(workText(days['day']!)).toBe('~5:45')
})

test('midnight is a time', () => {
  // A call time of 0 must not be taken for a missing one, which would start the day at 480.
  const { strips } = boardOf(
    { day: ['schedule/day', { callTime: 0 }], first: strip({ shootDuration: 90 }), second: strip() },
    { days: ['day', 'first', 'second'] },
  )
  expect([strips['first']?.times, strips['second']?.times]).toMatchObject([
    { start: 0, end: 90 },
    { start: 90, end: 210 },
  ])
})

test('somebody who cannot come is named on the day, and linked people come along', () => {
  const { days } = boardOf(
    { friday: ['schedule/day'], monday: ['schedule/day'], strip: strip({ resourceIds: { ada: true } }) },
    {
      days: ['friday', 'monday', 'strip'],
      resources: {
        ada: { tagType: 'tag/cast', categoryNumber: 2, linkedResources: { ben: true } },
        ben: { tagType: 'tag/cast', categoryNumber: 1, availability: [{ from: '2026-05-01', to: '2026-05-01' }] },
        cleo: { tagType: 'tag/cast', availability: [] },
      },
    },
  )
  // The strip names only ada; ben comes by the link and is free on Friday alone. Cleo can never
  // come, but nobody needs her here. Cast numbers are sorted, whatever the order of the resources.
  expect(days['monday']).toMatchObject({ resourceIds: ['ada', 'ben'], cast: [1, 2], unavailableResourceIds: ['ben'] })
})

test('a strip that was split off keeps its letter, wherever it goes', () => {
  const { strips, unscheduledIds } = boardOf(
    {
      whole: strip(),
      third: strip({ splitOf: 'second', createdAt: 3 }),
      second: strip({ splitOf: 'whole', createdAt: 2 }),
    },
    // Somebody took the day away while somebody else put a strip there.
    { days: ['third'], inbox: ['second', 'whole'] },
  )
  // Letters follow the time of splitting, not the order on the board, which is the reverse here.
  expect([strips['whole']?.number, strips['second']?.number, strips['third']?.number]).toEqual(['12', '12b', '12c'])
  expect(unscheduledIds).toEqual(['third', 'second', 'whole'])
})

test('the parts of a scene share its length until somebody types theirs, and are as long as the scene together', () => {
  const measures = (fields: object) => {
    const { strips } = boardOf(
      {
        day: ['schedule/day'],
        whole: strip(fields),
        second: strip({ splitOf: 'whole', createdAt: 2 }),
        third: strip({ splitOf: 'second', createdAt: 3 }),
      },
      { days: ['day', 'whole', 'second'], inbox: ['third'] },
    )
    return ['whole', 'second', 'third'].map((id) => [strips[id]!.eighths, strips[id]!.times!.estimate])
  }
  // Eight eighths among three leave two over, which go to the first parts: 3, 3, 2. The part in
  // the inbox shares as well.
  expect(measures({})).toEqual([
    [3, 45],
    [3, 45],
    [2, 30],
  ])
  // 27 typed lines are 4 eighths, and the other two parts divide the remaining 4.
  expect(measures({ pageLines: 27 })).toEqual([
    [4, 60],
    [2, 30],
    [2, 30],
  ])
})
