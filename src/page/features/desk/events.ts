import {
  at,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  mergeEffects,
  saveSetting,
  set,
  setFields,
  setting,
  userSetting,
} from '#page/core'
import { isOwnWork } from '#page/sync'
import { remoteQuery } from '#protocol'
import { isDesk } from './routes'
import type { DeskSection, ListSettings } from './types'

const setListing = (section: DeskSection, settings: Partial<ListSettings>): EffectsMap => ({
  dbUpdates: setFields(at('deskUi', 'listSettings', section), settings),
})

/**
 * The address may name a project or a folder before the page knows of it: now it is there, or it never will be. Whoever
 * is in a document hears of that when they come back.
 */
function leaveMissing({ db, translate }: EventContext): EffectsMap {
  const { deskUi: { projectId, folderId } = {}, projects, folders, topic } = db
  if (!isDesk(topic)) return {}
  if (projectId !== undefined && !projects?.[projectId]) {
    const text = translate('projects.gone', 'This project was deleted, or it is no longer shared with you.')
    return {
      dispatch: [event('switch-topic', { topic: ['desk', 'projects'] }), event('add-toast', { kind: 'info', text })],
    }
  }
  return projectId !== undefined && folderId !== undefined && !folders?.[folderId]
    ? { dispatch: [event('switch-topic', { topic: ['desk', 'projects', projectId] })] }
    : {}
}

/** Whoever came by the address of a draft has something else to load first. */
const restOfPage = 3000

/** Scripts that nobody opened for long lie in the archive; the writer is told once. */
const tellOfArchive = ({ db, translate }: EventContext): EffectsMap =>
  userSetting(db, setting('scriptsArchivedNotice'))
    ? {
        dispatch: [
          event('open-prompt', {
            message: translate('desk.archived', 'Your scripts were archived due to inactivity'),
            info: translate(
              'desk.archived-text',
              'To access them, please find them in the Archive tab and unarchive them. This might take a few minutes per script.',
            ),
            noCancel: true,
            okLabel: translate('desk.continue', 'Continue'),
            okEvent: saveSetting(setting('scriptsArchivedNotice')),
          }),
        ],
      }
    : {}

export const events = defineEvents({
  'fetch-desk': (_context, how) => ({
    remoteFetches: [{ ...remoteQuery('desk'), ...how, onSuccess: event('desk-loaded') }],
  }),
  'fetch-desk-later': ({ db }) =>
    db.deskData || !db.currentAccount || db.currentAccount.guest
      ? undefined
      : { dispatch: [{ event: event('fetch-desk', {}), delayMs: restOfPage }] },
  'desk-loaded': (context) =>
    mergeEffects(leaveMissing(context), isDesk(context.db.topic) ? tellOfArchive(context) : {}, {
      dispatch: context.db.pendingNavigation?.settings === undefined ? [] : [event('open-linked-settings')],
    }),

  /** Others may delete what is on show. What this browser remembers of the desk may be too old to say so. */
  'leave-missing': (context) =>
    context.read('fetch-state', 'desk')?.receivedAt === undefined ? undefined : leaveMissing(context),

  'look-for-unsynced-work': () => ({
    localDb: [{ query: ['db/read-all-wips', {}], onSuccess: event('unsynced-work-found', {}) }],
  }),
  'unsynced-work-found': ({ db }, { value = [] }) => {
    const own = value.filter((work) => work.topic[0] === 'drafts' && isOwnWork(db, work))
    return {
      dbUpdates: [
        set(
          ['deskUi', 'unsyncedDraftIds'],
          own.flatMap(({ topic }) => topic[1] ?? []),
        ),
      ],
      dispatch: own.length > 0 ? [event('send-left-work')] : [],
    }
  },

  'set-desk-search': (_context, { section, text }) => setListing(section, { search: text }),
  'set-desk-tab': (_context, { section, tab }) => setListing(section, { tab }),
  'set-desk-sort': (_context, { section, sort }) => setListing(section, { sort }),
  'set-desk-view': ({ read }, { section, view }) =>
    mergeEffects(
      setListing(section, { view }),
      // The status board has no tab for the archive.
      view === 'kanban' && read('list-settings', section).tab === 'archived' ? setListing(section, { tab: 'all' }) : {},
    ),
})
