/*
 * Takes a split from the dialog to the server and deals with the answer. 'split-resource' checks
 * the name, the chosen strips, the connection and the sync state in that order, then puts up a
 * spinner and sends one channel message. Either answer closes the modal: success brings the new
 * resource into focus, failure shows why. No document ops are made here.
 */
import type { Id } from '#domain/ids'
import { isEmptySplit, type ResourceSplit } from '#domain/schedule'
import { defineEvents, event } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import { warn } from '../edits'
import { nameProblem } from '../texts'

declare module '#page/core' {
  interface Events {
    'open-resource-split': { resourceId: Id }
    'split-resource': ResourceSplit
    'resource-was-split': Answered<{ resourceId: Id }>
    'resource-not-split': Refused
  }
}

/** The server splits, since the words of the script change, too, under the hands of whoever has it open. */
export const events = defineEvents({
  'open-resource-split': (_context, info) => ({
    dispatch: [event('open-modal', { modalKey: 'split-resource', info })],
  }),
  'split-resource': ({ db, read, newId, translate }, split) => {
    const { document, topic } = db
    const resource = read('resource', split.resourceId)
    if (!document || !resource) return undefined
    // The name is checked first, so only one problem is reported at a time. The strips are checked
    // again against the current document, which may have changed since the dialog was drawn.
    const problem =
      nameProblem(document, translate, { category: resource.category, name: split.name }) ??
      (isEmptySplit(document, split)
        ? translate('resources.split-nothing', 'Select scenes to split off; keep at least one on the original resource')
        : undefined)
    // Only a toast here: the dialog stays open, since its user can correct the name or the choice.
    if (problem) return { dispatch: [warn(problem)] }
    // For obstacles that nothing in the dialog can remove, so it is closed along with the error.
    const refuse = (text: string) => ({
      dispatch: [event('close-modal'), event('add-toast', { kind: 'error', text })],
    })
    // Comes before the sync test, so that somebody who is offline is told to reconnect and not to
    // wait for a sync.
    if (!read('online?') || !read('joined'))
      return refuse(translate('resources.split-offline', 'Reconnect before splitting the resource.'))
    // The server works on the document as it knows it, so local edits it hasn't received yet would
    // not be part of the split.
    if (!read('synced?'))
      return refuse(
        translate('resources.split-unsynced', 'Wait for your changes to sync before splitting the resource.'),
      )
    // The name is trimmed only now, and each attempt has a request id of its own. On failure
    // `told` suppresses the toast; otherwise the text comes from the offline case, the error's
    // message or a general sentence, in that order.
    return {
      dispatch: [
        event('open-modal', {
          modalKey: 'spinner',
          info: { title: translate('resources.splitting', 'Splitting resource…') },
        }),
      ],
      channelMessages: [
        {
          command: [
            'resource-split-request',
            { ...split, topic, stripIds: [...split.stripIds], name: split.name.trim(), requestId: newId() },
          ],
          onSuccess: event('resource-was-split'),
          onFailure: event('resource-not-split'),
        },
      ],
    }
  },
  'resource-was-split': (_context, { response }) => ({
    dispatch: [event('close-modal'), event('focus-schedule-entity', { entityId: response?.resourceId })],
  }),
  'resource-not-split': ({ translate }, { error, told }) => ({
    dispatch: [
      event('close-modal'),
      ...(told
        ? []
        : [
            event('add-toast', {
              kind: 'error',
              text:
                error?.code === 'offline'
                  ? translate('resources.split-offline', 'Reconnect before splitting the resource.')
                  : (error?.message ?? translate('resources.not-split', 'The resource could not be split.')),
            }),
          ]),
    ],
  }),
})
