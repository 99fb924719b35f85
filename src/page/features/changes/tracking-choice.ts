/*
 * Carries out the choice whether a draft's changes are marked and since which snapshot; a request
 * without a snapshot turns the marks off. The backend is asked first, and after its yes the other
 * participants are told over the channel and the open draft follows the new base. The same news
 * from somebody else arrives as 'tracking-changed'. How the marks look is a setting of its own for
 * each draft, apart from the base.
 */
import type { Id } from '#domain/ids'
import {
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  saveSetting,
  set,
  setting,
  type Translate,
} from '#page/core'
import { changeTrackingActivatedNote } from '#page/kit'
import { sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import { isOpen } from './tracking'

const noticeTime = 5_000

/**
 * Somebody whose account isn't known counts as '…', so the question about others is still asked.
 */
const namesOfOthers = ({ read }: EventContext): string[] =>
  read('other-participants').map(({ accountId }) => read('account-by-id', accountId)?.name ?? '…')

/**
 * OK sends the same event again with sure set, which skips this question the second time round.
 */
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

/** Whether changes are marked, and since when. */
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
    // The base belongs to the backend and can't be changed offline. Only the colour mode of the
    // current draft goes to 'none', which hides the marks here and leaves tracking as it was.
    if (!db.env.connected) {
      const text = translate(
        'changes.offline',
        'We could not turn off change tracking because you appear to be offline. We have disabled change marks in the editor.',
      )
      return {
        dispatch: [event('add-toast', { kind: 'warn', text }), event('change-mark-settings', { colorMode: 'none' })],
      }
    }
    // Others are asked about only when the marks go off in the draft that is open. Choosing
    // another snapshot goes straight through.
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
    // Following reads the open draft, so it makes sense only if that is still this one; the
    // draft's info is fetched again in either case.
    const next: AppEvent[] = isOpen(db, draftId) ? [event('follow-tracking-base')] : []
    // With isTold set the others know already and no command goes out. If telling them fails,
    // nothing is undone, because the base itself has been set by then.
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
    // The topic is compared first because ui.draft describes the open draft. An equal base means
    // that this page has followed already, so news of its own change ends here.
    if (!sameTopic(topic, db.topic) || trackingBaseId === db.ui.draft?.trackingBaseId) return undefined
    const follow: AppEvent = event('follow-tracking-base')
    // Turning off is followed at once, with a short notice.
    if (!trackingBaseId) {
      const text = translate('changes.turned-off', 'Change tracking was turned off')
      return { dispatch: [event('add-toast', { kind: 'info', text, duration: noticeTime })], dispatchAfter: [follow] }
    }
    // A new base waits for the press on Reload, which sends the follow event; until then the marks
    // on the sheet still count from the old one.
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
    // Spans that wait for a base are dropped, or they would be marked as revised whenever a base
    // is set later for another reason. A failed fetch in 'follow-tracking-base' comes here as
    // well.
    return {
      dbUpdates: [set(['ui', 'revisedLater'], undefined)],
      dispatch: [event('add-toast', { kind: 'error', text })],
    }
  },
})
