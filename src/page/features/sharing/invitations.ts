import { defineEvents, event, type Topic } from '#page/core'
import { guestSignInEffects } from '#page/features/account'

export const events = defineEvents({
  /** One that isn't there is told on the page itself. */
  'invitation-not-loaded': ({ translate }, { error }) => ({
    dispatch:
      error?.code === 'not-found'
        ? []
        : [
            event('add-toast', {
              kind: 'error',
              text: translate('invitation.not-loaded', 'Error loading invitation.'),
            }),
          ],
  }),
  // Guests came to read or write, and there is nothing to ask them.
  'invitation-loaded': ({ db }, { token }) => {
    const invitation = db.invitationsByToken?.[token]
    const isForGuests = !db.currentAccount && invitation?.data?.guest
    return isForGuests ? { dispatch: [event('open-guest-session', { token })] } : undefined
  },
  'accept-invitation': ({ translate }, { token }) => ({
    backendRequests: [
      {
        request: ['accept-invitation', { token }],
        requestKey: `accept-invitation ${token}`,
        onSuccess: event('invitation-accepted', { token }),
        errorNotice: { text: translate('invitation.not-accepted', 'The invitation could not be accepted.') },
      },
    ],
  }),
  'invitation-accepted': ({ db, translate }, { token, response }) => {
    const invitation = db.invitations?.[response?.invitationId ?? ''] ?? db.invitationsByToken?.[token]
    if (!invitation) return { dispatch: [event('switch-topic', { topic: ['desk'], force: true })] }
    const isNews = db.invitationsByToken?.[token]?.acceptedAt === undefined
    const copy = invitation.options.copy
    const copied = (made: string) => response?.changed?.find(({ kind }) => kind === made)?.id
    const scriptId = copy ? copied('scripts') : 'scriptId' in invitation ? invitation.scriptId : undefined
    const script = db.scripts?.[scriptId ?? ''] ?? db.deskScriptEntries?.[scriptId ?? '']
    const draftId = 'draftId' in invitation ? invitation.draftId : script?.mainDraftId
    const place: Topic =
      'teamId' in invitation
        ? ['desk', 'teams', invitation.teamId]
        : 'projectId' in invitation
          ? ['desk', 'projects', (copy && copied('projects')) || invitation.projectId]
          : draftId === undefined
            ? ['desk', 'documents']
            : ['drafts', draftId]
    const text = invitation.data?.assignmentId
      ? translate('invitation.started', 'Started')
      : copy
        ? translate('invitation.copied', 'Copy done')
        : translate('invitation.done', 'Invitation accepted')
    return {
      dispatch: [
        event('fetch-desk', { force: true }),
        event('switch-topic', {
          topic: place,
          ...(isNews && {
            onSuccess: event('add-toast', { bubble: true, icon: 'phosphor/check', text, duration: 3000 }),
          }),
        }),
      ],
    }
  },
  'reject-invitation': (_context, { invitationId }) => ({
    backendRequests: [
      {
        request: ['reject-invitation', { invitationId }],
        requestKey: `reject-invitation ${invitationId}`,
        onSuccess: event('fetch-desk', { force: true }),
        notifyError: true,
      },
    ],
  }),

  'open-guest-session': ({ translate }, { token }) => ({
    backendRequests: [
      {
        request: ['open-guest-session', { token }],
        onSuccess: event('guest-session-opened', {}),
        errorNotice: { text: translate('invitation.guest-failed', 'The document could not be opened.') },
      },
    ],
  }),
  'guest-session-opened': ({ db }, { response }) =>
    response && guestSignInEffects(db, response, response.guestToken, response.topic),
})
