/*
 * Registers the account settings: the data their views subscribe to and the two pages that show
 * them. The views are imported when first needed, so their code stays out of the initial load.
 * Both pages depend on hasAccount.
 */
import { defineSubscriptions, type Registries, type Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'
import { remoteQuery } from '#protocol'
import './types'

/** Which mail the account gets; it stands below what the bell tells. */
export const MailSettings = lazyPart(async () => (await import('./mail-settings')).MailSettings)
const ProfilePage = lazyPart(async () => (await import('./profile-page')).ProfilePage)
const SecurityPage = lazyPart(async () => (await import('./security-page')).SecurityPage)

/**
 * A guest has an account record too, so its presence alone does not suffice; before the record
 * arrives the answer is also false.
 */
const hasAccount = (subscribe: Subscribe) => {
  const account = subscribe('current-account')
  return account !== undefined && !account.guest
}

/**
 * The sign-in facts are cut out of the desk data, so they are undefined until the desk is fetched.
 * The other entries are remote queries of their own.
 */
export const subscriptions = defineSubscriptions({
  'sign-in-facts': () => (subscribe) => subscribe('desk-data')?.signIn,
  'other-sessions': () => remoteQuery('sessions'),
  recoveries: () => remoteQuery('recoveries'),
  'upload-room': () => remoteQuery('upload-room'),
  'email-preferences': () => remoteQuery('email-preferences'),
})

export const settingsPages = {
  'account/profile': {
    section: 'account',
    for: 'all',
    label: 'Profile',
    order: 20,
    view: ProfilePage,
    when: hasAccount,
  },
  'account/security': {
    section: 'account',
    for: 'all',
    label: 'Password & Security',
    order: 30,
    view: SecurityPage,
    when: hasAccount,
  },
} satisfies Partial<Registries['settingsPages']>
