/*
 * Works out which elements a list shows, in what order, and what a press does to the selection in
 * it. Both functions are pure: they take the present state and return a new one, so the caller
 * stores the result. The order of the rows matters to both, because a shift press selects a
 * stretch of the ids as they are listed.
 */
import type { Breakdown, Tagging } from '#domain/breakdown'
import type { Id } from '#domain/ids'

export interface Sort {
  by: 'name' | 'scenes'
  descending: boolean
}

export interface Filter {
  text?: string
  sceneId?: Id
}

export interface ElementRow {
  tagging: Tagging
  name: string
  sceneIds: readonly Id[]
}

export const byItsName: Sort = { by: 'name', descending: false }

/**
 * With numeric, "pram 9" comes before "Pram 10"; with base sensitivity, case and accents make no
 * difference.
 */
const byName = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

/** The things of a category, in the order that was asked for; what is in no scene comes last. */
export function elementRows(
  { places }: Breakdown,
  taggings: readonly Tagging[],
  scenes: readonly Id[],
  { by, descending }: Sort = byItsName,
  { text = '', sceneId }: Filter = {},
): ElementRow[] {
  const positions = new Map(scenes.map((id, position) => [id, position]))
  // Reads the first scene, so it relies on sceneIds being sorted already. Rows without a scene get
  // a finite number because two of them must subtract to 0 and fall through to the name; Infinity
  // would give NaN.
  const first = ({ sceneIds }: ElementRow) => positions.get(sceneIds[0] ?? '') ?? Number.MAX_SAFE_INTEGER
  const wanted = text.trim().toLowerCase()
  const rows = taggings.flatMap((tagging): ElementRow[] => {
    const { sceneIds } = places.get(tagging.id) ?? {}
    const name = tagging.content.text
    // An element without an entry in places is dropped here, whatever the filter says.
    const isShown =
      sceneIds && (sceneId === undefined || sceneIds.includes(sceneId)) && name.toLowerCase().includes(wanted)
    return isShown
      ? [{ tagging, name, sceneIds: sceneIds.toSorted((a, b) => positions.get(a)! - positions.get(b)!) }]
      : []
  })
  const compareNames = (a: ElementRow, b: ElementRow) => byName.compare(a.name, b.name)
  const compareScenes = (a: ElementRow, b: ElementRow) => first(a) - first(b)
  // Sorting in place is fine, as flatMap made this array; the caller's taggings keep their order.
  rows.sort((a, b) =>
    by === 'name' ? compareNames(a, b) || compareScenes(a, b) : compareScenes(a, b) || compareNames(a, b),
  )
  return descending ? rows.reverse() : rows
}

export interface Selection {
  ids: ReadonlySet<Id>
  anchor?: Id
}

export const nothingSelected: Selection = { ids: new Set() }

/** What a press on a row selects: that row, one more or less, or all up to it. */
export function pressed(
  { ids, anchor }: Selection,
  visible: readonly Id[],
  id: Id,
  { shift, toggle }: { shift: boolean; toggle: boolean },
): Selection {
  const from = anchor === undefined ? -1 : visible.indexOf(anchor)
  if (shift && from >= 0) {
    // The anchor may lie below the pressed row, so the two positions are put in order: from 3 to 1
    // becomes the slice 1 to 4, which is rows 1, 2 and 3. The pressed id has to be among the
    // visible ones.
    const [start, end] = [from, visible.indexOf(id)].toSorted((a, b) => a - b) as [number, number]
    return { ids: new Set([...ids, ...visible.slice(start, end + 1)]), anchor: id }
  }
  if (!toggle) return { ids: new Set([id]), anchor: id }
  if (!ids.has(id)) return { ids: new Set([...ids, id]), anchor: id }
  // Taking out the anchor itself leaves none, so the next shift press starts anew.
  return { ids: new Set([...ids].filter((other) => other !== id)), anchor: anchor === id ? undefined : anchor }
}
