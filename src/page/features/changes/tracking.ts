import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  paramsOf,
  type System,
  saveSetting,
  set,
  setFields,
  setting,
  type Translate,
} from '#page/core'
import { changeTrackingActivatedNote } from '#page/kit'
import { sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import type { DraftRecord } from '../drafts'

const noticeTime = 5_000

const isOpen = ({ topic }: AppDb, draftId: Id) => topic[0] === 'drafts' && topic[1] === draftId

const namesOfOthers = ({ read }: EventContext): string[] =>
  read('other-participants').map(({ accountId }) => read('account-by-id', accountId)?.name ?? '…')

const askAboutOthers = (translate: Translate, draftId: Id, names: readonly string[]): EffectsMap => ({
  dispatch: [
    event('open-prompt', {
      severity: 'warn',
      message: translate('changes.off-question', 'Turn change marks off for everyone?'),
      info: translate('changes.off-others', 'Also in this draft: %1. Their marks go, too.', [names.join(', ')]),
      okLabel: translate('changes.turn-off', 'Turn off'),
      okEvent: event('set-tracking-base', { draftId, sure: true }),
    }),
  ],
})

export const events = defineEvents({
  'change-mark-settings': ({ read }, changes) => ({
    dispatch: [
      saveSetting(setting('drafts', read('current-draft-id') ?? '', 'changeMarks'), {
        ...read('mark-settings'),
        ...changes,
      }),
    ],
  }),
  'start-change-marks': ({ db, now }) =>
    db.topic[0] === 'drafts'
      ? {
          dispatchAfter: [
            event('take-snapshot', {
              startTracking: true,
              fallbackName: changeTrackingActivatedNote(now),
              next: 'tracking-base-set',
            }),
          ],
        }
      : undefined,
  'set-tracking-base': (context, { draftId, snapshotId, sure }) => {
    const { db, translate } = context
    if (!db.env.connected) {
      const text = translate(
        'changes.offline',
        'We could not turn off change tracking because you appear to be offline. We have disabled change marks in the editor.',
      )
      return {
        dispatch: [event('add-toast', { kind: 'warn', text }), event('change-mark-settings', { colorMode: 'none' })],
      }
    }
    const others = isOpen(db, draftId) && !snapshotId && !sure ? namesOfOthers(context) : []
    if (others.length > 0) return askAboutOthers(translate, draftId, others)
    return {
      backendRequests: [
        {
          request: ['set-tracking-base', { draftId, ...(snapshotId && { snapshotId }) }],
          workingNotice: snapshotId
            ? translate('changes.setting-up', 'Setting up change marks')
            : translate('changes.turning-off', 'Turning off change marks'),
          onSuccess: event('tracking-base-set', { draftId }),
          onFailure: event('tracking-base-refused'),
        },
      ],
    }
  },
  'tracking-base-set': ({ db, read }, { draftId, isTold }) => {
    const topic = ['drafts', draftId] as const
    const next: AppEvent[] = isOpen(db, draftId) ? [event('follow-tracking-base')] : []
    return {
      channelMessages: isTold ? [] : [{ command: ['tracking-changed', { topic }], onFailure: event('noop') }],
      remoteFetches: [{ ...remoteQuery('draft-info', draftId), force: true }],
      dispatchAfter: next,
      // Whoever turns them on wants to see them.
      dispatch:
        read('mark-settings').colorMode === 'none' ? [event('change-mark-settings', { colorMode: 'by-author' })] : [],
    }
  },
  'tracking-changed': ({ db, translate }, { topic, trackingBaseId }) => {
    if (!sameTopic(topic, db.topic) || trackingBaseId === db.ui.draft?.trackingBaseId) return undefined
    const follow: AppEvent = event('follow-tracking-base')
    if (!trackingBaseId) {
      const text = translate('changes.turned-off', 'Change tracking was turned off')
      return { dispatch: [event('add-toast', { kind: 'info', text, duration: noticeTime })], dispatchAfter: [follow] }
    }
    return {
      dbUpdates: [set(['ui', 'markedDraft'], topic[1])],
      dispatch: [
        event('add-toast', {
          kind: 'info',
          heading: db.ui.draft?.trackingBaseId
            ? translate('changes.moved', 'Changes are marked since another snapshot')
            : translate('drafts.tracking-on', 'Change tracking was activated'),
          text: translate('drafts.tracking-reload', 'Reload to highlight changes'),
          action: { label: translate('drafts.reload', 'Reload'), event: follow },
        }),
      ],
    }
  },
  'tracking-base-refused': ({ translate }, { error }) => {
    const text = error?.message ?? translate('changes.not-set', 'Error setting tracking base')
    return {
      dbUpdates: [set(['ui', 'revisedLater'], undefined)],
      dispatch: [event('add-toast', { kind: 'error', text })],
    }
  },
  'follow-tracking-base': ({ db }) => {
    const [kind, draftId] = db.topic
    return kind === 'drafts' && draftId
      ? {
          remoteFetches: [
            {
              ...remoteQuery('drafts', draftId),
              force: true,
              noOfflineCache: true,
              onSuccess: event('tracking-base-followed', { draftId }),
              onFailure: event('tracking-base-refused'),
            },
          ],
        }
      : undefined
  },
  'tracking-base-followed': ({ db }, { draftId }) => {
    const draft = db.drafts?.[draftId] as DraftRecord | undefined
    if (!isOpen(db, draftId) || !draft || db.ui.loading !== 'done') return undefined
    const { trackingBaseId, changeRecord } = draft
    const spans = db.ui.revisedLater
    const isThere = trackingBaseId === undefined || db.snapshots?.[trackingBaseId]?.document !== undefined
    return {
      dbUpdates: [
        ...setFields(at('ui', 'draft'), { trackingBaseId, changeRecord }),
        set(['ui', 'changeAuthors'], undefined),
        set(['ui', 'placedLately'], undefined),
        set(['ui', 'changeList'], undefined),
        set(['ui', 'revisedLater'], undefined),
      ],
      dispatch: trackingBaseId && spans ? [event('mark-revised', { spans })] : [],
      remoteFetches: isThere ? [] : [remoteQuery('snapshots', trackingBaseId!, draftId)],
    }
  },
  'lay-out-deletions': ({ db, read }) => {
    const since = read('deletions-base') && read('tracking-base-id')
    return since === db.ui.deletionsSince
      ? undefined
      : { dbUpdates: [set(['ui', 'deletionsSince'], since)], dispatchAfter: [event('request-analysis', {})] }
  },
  'note-change-authors': ({ db }, { accountId, paragraphIds, placedIds = [] }) => ({
    dbUpdates: [
      ...paragraphIds
        .filter((id) => db.ui.changeAuthors?.[id] !== accountId)
        .map((id) => set(['ui', 'changeAuthors', id], accountId)),
      ...(placedIds.length > 0
        ? [set(['ui', 'placedLately'], new Set([...(db.ui.placedLately ?? []), ...placedIds]))]
        : []),
    ],
  }),
})

/** The paragraphs that operations put somewhere. */
const placedBy = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => {
    if (kind === 'paragraphs/move') return params.ids
    return kind === 'insert-paragraphs-after' ? params.paragraphs.map(({ id }) => id) : []
  })

const writtenBy = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => (kind === 'change-content' ? [params.id] : []))

/** Names whoever changed a paragraph last; once for each, however much is typed. Old ones that were placed may have moved. */
function note({ db, dispatch }: System, accountId: Id | undefined, ops: readonly ParagraphOp[]): void {
  const { ui, snapshots } = db
  const { trackingBaseId } = ui.draft ?? {}
  if (accountId === undefined || trackingBaseId === undefined) return
  const placed = placedBy(ops)
  const paragraphIds = [...placed, ...writtenBy(ops)].filter((id) => ui.changeAuthors?.[id] !== accountId)
  const old = snapshots?.[trackingBaseId]?.document?.paragraphs ?? {}
  const placedIds = placed.filter((id) => old[id] && !ui.placedLately?.has(id))
  if (paragraphIds.length + placedIds.length > 0)
    dispatch(event('note-change-authors', { accountId, paragraphIds, placedIds }))
}

export const noteOwnChanges = (system: System, ops: readonly ParagraphOp[]): void => {
  const own = ops.filter(([, { remote }]) => !remote)
  if (own.length > 0) note(system, system.db.currentAccount?.id, own)
}

export function noteChangesOfOthers(system: System, arrived: AppEvent): void {
  const edit = paramsOf(arrived, 'remote-ops-message')
  if (edit && sameTopic(edit.topic, system.db.topic)) note(system, edit.sender, edit.ops.flat())
}

/**
 * The draft may have come from this machine, and the line may have been down: whether changes are marked, since when,
 * and who made them is the server's to say.
 */
export function followJoinedBase({ db, dispatch }: System, arrived: AppEvent): void {
  const answer = (paramsOf(arrived, 'topic-joined') ?? paramsOf(arrived, 'ops-ack'))?.response
  // Only who joins is told who else is there.
  if (!answer || !('participants' in answer) || !sameTopic(answer.topic, db.topic)) return
  const { trackingBaseId, ops } = answer
  const isNews = trackingBaseId !== db.ui.draft?.trackingBaseId || (trackingBaseId !== undefined && ops.length > 0)
  if (isNews) dispatch(event('follow-tracking-base'))
}
