import { tuple } from '#protocol/shape'
import { query } from '../call'
import { deskView, type RecordRef, sharedMembershipIds } from '../views'

export const deskQueries = [
  query('desk', tuple(), (context) => {
    const desk = deskView(context.viewer)
    const refs = (branch: RecordRef[0], ids: readonly string[]) => ids.map((id) => [branch, id] as const)
    const projects = desk.projectIds
    context.include(
      ...refs('deskScriptEntries', desk.scriptIds),
      ...refs('projects', projects),
      ...refs(
        'folders',
        projects.flatMap((id) => context.store.column('folders', 'id', 'projectId = ?', id)),
      ),
      ...refs('memberships', sharedMembershipIds(context.store, context.accountId)),
      ...refs('invitations', desk.invitationIds),
      // What became of the account while its page was closed: who was put into a class finds the way there.
      ['currentAccount'],
    )
    return desk
  }),
]
