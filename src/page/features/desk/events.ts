import { set } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap } from '#page/core'
import { folderView } from './folder-view'
import type { DeskSection, ListSettings } from './types'

const setListing = (section: DeskSection, setting: keyof ListSettings, value: unknown): EffectsMap => ({
  dbUpdates: [set(['deskUi', 'listSettings', section, setting], value)],
})

/** The address may name a project before the page knows of it: now it is there, or it never will be. */
function showProject(db: AppDb): EffectsMap {
  const { projectId, folderView: shown } = db.deskUi ?? {}
  const missing = projectId !== undefined && !db.projects?.[projectId]
  return missing
    ? { dispatch: [['switch-topic', { topic: ['desk', 'projects'] }]] }
    : { dbUpdates: [set(['deskUi', 'folderView'], folderView(db, projectId, shown?.folderId))] }
}

export const events = defineEvents({
  'fetch-desk': (_context, { force, maxAge }) => ({
    remoteFetches: [{ query: ['desk'], cachePath: ['deskData'], force, maxAge, onSuccess: ['desk-loaded'] }],
  }),
  'desk-loaded': ({ db }) => showProject(db),

  'set-desk-search': (_context, { section, text }) => setListing(section, 'search', text),
  'set-desk-tab': (_context, { section, tab }) => setListing(section, 'tab', tab),
  'set-desk-sort': (_context, { section, sort }) => setListing(section, 'sort', sort),
  'set-desk-view': (_context, { section, view }) => setListing(section, 'view', view),
})
