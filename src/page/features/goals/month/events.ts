import { documentTitle } from '#domain/document'
import { defineEvents, event, saveSetting, set, setting, uiValue } from '#page/core'
import { namesakeHints } from '#page/kit'
import { remoteQuery } from '#protocol'

const choice = 'writing-month-document'
const mostOffered = 5

export const events = defineEvents({
  'choose-writing-month-document': ({ read, translate }) => {
    const name = read('writing-month')?.name ?? translate('month.name', 'Writing Month')
    const scripts = read('desk-scripts').filter(({ archived, settings }) => !archived && !settings.schedule)
    const create = event('create-writing-month-document')
    if (scripts.length === 0)
      return {
        dispatch: [
          event('open-prompt', {
            message: translate('month.create-question', 'Do you want to create a new document for %1?', [name]),
            okLabel: translate('month.create', 'Create'),
            okEvent: create,
          }),
        ],
      }
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('month.choose', 'Choose your document to mark as %1', [name]),
          info: translate(
            'month.choose-text',
            "You can also do this on the desk by clicking on the '...' menu in a document. This can always be changed later the same way.",
          ),
          valueKey: choice,
          select: {
            placeholder: translate('month.choose-document', 'Choose a document'),
            options: scripts
              .toSorted((a, b) => b.lastUpdated - a.lastUpdated)
              .slice(0, mostOffered)
              .map((script) => [documentTitle(script, { translate }), script.id] as const),
            descriptions: namesakeHints(scripts, translate),
            required: true,
          },
          buttons: [{ label: translate('month.create-new', 'Create a new document'), event: create }],
          okLabel: translate('month.choose-ok', 'Choose'),
          okEvent: event('mark-writing-month-document', {}),
        }),
      ],
    }
  },
  'mark-writing-month-document': ({ db }, { scriptId = uiValue(db, choice) }) =>
    scriptId === undefined
      ? undefined
      : {
          backendRequests: [
            {
              request: ['mark-writing-month-document', { scriptId }],
              onSuccess: event('writing-month-marked'),
              onFailure: event('writing-month-not-marked'),
            },
          ],
        },
  'writing-month-marked': () => ({
    remoteFetches: [{ ...remoteQuery('writing-month'), force: true }],
    dispatch: [saveSetting(setting('goals', 'cardHidden'), false)],
  }),
  'writing-month-not-marked': ({ translate }, { error }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('month.not-marked', 'This document could not be chosen.'),
      }),
    ],
  }),
  'create-writing-month-document': ({ now }) => ({
    dbUpdates: [set(['deskUi', 'monthDocumentWantedAt'], now)],
    dispatch: [event('open-new-script-dialog', {})],
  }),
})
