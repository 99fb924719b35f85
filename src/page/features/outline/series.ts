import type { Id } from '#domain/ids'
import type { Act } from '#domain/outline'
import { defineSubscriptions, type ViewContext } from '#page/core'
import type { CreateScriptRequest } from '#protocol'

declare module '#page/core' {
  interface Subscriptions {
    /** The open document tells a whole series: it has no pages, and its acts are episodes. */
    'series-bible?': () => boolean
    'bible-episodes': () => readonly Act[]
  }
  interface Events {
    /** Of one episode, named by its first beat, or of all. */
    'create-episode-scripts': { episodeId?: Id }
    'make-episode-scripts': { episodeId?: Id }
    /** `last`: how many there are by then. */
    'create-episode-script': { request: CreateScriptRequest; number: number; last?: number }
    'episode-script-made': { scriptId: Id; number: number; last?: number }
    'episode-script-failed': { title: string }
  }
}

/** What a column of the board is called that has no name of its own. */
export const actLabel = (
  { subscribe, translate }: Pick<ViewContext, 'subscribe' | 'translate'>,
  { name }: Pick<Act, 'name'>,
  index: number,
): string =>
  name ??
  (subscribe('series-bible?')
    ? translate('outline.episode', 'Episode %1', [index + 1])
    : translate('outline.act', 'Act %1', [index + 1]))

export const subscriptions = defineSubscriptions({
  'series-bible?': () => (subscribe) => subscribe('current-script')?.settings.seriesBible === true,
  'bible-episodes': () => (subscribe) => (subscribe('series-bible?') ? subscribe('board').acts : []),
})
