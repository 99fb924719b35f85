import { documentKind, documentTitle, type Titled } from '#domain/document'
import { migrationOps, repairOps } from '#domain/edits'
import type { Id } from '#domain/ids'
import { applyOps, firstLineOps, withoutUndo } from '#domain/operations'
import { roleAtLeast } from '#domain/roles'
import {
  type AppDb,
  type AppEvent,
  anyPlace,
  at,
  defineEvents,
  type EditRule,
  type EffectsMap,
  type EventContext,
  entriesHere,
  event,
  type System,
  saveSetting,
  set,
  setFields,
  setting,
} from '#page/core'
import { localWork, noLocalWork, sameTopic, settled } from '#page/sync'
import { type LocalWork, remoteQuery, type SyncSession } from '#protocol'
import { cachePause } from './leaving'
import type { DraftRecord, DraftResource } from './types'

/** What the disk has of the draft: unsent work, or only the document with so many steps that came after. */
export type DraftOnDisk = Pick<LocalWork, 'writes'> & ({ storedId?: Id } | { recordSteps: number })

export const missingResources = (
  { snapshots, scripts }: AppDb,
  { trackingBaseId, scriptId }: DraftRecord,
): DraftResource[] => [
  ...(trackingBaseId && !snapshots?.[trackingBaseId]?.document ? (['base'] as const) : []),
  ...(scripts?.[scriptId] ? [] : (['script'] as const)),
]

export const remoteResource = (resource: DraftResource, { id, trackingBaseId, scriptId }: DraftRecord) =>
  resource === 'base' ? remoteQuery('snapshots', trackingBaseId!, id) : remoteQuery('scripts', scriptId)

function roleIn({ read }: EventContext, { scriptId, id }: DraftRecord, hasUnsentWork = false) {
  // Whoever left unsent work could write, even if the rest of the records is out of reach now.
  return read('script-role', scriptId, id) ?? (hasUnsentWork ? 'author' : undefined)
}

/** Nobody writes in it any more. */
function isMerged({ draftInfo }: AppDb, draftId: Id): boolean {
  const info = draftInfo?.[draftId]
  return info?.mergedAt !== undefined && info.mainDraftId !== draftId
}

/**
 * Brings a draft to the screen, whichever way it came, with what it can't be shown without following. Whoever may write
 * does so from the first moment: their letters don't wait for the rest.
 */
export function installDraft(
  context: EventContext,
  draft: DraftRecord,
  session: SyncSession,
  onDisk?: DraftOnDisk,
): EffectsMap {
  const { db } = context
  const { topic, ui } = db
  const { document, ...mirror } = draft
  const awaited = missingResources(db, draft)
  const waits = !settled(session)
  const { recordSteps, ...found } = { recordSteps: undefined, ...onDisk }
  const isUnsent = onDisk !== undefined && recordSteps === undefined
  const mayWrite = roleAtLeast(roleIn(context, draft, isUnsent), 'author') && !isMerged(db, draft.id)
  const work: LocalWork = {
    ...noLocalWork,
    ...found,
    ...(isUnsent && { unconfirmed: true, dirty: session.pending.length > 0 }),
  }
  return {
    dbUpdates: [
      set(['document'], document),
      set(anyPlace(topic), draft),
      set(['syncSession'], session),
      set(['ui', 'syncMirror'], { inFlight: waits, lastAckAt: session.lastAckAt }),
      set(['ui', 'localWork'], work),
      set(['ui', 'recordSteps'], recordSteps),
      set(['ui', 'draftLoad'], { awaited, unreadableWork: ui.draftLoad?.unreadableWork }),
      set(['ui', 'requestId'], undefined),
      set(['ui', 'readOnly'], !mayWrite || ui.draftLoad?.unreadableWork === true),
      set(['ui', 'draft'], { ...ui.draft, ...mirror, branchScope: db.draftInfo?.[draft.id]?.branchScope }),
      set(['ui', 'loading'], 'document'),
    ],
    localDb: awaited.map((resource) => ({
      query: ['db/read-cache', { path: remoteResource(resource, draft).cachePath }],
      onSuccess: event('draft-resource-ready', { topic, ready: resource }),
      onFailure: event('draft-resource-ready', { topic, ready: resource }),
    })),
    dispatchAfter: awaited.length === 0 ? [event('draft-loaded', { topic })] : [],
  }
}

/** How long a draft that was opened without the server may be on screen before it is kept on the disk. */
const offlineGrace = 9_000

function afterLoad({ db, read, registry }: EventContext): AppEvent[] {
  const { topic, env, ui } = db
  return [
    event('repair-document'),
    ...entriesHere(registry('draftLoaded'), read).map(([, loaded]) => loaded.event),
    // What opens by itself gives way to the place that the address names.
    event('apply-url-params'),
    ...(ui.afterLoadEvents ?? []),
    event('finish-draft-load', { topic }),
    ...(env.connected && !ui.joined ? [event('rejoin-topic')] : []),
  ]
}

/** Whatever others, undo or an old copy leave of a script, there is a line to write in before anybody sees it. */
export function keepFirstLine(system: System): void {
  const { document, ui } = system.db
  const lacksLine = document?.order.length === 0 && documentKind(document) === 'script'
  if (lacksLine && !ui.readOnly && ui.loading === 'done') system.process(event('keep-first-line'))
}

function windowName({ db, translate }: EventContext, scriptId: Id): string {
  const { scripts, env } = db
  const script: Titled | undefined = scripts?.[scriptId]
  const title = script?.settings?.schedule ? documentTitle(script, { translate }) : script?.title
  return title ? `${title} | ${env.appName}` : env.appName
}

export const refuseReaders: EditRule = ({ db, translate }) => {
  if (!db.ui.readOnly) return undefined
  const text = translate('document.read-only', 'Insufficient rights to edit this document')
  return { dispatch: [event('add-toast', { kind: 'error', text })] }
}

export const events = defineEvents({
  'draft-resource-ready': ({ db }, { topic, ready, failed, value }) => {
    const draft = db.drafts?.[topic[1]!] as DraftRecord | undefined
    const resource = ready ?? failed
    if (!sameTopic(topic, db.topic) || db.ui.loading !== 'document' || !draft || !resource) return undefined
    const remote = remoteResource(resource, draft)
    const there = !missingResources(db, draft).includes(resource)
    if (!there && value === undefined && !failed)
      return {
        remoteFetches: [
          {
            ...remote,
            force: true,
            onSuccess: event('draft-resource-ready', { topic, ready: resource }),
            onFailure: event('draft-resource-ready', { topic, failed: resource }),
          },
        ],
      }
    const awaited = (db.ui.draftLoad?.awaited ?? []).filter((other) => other !== resource)
    return {
      dbUpdates: [
        ...(there || !value ? [] : [set(anyPlace(remote.cachePath), value)]),
        set(['ui', 'draftLoad', 'awaited'], awaited),
      ],
      dispatchAfter: awaited.length === 0 ? [event('draft-loaded', { topic })] : [],
    }
  },
  'draft-loaded': (context, { topic }) => {
    const { db, now } = context
    const draft = db.drafts?.[topic[1]!] as DraftRecord | undefined
    if (!sameTopic(topic, db.topic) || db.ui.loading !== 'document' || !draft) return undefined
    const { id, scriptId } = draft
    const script = db.scripts?.[scriptId]
    if (isMerged(db, id)) {
      const open: AppEvent = event('open-last-version', { draftId: id })
      return { remoteFetches: [{ ...remoteQuery('draft-snapshots', id), onSuccess: open, onFailure: open }] }
    }
    const role = roleIn(context, draft, localWork(db).unconfirmed)
    const lastEdited = db.currentAccount?.userSettings.lastEditedDraft
    return {
      windowTitle: windowName(context, scriptId),
      dbUpdates: [
        set(['ui', 'loading'], 'script'),
        set(['ui', 'wasLoaded'], true),
        set(['ui', 'readOnly'], !roleAtLeast(role, 'author') || db.ui.draftLoad?.unreadableWork === true),
        ...setFields(at('ui', 'draft'), {
          role,
          projectId: script?.projectId,
          mainDraft: script?.mainDraftId === id,
          branchScope: db.draftInfo?.[id]?.branchScope,
          loadedAt: now,
        }),
        set(['ui', 'afterLoadEvents'], undefined),
      ],
      dispatchAfter: afterLoad(context),
      dispatch: [
        ...(lastEdited === id ? [] : [saveSetting(setting('lastEditedDraft'), id)]),
        ...(db.env.connected
          ? []
          : [{ event: event('write-wip', { topic, reason: 'offline-on-load' }), delayMs: offlineGrace }]),
      ],
    }
  },
  'name-window': (context) => {
    const { db } = context
    const { draft, loading } = db.ui
    return db.topic[0] === 'drafts' && loading === 'done' && draft?.scriptId
      ? { windowTitle: windowName(context, draft.scriptId) }
      : undefined
  },
  'refresh-draft-roles': (context) => {
    const { topic } = context.db
    const { loading, draft, readOnly, draftLoad, joined } = context.db.ui
    if (topic[0] !== 'drafts' || loading !== 'done' || !draft?.scriptId) return undefined
    const role = context.read('script-role', draft.scriptId, draft.id)
    const mayWrite = roleAtLeast(role, 'author') && draftLoad?.unreadableWork !== true
    // No share is left in the page's records. Whether the draft may stay open is the server's to say; before it has let
    // the page in, the records may just not be there yet.
    if (role === undefined)
      return draft.role && joined
        ? { dbUpdates: [set(['ui', 'draft', 'role'], undefined)], dispatchAfter: [event('rejoin-topic')] }
        : undefined
    if (role === draft.role && mayWrite !== readOnly) return undefined
    const text = context.translate('find.read-only', 'You can read this document, but not edit it.')
    return {
      dbUpdates: [set(['ui', 'draft', 'role'], role), set(['ui', 'readOnly'], !mayWrite)],
      dispatch: [
        ...(mayWrite || readOnly ? [] : [event('add-toast', { kind: 'warn', text })]),
        // As the draft opened, it wasn't known yet that there is somebody to write.
        ...(mayWrite && draft.role === undefined ? [event('begin-at-writing-place')] : []),
      ],
    }
  },
  /** Older forms and damage are mended before anybody types into them; collaborators get the repair like any edit. */
  'repair-document': ({ db }) => {
    if (db.ui.readOnly) return undefined
    const migration = migrationOps(db)
    const ops = [...migration, ...repairOps(applyOps(db, migration))]
    return ops.length === 0
      ? undefined
      : {
          docOps: withoutUndo(ops),
          reportError: { kind: 'drafts--repaired', data: { ops: ops.length }, level: 'warning' },
        }
  },
  'keep-first-line': ({ db, read }) => ({
    docOps: withoutUndo(firstLineOps(db)),
    dispatchAfter: read('focus-state') ? [event('follow-moved-text', {})] : [],
  }),
  'finish-draft-load': ({ db }, { topic }) =>
    sameTopic(topic, db.topic) && db.ui.loading === 'script'
      ? {
          dbUpdates: [set(['ui', 'loading'], 'done')],
          // The records of shares may have come in the meantime.
          dispatchAfter: [event('refresh-draft-roles')],
          dispatch: [{ event: event('cache-draft-offline', { topic }), delayMs: cachePause }],
        }
      : undefined,
})
