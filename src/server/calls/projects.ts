/*
 * Creates, changes and deletes projects, moves scripts in and out of them, and answers the query
 * for a single one. A call pairs the shape of its parameters with a right, and what that right
 * finds (an account, a project or a script) reaches run as its last argument. Scripts change
 * projects through putIntoProject, which settles whether they may leave, and bringToProject, which
 * writes the move, takes back roles and spreads the news. Both count on the script row in hand
 * still naming the project that it came from, even after the store was updated.
 */
import { newSluglineRules } from '#domain/analysis'
import { newCategories } from '#domain/breakdown'
import { newId } from '#domain/ids'
import type { Id, Project, ProjectSettings } from '#protocol'
import { flag, freshId, id, oneOf, optional, record, type Shape, textUpTo, tuple } from '#protocol/shape'
import { demandRelease, isBroughtByOthers, member, onProject, onScript, projectFor, scriptFor } from '../access'
import { call, query } from '../call'
import type { Context } from '../context'
import { name, named } from '../names'
import { projectChanged, scriptChanged } from '../news'
import { forbidden, notFound, Refusal } from '../refusal'
import { createScript } from '../scripts/scripts'
import { rolesLost } from '../sharing/departures'
import type { AccountRow, ScriptRow } from '../store/rows'
import { demandOwnHandedIn, giveTo, handInAsProject } from '../teams/assignments'
import { giveToTeam, workingTeam } from '../teams/team-projects'
import { projectView } from '../views'

/** It speaks the language of whoever makes it. */
const newSettings = ({ info: { language = 'en' } }: AccountRow): ProjectSettings => ({
  exportSettings: {},
  production: { ...newCategories(Date.now(), language), ...newSluglineRules(), mergedNames: new Set(), language },
})

/**
 * Each field may be left out, so a request can carry just what it changes.
 */
const exportSettings: Shape<ProjectSettings['exportSettings']> = record({
  exportPermission: optional(oneOf('non-admin', 'all')),
  enforceWatermark: optional(flag),
  watermark: optional(textUpTo(200)),
})

/**
 * Memberships that were ended stay in the store with a removedAt, so they have to be left out
 * here.
 */
const sharesIn = ({ store }: Context, projectId: Id) =>
  store.list('memberships', 'projectId = ? AND removedAt IS NULL', projectId)

/**
 * Without a projectId the script leaves its project and belongs to none. Callers settle the right
 * to the target project first; this one looks only at whether the script may go.
 */
function putIntoProject(context: Context, script: ScriptRow, projectId: Id | undefined): void {
  // A move to where it already is demands no release, and the script keeps its folder.
  if (script.projectId === projectId) return
  const { store, accountId } = context
  const { schedule, seriesBible } = script.info.settings
  // This holds only for one that is in a project already. A schedule or series bible without a
  // project can still be put into one.
  if (script.projectId && (schedule || seriesBible))
    throw forbidden('This document belongs to its project and stays there.')
  demandRelease(store, accountId, script)
  // Asked while the script is still in its old place, and kept in its info before bringToProject
  // changes that.
  const broughtByOthers = isBroughtByOthers(store, accountId, script)
  store.update('scripts', script.id, { info: { ...script.info, broughtByOthers } })
  bringToProject(context, script, projectId)
}

/** Whoever asks for this needs no leave of the project that it comes from. */
export function bringToProject(context: Context, script: ScriptRow, projectId: Id | undefined): void {
  // The folder is dropped with the old project, so the script arrives outside of any folder.
  context.store.update('scripts', script.id, { projectId, folderId: undefined })
  // The row still has the old projectId: on a move from A to B, it is the members of A whose roles
  // are looked at. A script that had no project has none to lose.
  if (script.projectId) rolesLost(context, { scriptId: script.id }, sharesIn(context, script.projectId))
  // Both projects list it differently now, and their members see it come or go.
  scriptChanged(context, script, true)
  // The call before told of the old project by the old row; this one names the new project.
  scriptChanged(context, { id: script.id, projectId }, true)
}

/** The script that tells a whole series. */
function addBible({ services, store }: Context, owner: AccountRow, projectId: Id, title: string): void {
  const { edition } = services
  const bible = createScript(services, owner, { edition, projectId, meta: { title }, settings: { seriesBible: true } })
  // This replaces the info that createProject has just inserted, so the settings have to be
  // written again beside the id of the bible.
  store.update('projects', projectId, { info: { settings: newSettings(owner), seriesBible: bible.scriptId } })
}

/** A project that the account owns. */
export function createProject(
  context: Context,
  account: AccountRow,
  { id = newId(), name, kind = 'folder' }: { id?: Id; name: string; kind?: Project['kind'] },
): Id {
  const { store } = context
  const createdAt = Date.now()
  const info = { settings: newSettings(account) }
  // The owner is recorded twice, as ownerId of the project and as a membership with the role of
  // owner. Both rows have to be written together.
  store.insert('projects', { id, name: named(name), kind, ownerId: account.id, createdAt, info })
  store.insert('memberships', { id: newId(), accountId: account.id, role: 'owner', projectId: id, createdAt })
  // Only now, as addBible creates a script inside this project and then updates its row.
  if (kind === 'bible') addBible(context, account, id, named(name))
  projectChanged(context, id, ['deskData'])
  return id
}

export const projectCalls = [
  call('create-project', {
    params: record({
      id: optional(freshId),
      name,
      kind: optional(oneOf('bible', 'folder')),
      teamId: optional(id),
      scriptId: optional(id),
      sourceProjectId: optional(id),
    }),
    right: member,
    run(context, { id: projectId = newId(), name, kind = 'folder', teamId, scriptId, sourceProjectId }, account) {
      const { store } = context
      if (sourceProjectId) throw new Refusal('not-available', 'This is not possible on this server yet.')
      // The client may choose the id, so the same request can come twice. The second one creates
      // nothing and only tells the asker again. The result of projectFor is dropped: it is called
      // so that somebody without access to that project is refused.
      if (store.find('projects', projectId)) {
        projectFor(store, account.id, projectId, 'readonly')
        return context.changed([account.id], ['projects', projectId], ['deskData'])
      }
      // The script and the team are both looked up before anything is written, so a refusal here
      // leaves no empty project behind.
      const script = scriptId ? scriptFor(store, account.id, scriptId, 'admin') : undefined
      const team = teamId ? workingTeam(context, teamId) : undefined
      createProject(context, account, { id: projectId, name, kind })
      if (script) {
        putIntoProject(context, script, projectId)
        handInAsProject(context, script.id, projectId)
      }
      // Last, so that the script is already inside when the project goes to the team.
      if (team) giveToTeam(context, projectId, team)
    },
  }),
  call('transfer-project', {
    params: record({ projectId: id, teamId: id }),
    right: onProject('owner'),
    run(context, { projectId, teamId }) {
      giveToTeam(context, projectId, workingTeam(context, teamId))
    },
  }),
  call('rename-project', {
    params: record({ projectId: id, name }),
    right: onProject('admin'),
    run(context, { projectId, name }) {
      context.store.update('projects', projectId, { name: named(name) })
      projectChanged(context, projectId)
    },
  }),
  call('set-project-archived', {
    params: record({ projectId: id, archived: flag }),
    right: onProject('admin'),
    run(context, { projectId, archived }) {
      // Bringing it back clears the time, and no other flag has to be kept in step.
      context.store.update('projects', projectId, { archivedAt: archived ? Date.now() : undefined })
      projectChanged(context, projectId, ['deskData'])
    },
  }),
  call('delete-project', {
    params: record({ projectId: id }),
    right: onProject('admin'),
    run(context, { projectId }, project) {
      demandOwnHandedIn(context, { id: projectId, ownerId: project.ownerId })
      const { store } = context
      const now = Date.now()
      const scripts = store.list('scripts', 'projectId = ? AND deletedAt IS NULL', projectId)
      // Every script is checked before the first one is changed. If the third of five can't be
      // released, the other four stay as they are.
      for (const script of scripts) demandRelease(store, context.accountId, script)
      projectChanged(context, projectId, ['deskData'])
      for (const script of scripts) {
        scriptChanged(context, script, true)
        // Scripts outlive their project: they end up in no project and no folder, archived. One
        // that was archived earlier keeps its own time, the others get the time of the deletion.
        store.update('scripts', script.id, {
          projectId: undefined,
          folderId: undefined,
          archivedAt: script.archivedAt ?? now,
        })
        rolesLost(context, { scriptId: script.id }, sharesIn(context, projectId))
      }
      // The row stays and is only marked as deleted.
      store.update('projects', projectId, { deletedAt: now })
    },
  }),
  call('change-project-export-settings', {
    params: record({ projectId: id, settings: exportSettings }),
    right: onProject('owner'),
    run(context, { projectId, settings }, { info }) {
      // Merged on two levels, so the production settings stay, and so do export settings that
      // weren't sent. With a stored exportPermission of 'all', sending only a watermark keeps the
      // 'all'.
      const changed = { ...info.settings, exportSettings: { ...info.settings.exportSettings, ...settings } }
      context.store.update('projects', projectId, { info: { ...info, settings: changed } })
      projectChanged(context, projectId)
    },
  }),
  call('enable-audit-log', {
    params: record({ projectId: id }),
    right: onProject('admin'),
    run(context, { projectId }, { info }) {
      context.store.update('projects', projectId, { info: { ...info, auditLog: true } })
      projectChanged(context, projectId)
    },
  }),
  call('set-default-template', {
    params: record({ projectId: id, templateId: optional(id) }),
    right: onProject('admin'),
    run(context, { projectId, templateId }, { info }) {
      const { store, accountId } = context
      // Only a template of the asker's own will do. One that doesn't exist gets the same answer as
      // one of somebody else. Leaving out templateId clears the default.
      if (templateId !== undefined && store.find('templates', templateId)?.accountId !== accountId) throw notFound()
      const settings = { ...info.settings, defaultTemplateId: templateId }
      store.update('projects', projectId, { info: { ...info, settings } })
      projectChanged(context, projectId)
    },
  }),
  call('move-script', {
    params: record({ scriptId: id, projectId: optional(id) }),
    right: onScript('admin'),
    run(context, { projectId }, script) {
      // Two rights are needed: to administer the script, and to write in the project that it goes
      // to. Taking it out of a project needs no second one.
      const project = projectId ? projectFor(context.store, context.accountId, projectId, 'author') : undefined
      putIntoProject(context, script, projectId)
      // It belongs to the team as the project does. Whoever only administers a script can't give it away.
      if (!project?.teamId || script.ownerId !== context.accountId) return
      // This is reached even if the script was in the project before, so moving it there again
      // hands it over too.
      giveTo(context.store, { scriptId: script.id }, project.ownerId)
      // Told once more, because the news of the move went out before the owner changed.
      scriptChanged(context, { id: script.id, projectId }, true)
    },
  }),
]

export const projectQueries = [
  query('projects', tuple(id), (context, projectId) => {
    const project = projectView(context.viewer, projectId)
    if (!project) throw notFound()
    // The folders, memberships and script entries go along with the answer, which itself holds
    // only their ids.
    context.include(
      ...project.folderIds.map((folderId) => ['folders', folderId] as const),
      ...project.membershipIds.map((membershipId) => ['memberships', membershipId] as const),
      ...project.scriptIds.map((scriptId) => ['deskScriptEntries', scriptId] as const),
    )
    return project
  }),
]
