import type { Subscribe } from '#page/core'
import type { ViewColumn } from './types'

/** The columns that there are now: a film has no episodes. */
export const columnsHere = <C extends ViewColumn>(
  subscribe: Subscribe,
  columns: Readonly<Record<string, C>> = {},
): Readonly<Record<string, C>> =>
  Object.fromEntries(Object.entries(columns).filter(([, { when }]) => when?.(subscribe) ?? true))
