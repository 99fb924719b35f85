import type { PendingNavigation } from '../initial-app-db'
import { logger } from '../log'
import { set } from '../places'
import { defineEffects, defineEvents, type TopicOptions } from '../registries'
import { type AppDb, type EffectsMap, type EventContext, event, type Topic } from '../types'
import { whenQuiet } from '../when-quiet'
import { documentTopicKinds, sessionTopicKinds } from './paths'

const log = logger('topics')

declare module '../types' {
  interface UiState {
    /** A window for one look; it leaves no trace. */
    ephemeralWindow?: boolean
  }
  interface Effects {
    /** Address and history; loads nothing. */
    navigate: { path: string; topic: Topic; replace?: boolean }
    urlQuery: readonly { key: string; value?: string }[]
    /** Frees what the page remembers of a document that has been left. */
    tidyState: true
  }
  interface Events {
    /** The one way in which a window comes to show something else. */
    'switch-topic': {
      topic: Topic
      init?: boolean
      force?: boolean
      newWindow?: boolean
      /** Appended to the new window's address. */
      urlSuffix?: string
      /** Where in it somebody was. */
      place?: PendingNavigation
      /** To the previous topic, when that was on the desk. */
      back?: boolean
      noOfflineCache?: boolean
      handsOver?: boolean
      /** The desktop program has approved this switch. */
      appOk?: boolean
      dispatch?: readonly AppEvent[]
      onSuccess?: AppEvent
    }
    'topic-changed': NoParams
    'topic-entered': { topic: Topic }
    'set-url-query': { key: string; value?: string }
  }
}

const sameTopic = (a: Topic | undefined, b: Topic) =>
  a?.length === b.length && b.every((part, index) => part === a[index])

/** Joins what two sources want to happen; lists are strung together, single values of the later one win. */
export function mergeEffects(...maps: (EffectsMap | undefined)[]): EffectsMap {
  const merged: Record<string, unknown> = {}
  for (const map of maps)
    for (const [key, value] of Object.entries(map ?? {})) {
      const earlier = merged[key]
      merged[key] = Array.isArray(earlier) && Array.isArray(value) ? [...earlier, ...value] : (value ?? earlier)
    }
  return merged as EffectsMap
}

const rememberable = (topic: Topic) => !sessionTopicKinds.has(topic[0]) && topic[0] !== 'reviews-pre'

/** The browser's way back doesn't lead to a sign-in or a welcome that somebody has behind them. */
const isPassed = ({ topic: [from], currentAccount }: AppDb, [to]: Topic) =>
  currentAccount !== undefined && from !== to && sessionTopicKinds.has(from)

function enter(context: EventContext, topic: Topic, options: TopicOptions): EffectsMap {
  const effects = context.registry('enterTopic')[topic[0]]
  if (!effects) throw new Error(`nobody enters topics of the kind '${topic[0]}'`)
  return effects(context, topic, options)
}

/** An address that was copied in part or written by hand. */
const nothingHere = ({ translate }: EventContext, [, name]: Topic): EffectsMap => ({
  dbUpdates: [
    set(['fatalError'], {
      message: `no page is called '${name}'`,
      title: translate('topics.unknown', 'Page not found'),
      text: translate('topics.unknown-text', 'Nothing is kept at this address. It may have been copied incompletely.'),
    }),
  ],
})

export const events = defineEvents({
  'switch-topic': (context, params) => {
    const { db } = context
    const { init, force, newWindow, appOk, urlSuffix = '', onSuccess, noOfflineCache, handsOver } = params
    const back = params.back && (db.previousTopic?.[0] === 'desk' || db.previousTopic?.[0] === 'scripts')
    const topic = back ? db.previousTopic! : params.topic
    log.info(`${db.topic.join('/')} -> ${topic.join('/')}`, { init, force, appOk })

    if (topic[0] === 'drafts' && !topic[1])
      return {
        dispatch: [
          event('add-toast', { kind: 'error', text: context.translate('topics.no-draft', 'Failed to load Draft') }),
          event('switch-topic', { topic: ['desk'], force: true }),
        ],
      }
    const settings = topic[0] === 'desk' && (topic[1] === 'account' || topic[1] === 'settings')
    if (settings && !newWindow)
      return {
        dispatchAfter: [
          event('switch-topic', {
            ...params,
            topic: ['desk'],
            back: false,
            force: true,
            dispatch: [...(params.dispatch ?? []), event('open-settings', { page: 'account' })],
          }),
        ],
      }
    if (db.env.desktop && !appOk) return { nativeBridge: [['switch-topic', params]] }
    if (newWindow) {
      const path = enter(context, topic, {}).navigate?.path ?? '/'
      return { openWindow: { url: path + urlSuffix, target: '_blank' } }
    }
    const changed = !sameTopic(db.topic, topic)
    if (!changed && !init && !force && !appOk) return onSuccess ? { dispatchAfter: [onSuccess] } : undefined

    if (topic[0] === 'unknown') return nothingHere(context, topic)
    const options = { init, force, noOfflineCache, handsOver }
    const entering = enter(context, topic, options)
    return mergeEffects(
      { windowTitle: db.env.appName },
      init ? undefined : context.registry('leaveTopic')[db.topic[0]]?.(context, topic, options),
      {
        ...entering,
        navigate: entering.navigate && {
          ...entering.navigate,
          replace: init || entering.navigate.replace || isPassed(db, topic),
        },
      },
      {
        dispatch: [
          ...(params.dispatch ?? []),
          event('topic-changed'),
          ...(changed || init ? [event('topic-entered', { topic })] : []),
        ],
        dbUpdates: [
          set(['previousTopic'], db.topic),
          set(['topic'], topic),
          ...(params.place ? [set(['pendingNavigation'], params.place)] : []),
        ],
        storage: rememberable(topic) && !db.ui.ephemeralWindow ? { current: { 'last-topic': topic } } : undefined,
        dispatchAfter: onSuccess && [onSuccess],
      },
    )
  },
  'topic-changed': () => undefined,
  'topic-entered': ({ db }) =>
    db.previousTopic && documentTopicKinds.has(db.previousTopic[0]) ? { tidyState: true } : undefined,
  'set-url-query': (_context, change) => ({ urlQuery: [change] }),
})

export const effects = defineEffects({
  tidyState: ({ subscriptions }) => whenQuiet(() => subscriptions.tidy()),
  navigate: (_system, { path, topic, replace }) => {
    if (replace) history.replaceState({ topic }, '', path)
    else if (path !== location.pathname) history.pushState({ topic }, '', path)
    else history.replaceState({ topic }, '', path)
  },
  urlQuery: (_system, changes) => {
    const url = new URL(location.href)
    for (const { key, value } of changes) {
      if (value === undefined) url.searchParams.delete(key)
      else url.searchParams.set(key, value)
    }
    history.replaceState(history.state, '', url)
  },
})
