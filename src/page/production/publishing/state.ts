import { at, defineSubscriptions, type Subscribe } from '#page/core'
import { remoteQuery } from '#protocol'
import type { PublishDialog } from './types'

/** Cast and sets that nobody has tagged, each once; the sets stand first. */
function missingTags(subscribe: Subscribe): PublishDialog['missingTags'] {
  const sets = new Set(subscribe('breakdown-tags').flatMap(({ id, kind }) => (kind === 'tag/set' ? [id] : [])))
  const found = new Map<string, PublishDialog['missingTags'][number]>()
  for (const [sceneId, { suggestions }] of subscribe('breakdown')?.scenes ?? [])
    for (const suggestion of suggestions)
      if (!found.has(suggestion.key)) found.set(suggestion.key, { sceneId, suggestion })
  const isSet = ({ suggestion }: PublishDialog['missingTags'][number]) => Number(sets.has(suggestion.category))
  return [...found.values()].toSorted((a, b) => isSet(b) - isSet(a))
}

export const subscriptions = defineSubscriptions({
  'schedule-info': (projectId, draftId) => remoteQuery('schedule-info', projectId, draftId),
  'publish-choices': () => at('ui', 'publishDialog'),
  'publishing?': () => at('ui', 'publishing'),
  'publish-dialog': () => (subscribe) => {
    const choices = subscribe('publish-choices')
    const scriptId = subscribe('current-script-id')
    const projectId = subscribe('current-project-id')
    if (!choices || scriptId === undefined) return undefined
    const draftId = subscribe('current-draft-id')
    const info = projectId && draftId ? subscribe('schedule-info', projectId, draftId) : undefined
    const { scriptCount = 1, episodes = {}, boards = [], respelled = {} } = info ?? {}
    const untagged = missingTags(subscribe)
    const known = episodes[scriptId]
    const asksEpisode = scriptCount > 1 && known === undefined
    const episode = choices.episode ?? known ?? Math.max(0, ...Object.values(episodes)) + 1
    const main = boards.find((board) => board.main) ?? boards[0]
    const offersBoards = scriptCount > 1 && episode > 1 && main !== undefined
    const isLoading = !info && !choices.infoFailed && projectId !== undefined
    return {
      status: subscribe('publishing?')
        ? 'publishing'
        : choices.isPublished
          ? 'published'
          : isLoading
            ? 'loading'
            : 'ready',
      choices,
      boards,
      asksEpisode,
      episode,
      offersBoards,
      board: choices.updatesBoard
        ? { kind: 'update', boardId: choices.updatedBoardId ?? main?.id }
        : offersBoards
          ? (choices.board ?? { kind: 'existing', boardId: main?.id })
          : { kind: 'none' },
      missingTags: untagged.filter(({ suggestion }) => !respelled[suggestion.key]),
      respelledTags: untagged.flatMap(({ suggestion }) => {
        const taggingId = respelled[suggestion.key]
        return taggingId ? [{ taggingId, suggestion }] : []
      }),
    }
  },
})
