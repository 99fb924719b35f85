import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import {
  type AppDb,
  type AppEvent,
  anyPlace,
  defineEvents,
  dissoc,
  type EventContext,
  event,
  set,
  type TopicEffects,
  topicPath,
  type UiState,
} from '#page/core'
import { canLeaveWork, localWork, sameTopic, syncClean, whenAgain } from '#page/sync'
import { installDraft } from './installing'
import type { DraftRecord } from './types'

const requestTimeout = 30_000
/** A page that has just started isn't connected yet. */
const connectionTime = 3_000
const explanation = 20_000
const leavingPause = 500

/** What a window keeps of its looks, and of what still runs, when it opens another draft. */
const survivors = [
  'toasts',
  'skillCenter',
  'requestStates',
  'ephemeralWindow',
  'reportStatus',
  'leftSidebar',
  'rightSidebar',
  'sidePanelState',
  'scriptFontState',
  'pageRenderParams',
  'leftSpace',
  'rightSpace',
  'afterLoadEvents',
  'scriptRetry',
  'sprint',
  'draftsPanel',
] as const satisfies readonly (keyof UiState)[]

export const survivingUi = (ui: UiState): UiState => Object.fromEntries(survivors.map((branch) => [branch, ui[branch]]))

/**
 * Looks for unsent work and for a copy on this machine at once; whichever answers last decides how to go on. Where it is
 * clear that there is neither, the server is asked while the other windows still let go.
 */
export const enterDraft: TopicEffects = ({ db }, topic, { noOfflineCache }) => ({
  navigate: { path: topicPath(topic), topic },
  dbUpdates: [
    set(['ui'], {
      ...survivingUi(db.ui),
      readOnly: true,
      loading: 'draft-load',
      draftLoad: { fromServer: noOfflineCache, cacheRead: noOfflineCache },
      draft: { id: topic[1]!, scriptId: db.drafts?.[topic[1]!]?.scriptId },
      caretBefore: sameTopic(topic, db.topic) ? (db.ui.focusState ?? db.ui.caretBefore) : undefined,
    } satisfies UiState),
    dissoc(['env', 'leftWork'], topic[1]!),
  ],
  localDb: [
    { query: ['db/list', { store: 'wip' }], onSuccess: event('draft-records-listed', { topic }) },
    ...(noOfflineCache
      ? []
      : [
          {
            query: ['db/read-cache', { path: topic }] as const,
            onSuccess: event('try-install-local-draft', { topic, cacheRead: true }),
            onFailure: event('try-install-local-draft', { topic, cacheRead: true }),
          },
        ]),
  ],
  leadTopic: { name: topic[1]!, onSuccess: event('read-draft-wip', { topic }) },
})

/** The whole record as the server once sent it, and of this draft. */
export function acceptable(record: unknown, draftId: string | undefined): record is DraftRecord {
  const { id, document, versionId, complete, fresh } = (record ?? {}) as Partial<DraftRecord>
  return id === draftId && !!document && versionId !== undefined && complete === true && fresh === true
}

const isOpen = ({ topic }: AppDb, draftId: Id) => topic[0] === 'drafts' && topic[1] === draftId

/** Another window opens a draft whose work is being sent from here: it has all of it from the disk. */
const stopSending = ({ env }: AppDb, draftId: Id) =>
  env.leftWork?.[draftId] === undefined
    ? undefined
    : { dbUpdates: [dissoc(['env', 'leftWork'], draftId)], yieldTopic: { name: draftId } }

/** Words that neither the server nor a record on the disk is certain to have. */
const hasWordsAlone = (db: AppDb) => !localWork(db).unconfirmed && !syncClean(db)

/**
 * What is certain to be on the disk the other window has. The rest can't go there any more: it is sent before this window
 * leaves.
 */
const staysToSend = ({ ui }: AppDb, name: Id) => ({
  // Most likely it slept, and its line died meanwhile.
  channel: ui.diskTaken ? undefined : ('connect' as const),
  dbUpdates: [set(['ui', 'diskTaken'], true), set(['ui', 'recordSteps'], undefined), set(['ui', 'readOnly'], true)],
  dispatch: [{ event: event('leader-changed', { name }), delayMs: leavingPause }],
})

const loads = (db: AppDb, topic: AppDb['topic']) => sameTopic(topic, db.topic) && db.ui.loading === 'draft-load'

const ask = (topic: AppDb['topic']): AppEvent => event('request-draft', { topic })

function request({ newId }: EventContext, topic: AppDb['topic'], again?: boolean) {
  const requestId = newId()
  return {
    dbUpdates: [set(['ui', 'requestId'], requestId), set(['ui', 'joined'], false)],
    channelMessages: [
      {
        command: ['open-draft', { topic, requestId }] as const,
        timeout: requestTimeout,
        onSuccess: event('draft-received', { topic, requestId }),
        onFailure: event('draft-request-failed', { topic, requestId, again }),
      },
    ],
  }
}

export const events = defineEvents({
  'draft-records-listed': ({ db }, { topic, value: keys = [] }) =>
    loads(db, topic) && !keys.some((key) => typeof key !== 'number' && keyText(key) === keyText(topic))
      ? { dbUpdates: [set(['ui', 'draftLoad', 'notOnDisk'], true)], dispatchAfter: [ask(topic)] }
      : undefined,
  /** Only now is it certain that no other window still writes to it. */
  'read-draft-wip': ({ db }, { topic }) => {
    const read: AppEvent = event('draft-wip-read', { topic })
    return loads(db, topic)
      ? { localDb: [{ query: ['db/read-wip', { topic }], onSuccess: read, onFailure: read }] }
      : undefined
  },
  'step-back': ({ db, translate }, { name }) => {
    if (!isOpen(db, name)) return stopSending(db, name)
    if (hasWordsAlone(db) && !canLeaveWork(db)) return staysToSend(db, name)
    const text = translate('drafts.other-window', 'This script is open in another window now.')
    return {
      dispatch: [
        event('switch-topic', { topic: ['desk'], handsOver: true }),
        event('add-toast', { kind: 'info', text }),
      ],
    }
  },
  'leader-changed': ({ db }, { name }) => {
    if (!isOpen(db, name)) return stopSending(db, name)
    // Nobody has written here yet, and the other window goes on from the same place.
    if (db.ui.loading !== 'done') return { dispatchAfter: [event('step-back', { name })] }
    if (hasWordsAlone(db)) return staysToSend(db, name)
    return {
      dbUpdates: [set(['syncSession'], undefined), set(['ui', 'localWork'], undefined)],
      dispatchAfter: [event('step-back', { name })],
    }
  },
  'try-install-local-draft': (context, { topic, cacheRead, value }) => {
    const { db } = context
    if (!loads(db, topic) || db.ui.requestId !== undefined) return undefined
    const load = db.ui.draftLoad ?? {}
    const cached = cacheRead ? value : load.draft
    const answered = cacheRead || load.cacheRead
    const candidate = load.fromServer
      ? undefined
      : [db.drafts?.[topic[1]!], cached].find((record) => acceptable(record, topic[1]))
    if (load.wipChecked && acceptable(candidate, topic[1]))
      return installDraft(context, candidate, { baseId: candidate.versionId, pending: [] })
    return {
      dbUpdates: cacheRead
        ? [set(['ui', 'draftLoad'], { ...load, cacheRead, draft: value as DraftRecord | undefined })]
        : [],
      dispatchAfter: answered ? [ask(topic)] : [],
    }
  },
  'request-draft': (context, { topic }) => {
    const { db } = context
    const { wipChecked, notOnDisk, cacheRead, draft } = db.ui.draftLoad ?? {}
    if (!loads(db, topic) || !cacheRead || db.ui.requestId !== undefined) return undefined
    const hasCopy = [draft, db.drafts?.[topic[1]!]].some((copy) => acceptable(copy, topic[1]))
    const isEarly = db.env.connected && notOnDisk && !hasCopy
    if (!wipChecked && !isEarly) return undefined
    if (db.env.connected) return request(context, topic)
    return { dispatch: [{ event: event('explain-waiting', { topic }), delayMs: connectionTime }] }
  },
  'explain-waiting': ({ db, translate }, { topic }) => {
    if (!loads(db, topic) || db.env.connected || db.sessionState.reauthPending) return undefined
    const text = translate(
      'drafts.not-here',
      'You are offline, and this script is not stored on this computer. It opens as soon as you are online again.',
    )
    return {
      dispatch: [
        event('add-toast', { kind: 'info', text, duration: explanation, untilOnline: true }),
        { event: event('explain-waiting', { topic }), delayMs: explanation },
      ],
    }
  },
  'draft-received': ({ db }, { topic, requestId, response }) => {
    if (!loads(db, topic) || db.ui.requestId !== requestId || !response) return undefined
    const { versionId, data } = response
    const isDraft = ([path]: (typeof data)[number]) => sameTopic(path as unknown as AppDb['topic'], topic)
    const record = { ...(data.find(isDraft)?.[1] as DraftRecord | undefined), fresh: true }
    if (!acceptable(record, topic[1]) || record.versionId !== versionId)
      return {
        dbUpdates: [set(['ui', 'requestId'], undefined)],
        reportError: { kind: 'drafts--invalid-open', data: { topic, versionId, recordVersionId: record.versionId } },
        dispatchAfter: [event('draft-load-failed', { topic })],
      }
    return {
      dbUpdates: [
        set(anyPlace(topic), record),
        set(['ui', 'requestId'], undefined),
        set(['ui', 'draftLoad', 'fromServer'], false),
      ],
      dispatchAfter: [
        event('remote-query-result', { results: data.filter((entry) => !isDraft(entry)) }),
        event('try-install-local-draft', { topic }),
      ],
    }
  },
  'draft-request-failed': (context, { topic, requestId, again, error }) => {
    const { db } = context
    if (!loads(db, topic) || db.ui.requestId !== requestId) return undefined
    // The next connection asks again. A server that doesn't answer is asked once more at once.
    if (error?.code !== 'timeout' && whenAgain(error) === 'connected')
      return { dbUpdates: [set(['ui', 'requestId'], undefined)] }
    if (!again && whenAgain(error) !== 'never') return request(context, topic, true)
    return { dispatchAfter: [event('draft-load-failed', { topic, error })] }
  },
  'draft-load-failed': ({ db, translate }, { topic, error }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    const text =
      error?.code === 'not-found'
        ? translate('drafts.gone', 'This script was deleted, or it is no longer shared with you.')
        : (error?.message ?? translate('drafts.load-failed', 'Failed to load Draft'))
    return {
      dispatch: [event('switch-topic', { topic: ['desk'] }), event('add-toast', { kind: 'error', text })],
    }
  },
})
