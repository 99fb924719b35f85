import { isNamedSnapshot } from '#domain/history'
import { assistantAccountId, type Id } from '#domain/ids'
import { formatMonthDayShort } from '#page/kit'
import type { EditHistorySummary, Snapshot } from '#protocol'
import { pageLength } from '../../workspace'

/** A version that somebody named, and those that were saved by themselves until then. */
export interface VersionRow {
  snapshot: Snapshot
  autosaves: readonly Snapshot[]
}

/** Newest first, as the list. What was saved since the last named version hangs under the newest of them. */
export function versionRows(snapshots: readonly Snapshot[]): VersionRow[] {
  const rows: { snapshot: Snapshot; autosaves: Snapshot[] }[] = []
  for (const snapshot of snapshots) {
    const last = rows.at(-1)
    if (last && !isNamedSnapshot(snapshot)) last.autosaves.push(snapshot)
    else rows.push({ snapshot, autosaves: [] })
  }
  return rows
}

/** Who stands behind a version and what was saved before it; the program's own accounts are nobody. */
export function editorsOf({ snapshot, autosaves }: VersionRow): Id[] {
  const all = [snapshot, ...autosaves].flatMap(({ summary }) => [...summary.authors])
  return [...new Set(all)].filter((id) => !programAccounts.has(id))
}

const programAccounts: ReadonlySet<Id> = new Set([assistantAccountId, 'WAQxm0'])

export interface DayOfSaves {
  day: string
  saves: readonly Snapshot[]
}

export function savesByDay(autosaves: readonly Snapshot[]): DayOfSaves[] {
  const days: { day: string; saves: Snapshot[] }[] = []
  for (const save of autosaves) {
    const day = formatMonthDayShort(save.createdAt)
    if (days.at(-1)?.day === day) days.at(-1)!.saves.push(save)
    else days.push({ day, saves: [save] })
  }
  return days
}

const sizes = [
  ['change', '', 'changed'],
  ['remove', '−', 'removed'],
  ['insert', '+', 'added'],
] as const

/** How much was changed, removed and added, in pages: '⅛ changed', '+2 added'. */
export const changedPages = ({ sizeByKind = {} }: EditHistorySummary) =>
  sizes.flatMap(([kind, sign, word]) => {
    const { pages, eighth } = pageLength(sizeByKind[kind] ?? 0)
    return pages || eighth ? [{ word, length: `${sign}${pages}${eighth}` }] : []
  })
