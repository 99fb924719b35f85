import type { Id } from '#domain/ids'
import { statusList } from '#domain/statuses'
import type { Translate, ViewContext } from '#page/core'
import type { Status, Statuses, StatusKind } from '#protocol'

/** Its name and colour may be changed; it means the same. */
export const finished = 'done'

/** Names that nobody has changed are shown in the reader's language. */
const usualNames = (translate: Translate): Readonly<Record<string, string>> => ({
  Outlining: translate('status.outlining', 'Outlining'),
  Writing: translate('status.writing', 'Writing'),
  Feedback: translate('status.feedback', 'Feedback'),
  Editing: translate('status.editing', 'Editing'),
  Done: translate('status.done', 'Done'),
  'Not Started': translate('status.not-started', 'Not Started'),
  'In Progress': translate('status.in-progress', 'In Progress'),
  'Feedback Needed': translate('status.feedback-needed', 'Feedback Needed'),
  'Needs revision': translate('status.needs-revision', 'Needs revision'),
  'In progress': translate('status.in-progress', 'In progress'),
  'Needs review': translate('status.needs-review', 'Needs review'),
})

/** The statuses of a kind in their order; without lists of one's own there are the usual ones. */
export function shownStatuses(own: Statuses | undefined, kind: StatusKind, translate: Translate): Status[] {
  const names = usualNames(translate)
  return statusList(own, kind).map((status) => ({ ...status, label: names[status.label] ?? status.label }))
}

/** Of a project's scripts; those outside have the usual ones. */
export const statusesOf = ({ subscribe, translate }: Pick<ViewContext, 'subscribe' | 'translate'>, projectId?: Id) =>
  shownStatuses(
    projectId === undefined ? undefined : subscribe('project-record', projectId)?.settings.statuses,
    'script',
    translate,
  )
