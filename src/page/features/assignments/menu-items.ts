/*
 * Builds the two menu entries that open the creation and submission dialogs for a work. Whether an
 * entry appears depends on the account, and whether it can be used depends on the `admin` flag
 * that the caller works out. The order of the array is fixed, since callers may pick an item by
 * its index: creation is 0 and submission is 1.
 */
import { event, type ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'
import type { NamedWork } from './types'

/** What teachers and students can do with a work, in its menu. Both take somebody who manages it. */
export function assignmentItems(
  { subscribe, translate }: ViewContext,
  work: NamedWork,
  admin: boolean,
): (MenuItem | false)[] {
  // Both items stay in the menu for somebody who isn't an administrator, disabled and with this
  // text as the explanation.
  const reason = admin ? undefined : translate('desk.admin-only', 'Admin only')
  return [
    subscribe('current-account')?.teacher === true && {
      icon: 'phosphor/chalkboard-teacher',
      label: translate('assignments.create-item', 'Create assignment…'),
      disabled: !admin,
      description: reason,
      event: event('open-create-assignment', work),
    },
    subscribe('assignments-as-student').length > 0 && {
      icon: 'phosphor/chalkboard-simple',
      label: translate('assignments.submit-item', 'Submit to assignment…'),
      disabled: !admin,
      description: reason,
      event: event('open-assignment-submission', work),
    },
  ]
}
