import { newId } from '#domain/ids'
import { type Role, roleAtLeast } from '#domain/roles'
import type { AuditLogEntry, Calls, Commands, Id, Topic } from '#protocol'
import { findDraft, findScript } from './access'
import type { Context } from './context'

// Projects that want it keep who did what with their scripts. The page has the words in the reader's language.

type Display = AuditLogEntry['display']
type Callable = Calls & Commands

const on = (text: string, color: string, details?: string): Display => ({ text, color, ...(details && { details }) })

/** Addresses of people who may never come are for those who invite. */
const tellsAddresses = new Set(['Invited', 'Review requested'])

export function displayFor(role: Role, display: Display): Display {
  if (roleAtLeast(role, 'admin') || !tellsAddresses.has(display.text)) return display
  const { details: _addresses, ...rest } = display
  return rest
}

export const exported = (fileName: string): Display => on('Exported', 'orange', fileName)

/** What counts as an action, and what is kept of it. */
const actions: { readonly [N in keyof Callable]?: (params: Callable[N]['params']) => Display } = {
  'update-document-status': ({ message }) => on('Status changed', 'violet', message),
  'update-script': ({ changes }) =>
    on('Info changed', 'gray', [...new Set(changes.map(([[field]]) => field))].join(', ')),
  'set-script-archived': ({ archived }) => (archived ? on('Archived', 'orange') : on('Unarchived', 'green')),
  'move-script': () => on('Moved', 'gray'),
  'send-invitations': (params) =>
    on(
      'Invited',
      'blue',
      'recipients' in params
        ? params.recipients.flatMap((person) => ('email' in person ? person.email : [])).join(', ')
        : undefined,
    ),
  'change-collaborator-role': ({ role }) => on('Role changed', 'blue', role),
  'revoke-membership': () => on('Access revoked', 'red'),
  'create-review-request': ({ name, email }) => on('Review requested', 'blue', email ?? name),
  'take-snapshot': ({ description }) => on('Version filed', 'green', description),
  'save-snapshot': ({ description }) => on('Version filed', 'green', description),
  'reset-to-snapshot': () => on('Version restored', 'orange'),
  'create-branch-copy': ({ name }) => on('Copy made', 'green', name),
  'merge-apply': ({ description }) => on('Copy merged', 'green', description),
  'publish-branch': () => on('Copy published', 'green'),
  'file-exported': ({ fileName }) => exported(fileName),
  'rename-draft': ({ name }) => on('Renamed', 'gray', name),
  'set-draft-archived': ({ archived }) => (archived ? on('Archived', 'orange') : on('Unarchived', 'green')),
}

interface Subject {
  draftId?: Id
  topic?: Topic
  scriptId?: Id
  membershipId?: Id
}

/** The draft that it was about; what was about the whole script counts for the main draft. */
function draftOf({ store }: Context, about: Subject): Id | undefined {
  const { draftId = about.topic?.[1], scriptId } =
    about.membershipId === undefined ? about : (store.find('memberships', about.membershipId) ?? {})
  return draftId ?? findScript(store, scriptId)?.mainDraftId
}

/** Files an action, where the draft's project has a log. */
export function logAction(context: Context, draftId: Id | undefined, display: Display): void {
  const { store, accountId } = context
  const projectId = draftId && findDraft(store, draftId)?.script.projectId
  if (!draftId || !projectId || !store.find('projects', projectId)?.info.auditLog) return
  store.insert('auditLog', { id: newId(), draftId, accountId, time: Date.now(), data: display })
}

export function logCall(context: Context, name: keyof Callable, params: object): void {
  const display = actions[name] as ((params: object) => Display) | undefined
  if (display) logAction(context, draftOf(context, params), display(params))
}
