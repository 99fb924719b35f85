/*
 * Offers starting and renaming for one assignment. Each item is locked by its own state: starting
 * while a start is under way, renaming while a request runs under the saving key, which the
 * members dialog uses too, so a change of members also blocks renaming.
 */
import { event, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import { isStarting } from '../starting'
import { savingKey } from './events'

export const AssignmentMenu = view<{ assignmentId: string }>('assignments/menu', ({ assignmentId }, context) => {
  const { subscribe, translate } = context
  return (
    <UiDropdown
      tooltip={translate('desk.more', 'More actions')}
      align="end"
      items={[
        {
          label: translate('assignments.start', 'Start Assignment'),
          disabled: isStarting(context, assignmentId),
          event: event('start-assignment', { assignmentId }),
        },
        {
          label: translate('desk.rename-ok', 'Rename'),
          disabled: subscribe('request-state', savingKey(assignmentId))?.loading,
          event: event('ask-rename-assignment', { assignmentId }),
        },
      ]}
    />
  )
})
