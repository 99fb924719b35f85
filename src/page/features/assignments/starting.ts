import { event, type ViewContext } from '#page/core'
import type { UiKitButtonProps } from '#page/kit'
import type { RequestKey } from '#page/sync'
import type { Id } from '#protocol'

export const startingKey = (assignmentId: Id): RequestKey => `start-assignment ${assignmentId}`

/** Starting takes up what the teacher sent, where there is something. */
export function isStarting({ subscribe }: Pick<ViewContext, 'subscribe'>, assignmentId: Id): boolean {
  const offer = subscribe('assignment-offer', assignmentId)
  const keys: RequestKey[] = [
    startingKey(assignmentId),
    ...(offer ? [`accept-invitation ${offer.token}` as const] : []),
  ]
  return keys.some((key) => subscribe('request-state', key)?.loading === true)
}

/** What one comes to the page of an assignment for: students to begin it, teachers to give the next one. */
export function assignmentButton(context: ViewContext): UiKitButtonProps | undefined {
  const { subscribe, translate } = context
  const [, section, assignmentId] = subscribe('topic')
  if (section !== 'assignments') return undefined
  const entry = subscribe('assignment-entries').find(({ id }) => id === assignmentId)
  if (subscribe('current-account')?.teacher && (entry?.teacher ?? true))
    return {
      label: entry
        ? translate('assignments.create', 'Create assignment')
        : translate('assignments.new', 'New assignment'),
      event: event('open-create-assignment', {}),
    }
  const waits = entry !== undefined && subscribe('waiting-assignments').some(({ id }) => id === entry.id)
  return waits
    ? {
        label: translate('assignments.start', 'Start Assignment'),
        loading: isStarting(context, entry.id),
        event: event('start-assignment', { assignmentId: entry.id }),
      }
    : undefined
}
