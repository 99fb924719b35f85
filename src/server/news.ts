import type { Id } from '#protocol'
import { findDraft } from './access'
import { accountByEmail } from './accounts/accounts'
import type { Context } from './context'
import type { DraftRow, InvitationRow, ScopeColumns, ScriptRow } from './store/rows'
import { endLostJoins } from './sync/leave'
import {
  colleaguesOf,
  managersOf,
  peopleOfDraft,
  peopleOfProject,
  peopleOfScope,
  peopleOfScript,
  type RecordRef,
  scopeOf,
} from './views'

// What has to be told when something changed, and to whom.

/** `lists`: it came, went or moved, so what lists it changed too. */
export function scriptChanged(context: Context, script: Pick<ScriptRow, 'id' | 'projectId'>, lists = false): void {
  const records: RecordRef[] = [
    ['scripts', script.id],
    ['deskScriptEntries', script.id],
  ]
  if (lists) records.push(['deskData'], ...(script.projectId ? [['projects', script.projectId] as const] : []))
  context.changed(peopleOfScript(context.store, script), ...records)
  const scheduleId = script.projectId && context.store.find('projects', script.projectId)?.info.scheduleId
  // It is called after its film.
  if (scheduleId && scheduleId !== script.id) scriptChanged(context, { id: scheduleId, projectId: script.projectId })
}

export function draftChanged(context: Context, { id: draftId }: Pick<DraftRow, 'id'>, ...more: RecordRef[]): void {
  const found = findDraft(context.store, draftId)
  const people = found ? peopleOfDraft(context.store, found.draft, found.script) : []
  context.changed(people, ['draftInfo', draftId], ...more)
}

/** What changed for everybody who has a share: the people, and for the one who came or went the work itself. */
export function sharesChanged(context: Context, shared: ScopeColumns, membershipId: Id, accountId: Id): void {
  const { store } = context
  const scriptId = shared.draftId ? store.find('drafts', shared.draftId)?.scriptId : shared.scriptId
  context.changed(
    [...peopleOfScope(store, shared), accountId],
    ['memberships', membershipId],
    ['deskData'],
    ...(scriptId
      ? ([
          ['scripts', scriptId],
          ['deskScriptEntries', scriptId],
        ] as const)
      : []),
    ...(shared.projectId ? ([['projects', shared.projectId]] as const) : []),
    ...(shared.draftId ? ([['draftInfo', shared.draftId]] as const) : []),
  )
}

/** Nobody can take these up any more: they leave the lists of those who sent them, and the desks that they came to. */
export function invitationsEnded(context: Context, ...invitations: readonly InvitationRow[]): void {
  if (invitations.length === 0) return
  const { store } = context
  const people = invitations.flatMap(({ inviterId, email }) => {
    const invited = email ? accountByEmail(store, email) : undefined
    return invited ? [inviterId, invited.id] : [inviterId]
  })
  const works = new Map(
    invitations.flatMap((each) => (each.teamId ? [] : [[Object.values(scopeOf(each)).join(), each] as const])),
  )
  for (const work of works.values()) people.push(...managersOf(store, work))
  const records = invitations.map(({ id }) => ['invitations', id] as const)
  context.changed([context.accountId, ...people], ...records, ['deskData'])
}

/** Whoever has one of these drafts open has to leave it. */
export function tellArchived(
  context: Context,
  draftIds: readonly Id[],
  reason: 'archived' | 'deleted' = 'archived',
): void {
  const { topics, connections } = context.services
  context.afterwards(() => {
    for (const draftId of draftIds) {
      const topic = ['drafts', draftId] as const
      connections.push(topics.listeners(topic), 'document-archived', { topic, reason })
    }
  })
}

const draftIdsOf = ({ store }: Context, { id }: ScriptRow) => store.column('drafts', 'id', 'scriptId = ?', id)

export const scriptArchived = (context: Context, script: ScriptRow): void =>
  tellArchived(context, draftIdsOf(context, script))

/** It goes with all that was made of it: whoever has it open hears that, and those who were asked to read it lose it, too. */
export function scriptDeleted(context: Context, script: ScriptRow): void {
  const { store } = context
  const draftIds = draftIdsOf(context, script)
  scriptChanged(context, script, true)
  tellArchived(context, draftIds, 'deleted')
  rightsTaken(context, peopleOfScript(store, script))
  const taken = 'reviewerId IS NOT NULL AND removedAt IS NULL AND draftId IN (SELECT id FROM drafts WHERE scriptId = ?)'
  for (const { id, reviewerId } of store.list('reviews', taken, script.id))
    context.changed([reviewerId!], ['reviews', id], ['deskData'])
}

/** These people may have lost a right: what they have open ends where it rested on it. */
export function rightsTaken(context: Context, people: Iterable<Id>): void {
  context.afterwards(() => {
    for (const accountId of people) endLostJoins(context.services, accountId)
  })
}

/** Somebody's name, photo or address, for everybody who works with them. */
export function profileChanged(context: Context, accountId: Id): void {
  context.changed([accountId], ['currentAccount'])
  context.changed(colleaguesOf(context.store, accountId), ['accounts', accountId])
}

/** Also those hear of it who were asked to write one of its scripts, and know nothing else of the project. */
export function productionChanged(context: Context, projectId: Id): void {
  projectChanged(context, projectId)
  const ofScripts = 'removedAt IS NULL AND scriptId IN (SELECT id FROM scripts WHERE projectId = ?)'
  for (const { accountId, scriptId } of context.store.list('memberships', ofScripts, projectId))
    if (accountId && scriptId) context.changed([accountId], ['scripts', scriptId])
}

export function projectChanged(context: Context, projectId: Id, ...more: RecordRef[]): void {
  context.changed(peopleOfProject(context.store, projectId), ['projects', projectId], ...more)
}
