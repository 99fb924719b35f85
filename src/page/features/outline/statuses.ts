import type { Translate } from '#page/core'
import type { Status, Statuses } from '#protocol'
import { shownStatuses } from '../desk'

/** The statuses that a beat can have, in their order. */
export const beatStatuses = (own: Statuses | undefined, translate: Translate): Status[] =>
  shownStatuses(own, 'beat', translate)
