import type { Script, Status } from '#protocol'

/** The column of the scripts that have none. */
export const noStatus = 'no-status'

/** The scripts of each column, in the order of the list. A status that was deleted is none. */
export function byStatus(
  scripts: readonly Script[],
  columns: readonly Pick<Status, 'key'>[],
): ReadonlyMap<string, readonly Script[]> {
  const found = new Map<string, Script[]>(columns.map(({ key }) => [key, []]))
  for (const script of scripts) (found.get(script.workflow?.status ?? noStatus) ?? found.get(noStatus))?.push(script)
  return found
}
