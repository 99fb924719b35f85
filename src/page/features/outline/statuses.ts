import { lookUp } from '#domain/look-up'
import type { Translate } from '#page/core'
import type { Status, Statuses } from '#protocol'

/** How far a beat is, where its project has no list of its own. */
const usualStatuses = (translate: Translate): Status[] => [
  { key: 'not-started', label: translate('status.not-started', 'Not Started'), color: 'gray', icon: 'circle' },
  { key: 'in-progress', label: translate('status.in-progress', 'In Progress'), color: 'yellow', icon: 'circle-half' },
  {
    key: 'feedback-needed',
    label: translate('status.feedback-needed', 'Feedback Needed'),
    color: 'orange',
    icon: 'flag',
  },
  { key: 'done', label: translate('status.done', 'Done'), color: 'green', icon: 'check-circle' },
]

/** The statuses that a beat can have, in their order. */
export const beatStatuses = (own: Statuses | undefined, translate: Translate): Status[] =>
  own ? own.beatOrder.flatMap((key) => lookUp(own.beatStatuses, key) ?? []) : usualStatuses(translate)
