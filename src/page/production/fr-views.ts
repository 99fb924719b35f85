import type { Dictionary } from '#page/core'

/** The views of the schedule, their columns and filters. */
export const viewTexts: Dictionary['texts'] = {
  'Untitled View': 'Vue sans titre',
}
