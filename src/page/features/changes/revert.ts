/*
 * Takes back what changed since an older version, one change at a time or the whole draft at once.
 * A single change needs two rounds of the same event: the first keeps the change in
 * ui.revertAsked, the second makes operations of it and sends them, and whatever the answer, the
 * current draft is read again. A whole reset first brings up the comparison, then asks, then sends
 * a command whose answer leads back to the draft.
 */
import { revertAllOps } from '#domain/compare'
import type { Id } from '#domain/ids'
import { type AppDb, type AppEvent, defineEvents, event, type NoParams, set } from '#page/core'
import { formatLongDateTime } from '#page/kit'
import type { Answered, Refused } from '#page/sync'
import { remoteQuery } from '#protocol'
import type { VersionView } from '../history'

declare module '#page/core' {
  interface UiState {
    /** A change that goes back with the next press, as it was when that was asked. */
    revertAsked?: { first: Id; paragraphIds: readonly Id[]; current: NonNullable<VersionView['current']> }
  }
  interface Subscriptions {
    /** The draft of the version on show can become what it was. */
    'can-revert?': () => boolean
    /** Changes since an older version are on show, and each can go back. */
    'revert-mode?': () => boolean
    'revert-asked': () => Id | undefined
  }
  interface Events {
    'enter-revert-mode': NoParams
    /** The first press asks, the second one reverts; without an id it's the change that was gone to last. */
    'revert-change': { paragraphId?: Id; sure?: boolean }
    'change-reverted': Answered
    'change-not-reverted': Refused
    /** Shows first what would change. */
    'ask-reset-to-snapshot': { snapshotId: Id }
    'reset-to-snapshot': { snapshotId: Id; draftId: Id }
    'snapshot-came-back': { draftId: Id } & Answered<{ unchanged?: true }>
  }
}

const tipSeen = 'revert-mode-tip'

/**
 * Goes by position in a version's topic: kind, snapshot, draft. A draft's own topic has its draft
 * id in the second place and nothing in the third, so this must be called only while a version is
 * open.
 */
const versionShown = ({ topic }: AppDb) => ({ snapshotId: topic[1]!, draftId: topic[2]! })

export const events = defineEvents({
  'enter-revert-mode': ({ db, read, translate }) => {
    const compare: AppEvent = event('compare-to-current', versionShown(db))
    // The flag is set by the OK button together with the comparison, so whoever closes the prompt
    // otherwise gets neither and sees the tip again next time.
    if (read('done-flag?', tipSeen)) return { dispatch: [compare] }
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('revert.mode', 'Revert Mode'),
          info: translate(
            'revert.mode-text',
            'Revert mode will highlight changes (including deletions) since this version. You will be able to undo changes in the current branch with one click.',
          ),
          buttons: [
            {
              label: translate('revert.go', 'OK'),
              primary: true,
              events: [event('set-done-flag', { key: tipSeen }), compare],
            },
          ],
        }),
      ],
    }
  },
  'revert-change': ({ db, read, translate }, { paragraphId, sure }) => {
    const { versionView, changeList, revertAsked } = db.ui
    const { olderId } = versionView ?? {}
    const older = olderId === undefined ? undefined : db.snapshots?.[olderId]?.document
    const groups = read('shown-changes')
    // Without an id the change at changeList.index counts. An index of -1, when none was gone to
    // yet, gives undefined and the guard below ends the event.
    const first = paragraphId ?? changeList?.changes[changeList.index]?.paragraphIds[0]
    const isAsked = revertAsked !== undefined && revertAsked.first === first
    // What others write into it after the question isn't meant.
    const current = isAsked ? revertAsked.current : versionView?.current
    // The second press takes the paragraphs kept with the question, so a regrouping of the changes
    // in between can't widen or narrow what was confirmed.
    const paragraphIds = isAsked
      ? revertAsked.paragraphIds
      : groups.find((group) => group.paragraphIds[0] === first)?.paragraphIds
    const begins = paragraphIds?.[0]
    if (!read('revert-mode?') || !current || !older || !paragraphIds || !begins) return undefined
    // Returns before revertAsked is touched, so a question already asked stays open while the line
    // is down.
    if (!db.env.connected) {
      const text = translate('revert.offline', 'Revert mode is only available online')
      return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    // There is room for one question: asking about another change replaces the first, which then
    // has to be asked again. With sure set, the first press reverts at once.
    if (!sure && !isAsked) return { dbUpdates: [set(['ui', 'revertAsked'], { first: begins, paragraphIds, current })] }
    const topic = ['drafts', db.topic[2]!] as const
    const ops = revertAllOps(older, current.document, paragraphIds)
    // Dropping the current version along with the question blocks further presses: they stop at
    // the guard above until a current version is there again. Otherwise a second revert could be
    // worked out from a text that the first has already changed.
    return {
      dbUpdates: [set(['ui', 'revertAsked'], undefined), set(['ui', 'versionView', 'current'], undefined)],
      channelMessages: [
        {
          // They rest on that version: what others have written since stays.
          command: ['apply-ops', { topic, ops, baseId: current.versionId }],
          onSuccess: event('change-reverted'),
          onFailure: event('change-not-reverted'),
        },
      ],
    }
  },
  'change-reverted': () => ({ dispatchAfter: [event('read-current-draft')] }),
  'change-not-reverted': ({ translate }, { error }) => {
    const text = error?.message ?? translate('revert.failed', 'The change could not be reverted. Try again.')
    // The current version was dropped when the command went out, so it has to be read again after
    // a failure, too. A failed 'reset-to-snapshot' ends here as well.
    return { dispatch: [event('add-toast', { kind: 'error', text })], dispatchAfter: [event('read-current-draft')] }
  },
  'ask-reset-to-snapshot': ({ db, translate }, { snapshotId }) => {
    const shown = versionShown(db)
    // The event can come back after a load, when another version may be on show; then it's dropped
    // and nobody is asked about the wrong snapshot.
    if (shown.snapshotId !== snapshotId) return undefined
    // Outside the comparison the same event is put into afterLoadEvents and the comparison is
    // opened. When it comes again under the topic 'snapshots/compare-current', it passes this
    // point and the prompt opens.
    if (db.topic[0] !== 'snapshots/compare-current')
      return {
        dbUpdates: [set(['ui', 'afterLoadEvents'], [event('ask-reset-to-snapshot', { snapshotId })])],
        dispatchAfter: [event('compare-to-current', shown)],
      }
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('revert.all', 'Are you sure you want to revert your script to this state?'),
          info: [
            translate(
              'revert.locks',
              'Page locking is intentionally not restored. The reverted script may have different page locks from this snapshot.',
            ),
            translate('revert.filed', 'The present version is filed as a snapshot first.'),
          ],
          okLabel: translate('revert.revert', 'Revert'),
          okEvent: event('reset-to-snapshot', shown),
        }),
      ],
    }
  },
  'reset-to-snapshot': ({ read, newId }, { snapshotId, draftId }) => {
    const snapshot = read('draft-snapshots', draftId).find(({ id }) => id === snapshotId)
    const name = snapshot?.description?.trim()
    // A snapshot described as " Draft 2 " gives “Draft 2” in quotes. A missing or blank
    // description gives the time it was made, and a snapshot that isn't in the list gives the
    // present time.
    const target = name ? `“${name}”` : formatLongDateTime(snapshot?.createdAt ?? Date.now())
    return {
      channelMessages: [
        {
          command: [
            'reset-to-snapshot',
            { topic: ['drafts', draftId], snapshotId, requestId: newId(), description: `Pre-reset to ${target}` },
          ],
          timeout: 60_000,
          onSuccess: event('snapshot-came-back', { draftId }),
          onFailure: event('change-not-reverted'),
        },
      ],
    }
  },
  'snapshot-came-back': ({ translate }, { draftId, response }) => ({
    // What there was is among them now.
    remoteFetches: [{ ...remoteQuery('draft-snapshots', draftId), force: true }],
    dispatch: response?.unchanged
      ? [
          event('add-toast', {
            kind: 'info',
            duration: 3000,
            text: translate('revert.same', 'Snapshots are already the same'),
          }),
        ]
      : [event('switch-topic', { topic: ['drafts', draftId] })],
  }),
})
