import type { Id } from '#domain/ids'
import { episodeDocument } from '#domain/outline'
import { type AppEvent, defineEvents, event, type Subscribe, type Translate } from '#page/core'

const madeAll = (translate: Translate, count: number): AppEvent[] => [
  event('fetch-desk', { force: true }),
  event('add-toast', {
    kind: 'success',
    duration: 3000,
    text:
      count === 1
        ? translate('series.made-one', 'The script is in the project')
        : translate('series.made', '%1 scripts are in the project', [count]),
  }),
]

/** Whether the project has a script of one of the episodes already. */
function isMadeAgain(read: Subscribe, episodeId: Id | undefined): boolean {
  const projectId = read('current-script')?.projectId
  const numbers = read('bible-episodes').flatMap(({ beats }, index) =>
    episodeId === undefined || beats[0] === episodeId ? [index + 1] : [],
  )
  return read('desk-scripts').some(
    (script) =>
      projectId !== undefined &&
      script.projectId === projectId &&
      !script.archived &&
      numbers.includes(script.settings.episode ?? 0),
  )
}

export const events = defineEvents({
  'create-episode-scripts': ({ read, translate }, { episodeId }) => {
    const count = episodeId ? 1 : read('bible-episodes').length
    if (count === 0) return undefined
    if (!read('sync-state').settled) {
      const text = translate('series.not-synced', 'Please try again after syncing')
      return { dispatch: [event('open-prompt', { message: text, info: text })] }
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
        event('open-prompt', {
          message: translate('series.create', 'Create episode script?'),
          info: isMadeAgain(read, episodeId)
            ? `${info} ${translate('series.again', 'Scripts that were created before stay beside the new ones.')}`
            : info,
          okLabel: translate('series.create-ok', 'Create'),
          okEvent: event('make-episode-scripts', episodeId ? { episodeId } : {}),
        }),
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
        ({ beats, title, number }, index): AppEvent =>
          event('create-episode-script', {
            request: {
              id: newId(),
              edition: db.appId,
              meta: { title },
              document: episodeDocument(db, beats),
              ...(projectId && { projectId }),
            },
            number,
            ...(index === episodes.length - 1 && { last: episodes.length }),
          }),
      ),
    }
  },
  'create-episode-script': (_context, { request, number, last }) => ({
    webRequest: {
      method: 'POST',
      path: '/scripts',
      params: request,
      onSuccess: event('episode-script-made', { scriptId: request.id ?? '', number, ...(last && { last }) }),
      onFailure: event('episode-script-failed', { title: request.meta.title ?? '' }),
    },
  }),
  'episode-script-made': ({ translate }, { scriptId, number, last }) => ({
    dispatch: [
      event('update-script-settings', { scriptId, changes: [[['episode'], number]] }),
      ...(last ? madeAll(translate, last) : []),
    ],
  }),
  'episode-script-failed': ({ translate }, { title }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: translate('series.failed', 'The script of "%1" could not be created.', [title]),
      }),
    ],
  }),
})
