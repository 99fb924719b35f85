import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import { keepOld, keepOldValues } from '#domain/layout/keep-old'
import { pageEighths } from '#domain/layout/page-length'
import { calendarOf, isAvailable, weekdayOf } from './dates'
import { type Entity, entityById, type Weekday } from './entities'
import { estimateOf } from './estimate'
import { isSameList, type Made, madeOf, type Needed, neededBy, type Scenes, sceneField, wayTime } from './scenes'
import { settingsOf } from './settings'
import { partOf, type ScenePart, splitScenes } from './split-scenes'

/** Minutes; times of day count from midnight. */
export interface StripTimes {
  setup: number
  /** From the set of the strip before it. */
  travel: number
  shoot: number
  total: number
  /** What the length of the scene lets one expect. */
  estimate: number
  start?: number
  end?: number
}

export interface StripEntry extends Needed {
  boardId: Id
  /** None while it is not scheduled. */
  dayId?: Id
  previousId?: Id
  previousSetId?: Id
  number: string
  /** Of a scene that is shot in several parts. */
  part?: ScenePart
  eighths: number
  /** None for omitted strips, which take no time. */
  times?: StripTimes
  exceedsDayLength: boolean
  overflowsDay: boolean
}

/** What has to happen before a strip is shot; each has a row of its own. */
export const pausesBefore = ({ dayId, times }: StripEntry): ('travel' | 'setup')[] =>
  times && dayId !== undefined ? (['travel', 'setup'] as const).filter((pause) => times[pause] > 0) : []

export interface DayEntry {
  boardId: Id
  /** Of so many, from 1. */
  number: number
  count: number
  /** None as long as the schedule has no first day. */
  date?: Day
  weekday?: Weekday
  /** The dates just before it that were taken off. */
  daysOffBefore: readonly Day[]
  itemIds: readonly Id[]
  dayLength: number
  minutes: number
  /** The same with the estimates of strips whose length nobody has said: what stands in its rows. */
  shownMinutes: number
  hasEstimates: boolean
  isOverscheduled: boolean
  eighths: number
  shots: number
  resourceIds: readonly Id[]
  unavailableResourceIds: readonly Id[]
  cast: readonly number[]
  /** Where the day is: the set of its first strip. */
  setId?: Id
}

interface StripPlace extends Pick<StripEntry, 'dayId' | 'previousId' | 'previousSetId'> {
  /** When the strip before it has ended. */
  start?: number
}

/** A day with its strips, or those that have none. */
interface BoardPart {
  day?: DayEntry
  strips: Readonly<Record<Id, StripEntry>>
}

export interface BoardIndex {
  /** While that is the same, so is the board. */
  madeOf: readonly unknown[]
  /** What each part of it was made of beside its own. */
  ofAll: readonly unknown[]
  /** By day, and under '' what has none. */
  parts: Readonly<Record<Id, Made<BoardPart>>>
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

/** What is said of a strip because its scene is shot in several parts. */
interface Split {
  /** Behind its number: none for the first one of a scene, b for what was split off, c … */
  letter: string
  part: ScenePart
}

function splitsOf(document: Document, strips: readonly Strip[]): ReadonlyMap<Id, Split> {
  return new Map(
    splitScenes(strips).flatMap((parts) =>
      parts.map((strip, place) => {
        const sheet = entityById(document, 'schedule/sheet', strip.sheetId)
        const letter = place === 0 ? '' : String.fromCharCode(97 + (place % 26))
        return [strip.id, { letter, part: sheet ? partOf(sheet, parts, strip) : {} }] as const
      }),
    ),
  )
}

class BoardReader {
  private readonly settings: ReturnType<typeof settingsOf>
  private readonly splits: ReadonlyMap<Id, Split>
  private readonly days: ReturnType<typeof itemsByDay>
  private readonly longestDayLength: number

  constructor(
    private readonly document: Document,
    private readonly board: Entity<'schedule/board'>,
    private readonly scenes: Scenes,
  ) {
    this.settings = settingsOf(document, board)
    this.splits = splitsOf(
      document,
      [...board.days, ...board.inbox].flatMap((id) => this.strip(id) ?? []),
    )
    this.days = itemsByDay(document, board.days)
    const { dayLength } = this.settings
    this.longestDayLength = Math.max(dayLength, ...this.days.days.map(([day]) => day.dayLength ?? dayLength))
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

  private read(strip: Strip, { dayId, previousId, previousSetId, start }: StripPlace = {}): StripEntry {
    const { id, sheetId, omitted } = strip
    const sheet = entityById(this.document, 'schedule/sheet', sheetId)
    const { letter = '', part } = this.splits.get(id) ?? {}
    const measures = part ?? sheet
    const needed = this.needs(strip)
    const eighths = pageEighths(sceneField(measures, strip, 'pageLines') ?? 0)
    const setup = sceneField(sheet, strip, 'setupTime') ?? 0
    const travel = wayTime(this.scenes.resources, previousSetId, needed.mainSetId)
    const shoot = sceneField(measures, strip, 'shootDuration') ?? 0
    const total = setup + travel + shoot
    const estimate = estimateOf(eighths / 8, this.settings.minutesPerPage, sheet?.complexity).minutes
    // Whoever has to get there first works no less for it.
    const lasts = travel + (setup + shoot || estimate)
    const { resourceIds, cast, setIds, mainSetId } = needed
    // Written out: an object that begins as a copy of another one takes a thousand times as long, and there are many.
    return {
      resourceIds,
      cast,
      setIds,
      mainSetId,
      boardId: this.board.id,
      dayId,
      previousId,
      previousSetId,
      number: (strip.number ?? this.scenes.facts[sheetId]?.number ?? '1') + letter,
      part,
      eighths,
      exceedsDayLength: !omitted && lasts > this.longestDayLength,
      overflowsDay: false,
      times: omitted
        ? undefined
        : { setup, travel, shoot, total, estimate, start, end: start === undefined ? undefined : start + lasts },
    }
  }

  private day(
    day: Entity<'schedule/day'>,
    itemIds: readonly Id[],
    place: Pick<DayEntry, 'number' | 'count' | 'date' | 'daysOffBefore'>,
  ): BoardPart {
    const dayLength = day.dayLength ?? this.settings.dayLength
    const strips: Record<Id, StripEntry> = {}
    const entries: StripEntry[] = []
    let minutes = 0
    let estimated = 0
    let shots = 0
    const listed = new Map<Id, number>()
    let previousId: Id | undefined
    let previousSetId: Id | undefined
    let start = day.callTime ?? this.settings.dayStart
    for (const id of itemIds) {
      const strip = this.strip(id)
      if (!strip) {
        const pause = entityById(this.document, 'schedule/banner', id)?.shootDuration ?? 0
        minutes += pause
        start += pause
        continue
      }
      const entry = this.read(strip, { dayId: day.id, previousId, previousSetId, start })
      strips[id] = entry
      const { times } = entry
      if (!times) continue
      entry.overflowsDay = minutes + estimated + (times.shoot || times.estimate) > dayLength
      minutes += times.total
      if (times.shoot === 0) estimated += times.estimate
      const measures = entry.part ?? entityById(this.document, 'schedule/sheet', strip.sheetId)
      const typedShots = sceneField(measures, strip, 'shots')
      if (typedShots === undefined) listed.set(strip.sheetId, this.scenes.facts[strip.sheetId]?.listedShots ?? 0)
      shots += typedShots ?? 0
      start = times.end ?? start
      previousId = id
      previousSetId = entry.mainSetId
      entries.push(entry)
    }
    const wanted = new Set([
      ...entries.flatMap(({ resourceIds }) => resourceIds),
      ...Object.keys(day.resourceIds ?? {}),
    ])
    const { resourceIds, cast } = neededBy(this.scenes.resources, wanted, {})
    const { number, count, date, daysOffBefore } = place
    const entry: DayEntry = {
      number,
      count,
      date,
      daysOffBefore,
      boardId: this.board.id,
      weekday: date === undefined ? undefined : weekdayOf(date),
      itemIds,
      dayLength,
      minutes,
      shownMinutes: minutes + estimated,
      hasEstimates: estimated > 0,
      isOverscheduled: minutes + estimated > dayLength,
      eighths: entries.reduce((sum, { eighths }) => sum + eighths, 0),
      // The parts of a scene share its shot list.
      shots: day.shots ?? [...listed.values()].reduce((sum, count) => sum + count, shots),
      resourceIds,
      unavailableResourceIds: resourceIds.filter(
        (id) => !isAvailable(this.scenes.resources.byId.get(id)?.availability, date),
      ),
      cast,
      setId: entries.find(({ mainSetId }) => mainSetId !== undefined)?.mainSetId,
    }
    return { day: entry, strips }
  }

  /** A part as it was, unless something that is read for it has changed. */
  private part(
    previous: Made<BoardPart> | undefined,
    itemIds: readonly Id[],
    of: unknown[],
    read: () => BoardPart,
  ): Made<BoardPart> {
    for (const id of itemIds) {
      of.push(this.document.paragraphs[id] ?? id)
      const strip = this.strip(id)
      if (!strip) continue
      const { letter, part } = this.splits.get(id) ?? {}
      of.push(this.document.paragraphs[strip.sheetId], this.scenes.facts[strip.sheetId], letter)
      if (part) of.push(...Object.values(part))
    }
    return madeOf(previous, of, (old) => {
      const { day, strips } = read()
      return { day: keepOld(old?.day, day), strips: keepOldValues(old?.strips, strips) }
    })
  }

  index(previous: BoardIndex | undefined): Omit<BoardIndex, 'madeOf'> {
    const { beforeDays, days } = this.days
    const { dayLength, dayStart, minutesPerPage } = this.settings
    const forAll = [this.scenes.resources, this.longestDayLength, dayLength, dayStart, minutesPerPage]
    const ofAll = previous && isSameList(previous.ofAll, forAll) ? previous.ofAll : forAll
    const parts: Record<Id, Made<BoardPart>> = {}
    const calendar = calendarOf(this.settings)
    for (const [place, [day, itemIds]] of days.entries()) {
      const daysOffBefore: Day[] = []
      let next = calendar.next().value
      for (; next?.isOff; next = calendar.next().value) daysOffBefore.push(next.date)
      const { date } = next ?? {}
      const of = [ofAll, day, place, days.length, date, daysOffBefore.join()]
      parts[day.id] = this.part(previous?.parts[day.id], itemIds, of, () =>
        this.day(day, itemIds, { number: place + 1, count: days.length, date, daysOffBefore }),
      )
    }
    const unscheduled = [...beforeDays, ...this.board.inbox].flatMap((id) => this.strip(id) ?? [])
    const unscheduledIds = unscheduled.map(({ id }) => id)
    parts[''] = this.part(previous?.parts[''], unscheduledIds, [ofAll], () => ({
      strips: Object.fromEntries(unscheduled.map((strip) => [strip.id, this.read(strip)])),
    }))
    const dayIds = days.map(([{ id }]) => id)
    return {
      ofAll,
      parts,
      dayIds,
      days: keepOldValues(previous?.days, Object.fromEntries(dayIds.map((id) => [id, parts[id]!.value.day!]))),
      strips: keepOldValues(
        previous?.strips,
        Object.assign({}, ...Object.values(parts).map(({ value }) => value.strips)),
      ),
      unscheduledIds,
      longestDayLength: this.longestDayLength,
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
