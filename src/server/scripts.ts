import { type Document, type Edition, newDocument } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, Id, ScriptSettings } from '#protocol'
import type { Services } from './context'
import { type FirstVersion, takeSnapshot } from './snapshots'
import type { AccountRow, DraftRow, ScriptRow } from './store/rows'

export interface NewScript {
  id?: Id
  edition: Edition
  projectId?: Id
  folderId?: Id
  meta: { title?: string; subtitle?: string; writtenBy?: string; genre?: string; logline?: string; pageTarget?: number }
  /** A new one has one empty paragraph. */
  document?: Document
  /** Of that document, where it may be long. */
  firstVersion?: FirstVersion
  settings?: ScriptSettings
  draftSettings?: DraftRow['settings']
}

/**
 * What a copy of a draft begins with. It belongs to whoever makes it: the rules of the script's project, such as who may
 * export, don't reach it.
 */
export function copyOfDraft(
  { store, drafts }: Pick<Services, 'store' | 'drafts'>,
  { title, info, mainDraftId }: ScriptRow,
  draftId = mainDraftId,
): Omit<NewScript, 'edition'> {
  const { subtitle, writtenBy, genre, logline, settings } = info
  return {
    meta: { title, subtitle, writtenBy, genre, logline },
    settings: { ...settings, episode: undefined, sortNumber: undefined },
    document: drafts.document(draftId),
    draftSettings: store.find('drafts', draftId)?.settings,
  }
}

/** A script with its main draft and the first snapshot of it; the account owns it and is its first member. */
export function createScript(
  services: Pick<Services, 'store' | 'drafts' | 'edition'>,
  account: AccountRow,
  { id = newId(), edition, projectId, folderId, meta, document, firstVersion, settings, draftSettings = {} }: NewScript,
): CreateScriptAnswer {
  const { store, drafts } = services
  const now = Date.now()
  const draftId = newId()
  const { title = '', subtitle, writtenBy = account.name, genre, logline, pageTarget } = meta
  const script: ScriptRow = {
    id,
    title,
    ownerId: account.id,
    createdBy: account.id,
    createdAt: now,
    lastUpdated: now,
    projectId,
    folderId,
    mainDraftId: draftId,
    info: { subtitle, writtenBy, genre, logline, settings: { ...settings, ...(pageTarget && { pageTarget }) } },
  }
  store.insert('scripts', script)
  store.insert('drafts', {
    id: draftId,
    scriptId: id,
    name: '',
    createdAt: now,
    creatorId: account.id,
    lastEditedAt: now,
    shared: 1,
    options: {},
    settings: draftSettings,
  })
  store.insert('memberships', { id: newId(), accountId: account.id, role: 'owner', scriptId: id, createdAt: now })
  drafts.begin(draftId, account.id, document ?? newDocument(edition))
  takeSnapshot(services, draftId, { authorId: account.id }, firstVersion)
  return { scriptId: id, draftId }
}
