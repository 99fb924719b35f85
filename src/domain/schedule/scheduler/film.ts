/*
 * Turns a board into the plain numbers that `Filling` works on, with lists by which its answers
 * are read back. Strips on a day become what is taken in that day's room; those in the inbox
 * become groups, unless others of their group have a day. One reader numbers sets, places and
 * people for the whole film, so a number means the same in rooms and groups. Ways and engagements
 * are therefore put together last, when all names are in.
 */
import { type Document, lightOf } from '#domain/document'
import { grouped } from '#domain/grouped'
import type { Day, Id } from '#domain/ids'
import { isAvailable, workingDates } from '../dates'
import { entitiesOf, entityById } from '../entities'
import { wayTime } from '../scenes'
import type { ScheduleIndex } from '../schedule-index'
import { settingsOf } from '../settings'
import { type Engagement, type Film, notEngaged, type Piece, type Room } from './filling'
import { type LaidStrip, laidStrip } from './laid-strip'

type Strips = readonly LaidStrip[]

/** A board as the search sees it, and what its numbers stand for. */
export interface BoardFilm {
  film: Film
  /** What waits for a day, by what stays together. */
  groups: readonly Strips[]
  /** The same by what lies on one day. */
  pieces: readonly Strips[]
  /** The date of each room. */
  dates: readonly (Day | undefined)[]
  /** Others of their group have a day: they belong there, behind the last one. */
  followers: readonly { after: Id; strips: Strips }[]
}

/** Gives each name a number, from 0. */
class Numbers {
  readonly names: string[] = []
  private readonly known = new Map<string, number>()

  of(name: string): number {
    // `push` tells the new length, so the first name gets 0 and the next 1. With `||` instead of
    // `??`, that 0 would count as unknown and the name be added again.
    const number = this.known.get(name) ?? this.names.push(name) - 1
    this.known.set(name, number)
    return number
  }
}

/** As `Piece` has them: those of several strips come together. */
const lights = { day: 1, night: 2 } as const

/** How long it takes from one set to another. */
type WayTime = (from: Id | undefined, to: Id | undefined) => number

class FilmReader {
  readonly people = new Numbers()
  private readonly sets = new Numbers()
  private readonly places = new Numbers()

  constructor(private readonly wayTime: WayTime) {}

  /** Strips that lie one behind the other; none of them is a piece, too. */
  piece(strips: Strips, days?: readonly boolean[]): Piece {
    // An empty list gives -1 for sets and places, by which `Filling` knows that nothing lies
    // there. To or from a piece's end without a set, it counts no way.
    const setOf = (strip?: LaidStrip) => (strip?.setId === undefined ? -1 : this.sets.of(strip.setId))
    const placeOf = (strip?: LaidStrip) => (strip ? this.places.of(strip.place) : -1)
    let [minutes, light, changes] = [0, 0, 0]
    for (const [index, strip] of strips.entries()) {
      const before = strips[index - 1]
      minutes += strip.minutes + this.wayTime(before?.setId, strip.setId)
      const needed = lightOf(strip.timeOfDay)
      if (needed) light |= lights[needed]
      if (before && before.place !== strip.place) changes++
    }
    return {
      minutes,
      light,
      changes,
      firstSet: setOf(strips[0]),
      lastSet: setOf(strips.at(-1)),
      firstPlace: placeOf(strips[0]),
      lastPlace: placeOf(strips.at(-1)),
      cast: [...new Set(strips.flatMap(({ cast }) => cast))].map((id) => this.people.of(id)),
      days,
    }
  }

  ways(): number[][] {
    const { names } = this.sets
    return names.map((from) => names.map((to) => this.wayTime(from, to)))
  }
}

/** What waits of a group goes where others of it lie. */
function followersOf(scheduled: readonly Strips[], groups: Map<Id, LaidStrip[]>): BoardFilm['followers'] {
  // A group is deleted from the caller's map once a day has some of it. So it follows only on the
  // first such day, and the map keeps just the groups that still need one.
  return scheduled.flatMap((strips) =>
    [...groups].flatMap(([groupId, waiting]) => {
      const last = strips.findLast((strip) => strip.groupId === groupId)
      if (!last) return []
      groups.delete(groupId)
      return [{ after: last.id, strips: waiting }]
    }),
  )
}

/** `only`: what else waits is left alone. */
export function filmOf(document: Document, index: ScheduleIndex, boardId: Id, only?: ReadonlySet<Id>): BoardFilm {
  const board = entityById(document, 'schedule/board', boardId)
  const { dayIds = [], days = {} } = index.boards[boardId] ?? {}
  const settings = settingsOf(document, board)
  const read = (ids: readonly Id[]) => ids.flatMap((id) => laidStrip(document, index, boardId, id) ?? [])

  const reader = new FilmReader((from, to) => wayTime(index.scenes.resources, from, to))
  const byHand = dayIds.map((id) => read(days[id]!.itemIds))
  const inbox = board?.inbox.filter((id) => !only || only.has(id)) ?? []
  const waiting = read(inbox).filter(({ dates }) => dates?.length !== 0)
  const together = grouped(waiting, ({ id, groupId }) => groupId ?? id)
  const followers = followersOf(byHand, together)
  // Followers count as taken on their day before its room is measured; otherwise their minutes
  // would be given away twice.
  const scheduled = byHand.map((strips) => [
    ...strips,
    ...followers.filter(({ after }) => strips.some(({ id }) => id === after)).flatMap((each) => each.strips),
  ])

  const calendar = workingDates(settings)
  const dates: (Day | undefined)[] = []
  const engaged: Engagement[] = []
  const rooms = Array.from({ length: dayIds.length + 2 * waiting.length }, (_, place): Room => {
    dates.push(calendar.next().value ?? undefined)
    const { dayLength = settings.dayLength, itemIds = [] } = days[dayIds[place] ?? ''] ?? {}
    const taken = reader.piece(scheduled[place] ?? [])
    // Rooms are made in order, so the first day stays and the last moves on: somebody on days 0
    // and 3 ends with [0, 3].
    for (const person of taken.cast) engaged[person] = [engaged[person]?.[0] ?? place, place]
    const banners = entitiesOf(document, 'schedule/banner', itemIds)
    // Banners take their time, too: of 480 minutes, 120 of strips and 60 of a banner leave 300. An
    // empty day shorter than usual isn't free for strips that are too long.
    return {
      taken,
      minutes: banners.reduce((left, { shootDuration = 0 }) => left - shootDuration, dayLength - taken.minutes),
      isFree: taken.firstPlace < 0 && dayLength >= settings.dayLength,
    }
  })

  const pieceOf = (strips: Strips): Piece => {
    const isAlways = strips.every((strip) => !strip.dates)
    const isPossible = (date: Day | undefined) =>
      date === undefined || strips.every((strip) => isAvailable(strip.dates, date))
    return reader.piece(strips, isAlways ? undefined : dates.map(isPossible))
  }
  const groups = [...together.values()]
  // Two strips of 300 minutes don't go into a day of 480, so each becomes a piece of its own. The
  // same happens where the group has no date in common; `undefined` means that any date will do.
  const pieces = groups.map((strips) => {
    const { minutes, days: possible } = pieceOf(strips)
    return minutes <= settings.dayLength && possible?.includes(true) !== false
      ? [strips]
      : strips.map((strip) => [strip])
  })
  // A piece numbers only its first and last set, so splitting a group can bring in sets from its
  // middle. That is why `ways` must not be read before this.
  const film = { groups: pieces.map((each) => each.map(pieceOf)), rooms, dayLength: settings.dayLength }
  return {
    film: {
      ...film,
      ways: reader.ways(),
      engaged: reader.people.names.map((_, person) => engaged[person] ?? notEngaged),
    },
    groups,
    dates,
    pieces: pieces.flat(),
    followers,
  }
}
