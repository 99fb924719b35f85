import { defineEvents, event, set } from '#page/core'

/** The server's clock and this one may differ so much. */
const tolerance = 60_000

/** Every script that is opened asks this, so it is there from the start. */
export const events = defineEvents({
  'mark-new-month-document': ({ db, read }) => {
    const wantedAt = db.deskUi?.monthDocumentWantedAt
    const script = read('current-script')
    return wantedAt !== undefined && script && script.createdAt > wantedAt - tolerance
      ? {
          dbUpdates: [set(['deskUi', 'monthDocumentWantedAt'], undefined)],
          dispatch: [event('mark-writing-month-document', { scriptId: script.id })],
        }
      : undefined
  },
})
