import { documentTitle } from '#domain/document'
import { type AppEvent, defineEvents, type EventContext, event, formState, set } from '#page/core'
import { contactKey } from '#page/kit'
import type { RequestOptions } from '#page/sync'
import { type InvitationRecipient, remoteQuery } from '#protocol'
import { guestName } from './addresses'
import { scopeOf } from './scope'
import type { InviteFields, ShareTarget } from './types'

/** The project when one is named; else the open script, or the open copy of it. */
function shareTarget({ db, read, translate }: EventContext, projectId: string | undefined): ShareTarget | undefined {
  if (projectId !== undefined) return { kind: 'project', id: projectId, title: db.projects?.[projectId]?.name ?? '' }
  const script = read('current-script')
  if (!script) return undefined
  const [, draftId] = db.topic
  const title = documentTitle(script, { translate })
  if (draftId === undefined || draftId === script.mainDraftId)
    return { kind: 'script', id: script.id, title, schedule: script.settings.schedule }
  return { kind: 'draft', id: draftId, title: db.draftInfo?.[draftId]?.name ?? title }
}

const fetchMembers = (target: ShareTarget): AppEvent =>
  event('remote-query-fetch', { ...remoteQuery('members', scopeOf(target)), force: true })

/** The list of a work's people is fetched again once somebody was added or removed. */
const refresh = ({ db }: EventContext): AppEvent[] => (db.ui.shareTarget ? [fetchMembers(db.ui.shareTarget)] : [])

/** After a question about one of them. */
export const backToPeople: AppEvent = event('open-modal', { modalKey: 'share-modal' })

export const events = defineEvents({
  'open-share-dialog': (context, { projectId }) => {
    const target = shareTarget(context, projectId)
    return (
      target && {
        dbUpdates: [set(['ui', 'shareTarget'], target)],
        // Somebody may have come by a link a moment ago.
        dispatch: [event('open-modal', { modalKey: 'share-modal' }), fetchMembers(target)],
      }
    )
  },
  'toggle-recipient': ({ db }, { recipient }) => {
    const { recipients = [] } = formState(db, 'invite-by-email')
    const others = recipients.filter((each) => contactKey(each) !== contactKey(recipient))
    const value = others.length < recipients.length ? others : [...recipients, recipient]
    return { dbUpdates: [set(['ui', 'forms', 'invite-by-email', 'recipients'], value)] }
  },
  'send-invitations': ({ db, translate }, { link }) => {
    const target = db.ui.shareTarget
    if (!target) return undefined
    const form = link ? 'invite-link' : 'invite-by-email'
    const { role = 'author', guests }: InviteFields = formState(db, form)
    const { name, copy } = formState(db, 'invite-link')
    const { recipients = [], names = {} } = formState(db, 'invite-by-email')
    if (role === 'owner' || role === 'comment') return undefined
    const whom = link ? { link: { name } } : { recipients: recipients as InvitationRecipient[] }
    const isCopy = link && copy && target.kind !== 'project'
    const emails = recipients.flatMap(({ email }) => email ?? [])
    const asGuests = guests &&
      !isCopy &&
      target.kind !== 'project' && {
        guest: true,
        guestNames: Object.fromEntries(emails.map((email) => [email, names[email]?.trim() || guestName(email)])),
      }
    return {
      backendRequests: [
        {
          request: [
            'send-invitations',
            {
              ...scopeOf(target),
              role: isCopy ? 'readonly' : role,
              ...(isCopy && { copy: true }),
              ...asGuests,
              ...whom,
            },
          ],
          requestKey: link ? 'send-invitations by-link' : 'send-invitations',
          onSuccess: event('invitations-sent', { link }),
          errorNotice: { text: translate('share.not-sent', 'The invitation could not be made. Please try again.') },
        },
      ],
    }
  },
  'invitations-sent': (context, { link }) => ({
    dispatch: [
      event('clear-form', { form: link ? 'invite-link' : 'invite-by-email' }),
      ...refresh(context),
      ...(link ? [] : [event('tell-of-waiting-mail')]),
    ],
  }),
  'tell-of-waiting-mail': ({ db, translate }) =>
    db.currentAccount?.confirmed
      ? undefined
      : {
          dispatch: [
            event('add-toast', {
              kind: 'info',
              text: translate('share.mail-waits', 'Your invitations leave as soon as you confirm your email address.'),
            }),
          ],
        },
  'send-invite-again': (_context, { invitationId }) => ({
    backendRequests: [
      {
        request: ['send-invite-again', { invitationId }],
        requestKey: `send-invite-again ${invitationId}`,
        notifyError: true,
      },
    ],
  }),
  'revoke-invite': (context, { invitationId }) => ({
    backendRequests: [
      {
        request: ['revoke-invite', { invitationId }],
        requestKey: `revoke-invite ${invitationId}`,
        onSuccess: refresh(context)[0],
        errorNotice: { text: context.translate('share.not-revoked', 'The invitation could not be revoked.') },
      },
    ],
  }),
  'change-collaborator-role': (context, { membershipId, role }) => ({
    dbUpdates: [set(['memberships', membershipId, 'role'], role)],
    backendRequests: [
      {
        request: ['change-collaborator-role', { membershipId, role }],
        requestKey: `change-collaborator-role ${membershipId}`,
        onFailure: refresh(context)[0],
        errorNotice: { text: context.translate('share.role-not-changed', 'The role could not be changed.') },
      },
    ],
  }),
  'change-collaborator-color': (context, { membershipId, color }) => ({
    dbUpdates: [set(['memberships', membershipId, 'color'], color)],
    backendRequests: [
      {
        request: ['change-collaborator-color', { membershipId, color }],
        requestKey: `change-collaborator-color ${membershipId}`,
        onFailure: refresh(context)[0],
        errorNotice: { text: context.translate('share.color-not-changed', 'The color could not be changed.') },
      },
    ],
  }),
  'remove-collaborator': ({ translate }, { membershipId, ownRow, withLink }) => {
    const options: RequestOptions = {
      requestKey: `revoke-membership ${membershipId}`,
      onSuccess: event('collaborator-removed', { ownRow }),
      errorNotice: { text: translate('share.not-removed', 'Error removing collaborator') },
    }
    return {
      backendRequests: ownRow
        ? [{ request: ['leave-membership', { membershipId }], ...options }]
        : [{ request: ['revoke-membership', { membershipId, ...(withLink && { withLink }) }], ...options }],
      // The question took the place of the others that share it. Whoever leaves goes before the work does.
      dispatch: ownRow
        ? [event('close-modal'), event('switch-topic', { topic: ['desk'], force: true })]
        : [backToPeople],
    }
  },
  'collaborator-removed': (context, { ownRow }) =>
    ownRow
      ? {
          dispatch: [
            event('add-toast', {
              kind: 'info',
              duration: 3000,
              text: context.translate('share.left', 'You removed yourself as collaborator'),
            }),
          ],
        }
      : { dispatch: refresh(context) },
})
