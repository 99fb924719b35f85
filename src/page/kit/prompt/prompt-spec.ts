/*
 * Brings the several ways in which a prompt may state its toggles and buttons down to one list of
 * each.
 */
import type { PromptSpec } from '#page/core'

type Button = NonNullable<PromptSpec['buttons']>[number]

export const promptToggles = ({ toggles, requiredToggle, toggle, toggleKey }: PromptSpec) => {
  if (toggles) return toggles
  if (requiredToggle) return [requiredToggle]
  // The key goes onto a copy, so the spec's own toggle stays as it was.
  return toggle ? [toggleKey === undefined ? toggle : { ...toggle, toggleKey }] : []
}

/** All but Cancel: OK and the other main ones come last. */
export const promptButtons = ({ buttons = [], okEvent, okLabel = 'OK' }: PromptSpec): Button[] => {
  const all: Button[] = okEvent ? [{ label: okLabel, primary: true, events: [okEvent] }, ...buttons] : [...buttons]
  return [...all.filter(({ primary }) => !primary), ...all.filter(({ primary }) => primary)]
}
