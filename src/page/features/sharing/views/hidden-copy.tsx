import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiIcon, UiKitButton } from '#page/kit'

const mostNames = 3

/** Who has the script and doesn't see this copy of it, and the way to show it to them. */
export const HiddenCopy = view<{ draftId: Id; membershipIds: readonly Id[]; manager: boolean }>(
  'sharing/hidden-copy',
  ({ draftId, membershipIds, manager }, { subscribe, translate }) => {
    const people = [...new Set(membershipIds.flatMap((id) => subscribe('membership', id)?.accountId ?? []))]
    if (people.length === 0 || subscribe('draft-info', draftId)?.shared) return null
    const names = people.slice(0, mostNames).flatMap((id) => subscribe('account-by-id', id)?.name ?? [])
    return (
      <div className="tw:flex tw:items-center tw:gap-3">
        <UiIcon icon="phosphor/eye-slash" className="tw:mx-1 tw:text-icon" />
        <div className="tw:min-w-0 tw:flex-1">
          <p className="tw:font-medium">
            {people.length === 1
              ? translate('share.hidden-one', 'Hidden for another collaborator')
              : translate('share.hidden', 'Hidden for %1 other collaborators', [people.length])}
          </p>
          <p className="tw:truncate tw:text-xs tw:text-muted-foreground">
            {names.join(', ')} {people.length > mostNames && translate('share.more-people', 'and more.')}
          </p>
        </div>
        {manager && (
          <UiKitButton
            variant="outline"
            label={translate('share.publish', 'Publish')}
            event={event('open-prompt', {
              message: translate('share.publish-question', 'Publish branch to collaborators?'),
              okLabel: translate('share.publish', 'Publish'),
              okEvent: event('publish-draft', { draftId }),
            })}
          />
        )}
      </div>
    )
  },
)
