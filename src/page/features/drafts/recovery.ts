/*
 * Brings back the draft that an earlier visit left on the disk, and clears up when that can't be
 * done. 'draft-wip-read' weighs the stored work against the copy at hand, and either passes it
 * over or hands it to `recover`, which throws on a record it can't use. A throw marks the draft as
 * forked and leads to 'report-wip'. 'wip-report-failed' leaves the work on the disk, while
 * 'reset-local-changes' removes it from memory and disk and opens the draft anew if it is on the
 * screen. Both compare their job with `env.leftWork` first, so a late answer changes nothing for a
 * draft that has been opened since.
 */
import type { Document } from '#domain/document'
import { applyOps } from '#domain/operations'
import {
  type AppDb,
  anyPlace,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  set,
  type Translate,
} from '#page/core'
import { type FoundWork, holdsWork, isOwnWork, sameTopic, whenAgain, writtenHere } from '#page/sync'
import { type Id, remoteQuery } from '#protocol'
import { installDraft } from './installing'
import { acceptable } from './opening'
import type { DraftRecord } from './types'

/** As it was when the last step was stored. */
export const documentOf = ({ draft, buffered }: FoundWork): Document | undefined =>
  applyOps({ document: draft?.document }, buffered.flat()).document

/** The draft as the disk has it, with all unsent work. Throws when a restart can't go on from it. */
function recover(context: EventContext, work: FoundWork): EffectsMap {
  const { draft, syncSession, buffered, unreadable, ...record } = work
  // The messages of these errors are more than text: 'draft-wip-read' reports them as the kind of
  // the fault, so they have to keep the prefix 'drafts--'.
  if (unreadable) throw new Error('drafts--wip-load-crash')
  // Compared with undefined and not just tested for truth, because a base of 0 is accepted.
  if (syncSession?.baseId === undefined) throw new Error('drafts--wip-no-base-id-crash')
  if (!draft?.id) throw new Error('drafts--wip-no-draft-id-crash')
  if (!draft.scriptId) throw new Error('drafts--wip-no-script-id-crash')
  const document = documentOf(work)
  if (!document) throw new Error('drafts--wip-load-crash')
  // A record without a list of writes gets one with a single entry: writeId 'w1' gives [{ writeId:
  // 'w1', reason: 'unknown', time: 0 }]. `writeId` has to stand before `writes`, whose default
  // uses it.
  const { writeId = '', writes = [{ writeId, reason: 'unknown', time: 0 }] } = record
  // `recordSteps` counts the stored steps, not their operations: [[a, b], [c]] gives 2, though
  // `documentOf` applies three operations.
  const onDisk = holdsWork(work) ? { storedId: syncSession.inFlight?.id } : { recordSteps: buffered.length }
  // The document put in here already contains the buffered steps. The cast rests on the checks
  // above, which have made sure of both ids.
  return installDraft(context, { ...draft, document } as DraftRecord, syncSession, { writes, ...onDisk })
}

/**
 * In milliseconds: how long to wait before the disk is looked through again, when a report failed
 * in a way that may pass.
 */
const pauseAfterFault = 30_000

/** Where everything lies that this page could not bring into the script; each can be opened as a new one. */
const showKept = (translate: Translate) => ({
  label: translate('drafts.show-kept', 'Show'),
  event: event('open-settings', { page: 'account/profile' }),
})

const wasReset = (translate: Translate, reference: string) =>
  event('add-toast', {
    kind: 'error',
    text: translate(
      'drafts.changes-reset',
      'We had to reset local changes. If data needs to be recovered, contact support with reference ID: %1',
      [reference],
    ),
    contactSupport: true,
    action: showKept(translate),
  })

const wentBack = (translate: Translate) =>
  event('add-toast', {
    kind: 'warn',
    heading: translate('drafts.went-back', 'Your latest changes were kept'),
    text: translate(
      'drafts.went-back-text',
      'The server went back to an earlier copy of its data, which lacks them. You can open the script as you had it as a new one.',
    ),
    action: showKept(translate),
  })

/** Whoever has opened the draft since then goes on from the disk, and hands over what can't be sent. */
const isOpenedSince = ({ env }: AppDb, draftId: Id, job: Id | undefined) =>
  job !== undefined && env.leftWork?.[draftId] !== job

export const events = defineEvents({
  /** Unsent work of an earlier visit wins over every other copy. */
  'draft-wip-read': (context, { topic, value: work, error, scriptSought }) => {
    const { db } = context
    // The disk may answer after the writer has gone to another topic, or after the draft has been
    // opened from elsewhere. Such an answer must not replace what is shown now.
    if (!sameTopic(topic, db.topic) || db.ui.loading !== 'draft-load') return undefined
    const isUnsent = work !== undefined && holdsWork(work)
    const { draft: copy, fromServer } = db.ui.draftLoad ?? {}
    // The disk is outdated only if the copy is strictly newer: version 12 beats a base of 10,
    // version 10 doesn't. Without a base, 0 is assumed.
    const isOutdated = acceptable(copy, topic[1]) && copy.versionId > (work?.syncSession?.baseId ?? 0)
    // Own unsent work never enters this branch, however new the other copy is. So `isUnsent` can
    // be true here only for work that `isOwnWork` turned down; `diskTaken` is set for that, and
    // when the read failed.
    if (!work || !isOwnWork(db, work) || ((fromServer || isOutdated) && !isUnsent))
      return {
        dbUpdates: [
          set(['ui', 'draftLoad', 'wipChecked'], true),
          set(['ui', 'diskTaken'], isUnsent || error !== undefined),
        ],
        dispatchAfter: [event('try-install-local-draft', { topic })],
      }
    const scriptId = work.draft?.scriptId
    // The disk's answer would wait while the text is drawn, and the first letters would find no caret in it.
    if (scriptId && !db.scripts?.[scriptId] && !scriptSought) {
      // Success and failure lead to the same event, so a script missing from the cache doesn't
      // stop the recovery. The event comes back here with `scriptSought`, without which the lookup
      // could go round forever.
      const read = event('script-of-wip-read', { topic, scriptId, work })
      const path = remoteQuery('scripts', scriptId).cachePath
      return { localDb: [{ query: ['db/read-cache', { path }], onSuccess: read, onFailure: read }] }
    }
    try {
      return recover(context, work)
    } catch (error) {
      // What `recover` throws itself keeps its own kind; anything else, such as a TypeError while
      // operations are applied, is reported as 'drafts--wip-load-crash'.
      const kind =
        error instanceof Error && error.message.startsWith('drafts--') ? error.message : 'drafts--wip-load-crash'
      // The session may be the very thing that is missing, so the report has to do without it.
      const { pending = [], inFlight } = work.syncSession ?? {}
      return {
        dbUpdates: [set(['ui', 'forked'], true)],
        reportError: {
          kind,
          error,
          data: { topic, pending: pending.length, buffered: work.buffered.length, inFlight: inFlight?.id },
        },
        dispatchAfter: [event('report-wip', { topic, work })],
      }
    }
  },
  'script-of-wip-read': ({ db }, { topic, scriptId, work, value }) => ({
    dbUpdates:
      value && !db.scripts?.[scriptId] ? [set(anyPlace(remoteQuery('scripts', scriptId).cachePath), value)] : [],
    dispatchAfter: [event('draft-wip-read', { topic, value: work, scriptSought: true })],
  }),
  /** The work can't be handed over now. It stays on the disk, and until it is safe nothing may be written over it. */
  'wip-report-failed': ({ db, translate }, { topic, job, error }) => {
    if (isOpenedSince(db, topic[1]!, job)) return undefined
    // The draft isn't on the screen, so nothing has to be opened: its entry and its topic are
    // given up, and only a fault that `whenAgain` calls 'later' brings another look after the
    // pause.
    if (!sameTopic(topic, db.topic))
      return {
        dbUpdates: [dissoc(['env', 'leftWork'], topic[1]!)],
        yieldTopic: { name: topic[1]! },
        dispatch: [
          ...(whenAgain(error) === 'later' ? [{ event: event('look-through-disk'), delayMs: pauseAfterFault }] : []),
          // The server says how to make some.
          ...(error?.code === 'too-large' ? [event('add-toast', { kind: 'warn', text: error.message })] : []),
        ],
      }
    // Past 'draft-load' there is no opening left to finish with another copy, so the syncing is
    // shut down instead.
    if (db.ui.loading !== 'draft-load')
      return { dispatchAfter: [event('sync-shutdown', { kind: 'drafts--report-wip-failed' })] }
    const text = translate(
      'drafts.unreadable-work',
      'Changes that you made offline could not be restored. They are kept on this computer, and the script is read-only until they are saved online.',
    )
    // Goes on as if the disk had been passed over, by the same event as in 'draft-wip-read'.
    // `diskTaken` guards the work that stays there, and `unreadableWork` tells the opening why.
    return {
      dbUpdates: [
        set(['ui', 'forked'], false),
        set(['ui', 'diskTaken'], true),
        set(['ui', 'draftLoad'], { ...db.ui.draftLoad, wipChecked: true, unreadableWork: true }),
      ],
      dispatchAfter: [event('try-install-local-draft', { topic })],
      dispatch: [event('add-toast', { kind: 'warn', text })],
    }
  },
  'changes-too-large': ({ translate }, { topic }) => ({
    dispatch: [
      event('open-prompt', {
        severity: 'error',
        message: translate('drafts.too-large', 'This change is too large to be saved online'),
        info: translate(
          'drafts.too-large-text',
          'A single paragraph holds more text than the server takes. Keep a copy of the script on this computer; it then opens again as it was before the change.',
        ),
        noCancel: true,
        buttons: [
          {
            label: translate('drafts.copy-and-reopen', 'Save a copy and reopen'),
            primary: true,
            events: [
              event('export', { options: { format: 'fountain', area: 'full' } }),
              event('reset-local-changes', { draftId: topic[1]!, dropped: 0 }),
            ],
          },
        ],
      }),
    ],
  }),
  'reset-local-changes': ({ db, translate }, { draftId, dropped, isLost, job, reference = draftId }) => {
    // A call without a job always goes through, as the one from the prompt in 'changes-too-large'
    // does.
    if (isOpenedSince(db, draftId, job)) return undefined
    const topic = ['drafts', draftId] as const
    const open = sameTopic(topic, db.topic)
    // Lost history comes before the count: with `isLost` and three dropped changes only `wentBack`
    // is shown. With nothing lost and `dropped` 0 the reset is silent.
    const notice =
      isLost || (open && db.ui.lostHistory)
        ? [wentBack(translate)]
        : dropped > 0
          ? [wasReset(translate, reference)]
          : []
    // All copies of the draft go together, in memory and on the disk; one that stayed behind could
    // bring the dropped changes back. An open draft is then entered again by force, and the notice
    // travels with that switch instead of being dispatched at once.
    return {
      dbUpdates: [
        dissoc(['drafts'], draftId),
        set(['offlineDrafts', draftId], undefined),
        dissoc(['env', 'leftWork'], draftId),
        // Without a session there is nothing that leaving could store again.
        ...(open
          ? [set(['syncSession'], undefined), set(['ui', 'localWork'], undefined), set(['ui', 'forked'], false)]
          : []),
      ],
      localDb: [
        { query: ['db/reset-wip', { topic }] },
        {
          query: [
            'db/set-cache',
            {
              entries: [[topic, undefined], [['offlineDrafts', draftId], undefined], writtenHere(draftId, undefined)],
            },
          ],
        },
      ],
      reportError: { kind: 'drafts--report-wip-done', data: { draftId, dropped }, level: 'warning' },
      storage: { current: { 'clean-wip': undefined } },
      ...(open
        ? { dispatchAfter: [event('switch-topic', { topic, force: true, noOfflineCache: true, dispatch: notice })] }
        : { dispatch: notice, yieldTopic: { name: draftId } }),
    }
  },
})
