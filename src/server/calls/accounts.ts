import { isAskedFor, mailKinds, newsletterKinds, type UserSettings } from '#protocol'
import { flag, id, mapOf, object, record, type Shape, tuple } from '#protocol/shape'
import { changes } from '#protocol/shapes/topics'
import { signedIn } from '../access'
import { call, query } from '../call'
import { applyChanges, fieldsOf } from '../changes'
import type { Context } from '../context'
import { notFound, Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import { ownAccount, publicAccount } from '../views'

const settingsFields = fieldsOf<UserSettings>({
  display: true,
  editor: true,
  spellcheck: true,
  wordCount: true,
  unassignedSceneNumbers: true,
  sluglineColors: true,
  timeZone: true,
  scriptFlow: true,
  leftSidebar: true,
  rightSidebar: true,
  merge: true,
  comments: true,
  drafts: true,
  scripts: true,
  schedule: true,
  tableRead: true,
  aiTools: true,
  tableReads: true,
  imageGeneration: true,
  pinnedScripts: true,
  pinnedProjectIds: true,
  pinnedTeamIds: true,
  lastEditedDraft: true,
  notifications: true,
  goals: true,
  focusMode: true,
  scriptsArchivedNotice: true,
  scriptsArchivedBanner: true,
  releaseNotesLastSeen: true,
  releaseNotesHidden: true,
  reviewTermsSeen: true,
  dismissed: true,
  skills: true,
  usedClients: true,
  welcome: true,
})

const preferencesOf = ({ preferences }: AccountRow) => ({
  kinds: { ...Object.fromEntries(mailKinds.map((kind) => [kind, !isAskedFor(kind)])), ...preferences },
})

function changePreferences({ store }: Context, { id, preferences }: AccountRow, changes: Record<string, boolean>) {
  const unknown = Object.keys(changes).find((kind) => !(mailKinds as readonly string[]).includes(kind))
  if (unknown) throw new Refusal('bad-request', `There are no emails of the kind "${unknown}".`)
  store.update('accounts', id, { preferences: { ...preferences, ...changes } })
}

export const accountCalls = [
  call('save-user-settings', {
    params: record({ changes }),
    right: signedIn,
    run(context, { changes }, account) {
      const settings = applyChanges(account.settings, changes, settingsFields, object as Shape<UserSettings>)
      context.store.update('accounts', account.id, { settings })
      context.changed([account.id], ['currentAccount'])
    },
  }),
  call('update-email-preferences', {
    params: record({ changes: mapOf(flag) }),
    right: signedIn,
    run: (context, { changes }, account) => changePreferences(context, account, changes),
  }),
  call('turn-off-all-newsletters', {
    params: record({}),
    right: signedIn,
    run: (context, _params, account) =>
      changePreferences(context, account, Object.fromEntries(newsletterKinds.map((kind) => [kind, false]))),
  }),
]

export const accountQueries = [
  query('current-account', tuple(), ({ store, account }) => ownAccount(store, account)),
  query('email-preferences', tuple(), ({ account }) => preferencesOf(account)),
  query('accounts', tuple(id), (context, accountId) => {
    const account = publicAccount(context.viewer, accountId)
    if (!account) throw notFound()
    return account
  }),
  query('upload-room', tuple(), ({ services, accountId }) => services.uploadRoom.use(accountId)),
  query('sessions', tuple(), ({ services, accountId, visitor }) => ({
    list: services.sessions
      .ofAccount(accountId)
      .filter((session) => session.id !== visitor.session?.id)
      .map(({ id, signedInAt, lastActiveAt }) => ({ id, signedInAt, lastActiveAt })),
  })),
]
