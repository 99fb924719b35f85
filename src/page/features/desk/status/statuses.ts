import type { Id } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import type { Translate, ViewContext } from '#page/core'
import type { Status, Statuses } from '#protocol'

/** Its name and colour may be changed; it means the same. */
export const finished = 'done'

/** How far a script is, where its project has no list of its own. */
const usualStatuses = (translate: Translate): Status[] => [
  { key: 'outlining', label: translate('status.outlining', 'Outlining'), color: 'gray' },
  { key: 'writing', label: translate('status.writing', 'Writing'), color: 'violet' },
  { key: 'feedback', label: translate('status.feedback', 'Feedback'), color: 'orange' },
  { key: 'editing', label: translate('status.editing', 'Editing'), color: 'blue' },
  { key: finished, label: translate('status.done', 'Done'), color: 'green' },
]

/** The statuses that a script can have, in their order. */
export const scriptStatuses = (own: Statuses | undefined, translate: Translate): Status[] =>
  own ? own.scriptOrder.flatMap((key) => lookUp(own.scriptStatuses, key) ?? []) : usualStatuses(translate)

/** Of a project's scripts; those outside have the usual ones. */
export const statusesOf = ({ subscribe, translate }: Pick<ViewContext, 'subscribe' | 'translate'>, projectId?: Id) =>
  scriptStatuses(
    projectId === undefined ? undefined : subscribe('project-record', projectId)?.settings.statuses,
    translate,
  )
