/*
 * Previews a merge, sends it to the server and deals with the ways it can fail. 'merge/merge'
 * first asks for confirmation, then moves the status from 'ready' to 'applying' and names the two
 * compared versions in its command. A failure either starts the comparison again through
 * compareAgain or puts the status back to 'ready'. Success has no handler here: the page leaves
 * the review on 'merge-done' in './coming-home'.
 */
import { mergeDocuments, mergeResolution } from '#domain/merge'
import { type AppDb, defineEvents, event, flagOpen, mergeEffects, set, type Translate, uiValue } from '#page/core'
import { sameTopic, whenAgain } from '#page/sync'
import type { Version } from '#protocol'
import { compareAgain } from './opening'

const warningTime = 10_000

/**
 * The preview and the command sent to the server both take their resolution from here, so what is
 * previewed follows the same settings as what is merged. Until a method has been chosen it is
 * 'accept'.
 */
const resolutionOf = (db: AppDb) =>
  mergeResolution(uiValue(db, 'merge-method') ?? 'accept', flagOpen(db, 'merge-keep-conflicts'))

/** The versions that were compared: the server merges these or none. */
function comparedChanges({ ui, snapshots }: AppDb): { mainChangeId: Version; copyChangeId: Version } | undefined {
  // The first entry of each list is the version under review, as in documentsOf in './opening'. If
  // either snapshot is not loaded the result is undefined, and the callers then do nothing.
  const { mainVersions = [], copyVersions = [] } = ui.merge?.comparison ?? {}
  const [main, copy] = [snapshots?.[mainVersions[0] ?? ''], snapshots?.[copyVersions[0] ?? '']]
  return main && copy && { mainChangeId: main.changeId, copyChangeId: copy.changeId }
}

function whatChanged(translate: Translate, main: boolean, copy: boolean): string {
  if (main && copy) return translate('merge.both-have', 'Both drafts have')
  return copy ? translate('merge.copy-has', 'The branch copy has') : translate('merge.main-has', 'The main draft has')
}

export const events = defineEvents({
  'merge/preview': ({ db }, { open }) => {
    const { review, decisions = [] } = db.ui.merge ?? {}
    // Closing sets the preview to undefined, and with that 'merge-rows' goes back to the rows of
    // the review.
    const preview = open && review ? mergeDocuments(review.versions, decisions, resolutionOf(db)) : undefined
    return {
      dbUpdates: [set(['ui', 'merge', 'preview'], preview)],
      dispatch: open ? [event('close-merge-confirm')] : [],
    }
  },
  'merge/merge': ({ db }, { confirmed }) => {
    const { topic, ui } = db
    if (topic[0] !== 'merge' || ui.merge?.status !== 'ready') return undefined
    // Without confirmed the event only toggles the flag of the confirmation; the command needs a
    // second event that carries it.
    if (!confirmed) return { dispatch: [event('toggle-ui-flag', { key: 'merge-confirm' })] }
    const compared = comparedChanges(db)
    const info = db.draftInfo?.[topic[1]!]
    if (!compared || !info) return undefined
    // The status changes together with the sending, so a second confirmed event fails the 'ready'
    // check above and the merge is not sent twice.
    return {
      dbUpdates: [set(['ui', 'merge', 'status'], 'applying')],
      channelMessages: [
        {
          command: [
            'merge-apply',
            {
              ...compared,
              topic: ['drafts', info.mainDraftId],
              mergeId: info.id,
              resolution: resolutionOf(db),
              ...(flagOpen(db, 'merge-resolve-comments') && { resolveComments: true }),
            },
          ],
          onFailure: event('merge/not-merged', { topic }),
        },
      ],
    }
  },
  /** Where a draft has changed since, the push that says so has begun the comparison anew. */
  'merge/not-merged': ({ db, translate }, { topic, error }) => {
    if (!sameTopic(topic, db.topic) || error?.code === 'outdated') return undefined
    // Being offline has two meanings below. With the code 'offline' the command never left, so the
    // review can return to 'ready'. With another code that waits for a connection the outcome is
    // unknown, so the comparison starts again and the toast is only added if the page is still
    // disconnected.
    const isOffline = error?.code === 'offline' || !db.env.connected
    const offline = translate('merge.offline', 'You are offline. The copy can be merged once you are connected.')
    // It may have been merged all the same: whoever looks again finds out.
    if (whenAgain(error) === 'connected' && error?.code !== 'offline')
      return mergeEffects(compareAgain, {
        dispatch: isOffline ? [event('add-toast', { kind: 'warn', text: offline })] : [],
      })
    // The message that came with the error goes before the general text, and the offline text
    // before both.
    const failed = error?.message ?? translate('merge.failed', 'The copy could not be merged. Nothing was changed.')
    const text = isOffline ? offline : failed
    // Only 'applying' goes back to 'ready': a status that something else has set in the meantime
    // is kept.
    return {
      dbUpdates: db.ui.merge?.status === 'applying' ? [set(['ui', 'merge', 'status'], 'ready')] : [],
      dispatch: [event('add-toast', { kind: 'error', text })],
    }
  },
  'cancel-merge': ({ db }) => ({ dispatch: [event('switch-topic', { topic: ['drafts', db.topic[1]!] })] }),
  'close-merge-confirm': () => ({ dispatch: [event('close-ui-flag', { key: 'merge-confirm' })] }),
  'merge-outdated': ({ db, translate }, { mergeId, copyChangeId, mainChangeId }) => {
    const compared = comparedChanges(db)
    if (db.topic[0] !== 'merge' || db.topic[1] !== mergeId || !compared) return undefined
    // A draft has changed when its id differs from the compared one. If main 7 and copy 4 were
    // compared and the message says main 7 and copy 5, the text names the branch copy alone.
    const who = whatChanged(translate, compared.mainChangeId !== mainChangeId, compared.copyChangeId !== copyChangeId)
    const text = translate(
      'merge.outdated',
      '%1 changed since your last comparison. We reloaded both versions, please review any changes and try again.',
      [who],
    )
    // The confirmation closes as well, since it asked about a comparison that no longer holds.
    return mergeEffects(compareAgain, {
      dispatch: [event('close-merge-confirm'), event('add-toast', { kind: 'warn', text, duration: warningTime })],
    })
  },
})
