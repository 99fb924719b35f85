/*
 * Keeps three lists of statuses, for scripts, beats and drafts, each stored as an order of keys
 * beside a map from key to status. Reading joins the two into one array. Every edit starts from
 * that array, builds a changed one and writes both fields again from it, so they agree afterwards.
 * The lists passed in are never changed; an edit returns a new object.
 */
import { lookUp } from './look-up'

export interface Status {
  key: string
  label: string
  /** The name of a palette colour. */
  color: string
  /** Statuses of beats only. */
  icon?: string
}

export type StatusKind = 'script' | 'beat' | 'draft'

/** The orders decide what is shown, the maps hold the statuses. */
export interface Statuses {
  scriptOrder: string[]
  beatOrder: string[]
  draftOrder: string[]
  scriptStatuses: Record<string, Status>
  beatStatuses: Record<string, Status>
  draftStatuses: Record<string, Status>
}

/**
 * The literal types let a kind pick its two fields with their own types, string[] and the map.
 */
const places = {
  script: ['scriptOrder', 'scriptStatuses'],
  beat: ['beatOrder', 'beatStatuses'],
  draft: ['draftOrder', 'draftStatuses'],
} as const

const byKey = (statuses: readonly Status[]) => Object.fromEntries(statuses.map((status) => [status.key, status]))
const keysOf = (statuses: readonly Status[]) => statuses.map(({ key }) => key)

const script: Status[] = [
  { key: 'outlining', label: 'Outlining', color: 'gray' },
  { key: 'writing', label: 'Writing', color: 'violet' },
  { key: 'feedback', label: 'Feedback', color: 'orange' },
  { key: 'editing', label: 'Editing', color: 'blue' },
  { key: 'done', label: 'Done', color: 'green' },
]
const beat: Status[] = [
  { key: 'not-started', label: 'Not Started', color: 'gray', icon: 'circle' },
  { key: 'in-progress', label: 'In Progress', color: 'yellow', icon: 'circle-half' },
  { key: 'feedback-needed', label: 'Feedback Needed', color: 'orange', icon: 'flag' },
  { key: 'done', label: 'Done', color: 'green', icon: 'check-circle' },
]
const draft: Status[] = [
  { key: 'needs-revision', label: 'Needs revision', color: 'orange' },
  { key: 'in-progress', label: 'In progress', color: 'yellow' },
  { key: 'needs-review', label: 'Needs review', color: 'blue' },
]

/** What there is where nobody has made a list. */
export const defaultStatusLists: Statuses = {
  scriptOrder: keysOf(script),
  beatOrder: keysOf(beat),
  draftOrder: keysOf(draft),
  scriptStatuses: byKey(script),
  beatStatuses: byKey(beat),
  draftStatuses: byKey(draft),
}

/** The statuses of a kind in their order. */
export function statusList(lists: Statuses | undefined, kind: StatusKind): Status[] {
  const [order, statuses] = places[kind]
  // The defaults stand in only for missing lists as a whole; an empty order stays empty.
  const from = lists ?? defaultStatusLists
  // A key for which nothing is found drops out, since flatMap adds nothing for an empty array.
  return from[order].flatMap((key) => lookUp(from[statuses], key) ?? [])
}

const withList = (lists: Statuses, kind: StatusKind, statuses: readonly Status[]): Statuses => {
  const [order, map] = places[kind]
  // The map is built anew, so a status that the order didn't name is gone from it after any edit
  // of that kind.
  return { ...lists, [order]: keysOf(statuses), [map]: byKey(statuses) }
}

/** What the order doesn't name was added meanwhile, and follows behind the others. */
export function reorderStatuses(lists: Statuses, kind: StatusKind, order: readonly string[]): Statuses {
  const present = statusList(lists, kind)
  // Repeated and unknown keys fall away: with a, b, c present, the order c, x, c names just c, and
  // the result is c, a, b.
  const named = [...new Set(order)].flatMap((key) => present.find((status) => status.key === key) ?? [])
  return withList(lists, kind, [...named, ...present.filter((status) => !named.includes(status))])
}

export type StatusChange = Pick<Status, 'key'> & Partial<Status>

/** Changes the fields that are given; a status with a new key stands behind the others. */
export function saveStatus(lists: Statuses, kind: StatusKind, change: StatusChange): Statuses {
  const present = statusList(lists, kind)
  const old = present.find(({ key }) => key === change.key)
  // Later spreads win: changing only the color of "done" keeps its label, but a field given as
  // undefined overwrites the old one.
  const status = { label: '', color: 'gray', ...old, ...change }
  return withList(lists, kind, old ? present.map((other) => (other === old ? status : other)) : [...present, status])
}

export const deleteStatus = (lists: Statuses, kind: StatusKind, key: string): Statuses =>
  withList(
    lists,
    kind,
    statusList(lists, kind).filter((status) => status.key !== key),
  )
