/*
 * Gathers what the call sheet of one day says from the schedule document, its index and the
 * contacts. `callSheetDay` first makes sure that some board holds the day, and a reader then finds
 * its board, entry and start of work once for all its methods. `read` puts the sheet together: the
 * strips and banners of the day become lines, the scenes are taken out of those lines, and
 * resources become rows for cast, crew and extras. The next working day passes through the same
 * line builder for the advance.
 */
import { type Document, type RichText, titleCase } from '#domain/document'
import { grouped } from '#domain/grouped'
import type { Day, Id } from '#domain/ids'
import {
  type BoardIndex,
  type CallTime,
  clockText,
  type DayEntry,
  dayWeather,
  type Entity,
  entitiesOf,
  entityById,
  isKeyContact,
  resourceName,
  settingsOf,
  type Weather,
} from '#domain/schedule'
import { sceneField } from '#domain/schedule/scenes'
import { dayLabel } from '../paper-language'
import { hasSeveralScripts, type PaperContact, type PaperSource, unitName } from '../paper-source'
import type { FirstScene } from './late-calls'

/** What a call sheet is made from. */
export type DaySource = Pick<PaperSource, 'document' | 'index' | 'projectName' | 'scripts' | 'contacts' | 'language'>

/**
 * A call time that is undefined was never given, while an empty one was emptied for this day. Keep
 * the two apart.
 */
export interface CastRow extends Partial<Record<CallTime, string>> {
  id: Id
  number?: number
  name: string
  role: string
  /** Starts, works, finishes: the letters that hold. */
  status: string
  remarks?: string
  contact: string
  firstScene?: FirstScene
  /** Has said not to be there on this date. */
  isAway?: boolean
}

export interface CrewRow {
  id: Id
  department: string
  role: string
  name: string
  call: string
  firstScene?: FirstScene
  isAway?: boolean
}

export interface BackgroundRow {
  id: Id
  category: string
  quantity?: number
}

export interface SceneRow {
  id: Id
  scene: string
  /** When it is shot: behind the way to its set. */
  time: string
  location: string
  synopsis: string
  cast: string
  episode?: number
  /** Minutes, with the setup. */
  duration: number
  /**
   * The contact of the set, not of anybody in the cast.
   */
  contact?: PaperContact
}

/**
 * Told apart by `type`. A travel line stands directly before the strip that it leads to.
 */
export type ScheduleLine =
  ({ type: 'strip' } & SceneRow) | { type: 'banner'; duration: number } | { type: 'travel'; time: string; text: string }

export interface KeyContact {
  name: string
  role: string
  phone: string
}

/** All that the call sheet of one day says. */
export interface CallSheetDay {
  dayId: Id
  label: string
  date?: Day
  /**
   * Undefined unless the day sets one; nothing is put in its place.
   */
  crewCall?: string
  /** When work begins, for everybody who has no call of their own. */
  callTime: string
  firstScene?: FirstScene
  note: string
  weather?: Weather
  /** Script and version, as "Slack Water - Blue Revision". */
  version?: string
  script?: string
  hasSeveralScripts: boolean
  project?: string
  /** Its board, where others have this date, too. */
  unit?: string
  keyContacts: readonly KeyContact[]
  departments: readonly string[]
  departmentNotes: Readonly<Record<string, string>>
  cast: readonly CastRow[]
  crew: readonly CrewRow[]
  background: readonly BackgroundRow[]
  lines: readonly ScheduleLine[]
  scenes: readonly SceneRow[]
  /** The next day on which is shot. */
  advanceTitle?: string
  advance: readonly SceneRow[]
}

type Resource = Entity<'production/resource'>

/** For notes to them, as long as nobody knows the crew. */
const notedDepartments = ['Art', 'Camera', 'Grip', 'Lighting', 'Locations', 'Sound', 'Transport', 'Wardrobe'] as const

/**
 * Blank text becomes undefined, so that `??` moves on to the next source.
 */
const trimmed = (text: RichText | undefined): string | undefined => text?.text.trim() || undefined

/** What is shot, and the version of it. Of several scripts, those that these scenes are from. */
export function scriptOf(
  { document, scripts, language }: DaySource,
  boardId: Id,
  sheetIds: readonly Id[] = [],
): Pick<CallSheetDay, 'script' | 'version'> {
  const board = entityById(document, 'schedule/board', boardId)
  // A version without a description is named by the date on which it was published. With several
  // scripts, one counts as shot if its version holds at least one of the given sheets, so without
  // sheets none of them does.
  const all = Object.entries(board?.scriptVersions ?? {}).map(([scriptId, versionId]) => {
    const version = entityById(document, 'schedule/script-version', versionId)
    return {
      script: scripts[scriptId]?.title,
      version:
        version?.description?.trim() ||
        (version && language.date(new Date(version.publishedAt).toISOString().slice(0, 10))),
      isShot: !hasSeveralScripts(board) || sheetIds.some((id) => version?.sheetIds.includes(id)),
    }
  })
  const [first, ...others] = all.filter(({ isShot }) => isShot)
  if (!first) return {}
  // One script keeps title and version apart. Several are joined into `version`, as "Slack Water -
  // Blue Revision · Flood - White", and `script` is left out.
  if (others.length === 0) return { script: first.script, version: first.version }
  const names = [first, ...others].map(({ script, version }) => [script, version].filter(Boolean).join(' - '))
  return { version: names.join(' · ') }
}

/**
 * Reads one day of one board. Create it only for a day that a board in the index holds, because
 * the constructor takes its lookups for granted.
 */
class DayReader {
  private readonly board: BoardIndex
  private readonly entry: DayEntry
  private readonly day: Entity<'schedule/day'>

  private readonly document: Document
  private readonly dayStart: number

  constructor(
    private readonly source: DaySource,
    dayId: Id,
  ) {
    this.document = source.document
    this.day = entityById(this.document, 'schedule/day', dayId)!
    this.board = Object.values(source.index.boards).find(({ days }) => days[dayId])!
    this.entry = this.board.days[dayId]!
    const board = entityById(this.document, 'schedule/board', this.entry.boardId)
    // The day's own call time goes before the board's settings. `??` lets a call time of 0,
    // midnight, stand.
    this.dayStart = this.day.callTime ?? settingsOf(this.document, board).dayStart
  }

  private contactOf = (resource: Resource | undefined): PaperContact | undefined =>
    this.source.contacts[resource?.contact ?? '']

  /**
   * Starts from the ids in the day's entry, so a resource that isn't needed on the day never gets
   * a row.
   */
  private needed = (tagType: string): Resource[] =>
    entitiesOf(this.document, 'production/resource', this.entry.resourceIds).filter((each) => each.tagType === tagType)

  private status(resourceId: Id): string {
    // Looks through the whole board in the order of its days. Somebody needed on the first and
    // third day reads SW and then WF; one day alone gives SWF.
    const days = this.board.dayIds.filter((id) => this.board.days[id]!.resourceIds.includes(resourceId))
    const isFirst = days[0] === this.day.id
    const isLast = days.at(-1) === this.day.id
    return `${isFirst ? 'S' : ''}W${isLast ? 'F' : ''}`
  }

  /** In which somebody is, or the day's first one. Nobody has a scene who is only there for the day. */
  private firstScene(resourceId?: Id): FirstScene | undefined {
    // Takes the first match in the order of shooting. Banners have no strip and are passed over,
    // as are strips without a start. The way to the set is added, so a strip that starts at 505
    // with 20 minutes of travel gives 525.
    for (const id of this.entry.itemIds) {
      const { times, number, resourceIds = [] } = this.board.strips[id] ?? {}
      if (times?.start !== undefined && (resourceId === undefined || resourceIds.includes(resourceId)))
        return { scene: number!, start: times.start + times.travel, dayStart: this.dayStart }
    }
    return undefined
  }

  private cast(resource: Resource): CastRow {
    const { id, categoryNumber, content, remarks } = resource
    const contact = this.contactOf(resource)
    const ofDay = this.day.callTimes?.[id]
    // The day's entry wins, even when it is empty, because `??` gives way only to undefined and
    // null. With `||` an emptied time would come back from the person.
    const time = (name: CallTime) => ofDay?.[name] ?? resource[name]?.text
    return {
      id,
      number: categoryNumber,
      name: contact?.name ?? '',
      role: titleCase(content.text),
      status: this.status(id),
      pu: time('pu'),
      hmw: time('hmw'),
      blkRhs: time('blkRhs'),
      call: time('call'),
      remarks: remarks?.text,
      contact: [contact?.phoneNumber, contact?.email].filter((part) => part?.trim()).join(' - '),
      firstScene: this.firstScene(id),
      isAway: this.isAway(id),
    }
  }

  /**
   * Gives true or undefined and never false, so the field is unset for whoever is there.
   */
  private readonly isAway = (resourceId: Id) => this.entry.unavailableResourceIds.includes(resourceId) || undefined

  /**
   * An arrow function, since `read` hands it to `map` by itself and it still needs `this`.
   */
  private crew = (resource: Resource): CrewRow => ({
    id: resource.id,
    department: resource.department?.trim() ?? '',
    role: resource.content.text,
    name: this.contactOf(resource)?.name ?? '',
    call: this.day.callTimes?.[resource.id]?.call ?? resource.call?.text ?? '',
    firstScene: this.firstScene(resource.id),
    isAway: this.isAway(resource.id),
  })

  /** What is shot on a day, and the ways between. */
  private lines(dayId: Id): ScheduleLine[] {
    // New for every call, so the advance shows the address of a set again even if today's scenes
    // have shown it.
    const shownSets = new Set<Id>()
    return (this.board.days[dayId]?.itemIds ?? []).flatMap((id): ScheduleLine[] => {
      const banner = entityById(this.document, 'schedule/banner', id)
      if (banner) return [{ type: 'banner', duration: banner.shootDuration ?? 0 }]
      const strip = entityById(this.document, 'schedule/strip', id)
      const entry = this.board.strips[id]
      // Nobody has to be there for a scene that isn't shot.
      if (!strip || !entry?.times) return []
      const { mainSetId, previousSetId, previousId, times } = entry
      const sheet = entityById(this.document, 'schedule/sheet', strip.sheetId)
      const set = entityById(this.document, 'production/resource', mainSetId)
      const setName = this.setName(id)
      // Has to be worked out before the set is marked as shown in the next step; otherwise no
      // address would ever appear.
      const address = mainSetId !== undefined && !shownSets.has(mainSetId) ? set?.address?.trim() : undefined
      if (mainSetId !== undefined) shownSets.add(mainSetId)
      // Staying on the same set is no move. Where the timed travel is 0, the set's own moving time
      // from the previous set is used for the line.
      const travel = previousSetId === mainSetId ? undefined : times.travel || set?.movingTimes?.[previousSetId ?? '']
      const cast = entitiesOf(this.document, 'production/resource', entry.resourceIds)
        .filter(({ tagType }) => tagType === 'tag/cast')
        .map(({ content }) => titleCase(content.text))
      // Notes on the strip go before the synopsis, and blank notes don't count. The time includes
      // the travel, while the duration has only shooting and setup: 60 and 15 give 75.
      const row: ScheduleLine = {
        type: 'strip',
        id,
        scene: entry.number,
        time: times.start === undefined ? '' : clockText(times.start + times.travel),
        location: [setName, address].filter(Boolean).join('\n'),
        synopsis: trimmed(strip.notes) ?? sceneField(sheet, strip, 'synopsis') ?? '',
        cast: cast.toSorted((a, b) => a.localeCompare(b)).join(', '),
        episode: sheet?.episode,
        duration: times.shoot + times.setup,
        contact: this.contactOf(set),
      }
      // A move needs a known time and a strip to come from; without either the scene stands alone.
      if (travel === undefined || previousId === undefined) return [row]
      const text = this.source.language.say('Move from %1 to %2', this.setName(previousId), setName)
      return [{ type: 'travel', time: clockText(travel), text }, row]
    })
  }

  /**
   * Falls back to the location in the scene's heading when the strip has no named main set.
   */
  private setName(stripId: Id): string {
    const strip = entityById(this.document, 'schedule/strip', stripId)
    const heading = this.source.index.scenes.facts[strip?.sheetId ?? '']?.heading
    const name = resourceName(this.document, this.board.strips[stripId]?.mainSetId)
    return titleCase(name ?? heading?.location.trim() ?? '')
  }

  /** Those of the day's crew, and whom somebody has marked: they can be called on every day. */
  private keyContacts(crew: readonly Resource[]): KeyContact[] {
    // Searches all resources of the index and not only those of the day, so deleted ones have to
    // be left out here.
    const marked = [...this.source.index.scenes.resources.byId.values()].filter(
      ({ tagType, keyContact, deleted }) => tagType === 'tag/crew' && keyContact && !deleted,
    )
    // The day's crew comes first. The set keeps somebody who is in both lists from being listed
    // twice, as long as both hold the same object.
    return [...new Set([...crew, ...marked])].filter(isKeyContact).flatMap((resource): KeyContact[] => {
      const { name = '', phoneNumber = '' } = this.contactOf(resource) ?? {}
      const phone = phoneNumber.trim()
      // Whom somebody has marked is missed on the sheet, and a number that nobody knows can still be asked for.
      const isShown = phone || (resource.keyContact && name.trim())
      // Without a number, only a marked contact with a name is shown, with a dash in place of the
      // phone.
      return isShown ? [{ name, role: resource.content.text, phone: phone || '—' }] : []
    })
  }

  private readonly shotSheets = (): Id[] =>
    entitiesOf(this.document, 'schedule/strip', this.entry.itemIds).flatMap(({ sheetId, omitted }) =>
      omitted ? [] : sheetId,
    )

  private departments(): string[] {
    const ofCrew = [...this.source.index.scenes.resources.byId.values()].flatMap(({ tagType, department, deleted }) =>
      tagType === 'tag/crew' && !deleted && department?.trim() ? [department.trim()] : [],
    )
    // The fixed names are only for a schedule whose crew has no departments yet; one department is
    // enough to replace them all. Departments with a note are added in either case, so that no
    // note loses its place.
    const known = ofCrew.length > 0 ? ofCrew : notedDepartments.map((name) => this.source.language.say(name))
    return [...new Set([...known, ...Object.keys(this.day.departmentNotes ?? {})])].toSorted((a, b) =>
      a.localeCompare(b),
    )
  }

  read(): CallSheetDay {
    const { day, entry, board } = this
    const { language } = this.source
    const departmentOf = ({ department }: Resource) => department?.trim().toLowerCase()
    // Brings people of one department together, whatever the case or outer spaces of its name. The
    // rows still show the name as it was typed.
    const crew = [...grouped(this.needed('tag/crew'), departmentOf).values()].flat()
    // Days are numbered from 1, so cutting at the number begins with the day after this one: for
    // day 1 of 4 it looks at days 2 to 4 and takes the first that isn't off.
    const nextId = board.dayIds.slice(entry.number).find((id) => !entityById(this.document, 'schedule/day', id)?.dayOff)
    const next = board.days[nextId ?? '']
    // Kept because the sheet needs them twice, whole and as scenes only.
    const lines = this.lines(day.id)
    return {
      ...scriptOf(this.source, entry.boardId, this.shotSheets()),
      dayId: day.id,
      label: dayLabel(language, entry, day),
      date: entry.date,
      crewCall: day.crewCall === undefined ? undefined : clockText(day.crewCall),
      callTime: clockText(this.dayStart),
      firstScene: this.firstScene(),
      note: day.note ?? '',
      weather: dayWeather(this.document, this.source.index, day.id),
      hasSeveralScripts: hasSeveralScripts(entityById(this.document, 'schedule/board', entry.boardId)),
      project: this.source.projectName,
      unit: entry.date && unitName(this.source, entry.boardId, entry.date),
      keyContacts: this.keyContacts(crew),
      departments: this.departments(),
      departmentNotes: day.departmentNotes ?? {},
      cast: this.needed('tag/cast').map((resource) => this.cast(resource)),
      crew: crew.map(this.crew),
      background: this.needed('tag/extra').map(({ id, content, quantity }) => ({
        id,
        category: content.text,
        quantity,
      })),
      lines,
      scenes: scenesIn(lines),
      advanceTitle:
        next?.date &&
        [language.say('Advanced Schedule'), dayLabel(language, next), language.date(next.date)].join(' - '),
      advance: nextId === undefined ? [] : scenesIn(this.lines(nextId)),
    }
  }
}

/**
 * Defined below the class, which works because `read` runs only after the module has loaded.
 */
const scenesIn = (lines: readonly ScheduleLine[]): SceneRow[] =>
  lines.flatMap((line) => (line.type === 'strip' ? [line] : []))

/** Nothing for a day that somebody took away. */
export function callSheetDay(source: DaySource, dayId: Id): CallSheetDay | undefined {
  // The check that the constructor of `DayReader` relies on: a missing day ends here and not in a
  // failed lookup.
  const isThere = Object.values(source.index.boards).some(({ days }) => days[dayId])
  return isThere ? new DayReader(source, dayId).read() : undefined
}
