/*
 * Saves an account's settings and answers queries about accounts and their sessions. A save
 * applies the caller's changes to the stored settings, measures the whole result, and then stores
 * it and announces the change. The queries give the caller's own account, the public view of
 * another one, and the sessions of the caller.
 */
import { encode, type UserSettings } from '#protocol'
import { id, object, record, type Shape, tuple } from '#protocol/shape'
import { changes } from '#protocol/shapes/topics'
import { operation, query } from '../calls'
import { applyChanges, fieldsOf } from '../changes'
import { invalid, notFound } from '../refusal'
import { signedIn } from '../rights'
import { ownAccount, publicAccount } from '../views'

const settingsFields = fieldsOf<UserSettings>({
  display: true,
  editor: true,
  spellcheck: true,
  wordCount: true,
  unassignedSceneNumbers: true,
  timeZone: true,
  scriptFlow: true,
  leftSidebar: true,
  rightSidebar: true,
  merge: true,
  comments: true,
  drafts: true,
  scripts: true,
  tableRead: true,
  aiTools: true,
  tableReads: true,
  imageGeneration: true,
  productionFeatures: true,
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
  reviewTermsSeen: true,
  ageConfirmed: true,
  dismissed: true,
  skills: true,
  usedClients: true,
  welcome: true,
})
const settingsLimit = 1_000_000

export const accountOperations = [
  operation('save-user-settings', {
    params: record({ changes }),
    right: signedIn,
    run(context, { changes }, account) {
      const settings = applyChanges(account.settings, changes, settingsFields, object as Shape<UserSettings>)
      // Measures all settings after the changes, not just what was sent. An encoded length of
      // 1,000,000 still passes and 1,000,001 is refused, before anything is stored.
      if (encode(settings).length > settingsLimit) throw invalid('There is no more room for settings.')
      context.store.update('accounts', account.id, { settings })
      context.changed([account.id], ['currentAccount'])
    },
  }),
]

/**
 * The sessions list leaves out the one that asks; where the visitor has no session, the comparison
 * is with undefined and takes none away.
 */
export const accountQueries = [
  query('current-account', tuple(), ({ account }) => ownAccount(account)),
  query('accounts', tuple(id), (context, accountId) => {
    // Without a view the answer is the same refusal, whatever the reason.
    const account = publicAccount(context.viewer, accountId)
    if (!account) throw notFound()
    return account
  }),
  query('sessions', tuple(), ({ services, accountId, visitor }) => ({
    list: services.sessions
      .ofAccount(accountId)
      .filter((session) => session.id !== visitor.session?.id)
      .map(({ id, signedInAt, lastActiveAt }) => ({ id, signedInAt, lastActiveAt })),
  })),
]
