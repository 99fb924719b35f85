/*
 * Runs publishing as a chain of events. Opening stores the first choices in `ui.publishDialog`,
 * waits until the draft is sent and then asks for the state of the schedule. Submitting writes the
 * accepted changes into the document, waits for sending again, saves a snapshot and publishes
 * exactly that snapshot. `ui.publishing` is set on submit and refuses a second run until
 * `publishing-ended` clears it; success and failure of the requests both lead there.
 */
import { acceptFoundOps, respellOps } from '#domain/breakdown'
import { withoutUndo } from '#domain/operations'
import { defineEvents, type EventContext, event, set } from '#page/core'
import { formatDateYmd, formatLongDateTime } from '#page/kit'
import { isSynced } from '#page/sync'
import { remoteQuery } from '#protocol'

const refused = (text: string) => ({ dispatch: [event('add-toast', { kind: 'error', text })] })

const alreadyPublishing = ({ translate }: EventContext) =>
  refused(translate('publishing.already', 'Already publishing to schedule'))

export const events = defineEvents({
  'open-publish-dialog': (context) => {
    const { db, read, translate } = context
    const [kind, draftId] = db.topic
    if (kind !== 'drafts' || draftId === undefined) return undefined
    if (db.ui.publishing) return alreadyPublishing(context)
    const projectId = read('current-project-id')
    // Passes this same event on as `next`, so that opening starts over from the top once there is
    // a project.
    if (projectId === undefined) return { dispatch: [event('offer-project', { next: event('open-publish-dialog') })] }
    // Looks for the snapshot saved at the change the session is based on, so that its description
    // can be offered again. Without one the default name is used.
    const snapshot = read('draft-snapshots', draftId).find(({ changeId }) => changeId === db.syncSession?.baseId)
    const choices = {
      description: snapshot?.description ?? translate('publishing.draft', 'Production draft'),
      isPublished: isSynced(db) && snapshot?.info.published === true,
    }
    // The question about the schedule waits for `once-sent`, so that it isn't asked ahead of the
    // draft's own changes. `told: true` on the other way out keeps `schedule-info-failed` from
    // adding a toast.
    return {
      dbUpdates: [set(['ui', 'publishDialog'], choices)],
      dispatch: [event('open-modal', { modalKey: 'publish-version' })],
      dispatchAfter: [
        event('once-sent', {
          topic: db.topic,
          next: event('ask-for-schedule', { projectId, draftId }),
          otherwise: event('schedule-info-failed', { told: true }),
        }),
      ],
    }
  },
  'ask-for-schedule': (_context, { projectId, draftId }) => ({
    remoteFetches: [
      {
        ...remoteQuery('schedule-info', projectId, draftId),
        force: true,
        onSuccess: event('schedule-info-arrived', {}),
        onFailure: event('schedule-info-failed', {}),
      },
    ],
  }),
  'schedule-info-arrived': ({ db }) =>
    db.ui.publishDialog && { dispatch: [event('change-publish-dialog', { isInformed: true })] },
  'change-publish-dialog': ({ db }, changes) => ({
    dbUpdates: [set(['ui', 'publishDialog'], { description: '', ...db.ui.publishDialog, ...changes })],
  }),
  'submit-publish-dialog': (context) => {
    const { db, read, translate } = context
    const dialog = read('publish-dialog')
    const { document, topic } = db
    const [, draftId] = topic
    if (db.ui.publishing) return alreadyPublishing(context)
    // Enter in a text field gets here without the button, so the status is checked again: only a
    // `ready` dialog is published.
    if (dialog?.status !== 'ready' || !document || draftId === undefined) return undefined
    const { choices, asksEpisode, episode, board, missingTags, respellings } = dialog
    // A name of nothing but spaces falls back to the default. `episode` is left out entirely when
    // it isn't asked for or was declined. The choices are fixed here and handed through the chain,
    // so later changes to the dialog don't reach this publication.
    const publication = {
      draftId,
      description: choices.description.trim() || translate('publishing.draft', 'Production draft'),
      board,
      ...(asksEpisode && choices.numbersEpisode !== false && { episode }),
    }
    const tags = choices.addsTags === false ? [] : missingTags
    // Respellings are applied even when the missing elements were declined, since only `tags`
    // depends on that choice. The snapshot is requested after `once-sent`, because it is saved
    // from the draft by id and would otherwise lack these operations.
    return {
      docOps: withoutUndo([...respellOps(document, respellings), ...acceptFoundOps(document, tags)]),
      dbUpdates: [set(['ui', 'publishing'], true)],
      dispatchAfter: [
        event('once-sent', {
          topic,
          next: event('publish-script-version', publication),
          otherwise: event('publishing-ended', {}),
        }),
      ],
    }
  },
  'publish-script-version': (_context, publication) => ({
    backendRequests: [
      {
        request: ['save-snapshot', { draftId: publication.draftId }],
        onSuccess: event('snapshot-for-schedule', { publication }),
        onFailure: event('publishing-failed', {}),
      },
    ],
  }),
  'snapshot-for-schedule': ({ now }, { publication, response }) => {
    if (!response) return undefined
    const { draftId } = publication
    // The id from the response ties the publication to the snapshot just saved. `today` and the
    // suffix come from the same `now`, so they can't fall on different days.
    return {
      backendRequests: [
        {
          request: [
            'publish-script-version',
            {
              ...publication,
              snapshotId: response.snapshotId,
              today: formatDateYmd(now),
              archivedSuffix: ` - ${formatLongDateTime(now)}`,
            },
          ],
          onSuccess: event('script-version-published', { draftId }),
          onFailure: event('publishing-failed', {}),
        },
      ],
    }
  },
  'script-version-published': (_context, { draftId }) => ({
    remoteFetches: [{ ...remoteQuery('draft-snapshots', draftId), force: true }],
    dispatch: [event('change-publish-dialog', { isPublished: true }), event('publishing-ended', {})],
  }),
  'schedule-info-failed': ({ translate }, { error, told }) => ({
    dispatch: [
      event('change-publish-dialog', { infoFailed: true }),
      ...(told
        ? []
        : [
            event('add-toast', {
              kind: 'error',
              text: error?.message ?? translate('publishing.no-info', 'The schedule could not be read'),
            }),
          ]),
    ],
  }),
  'publishing-failed': ({ translate }, { error, told }) => ({
    dispatch: [
      event('publishing-ended', {}),
      ...(told
        ? []
        : [
            event('add-toast', {
              kind: 'error',
              text: error?.message ?? translate('publishing.failed', 'The version could not be published'),
            }),
          ]),
    ],
  }),
  'publishing-ended': () => ({ dbUpdates: [set(['ui', 'publishing'], undefined)] }),
})
