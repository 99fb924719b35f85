import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import { keepOldValues } from '#domain/layout/keep-old'
import { pageEighths } from '#domain/layout/page-length'
import { calendarOf, isAvailable, weekdayOf } from './dates'
import { type Entity, entityById, type Weekday } from './entities'
import { estimateOf } from './estimate'
import { isSameList, type Needed, neededBy, type Scenes, sceneField } from './scenes'
import { settingsOf } from './settings'

/** Minutes; times of day count from midnight. */
export interface StripTimes {
  setup: number
  /** From the set of the strip before it. */
  travel: number
  shoot: number
  total: number
  /** What the length of the scene lets one expect. */
  estimate: number
  start?: number | undefined
  end?: number | undefined
}

export interface StripEntry extends Needed {
  boardId: Id
  /** None while it is not scheduled. */
  dayId?: Id | undefined
  previousId?: Id | undefined
  previousSetId?: Id | undefined
  number: string
  eighths: number
  /** None for omitted strips, which take no time. */
  times?: StripTimes | undefined
  exceedsDayLength: boolean
  overflowsDay: boolean
}

export interface DayEntry {
  boardId: Id
  /** Of so many, from 1. */
  number: number
  count: number
  /** None as long as the schedule has no first day. */
  date?: Day | undefined
  weekday?: Weekday | undefined
  /** The dates just before it that were taken off. */
  daysOffBefore: readonly Day[]
  itemIds: readonly Id[]
  dayLength: number
  minutes: number
  isOverscheduled: boolean
  eighths: number
  shots: number
  resourceIds: readonly Id[]
  unavailableResourceIds: readonly Id[]
  cast: readonly number[]
  /** Where the day is: the set of its first strip. */
  setId?: Id | undefined
}

export interface BoardIndex {
  /** While that is the same, so is the board. */
  madeOf: readonly unknown[]
  dayIds: readonly Id[]
  days: Readonly<Record<Id, DayEntry>>
  strips: Readonly<Record<Id, StripEntry>>
  /** Strips without a day, also those whose day somebody else took away. */
  unscheduledIds: readonly Id[]
  longestDayLength: number
}

type Strip = Entity<'schedule/strip'>

/** The items of a board by their days. */
function itemsByDay(document: Document, ids: readonly Id[]) {
  const beforeDays: Id[] = []
  const days: [day: Entity<'schedule/day'>, itemIds: Id[]][] = []
  for (const id of ids) {
    const day = entityById(document, 'schedule/day', id)
    if (day) days.push([day, []])
    else (days.at(-1)?.[1] ?? beforeDays).push(id)
  }
  return { beforeDays, days }
}

/** Strip → the letter behind its number: none for the first one of a scene, b for what was split off, c … */
function splitLetters(strips: readonly Strip[]): ReadonlyMap<Id, string> {
  const byId = new Map(strips.map((strip) => [strip.id, strip]))
  const rootOf = (strip: Strip): Id => {
    const seen = new Set<Id>()
    let root = strip
    while (root.splitOf !== undefined && byId.has(root.splitOf) && !seen.has(root.id)) {
      seen.add(root.id)
      root = byId.get(root.splitOf)!
    }
    return root.id
  }
  const letters = new Map<Id, string>()
  const counts = new Map<Id, number>()
  const split = strips.filter(({ splitOf }) => splitOf !== undefined)
  for (const strip of split.toSorted((a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0))) {
    const root = rootOf(strip)
    if (root === strip.id) continue
    const count = (counts.get(root) ?? 0) + 1
    counts.set(root, count)
    letters.set(strip.id, String.fromCharCode(97 + (count % 26)))
  }
  return letters
}

class BoardReader {
  private readonly settings: ReturnType<typeof settingsOf>
  private readonly strips: Record<Id, StripEntry> = {}
  private readonly days: Record<Id, DayEntry> = {}
  private readonly letters: ReadonlyMap<Id, string>

  constructor(
    private readonly document: Document,
    private readonly board: Entity<'schedule/board'>,
    private readonly scenes: Scenes,
  ) {
    this.settings = settingsOf(document, board)
    this.letters = splitLetters([...board.days, ...board.inbox].flatMap((id) => this.strip(id) ?? []))
  }

  private strip = (id: Id) => entityById(this.document, 'schedule/strip', id)

  private needs(strip: Strip): Needed {
    const { sheetId, resourceIds = {} } = strip
    const ofScene = this.scenes.facts[sheetId]
    if (!strip.resourceIds && !strip.excludedResourceIds && !strip.mainSet && ofScene) {
      const { resourceIds, cast, setIds, mainSetId } = ofScene
      return { resourceIds, cast, setIds, mainSetId }
    }
    const wanted = new Set([...(ofScene?.resourceIds ?? []), ...Object.keys(resourceIds)])
    return neededBy(this.scenes.resources, wanted, strip, ofScene?.mainSetId)
  }

  private travel(from: Id | undefined, to: Id | undefined): number {
    if (from === undefined || to === undefined || from === to) return 0
    return this.scenes.resources.byId.get(to)?.movingTimes?.[from] ?? 0
  }

  /** `start`: when the strip before it has ended. */
  private read(strip: Strip, { dayId, previousId, start }: { dayId?: Id; previousId?: Id; start?: number } = {}) {
    const { id, sheetId, omitted } = strip
    const sheet = entityById(this.document, 'schedule/sheet', sheetId)
    const needed = this.needs(strip)
    const previousSetId = previousId === undefined ? undefined : this.strips[previousId]?.mainSetId
    const lines = sceneField(sheet, strip, 'pageLines') ?? 0
    const eighths = pageEighths(lines)
    const setup = sceneField(sheet, strip, 'setupTime') ?? 0
    const travel = this.travel(previousSetId, needed.mainSetId)
    const shoot = sceneField(sheet, strip, 'shootDuration') ?? 0
    const total = setup + travel + shoot
    const estimate = estimateOf(eighths / 8, this.settings.minutesPerPage, sheet?.complexity).minutes
    const { resourceIds, cast, setIds, mainSetId } = needed
    // Written out: an object that begins as a copy of another one takes a thousand times as long, and there are many.
    const entry: StripEntry = {
      resourceIds,
      cast,
      setIds,
      mainSetId,
      boardId: this.board.id,
      dayId,
      previousId,
      previousSetId,
      number: (strip.number ?? this.scenes.facts[sheetId]?.number ?? '1') + (this.letters.get(id) ?? ''),
      eighths,
      exceedsDayLength: false,
      overflowsDay: false,
      times: omitted
        ? undefined
        : { setup, travel, shoot, total, estimate, start, end: start && start + (total || estimate) },
    }
    this.strips[id] = entry
    return entry
  }

  private day(
    day: Entity<'schedule/day'>,
    itemIds: readonly Id[],
    place: Pick<DayEntry, 'number' | 'count' | 'date' | 'daysOffBefore'>,
  ): void {
    const dayLength = day.dayLength ?? this.settings.dayLength
    const entries: StripEntry[] = []
    let minutes = 0
    let shots = 0
    let previousId: Id | undefined
    let start = day.callTime ?? this.settings.dayStart
    for (const id of itemIds) {
      const strip = this.strip(id)
      if (!strip) {
        minutes += entityById(this.document, 'schedule/banner', id)?.shootDuration ?? 0
        continue
      }
      const entry = this.read(strip, { dayId: day.id, start, ...(previousId !== undefined && { previousId }) })
      const { times } = entry
      if (!times) continue
      entry.overflowsDay = minutes + (times.shoot || times.estimate) > dayLength
      minutes += times.total
      shots += sceneField(entityById(this.document, 'schedule/sheet', strip.sheetId), strip, 'shots') ?? 0
      start = times.end ?? start
      previousId = id
      entries.push(entry)
    }
    const wanted = new Set([
      ...entries.flatMap(({ resourceIds }) => resourceIds),
      ...Object.keys(day.resourceIds ?? {}),
    ])
    const { resourceIds, cast } = neededBy(this.scenes.resources, wanted, {})
    const { number, count, date, daysOffBefore } = place
    this.days[day.id] = {
      number,
      count,
      date,
      daysOffBefore,
      boardId: this.board.id,
      weekday: date === undefined ? undefined : weekdayOf(date),
      itemIds,
      dayLength,
      minutes,
      isOverscheduled: minutes > dayLength,
      eighths: entries.reduce((sum, { eighths }) => sum + eighths, 0),
      shots: day.shots ?? shots,
      resourceIds,
      unavailableResourceIds: resourceIds.filter(
        (id) => !isAvailable(this.scenes.resources.byId.get(id)?.availability, date),
      ),
      cast,
      setId: entries.find(({ mainSetId }) => mainSetId !== undefined)?.mainSetId,
    }
  }

  index(previous: BoardIndex | undefined): Omit<BoardIndex, 'madeOf'> {
    const { beforeDays, days } = itemsByDay(this.document, this.board.days)
    const calendar = calendarOf(this.settings)
    for (const [place, [day, itemIds]] of days.entries()) {
      const daysOffBefore: Day[] = []
      let next = calendar.next().value
      for (; next?.isOff; next = calendar.next().value) daysOffBefore.push(next.date)
      this.day(day, itemIds, { number: place + 1, count: days.length, date: next?.date, daysOffBefore })
    }
    const unscheduled = [...beforeDays, ...this.board.inbox].flatMap((id) => this.strip(id) ?? [])
    for (const strip of unscheduled) this.read(strip)
    const longestDayLength = Math.max(this.settings.dayLength, ...Object.values(this.days).map((day) => day.dayLength))
    for (const entry of Object.values(this.strips)) {
      const { total = 0, estimate = 0 } = entry.times ?? {}
      entry.exceedsDayLength = (total || estimate) > longestDayLength
    }
    return {
      dayIds: days.map(([{ id }]) => id),
      days: keepOldValues(previous?.days, this.days),
      strips: keepOldValues(previous?.strips, this.strips),
      unscheduledIds: unscheduled.map(({ id }) => id),
      longestDayLength,
    }
  }
}

export function boardIndex(
  document: Document,
  board: Entity<'schedule/board'>,
  scenes: Scenes,
  previous: BoardIndex | undefined,
): BoardIndex {
  const items = [...board.days, ...board.inbox].map((id) => document.paragraphs[id])
  const madeOf = [board, document.format?.['scheduleSettings'], scenes, ...items]
  return previous && isSameList(previous.madeOf, madeOf)
    ? previous
    : { ...new BoardReader(document, board, scenes).index(previous), madeOf }
}
