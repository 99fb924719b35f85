/*
 * Toggles a script's pin in a copy of the pinned ids and saves the whole set.
 */
import { defineEvents, saveSetting, setting } from '#page/core'

export const events = defineEvents({
  'toggle-pin-script': ({ read }, { scriptId }) => {
    const pinned = new Set(read('pinned-script-ids'))
    // Set.delete answers true if the id was there, so only a missing one is added.
    if (!pinned.delete(scriptId)) pinned.add(scriptId)
    return { dispatch: [saveSetting(setting('pinnedScripts'), pinned)] }
  },
})
