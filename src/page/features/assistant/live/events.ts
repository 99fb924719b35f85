/*
 * Runs a live session over two sets of paragraph ids in `ui.liveEdits`: those in `written` wait,
 * those in `asked` are with the server. `noteWriting` turns operations into
 * `look-after-live-edits`, which moves paragraphs from `written` to `asked` and sends a command
 * for each one moved. The answer comes back as `live-edit-made` or `live-edit-refused`, which
 * takes the id out of `asked` and may put it back into `written`. The handlers return effects
 * instead of carrying them out, and they replace the sets rather than change them.
 */
import { wholePlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  paramsOf,
  type System,
  set,
  setting,
  type Topic,
} from '#page/core'
import { type ChannelMessage, isSynced } from '#page/sync'
import type { DraftRecord } from '../../drafts'
import { changedTexts } from './changed-texts'
import { storageKey } from './kept-session'
import type { LiveEdits } from './types'

/** Names and headings say what they must. */
const leftAlone = new Set(['scene', 'character', 'image', 'image-with-caption'])

/**
 * Writes the whole session back, so `session` must be the current one: fields of an older copy
 * would overwrite newer values.
 */
const change = (session: LiveEdits, changes: Partial<LiveEdits>) =>
  set(['ui', 'liveEdits'], { ...session, ...changes } satisfies LiveEdits)

/**
 * A session counts only while its own draft is the open topic. With draft A in the session and
 * draft B open this gives undefined, though the session stays in the state.
 */
const sessionOf = ({ ui, topic }: AppDb): LiveEdits | undefined =>
  topic[0] === 'drafts' && ui.liveEdits?.draftId === topic[1] ? ui.liveEdits : undefined

/**
 * Builds a new set, so the one held in the state stays as it was.
 */
const without = (ids: ReadonlySet<Id>, gone: readonly Id[]): Set<Id> =>
  new Set([...ids].filter((id) => !gone.includes(id)))

/** Where somebody writes, here or elsewhere. */
const isOccupied = ({ db, read }: EventContext, id: Id): boolean =>
  db.ui.focusState?.paragraphId === id || read('carets-in', id).length > 0

/**
 * A failure can be dropped: the same effects that send this also take the paragraph out of `asked`
 * or end the session.
 */
const stop = (paragraphId: Id): ChannelMessage => ({
  command: ['stop-assistant', { key: paragraphId }],
  onFailure: event('noop'),
})

/**
 * Both outcomes carry the paragraph id, by which their handlers tell whether the answer is still
 * waited for.
 */
const ask = (topic: Topic, paragraphId: Id, checks: LiveEdits['checks']): ChannelMessage => ({
  command: ['edit-left-paragraph', { topic, paragraphId, checks: [...checks] }],
  onSuccess: event('live-edit-made', { paragraphId }),
  onFailure: event('live-edit-refused', { paragraphId }),
})

/**
 * State and session storage are cleared together. If the stored copy stayed, loading the page
 * again with this draft open would start the session anew.
 */
const ended: EffectsMap = {
  dbUpdates: [set(['ui', 'liveEdits'], undefined)],
  storage: { session: { [storageKey]: undefined } },
}

const endOf = ({ asked }: LiveEdits): EffectsMap => ({ ...ended, channelMessages: [...asked].map(stop) })

export const liveEvents = defineEvents({
  'choose-ai-edit': (_context, { mode }) => ({
    dispatch: [event('open-modal', { modalKey: 'choose-editor', info: mode })],
  }),
  'start-ai-edits': ({ db, read }, { checks, beatId, isResumed }) => {
    // Nothing starts outside a draft or with an empty list of checks. Both sets begin empty, also
    // on a resumed session, since the stored copy holds just the draft, the checks and the beat.
    const [kind, draftId] = db.topic
    if (kind !== 'drafts' || !draftId || checks.length === 0) return undefined
    return {
      dbUpdates: [set(['ui', 'liveEdits'], { draftId, checks, beatId, written: new Set<Id>(), asked: new Set<Id>() })],
      storage: { session: { [storageKey]: { draftId, checks, beatId } } },
      dispatch: [event('close-modal')],
      // What it changes is marked from here on, beside what people change.
      dispatchAfter: isResumed
        ? [event('follow-tracking-base')]
        : read('tracking-base-id') === undefined
          ? [event('start-change-marks')]
          : [],
    }
  },
  'finish-live-ai-edits': ({ db }, { finish }) => {
    // With `finish` the edits are accepted and nothing follows. Without it the answer goes to
    // `live-edits-finished`, which saves a snapshot if there is a `changeId`, and from there to
    // the comparison.
    const [kind, draftId] = db.topic
    if (kind !== 'drafts' || !draftId) return undefined
    // What an earlier window left unseen can be looked at without a session.
    return {
      ...ended,
      channelMessages: [
        ...[...(sessionOf(db)?.asked ?? [])].map(stop),
        {
          command: ['finish-live-edits', { topic: db.topic, ...(finish && { accepted: true }) }],
          onSuccess: finish ? event('noop') : event('live-edits-finished', { draftId }),
          onFailure: event('assistant-refused', { key: storageKey }),
        },
      ],
    }
  },
  'live-edits-finished': ({ translate }, { draftId, response }) =>
    response?.changeId === undefined
      ? {
          dispatch: [
            event('add-toast', {
              text: translate('assistant.nothing-changed', 'The AI editor has changed nothing.'),
              icon: 'phosphor/check',
              bubble: true,
              duration: 3000,
            }),
          ],
        }
      : {
          backendRequests: [
            {
              request: [
                'save-snapshot',
                {
                  draftId,
                  changeId: response.changeId,
                  description: translate('assistant.without', 'Without AI edits'),
                },
              ],
              requestKey: 'save-snapshot without-ai',
              workingNotice: true,
              notifyError: true,
              onSuccess: event('review-live-edits', { draftId }),
            },
          ],
        },
  'review-live-edits': (_context, { draftId, response }) =>
    response && { dispatch: [event('compare-to-current', { draftId, snapshotId: response.snapshotId })] },
  'end-unmarked-edits': ({ db, translate }) => ({
    ...(db.ui.liveEdits && endOf(db.ui.liveEdits)),
    dispatch: [
      event('add-toast', {
        kind: 'info',
        text: translate('assistant.unmarked', 'Changes aren’t marked any more, so the AI editor has stopped.'),
        duration: 8000,
      }),
    ],
  }),
  'look-after-live-edits': (context, { written = [] }) => {
    // Say `written` is {a}, `asked` is {b} and the caret has moved from a to b. Then `returned` is
    // [b], `all` is {a, b} and `left` is [a]. If all is synced, b is stopped, a is sent, and the
    // session ends up with `written` {b} and `asked` {a}.
    const { db, read } = context
    const session = sessionOf(db)
    if (!session) return undefined
    // Somebody has switched the assistant off: it has no say any more.
    if (read('user-setting', setting('aiTools')) === false) return endOf(session)
    const all = new Set([...session.written, ...written])
    // Whoever writes there again has the word.
    const returned = [...session.asked].filter((id) => db.ui.focusState?.paragraphId === id || written.includes(id))
    for (const id of returned) all.add(id)
    // A returned paragraph whose caret is already gone can be asked about again in this same run.
    // That is why the stops stand before the new requests in the list of messages.
    const stillAsked = without(session.asked, returned)
    const { beatId } = session
    // Undefined without a `beatId`, which puts the whole script in reach. A beat that the analysis
    // doesn't have gives an empty set, so nothing is sent and the paragraphs go on waiting.
    const inReach = beatId && new Set(db.ui.analysis?.nodes[beatId]?.paragraphIds)
    // A waiting paragraph that fails one of these tests isn't dropped: it stays in `written` and
    // is tested again on the next run.
    const isLeft = (id: Id) => {
      const paragraph = db.document?.paragraphs[id]
      return (
        paragraph !== undefined &&
        (!inReach || inReach.has(id)) &&
        !leftAlone.has(paragraph.kind) &&
        wholePlainText(paragraph).trim() !== '' &&
        !stillAsked.has(id) &&
        !isOccupied(context, id)
      )
    }
    const left = read('tracking-base-id') === undefined || !read('online?') ? [] : [...all].filter(isLeft)
    // Until the changes are synced, `left` stays in `written`, and `whenSynced` brings this event
    // back to send it.
    const isReady = isSynced(db)
    const asked = isReady ? left : []
    // Comparing sizes is enough, because `all` starts as a copy of `session.written` and only
    // grows.
    if (all.size === session.written.size && returned.length === 0 && left.length === 0) return undefined
    return {
      dbUpdates: [change(session, { written: without(all, asked), asked: new Set([...stillAsked, ...asked]) })],
      ...(left.length > 0 && !isReady && { whenSynced: { event: event('look-after-live-edits', {}) } }),
      channelMessages: [...returned.map(stop), ...asked.map((id) => ask(db.topic, id, session.checks))],
    }
  },
  'live-edit-made': ({ db, translate }, { paragraphId, response: { again, misunderstood = false } = {} }) => {
    // An answer that crosses with a stop finds its paragraph gone from `asked` and changes
    // nothing.
    const session = sessionOf(db)
    if (!session?.asked.has(paragraphId)) return undefined
    const written = again ? new Set([...session.written, paragraphId]) : session.written
    // Once true this stays true for the session, so the toast comes only with the first such
    // answer.
    const wasMisunderstood = session.wasMisunderstood || misunderstood
    const text = translate('assistant.misunderstood', 'The AI model gave no edit of a line, so that stays as it is.')
    return {
      dbUpdates: [
        change(session, {
          asked: without(session.asked, [paragraphId]),
          written,
          isTroubled: false,
          wasMisunderstood,
        }),
      ],
      dispatch:
        wasMisunderstood && !session.wasMisunderstood
          ? [event('add-toast', { kind: 'info', text, duration: 8000 })]
          : [],
    }
  },
  'live-edit-refused': ({ db, translate }, { paragraphId, error }) => {
    const session = sessionOf(db)
    // Who stopped it knows.
    if (!session?.asked.has(paragraphId)) return undefined
    const text = error?.message ?? translate('assistant.failed', 'The assistant could not be asked. Please try again.')
    // It isn't done yet with what it was stopped at: that goes again the next time.
    const isNews = !session.isTroubled && error?.code !== 'invalid'
    // The first failure shows a toast and sets `isTroubled`, a second one right after it stays
    // silent, and a successful edit resets the flag so that the next failure is told again. The
    // code `invalid` neither shows a toast nor sets the flag.
    return {
      dbUpdates: [
        change(session, {
          asked: without(session.asked, [paragraphId]),
          written: new Set([...session.written, paragraphId]),
          isTroubled: session.isTroubled || isNews,
        }),
      ],
      dispatch: isNews ? [event('add-toast', { kind: 'error', text, duration: 8000 })] : [],
    }
  },
})

/** The server says whether changes are marked. */
export function followMarks({ db, dispatch }: System, arrived: AppEvent): void {
  // A draft that isn't in `db.drafts` says nothing about marks, so the session goes on.
  const { draftId } = paramsOf(arrived, 'tracking-base-followed') ?? {}
  const draft = draftId === undefined ? undefined : (db.drafts?.[draftId] as DraftRecord | undefined)
  if (draft && sessionOf(db)?.draftId === draftId && draft.trackingBaseId === undefined)
    dispatch(event('end-unmarked-edits'))
}

/** Notes what its writer changes; what others do, the assistant among them, is theirs. */
export function noteWriting({ db, dispatch }: System, ops: Parameters<typeof changedTexts>[0]): void {
  const session = sessionOf(db)
  if (!session) return
  // Ids that already wait are left out, so further typing in the same paragraph dispatches
  // nothing. Ids in `asked` do pass, because writing there has to take the paragraph back.
  const written = changedTexts(ops).filter((id) => !session.written.has(id))
  if (written.length > 0) dispatch(event('look-after-live-edits', { written }))
}
