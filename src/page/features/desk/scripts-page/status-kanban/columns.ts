import type { Script, Status } from '#protocol'

/** The column of the scripts that have none. */
export const noStatus = 'no-status'

/** The scripts of a column, in the order of the list. */
export const scriptsIn = (scripts: readonly Script[], { key }: Pick<Status, 'key'>): readonly Script[] =>
  scripts.filter(({ workflow }) => (workflow?.status ?? noStatus) === key)
