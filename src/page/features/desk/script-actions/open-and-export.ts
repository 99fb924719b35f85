/*
 * Leads from a script to one of its drafts, for export or from an address. Export switches the
 * topic first and hands on 'export-once-loaded', which leaves the opening of the dialog in
 * ui.afterLoadEvents.
 */
import { defineEvents, event, set } from '#page/core'
import { scriptOf } from './change-script'
import { draftToOpen } from './draft-to-open'

export const events = defineEvents({
  /** The dialog needs the document: it opens first. */
  'export-script': ({ db }, { scriptId }) => {
    const script = scriptOf(db, scriptId)
    if (!script) return undefined
    const topic = ['drafts', draftToOpen(script, db.currentAccount?.userSettings.lastEditedDraft)] as const
    return { dispatch: [event('switch-topic', { topic, dispatch: [event('export-once-loaded')] })] }
  },
  'open-script-of-address': ({ db }, { scriptId }) => {
    const script = scriptOf(db, scriptId)
    // Only an address still on 'scripts' is led on; a script that isn't known leads to the desk.
    if (db.topic[0] !== 'scripts') return undefined
    return { dispatch: [event('switch-topic', { topic: script ? ['drafts', script.mainDraftId] : ['desk'] })] }
  },
  'export-once-loaded': () => ({
    dbUpdates: [set(['ui', 'afterLoadEvents'], [event('open-export-dialog', {})])],
  }),
})
