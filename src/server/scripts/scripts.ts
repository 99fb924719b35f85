import { type Document, type Edition, newDocument } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, Id, ScriptSettings } from '#protocol'
import type { Services } from '../context'
import { encodeLong } from '../long-transit'
import type { AccountRow, DraftRow, ScriptRow } from '../store/rows'
import type { StoredVersion } from '../sync/stored-version'
import { type FiledVersion, takeSnapshot } from './snapshots'

export interface NewScript {
  id?: Id
  edition: Edition
  projectId?: Id
  folderId?: Id
  meta: { title?: string; subtitle?: string; writtenBy?: string; genre?: string; logline?: string; pageTarget?: number }
  /** What it begins with; one empty paragraph where nothing is said. */
  document?: Document
  /** The same where it may be long: `firstVersion` has a worker make it. */
  first?: FiledVersion
  settings?: ScriptSettings
  draftSettings?: DraftRow['settings']
}

/** What a script begins with that may be long; a document from outside is checked there. */
export async function firstVersion(
  { workers, edition }: Pick<Services, 'workers' | 'edition'>,
  asker: string,
  begun: StoredVersion | Document,
): Promise<FiledVersion> {
  const isForeign = 'order' in begun
  const version = isForeign ? { document: await encodeLong(begun) } : begun
  return workers.run(asker, 'file-version', { version, edition, isForeign })
}

/**
 * What a copy of a draft begins with; `begun` is for `firstVersion`. It belongs to whoever makes it: the rules of the
 * script's project, such as who may export, don't reach it.
 */
export function copyOfDraft(
  { store, drafts }: Pick<Services, 'store' | 'drafts'>,
  { title, info, mainDraftId }: ScriptRow,
  draftId = mainDraftId,
): Omit<NewScript, 'edition'> & { begun: StoredVersion } {
  const { subtitle, writtenBy, genre, logline, settings } = info
  return {
    meta: { title, subtitle, writtenBy, genre, logline },
    settings: { ...settings, episode: undefined, sortNumber: undefined },
    begun: drafts.stored(draftId),
    draftSettings: store.find('drafts', draftId)?.settings,
  }
}

/** The logo of a title page is one of the script's own pictures, also where a copy or a template brings it along. */
function withOwnLogo(settings: DraftRow['settings'], scriptId: Id): DraftRow['settings'] {
  const { titlePage } = settings
  return titlePage?.image
    ? { ...settings, titlePage: { ...titlePage, image: { ...titlePage.image, scriptId } } }
    : settings
}

/** A script with its main draft and the first snapshot of it; the account owns it and is its first member. */
export function createScript(
  services: Pick<Services, 'store' | 'drafts' | 'edition'>,
  account: AccountRow,
  { id = newId(), edition, projectId, folderId, meta, document, first, settings, draftSettings = {} }: NewScript,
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
    settings: withOwnLogo(draftSettings, id),
  })
  store.insert('memberships', { id: newId(), accountId: account.id, role: 'owner', scriptId: id, createdAt: now })
  drafts.begin(draftId, account.id, first ? undefined : (document ?? newDocument(edition)))
  takeSnapshot(services, draftId, { authorId: account.id }, first)
  return { scriptId: id, draftId }
}
