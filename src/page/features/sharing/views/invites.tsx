/*
 * Lists the invitations that wait for an answer, each with a button to reject and one to accept.
 * The ids come from the desk data, less those that carry an assignment, and a row looks up its own
 * invitation. Rejecting goes by the invitation's id but accepting by its token, and the request
 * keys that show progress are built from the same two values.
 */
import type { Id } from '#domain/ids'
import { event, type Translate, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import type { Invitation } from '#protocol'

/**
 * The order counts: an invitation with a schedule is called that even when it also has a draftId
 * or projectId. The later tests ask whether the key is there, not what it holds, and what has
 * neither key is a script.
 */
function workLabel(invitation: Invitation, translate: Translate): string {
  if (invitation.data?.schedule) return translate('share.schedule', 'Schedule')
  if ('draftId' in invitation) return translate('share.draft', 'Draft')
  return 'projectId' in invitation ? translate('share.project', 'Project') : translate('share.script', 'Script')
}

const Invite = view<{ invitationId: Id }>('sharing/invite', ({ invitationId }, context) => {
  const { subscribe, translate } = context
  const invitation = subscribe('invitation', invitationId)
  // Title and inviter come from data, so there is nothing to draw without it. Any acceptedAt, even
  // 0, takes the row away.
  if (!invitation?.data || invitation.acceptedAt !== undefined) return null
  const { data, token } = invitation
  // The sentence is chosen in order: classroom, then team, then the kind of work. Only the last
  // one needs a second value, the label that fills %2.
  return (
    <li className="tw:flex tw:items-center tw:gap-2 tw:py-2">
      <span className="tw:min-w-0 tw:flex-1">
        <b className="tw:written tw:block tw:truncate tw:text-base tw:leading-5 tw:font-normal">{data.title}</b>
        <span className="tw:text-xs tw:text-faint-foreground">
          {data.classroom
            ? translate('invites.classroom', '%1 invited you to join this classroom', [data.inviterName])
            : 'teamId' in invitation
              ? translate('invites.team', '%1 invited you to join this team', [data.inviterName])
              : translate('invites.text', '%1 invited you to collaborate on a %2', [
                  data.inviterName,
                  workLabel(invitation, translate),
                ])}
        </span>
      </span>
      <UiKitButton
        variant="outline"
        label={translate('invites.reject', 'Reject')}
        loading={subscribe('request-state', `reject-invitation ${invitationId}`)?.loading}
        event={event('reject-invitation', { invitationId })}
      />
      <UiKitButton
        // What a teacher gave comes first.
        variant={subscribe('waiting-assignments').length > 0 ? 'outline' : 'primary'}
        label={translate('invites.accept', 'Accept')}
        loading={subscribe('request-state', `accept-invitation ${token}`)?.loading}
        event={event('accept-invitation', { token })}
      />
    </li>
  )
})

/** What others would like to share with the writer. */
export const Invites = view('sharing/invites', (_props, { subscribe, translate }) => {
  // What teachers give stands among the assignments.
  const ids = (subscribe('desk-data')?.invitationIds ?? []).filter(
    (id) => !subscribe('invitation', id)?.data?.assignmentId,
  )
  // Without ids the heading goes too; desk data that isn't there yet counts as an empty list.
  if (ids.length === 0) return null
  return (
    <section className="tw:pt-6">
      <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('invites.title', 'Invites')}
      </h2>
      <ul className="tw:border-t tw:border-border tw:pt-1">
        {ids.map((id) => (
          <Invite key={id} invitationId={id} />
        ))}
      </ul>
    </section>
  )
})
