/*
 * Turns stored scripts, drafts, projects and what hangs on them into what one viewer may read. A
 * view finds its row, asks the access rules for the viewer's role, and answers undefined if either
 * is missing. Script views build on each other: the plain one decides what is visible, the one for
 * an open script adds recordings, and the one for the desk cuts down settings. Other functions go
 * the opposite way and collect the accounts that a script, draft or project reaches. The latter
 * read memberships directly, where a row with a removal date no longer counts.
 */
import { documentTitle } from '#domain/document'
import { roleAtLeast } from '#domain/roles'
import type {
  ApiKey,
  CallSheetTemplate,
  Contact,
  DistributionGroup,
  DraftInfo,
  Folder,
  Id,
  Project,
  Script,
  Template,
} from '#protocol'
import { draftRole, findDraft, findScript, isOpenToAll, projectRole, scriptRole, teachesAssignment } from '../access'
import type { DraftRow, GroupRow, ScriptRow, TemplateRow } from '../store/rows'
import type { Store } from '../store/store'
import { reviewIdsOf } from './reviews'
import type { Viewer } from './viewer'

/**
 * Goes into the membership queries here. Without it somebody whose share was taken away would
 * still be counted.
 */
const present = 'removedAt IS NULL'

/**
 * The least that the search for a student needs, so that a script row and a project row both fit.
 */
type Owned = Pick<ScriptRow, 'id' | 'ownerId'>
type ScriptPlace = Pick<ScriptRow, 'id' | 'projectId'>

/** Everybody with a share in the script, through its project and through single drafts too. */
export function peopleOfScript(store: Store, { id, projectId }: ScriptPlace): Set<Id> {
  // The placeholders take script id, project id and script id again, in this order. A share in one
  // draft is enough to be counted, also if that draft is not open to all.
  const reaching = `${present} AND
    (scriptId = ? OR projectId = ? OR draftId IN (SELECT id FROM drafts WHERE scriptId = ?))`
  return new Set(store.column('memberships', 'accountId', reaching, id, projectId, id))
}

/** Everybody who may open the draft. Of a copy that isn't shared with all the others don't even hear. */
export function peopleOfDraft(store: Store, draft: DraftRow, script: ScriptRow): Set<Id> {
  // For a draft that isn't open to all, no script or project id is handed on, so only memberships
  // of the draft itself match. Both stay in the array to fill their placeholders.
  const members = isOpenToAll(draft, script) ? [script.id, script.projectId] : [undefined, undefined]
  const reaching = `${present} AND (draftId = ? OR scriptId = ? OR projectId = ?)`
  return new Set(store.column('memberships', 'accountId', reaching, draft.id, ...members))
}

/**
 * Counts shares in the project itself. Somebody with a share in just one of its scripts is not
 * among them.
 */
export const peopleOfProject = (store: Store, projectId: Id): Set<Id> =>
  new Set(store.column('memberships', 'accountId', `${present} AND projectId = ?`, projectId))

/** A copy that was archived or merged is still there, but off the lists that people open drafts from. */
const openDrafts = (viewer: Viewer, script: ScriptRow): DraftRow[] =>
  viewer.store
    .list('drafts', 'scriptId = ? ORDER BY createdAt', script.id)
    .filter((draft) => draftRole(viewer.store, viewer.accountId, draft, script) !== undefined)

/** Whose work it is, for those who teach them: it belongs to the teacher, and a whole class calls it the same. */
function studentOf({ store, accountId }: Viewer, column: 'scriptId' | 'projectId', { id, ownerId }: Owned) {
  // The student's own view ends here: whoever handed the work in is not told that they are its
  // student.
  const work = store.first('handedInWorks', `${column} = ? AND wasTheirs = 1`, id)
  if (!work || work.accountId === accountId) return undefined
  const { assignmentId } = work
  const assignment = assignmentId === undefined ? undefined : store.find('assignments', assignmentId)
  // Owning the work is enough, even if no assignment is found. Somebody else has to teach the
  // assignment that it was handed in for.
  const isTeacher = ownerId === accountId || (assignment && teachesAssignment(store, accountId, assignment))
  return isTeacher
    ? { student: store.column('accounts', 'name', 'id = ?', work.accountId)[0], assignmentId }
    : undefined
}

/** What a schedule is called after: the film of its project, if that is the only one. */
function filmTitle(store: Store, { projectId, info }: Pick<ScriptRow, 'projectId' | 'info'>) {
  // Only a schedule inside a project takes its name from elsewhere.
  if (!info.settings.schedule || !projectId) return undefined
  const films = store
    .list('scripts', 'projectId = ? AND archivedAt IS NULL AND deletedAt IS NULL', projectId)
    .filter(({ info: { settings } }) => !settings.schedule && !settings.seriesBible)
  // With one film, a schedule and a series bible in the project, the film's title is taken. With
  // two films, or none, there is no telling which is meant, so the title stays undefined.
  return films.length === 1 ? films[0]!.title : undefined
}

/** What people are told that it is called. */
export function titleOf(store: Store, script: ScriptRow): string {
  // The owner's title is handed over even if undefined, so the choice between the titles is left
  // to one function.
  const { subtitle, settings } = script.info
  return documentTitle({ title: script.title, subtitle, settings, ownerTitle: filmTitle(store, script) })
}

export function scriptView(viewer: Viewer, id: Id): Script | undefined {
  const { store, accountId } = viewer
  const script = findScript(store, id)
  if (!script) return undefined
  const role = scriptRole(store, accountId, script)
  // Needed before the check below: somebody without a role in the script may still have one in a
  // single draft, and sees the script for its sake.
  const drafts = openDrafts(viewer, script)
  if (!role && drafts.length === 0) return undefined
  const { archivedAt, info, title, ownerId, createdBy, createdAt, lastUpdated, projectId, folderId, mainDraftId } =
    script
  // Taken out by name so that the spread further down doesn't carry it to the viewer.
  const { broughtByOthers: _brought, ...told } = info
  // The part that is told in both cases, also to somebody who has only a draft. The draft ids are
  // already limited to those that the viewer may open.
  const shown = {
    id,
    title,
    ownerId,
    createdBy,
    createdAt,
    lastUpdated,
    archived: archivedAt === undefined ? undefined : (true as const),
    mainDraftId,
    draftIds: drafts.map((draft) => draft.id),
    reviewIds: reviewIdsOf(viewer, id),
    commentCount: 0,
  }
  // For somebody with nothing but a draft, project, folder, memberships and settings stay out. The
  // empty values keep the shape that readers of a script rely on, such as the desk's view, which
  // takes settings apart.
  if (!role) return { ...shown, accessScope: 'draft', membershipIds: [], settings: {} }
  const condition = `${present} AND (scriptId = ? OR projectId = ?) ORDER BY createdAt`
  // Without a project the empty list leaves the name undefined.
  const [projectName] = projectId ? store.column('projects', 'name', 'id = ?', projectId) : []
  return {
    ...shown,
    ...told,
    projectId,
    projectName,
    ownerTitle: filmTitle(store, script),
    ...studentOf(viewer, 'scriptId', script),
    folderId,
    membershipIds: store.column('memberships', 'id', condition, id, projectId),
  }
}

/** Whoever has the script open sees its recordings too, as far as they are of drafts that they may open. */
export function openScriptView(viewer: Viewer, id: Id): Script | undefined {
  const known = scriptView(viewer, id)
  if (!known) return undefined
  const { store, accountId } = viewer
  const { projectId } = known
  // Somebody who has the script but no role in its project gets nothing from the project's view.
  // The production setting is therefore added to the script here.
  const isOutsider = projectId !== undefined && !projectRole(store, accountId, projectId)
  const production = isOutsider ? store.find('projects', projectId)?.info.settings.production : undefined
  const script = production ? { ...known, production } : known
  const recordings = viewer.store.list('recordings', "scriptId = ? AND state = 'ready'", id)
  if (recordings.length === 0) return script
  // Draft ids were already narrowed by role, so this check also keeps back recordings of drafts
  // closed to the viewer.
  const shown = recordings.filter(({ draftId }) => script.draftIds.includes(draftId))
  return { ...script, tableReadExports: shown.map(({ id: exportId, createdAt }) => ({ id: exportId, createdAt })) }
}

/** What the desk lists of a script: its settings only as far as they place it there. */
export function scriptEntryView(viewer: Viewer, id: Id): Script | undefined {
  const script = scriptView(viewer, id)
  if (!script) return undefined
  // For somebody who has only a draft, settings are empty and these five come out undefined.
  const { episode, seriesBible, schedule, bibleVariant, sortNumber } = script.settings
  return { ...script, settings: { episode, seriesBible, schedule, bibleVariant, sortNumber } }
}

export function draftInfoView({ store, services, accountId }: Viewer, id: Id): DraftInfo | undefined {
  // The draft's script comes along because the role in a draft depends on both.
  const found = findDraft(store, id)
  if (!found || !draftRole(store, accountId, found.draft, found.script)) return undefined
  const { draft, script } = found
  const { scriptId, name, lastEditedAt, createdAt, creatorId, branchVersion, branchScope, mergedAt, options } = draft
  // The version is asked of the drafts service, not read from the row. Collaborators are those
  // with a share in this very draft; who reaches it through script or project isn't listed.
  return {
    id,
    scriptId,
    mainDraftId: script.mainDraftId,
    name,
    versionId: services.drafts.version(id),
    lastEditedAt,
    createdAt,
    creatorId,
    archived: draft.archivedAt === undefined ? undefined : true,
    shared: isOpenToAll(draft, script),
    branchVersion,
    branchScope,
    mergedAt,
    tracksChanges: draft.trackingBaseId !== undefined,
    collaboratorIds: store.column('memberships', 'accountId', `${present} AND draftId = ? ORDER BY createdAt`, id),
    options,
    settings: draft.settings,
  }
}

export function projectView(viewer: Viewer, id: Id): Project | undefined {
  const { store, accountId } = viewer
  const project = store.find('projects', id)
  const role = projectRole(store, accountId, id)
  if (!project || !role) return undefined
  const { name, kind, ownerId, teamId, createdAt, archivedAt, info } = project
  // Only the name is taken over; the assignment stays out of a project. The empty object stands in
  // when there is no student to tell of.
  const { student } = studentOf(viewer, 'projectId', project) ?? {}
  // The stored info is spread after the named fields, so a key of the same name in it would win
  // over them. The lists after it can't be replaced that way.
  return {
    id,
    name,
    kind,
    ownerId,
    teamId,
    createdAt,
    archived: archivedAt === undefined ? undefined : true,
    role,
    ...info,
    ...(student && { student }),
    scriptIds: store.column('scripts', 'id', 'projectId = ? AND deletedAt IS NULL ORDER BY createdAt', id),
    folderIds: store.column('folders', 'id', 'projectId = ? ORDER BY name', id),
    membershipIds: store.column('memberships', 'id', `${present} AND projectId = ? ORDER BY createdAt`, id),
    contactIds: store.column('contacts', 'id', 'project = ? ORDER BY rowid', id),
    groupIds: roleAtLeast(role, 'author')
      ? store.column('distributionGroups', 'id', 'project = ? ORDER BY rowid', id)
      : [],
  }
}

/**
 * Asks for at least the readonly role, while a contact below is shown with whatever role there is
 * in the project.
 */
export function folderView({ store, accountId }: Viewer, id: Id): Folder | undefined {
  const folder = store.find('folders', id)
  return folder && roleAtLeast(projectRole(store, accountId, folder.projectId), 'readonly') ? folder : undefined
}

export function contactView({ store, accountId }: Viewer, id: Id): Contact | undefined {
  const contact = store.find('contacts', id)
  return contact && projectRole(store, accountId, contact.project) ? contact : undefined
}

/**
 * The row keeps its members under another name; the remaining fields pass through unchanged.
 */
export const groupOf = ({ data, ...group }: GroupRow): DistributionGroup => ({ ...group, members: data })

/**
 * The same threshold as for the group ids in the project's view. Change both together, or ids are
 * told that can't be opened.
 */
export function groupView({ store, accountId }: Viewer, id: Id): DistributionGroup | undefined {
  const group = store.find('distributionGroups', id)
  return group && roleAtLeast(projectRole(store, accountId, group.project), 'author') ? groupOf(group) : undefined
}

export function callSheetTemplateView({ store, accountId }: Viewer, id: Id): CallSheetTemplate | undefined {
  const template = store.find('callSheetTemplates', id)
  // A template has no rights of its own: it follows the role in its script, and without a script
  // it isn't shown.
  const script = template && findScript(store, template.scriptId)
  if (!script || !roleAtLeast(scriptRole(store, accountId, script), 'readonly')) return undefined
  const { scriptId, title, layoutText, dayId } = template
  // The day is left out as a key, not set to undefined, when the template has none.
  return { id, scriptId, title, layoutText, ...(dayId !== undefined && { dayId }) }
}

export function apiKeyView({ store, accountId }: Viewer, id: Id): ApiKey | undefined {
  const row = store.find('apiKeys', id)
  if (!row || !roleAtLeast(projectRole(store, accountId, row.projectId), 'admin')) return undefined
  // Only these fields are picked, so whatever else the row holds doesn't go out, even to an admin.
  const { label, createdAt, lastUsedAt, revokedAt } = row
  return { id, label, createdAt, lastUsedAt, revokedAt }
}

/** Templates are their owner's; others get them by their links. */
export function templateView({ store, accountId }: Viewer, id: Id): Template | undefined {
  // A missing row has no account id to match, so it ends in undefined like somebody else's
  // template.
  const row = store.find('templates', id)
  return row?.accountId === accountId ? templateOf(row) : undefined
}

/**
 * Also usable without the owner check above, so a caller has to settle first who may see the
 * template. The data is spread last, and its keys win over fields of the same name.
 */
export const templateOf = ({ id, name, kind, shareToken, archivedAt, data }: TemplateRow): Template => ({
  id,
  name,
  kind,
  shareToken,
  archivedAt,
  ...data,
})
