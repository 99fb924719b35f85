import { newId } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import type { BranchScope, Calls, Id, Version } from '#protocol'
import { flag, freshId, id, list, oneOf, optional, record, type Shape, setOf, textUpTo, upTo } from '#protocol/shape'
import { memberOnDraft, scriptRole } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { askForMails, inMail } from '../mail/invitations'
import { wordsOf } from '../mail/words'
import { name, named } from '../names'
import { scriptChanged } from '../news'
import { forbidden, notFound } from '../refusal'
import type { DraftRow, MembershipRow, ScriptRow } from '../store/rows'
import { colleaguesOf, peopleOfScript } from '../views'
import type { Jobs } from '../workers/jobs'
import { type FiledVersion, fileBeside, takeSnapshot, takeSnapshotAt } from './snapshots'

const branchScope: Shape<BranchScope> = record({
  scriptVisible: flag,
  beatsVisible: flag,
  shown: flag,
  includedNotes: setOf(id),
  excludedNotes: setOf(id),
  removedParagraphs: setOf(id),
  focusedBeat: optional(id),
  anchorParagraph: optional(id),
})

function share(
  context: Context,
  { id: draftId, createdAt }: DraftRow,
  accountId: Id,
  role: MembershipRow['role'],
): void {
  context.store.insert('memberships', { id: newId(), accountId, role, draftId, createdAt })
}

/** What somebody may do in the copy itself counts, so it would hold back those who may do as much or more by the script. */
export function endNeedlessShares({ store }: Context, { id: draftId }: DraftRow, script: ScriptRow): void {
  const shares = store.list('memberships', "draftId = ? AND role != 'owner' AND removedAt IS NULL", draftId)
  for (const { id, accountId, role } of shares)
    if (roleAtLeast(scriptRole(store, accountId, script), role))
      store.update('memberships', id, { removedAt: Date.now() })
}

/** Only who manages the script brings others in; everybody else shares a copy with those who have the script anyway. */
function mayInvite({ store, accountId }: Context, script: ScriptRow, invitees: readonly Id[]): boolean {
  const isAdmin = roleAtLeast(scriptRole(store, accountId, script), 'admin')
  const people = isAdmin ? colleaguesOf(store, accountId) : peopleOfScript(store, script)
  return invitees.every((invitee) => people.has(invitee))
}

function invitePeople(context: Context, copy: DraftRow, invitees: readonly Id[], message = ''): void {
  const { store, account, services } = context
  // They find the copy on their desks; an email leaves only in the name of somebody whose address is known.
  const people =
    account.confirmedAt === undefined ? [] : invitees.flatMap((accountId) => store.find('accounts', accountId) ?? [])
  const [name, title, words] = [inMail(account.name), inMail(copy.name), inMail(message, 500)]
  const link = `${services.linkUrl}/drafts/${copy.id}`
  for (const person of people) {
    const text = wordsOf(person).say('%1 shares the copy "%2" with you.\n\n%3\n\n%4', name, title, words, link)
    services.mailer.send({ to: person.email, subject: `"${title}"`, text })
  }
}

type CopyParams = Calls['create-branch-copy']['params']

interface Prepared {
  /** The version of the main draft that it is made from. */
  changeId: Version
  /** The main draft's own snapshot of that, where it takes long to make. */
  made?: FiledVersion
  copy: Awaited<ReturnType<Jobs['file-copy']>>
}

/** Others may write on meanwhile: the copy begins with what the main draft said when it was asked for. */
async function prepareCopy(context: Context, main: DraftRow, { snapshotId, scope }: CopyParams): Promise<Prepared> {
  const { services, store, accountId } = context
  const { drafts, edition, workers } = services
  const copyOf = async (changeId: Version) => ({
    changeId,
    copy: await workers.run(accountId, 'file-copy', { version: drafts.stored(main.id, changeId), edition, scope }),
  })
  if (snapshotId) {
    const [changeId] = store.column('snapshots', 'changeId', 'id = ? AND draftId = ?', snapshotId, main.id)
    if (changeId === undefined) throw notFound()
    return copyOf(changeId)
  }
  const made = await fileBeside(services, accountId, main.id)
  return { ...(await copyOf(made?.changeId ?? drafts.version(main.id))), made }
}

/** A draft of its own that begins with a version of the main draft. */
function branchOff(context: Context, main: DraftRow, id: Id, params: CopyParams, prepared: Prepared): DraftRow {
  const { store, services, accountId } = context
  const { snapshotId, everyone, includeComments, markChanges } = params
  const { changeId, made, copy: begun } = prepared
  if (!snapshotId && takeSnapshot(services, main.id, {}, made).row.changeId !== changeId)
    takeSnapshotAt(services, main.id, changeId, accountId)
  const now = Date.now()
  const copy: DraftRow = {
    id,
    scriptId: main.scriptId,
    name: named(params.name),
    createdAt: now,
    creatorId: accountId,
    lastEditedAt: now,
    shared: everyone ? 1 : 0,
    branchVersion: changeId,
    branchScope: begun.scope,
    options: includeComments ? { mainComments: true } : {},
    settings: main.settings,
  }
  store.insert('drafts', copy)
  const { row } = takeSnapshot(services, id, { authorId: accountId }, { ...begun.first, changeId })
  if (markChanges) store.update('drafts', id, { trackingBaseId: row.id })
  return copy
}

/** The assistant makes copies by the same call, with all that it asks of a person. */
export const createBranchCopy = call('create-branch-copy', {
  params: record({
    id: optional(freshId),
    draftId: id,
    snapshotId: optional(id),
    name,
    message: optional(textUpTo(10_000)),
    permission: optional(oneOf('admin', 'author', 'comment', 'readonly')),
    invitees: upTo(1000, list(id)),
    everyone: flag,
    leaveMyselfOut: flag,
    includeComments: flag,
    markChanges: flag,
    boardView: flag,
    scope: optional(branchScope),
  }),
  right: memberOnDraft('author'),
  prepare: (context, params, { draft }) => prepareCopy(context, draft, params),
  run(context, params, { draft, script }, prepared) {
    const { store, accountId } = context
    const { id: copyId = newId(), leaveMyselfOut, permission = 'author' } = params
    const invitees = [...new Set(params.invitees)].filter((invitee) => invitee !== accountId)
    const known = store.find('drafts', copyId)
    if (known) {
      if (known.scriptId !== script.id || known.creatorId !== accountId) throw notFound()
      return { draftId: copyId }
    }
    if (draft.id !== script.mainDraftId) throw forbidden('Copies are made of the main draft.')
    if (!mayInvite(context, script, invitees)) throw forbidden('You can share a copy with people of this script.')
    if (context.account.confirmedAt !== undefined) askForMails(context, invitees.length)
    const copy = branchOff(context, draft, copyId, params, prepared)
    if (!leaveMyselfOut) share(context, copy, accountId, 'owner')
    for (const invitee of invitees) share(context, copy, invitee, permission)
    if (params.everyone) endNeedlessShares(context, copy, script)
    invitePeople(context, copy, invitees, params.message)
    context.include(['draftInfo', copyId])
    scriptChanged(context, script)
    return { draftId: copyId }
  },
})
