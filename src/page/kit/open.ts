import type { Subscribe, UiKey } from '#page/core'

/** Whether something is open: the fact itself, or the key of the flag that says so. */
export type OpenValue = boolean | UiKey | undefined

export const isFlag = (open: OpenValue): open is UiKey => typeof open === 'string' || Array.isArray(open)

export const isOpen = (subscribe: Subscribe, open: OpenValue): boolean =>
  isFlag(open) ? subscribe('ui-flag-open?', open) === true : open === true
