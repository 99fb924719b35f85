import { idMadeOf, newId } from '#domain/ids'
import type { Id } from '#protocol'
import { demandExport, findDraft, member } from '../access'
import type { Context } from '../context'
import { projectChanged, scriptChanged } from '../news'
import { type PreparedWork, prepareWork, storeWork, type Work, workId } from '../scripts/work-copies'
import type { InvitationRow, ScopeColumns, ScriptRow } from '../store/rows'

// An invitation to copy: whoever takes it up gets a work of their own, and no share in the original.

/** The script that an invitation to copy is about. */
export const copiedScript = ({ store }: Pick<Context, 'store'>, { scriptId, draftId }: ScopeColumns): ScriptRow =>
  draftId ? findDraft(store, draftId)!.script : store.find('scripts', scriptId!)!

const isThere = ({ store }: Context, work: Work): boolean =>
  store.find('scriptId' in work ? 'scripts' : 'projects', workId(work)) !== undefined

/** What students write isn't by their teacher, whose name the title page has by itself. */
const unsigned = ({ store }: Context, prepared: PreparedWork): PreparedWork => ({
  ...prepared,
  scripts: prepared.scripts.map((script) => {
    const { writtenBy, ...meta } = script.made.meta
    const isOwners = writtenBy === store.find('accounts', script.original.ownerId)?.name
    return isOwners ? { ...script, made: { ...script.made, meta } } : script
  }),
})

export interface InvitedCopy {
  work: Work
  /** Nothing when it was made before. */
  prepared?: PreparedWork
}

/** Begins as the original stands now. Whoever asks again gets the same one. */
export async function prepareInvitedCopy(context: Context, invitation: InvitationRow): Promise<InvitedCopy> {
  const { services, accountId } = context
  const { edition, workers } = services
  const id = idMadeOf(invitation.id, accountId)
  const { projectId, draftId } = invitation
  const work: Work = projectId ? { projectId: id } : { scriptId: id }
  if (isThere(context, work)) return { work }
  const original = projectId ? { projectId } : { scriptId: copiedScript(context, invitation).id, draftId }
  if (!projectId) demandExport(context.store, invitation.inviterId, copiedScript(context, invitation))
  const prepared = await prepareWork(services, id, original, (version) =>
    workers.run(accountId, 'file-handout', { version, edition, parts: {} }),
  )
  return { work, prepared: invitation.assignmentId ? unsigned(context, prepared) : prepared }
}

/** Whoever calls this tells of it. */
export function takeInvitedCopy(context: Context, { work, prepared }: InvitedCopy): void {
  if (prepared && !isThere(context, work)) storeWork(context.services, member(context), prepared)
}

export function copyTaken(context: Context, work: Work): void {
  if ('projectId' in work) projectChanged(context, work.projectId, ['deskData'])
  else scriptChanged(context, { id: work.scriptId }, true)
}

/** Whether this is the first time. */
export function noteAcceptance({ store, accountId }: Context, invitationId: Id): boolean {
  if (store.first('acceptances', 'invitationId = ? AND accountId = ?', invitationId, accountId)) return false
  store.insert('acceptances', { id: newId(), invitationId, accountId, acceptedAt: Date.now() })
  return true
}
