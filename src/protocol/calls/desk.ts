import type { Document } from '#domain/document'
import type { Call, Read, Upload } from '../call'
import type { ApiKey, DeskData, HistoryPart, Project, ProjectSettings, Script, StatusHistoryEntry } from '../records'
import type { Changes, Day, Edition, Id, Topic } from '../terms'
import type { LeftOut, StoredPictures } from './settings'

/** POST "/scripts", and with a file "/import_scripts". At most one source is given. */
export interface CreateScriptRequest {
  edition: Edition
  /** Made by the page; the same id again answers with the script that exists. */
  id?: Id
  projectId?: Id
  folderId?: Id
  assignmentId?: Id
  /** Where the file itself names nobody. */
  assumedWriter?: string
  meta: { title?: string; subtitle?: string; writtenBy?: string; pageTarget?: number; [field: string]: unknown }
  /** The script to copy. */
  scriptId?: Id
  starter?: string
  templateId?: Id
  templateData?: Record<string, string>
  document?: Document
  importLink?: string
}

export interface CreateScriptAnswer {
  scriptId: Id
  draftId: Id
  /** Of the file that it was made from. */
  leftOut?: LeftOut[]
}

export interface DeskCalls {
  /** With `scriptId` the file's pictures are kept for that script. */
  'read-import': Upload<{ edition: Edition; scriptId?: Id }, StoredPictures & { leftOut?: LeftOut[] }>
  'delete-script': Call<{ scriptId: Id }>
  'set-script-archived': Call<{ scriptId: Id; archived: boolean }>
  'update-script': Call<{ scriptId: Id; changes: Changes }>
  'add-script-tag': Call<{ scriptId: Id; tag: string }>
  'remove-script-tag': Call<{ scriptId: Id; tag: string }>
  'move-script': Call<{ scriptId: Id; projectId?: Id }>
  'move-script-to-folder': Call<{ scriptId: Id; folderId?: Id }>
  'update-document-status': Call<{
    scriptId: Id
    status?: string
    assignedIds?: Id[]
    dueDate?: Day
    message?: string
    /** What the sender saw: what they left as it was stays as others have it by now. */
    before?: Script['workflow']
  }>
  'create-folder': Call<{ id?: Id; projectId: Id; parentId?: Id; name: string }>
  'rename-folder': Call<{ folderId: Id; name: string }>
  'move-folder': Call<{ folderId: Id; parentId?: Id }>
  'delete-folder': Call<{ folderId: Id }>
  'create-project': Call<{
    id?: Id
    name: string
    kind?: Project['kind']
    teamId?: Id
    scriptId?: Id
    sourceProjectId?: Id
  }>
  'rename-project': Call<{ projectId: Id; name: string }>
  'delete-project': Call<{ projectId: Id }>
  'transfer-project': Call<{ projectId: Id; teamId: Id }>
  'set-project-archived': Call<{ projectId: Id; archived: boolean }>
  /** Changed keys only; `undefined` clears. */
  'change-project-export-settings': Call<{ projectId: Id; settings: ProjectSettings['exportSettings'] }>
  /** Paths in `Project.settings`. */
  'enable-audit-log': Call<{ projectId: Id }>
  'set-default-template': Call<{ projectId: Id; templateId?: Id }>
  /** The key is shown this once. */
  'create-api-key': Call<{ projectId: Id; enable?: boolean }, { key: string }>
  'save-api-key-label': Call<{ keyId: Id; label: string }>
  'revoke-api-key': Call<{ keyId: Id }>
}

export interface DeskPushes {
  'document-archived': { topic: Topic; reason: 'archived' | 'restoring' | 'deleted' }
}

export interface DeskQueries {
  desk: Read<[], DeskData>
  scripts: Read<[id: Id], Script>
  projects: Read<[id: Id], Project>
  'project-api-keys': Read<[{ projectId: Id }], { keyIds: ApiKey['id'][] }>
  'status-history': Read<[scriptId: Id, before?: number], HistoryPart<StatusHistoryEntry>>
  'known-tags': Read<[], { tags: string[] }>
}
