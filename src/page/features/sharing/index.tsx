import { defineFeature, event } from '#page/core'
import { lazyPart } from '#page/kit'
import { pageField } from '../commands'
import { enterInvitation } from './entering'
import * as roles from './roles'
import { subscriptions } from './subscriptions'

export { RoleSelect } from './views/role-select'

const InvitationScreen = lazyPart(async () => (await import('./views/invitation-screen')).InvitationScreen)
const Invites = lazyPart(async () => (await import('./views/invites')).Invites)
const ShareDialog = lazyPart(async () => (await import('./views/share-dialog')).ShareDialog)

/** Who else works on a script, and what everybody may do with it. */
export const sharing = defineFeature({
  name: 'sharing',
  laterEvents: async () => ({
    ...(await import('./collaborators')).events,
    ...(await import('./invitations')).events,
  }),
  subscriptions: { ...subscriptions, ...roles.subscriptions },
  enterTopic: { collaborate: enterInvitation, invites: enterInvitation },
  screens: { collaborate: InvitationScreen, invites: InvitationScreen },
  dashboardSections: { invites: { order: 30, view: Invites } },
  modals: { 'share-modal': () => <ShareDialog /> },
  commands: {
    sharing: [
      {
        id: 'collaborators',
        labels: ['Manage', 'Add', 'Invite', 'Remove', 'View', 'Share with'].map((verb) => `${verb} collaborators`),
        icon: 'phosphor/users',
        shortcut: { mod: true, shift: true, key: 'c' },
        events: [event('open-share-dialog', {})],
        for: 'all',
        whenAny: ['editable-document'],
        visible: (read) => read('script-editor-role?'),
        inFocus: [pageField],
      },
    ],
  },
  sensitiveEvents: { 'guest-session-opened': true },
})
