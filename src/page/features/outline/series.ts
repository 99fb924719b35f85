import type { Id } from '#domain/ids'
import { type Act, episodeDocument } from '#domain/outline'
import { type AppEvent, defineEvents, defineSubscriptions, type Translate, type ViewContext } from '#page/core'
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

const madeAll = (translate: Translate, count: number): AppEvent[] => [
  ['fetch-desk', { force: true }],
  [
    'add-toast',
    {
      kind: 'success',
      duration: 3000,
      text:
        count === 1
          ? translate('series.made-one', 'The script is in the project')
          : translate('series.made', '%1 scripts are in the project', [count]),
    },
  ],
]

export const events = defineEvents({
  'create-episode-scripts': ({ read, translate }, { episodeId }) => {
    const count = episodeId ? 1 : read('bible-episodes').length
    if (count === 0) return undefined
    if (!read('sync-state').settled) {
      const text = translate('series.not-synced', 'Please try again after syncing')
      return { dispatch: [['open-prompt', { message: text, info: text }]] }
    }
    const info =
      count === 1
        ? translate(
            'series.create-one',
            "We will create a script for this episode with the corresponding plot outline and the bible's format pre-configured. This cannot be undone.",
          )
        : translate(
            'series.create-all',
            "We will create %1 scripts for %1 episodes with the corresponding plot outline and the bible's format pre-configured. This cannot be undone.",
            [count],
          )
    return {
      dispatch: [
        [
          'open-prompt',
          {
            message: translate('series.create', 'Create episode script?'),
            info,
            okLabel: translate('series.create-ok', 'Create'),
            okEvent: ['make-episode-scripts', episodeId ? { episodeId } : {}],
          },
        ],
      ],
    }
  },
  'make-episode-scripts': ({ db, read, newId, translate }, { episodeId }) => {
    const projectId = read('current-script')?.projectId
    const episodes = read('bible-episodes')
      .map(({ name, beats }, index) => ({
        beats,
        number: index + 1,
        title: name ?? translate('outline.episode', 'Episode %1', [index + 1]),
      }))
      .filter(({ beats }) => episodeId === undefined || beats[0] === episodeId)
    return {
      dispatch: episodes.map(
        ({ beats, title, number }, index): AppEvent => [
          'create-episode-script',
          {
            request: {
              id: newId(),
              edition: db.appId,
              meta: { title },
              document: episodeDocument(db, beats),
              ...(projectId && { projectId }),
            },
            number,
            ...(index === episodes.length - 1 && { last: episodes.length }),
          },
        ],
      ),
    }
  },
  'create-episode-script': (_context, { request, number, last }) => ({
    webRequest: {
      method: 'POST',
      path: '/scripts',
      params: request,
      onSuccess: ['episode-script-made', { scriptId: request.id ?? '', number, ...(last && { last }) }],
      onFailure: ['episode-script-failed', { title: request.meta.title ?? '' }],
    },
  }),
  'episode-script-made': ({ translate }, { scriptId, number, last }) => ({
    dispatch: [
      ['update-script-settings', { scriptId, changes: [[['episode'], number]] }],
      ...(last ? madeAll(translate, last) : []),
    ],
  }),
  'episode-script-failed': ({ translate }, { title }) => ({
    dispatch: [
      [
        'add-toast',
        { kind: 'error', text: translate('series.failed', 'The script of "%1" could not be created.', [title]) },
      ],
    ],
  }),
})
