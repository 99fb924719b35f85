import { newParagraph, orderIds, paragraphsOfOrder } from '#domain/document'
import { defineEvents, defineFeature, defineSubscriptions } from '#page/core'
import { Boards } from './boards'
import './types'

const boards = ['document', 'production', 'boards']

/** The shooting schedule of a project. */
export const schedule = defineFeature({
  name: 'schedule',
  events: defineEvents({
    'open-schedule': () => undefined,
    'create-schedule-version': ({ db }, { name }) => ({
      docOps: [
        [
          'insert-paragraphs-after',
          {
            orderPath: boards,
            after: orderIds(db, boards).at(-1),
            paragraphs: [newParagraph('schedule/board', { label: { text: name }, inbox: [], days: [], views: [] })],
          },
        ],
      ],
    }),
  }),
  subscriptions: defineSubscriptions({
    'schedule-boards': () => (subscribe) => paragraphsOfOrder({ document: subscribe('document')! }, boards),
  }),
  workspaceParts: { boards: { for: 'schedule', place: 'center', order: 10, view: Boards } },
})
