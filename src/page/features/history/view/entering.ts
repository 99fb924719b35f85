import type { Id } from '#domain/ids'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  dissoc,
  type EffectsMap,
  event,
  type Feature,
  paramsOf,
  type System,
  set,
  type Topic,
  type TopicEffects,
  topicPath,
} from '#page/core'
import type { ConnectionEffects } from '#page/sync'
import { survivingUi } from '../../drafts'
import { isVersionTopic } from '../versions-of-topic'

const shownDraft = ({ topic }: AppDb) => (isVersionTopic(topic) ? topic[2] : topic[1])

/** The sheet keeps what it shows, and its place, until another version of the same draft has come. */
function keptSheet(db: AppDb, draftId: Id): Pick<AppDb, 'document'> & { ui: Partial<AppDb['ui']> } {
  if (shownDraft(db) !== draftId || !db.document) return { ui: {} }
  const { analysis, pagePositions, viewportState, draft } = db.ui
  return { document: db.document, ui: { analysis, pagePositions, viewportState, draft } as Partial<AppDb['ui']> }
}

/** Followed from before it is read, so that nothing others write falls between the two. */
export const askForCurrent = (topic: Topic, requestId: Id): EffectsMap => ({
  channelMessages: [
    { command: ['watch-topic', { topic: ['drafts', topic[2]!] }], onFailure: event('noop') },
    {
      command: ['open-draft', { topic: ['drafts', topic[2]!], requestId }],
      onSuccess: event('current-draft-read', { topic }),
      onFailure: event('version-not-loaded', { topic }),
    },
  ],
})

export const enterVersion: TopicEffects = ({ db, newId }, topic) => {
  const [kind, id, draftId] = topic as readonly [string, Id, Id]
  const { document, ui } = keptSheet(db, draftId)
  const list = db.draftSnapshots?.[draftId]
  const comparesNow = kind === 'snapshots/compare-current'
  return {
    navigate: { path: topicPath(topic), topic },
    dbUpdates: [
      set(['ui'], { ...survivingUi(db.ui), draft: { id: draftId }, ...ui, readOnly: true, loading: 'draft-load' }),
      set(['document'], document),
      set(['syncSession'], undefined),
      ...(comparesNow ? [dissoc(['historyChanges', id], 'now')] : []),
      // It is older than the version.
      ...(list && !list.byId[id] ? [dissoc(['draftSnapshots'], draftId)] : []),
    ],
    // A page that has just come has no line yet; `versionOnline` comes back here with one.
    ...(comparesNow && db.env.connected && askForCurrent(topic, newId())),
  }
}

/** Whoever comes next clears what it doesn't go on showing. */
export const leaveVersion: TopicEffects = ({ db: { topic, env } }) => {
  const draft: Topic = ['drafts', topic[2]!]
  const wasFollowed = topic[0] === 'snapshots/compare-current' && env.connected
  return {
    dbUpdates: [set(['document'], undefined)],
    channelMessages: wasFollowed ? [{ command: ['unwatch-topic', { topic: draft }], onFailure: event('noop') }] : [],
  }
}

/** Older versions don't change; what is still missing is asked for again, and the present one may be another. */
export const versionOnline: ConnectionEffects = ({ db: { topic, ui } }) => {
  if (ui.loading !== 'done') return { dispatch: [event('switch-topic', { topic, force: true })] }
  return { dispatchAfter: [event('read-current-draft')] }
}

export function followOthers(system: System, arrived: AppEvent): void {
  const { topic, ui } = system.db
  const change = paramsOf(arrived, 'remote-ops-message')
  const isFollowed = change && topic[0] === 'snapshots/compare-current' && change.topic[1] === topic[2]
  if (isFollowed && ui.versionView) system.dispatch(event('current-draft-changed'))
}

/** Whatever a view waits for, it goes on when that has come. */
export const pathWatchers = {
  'version-records': {
    paths: [
      at('topic'),
      at('draftSnapshots'),
      at('draftInfo'),
      at('scripts'),
      at('snapshots'),
      at('historyChanges'),
      at('ui', 'versionView'),
    ],
    event: event('version-records-came'),
  },
} satisfies Feature['pathWatchers']

export const events = defineEvents({
  // What shows versions comes later than the page: it isn't fetched for a draft.
  'version-records-came': ({ db: { topic } }) =>
    isVersionTopic(topic) ? { dispatchAfter: [event('load-version')] } : undefined,
})
