/*
 * Derives what the publish dialog shows from the choices in the UI state, the document and the
 * schedule info of the server. The dialog's subscription is where it all meets: it reads the raw
 * choices, fills the gaps with proposals and takes the untagged elements from a subscription of
 * their own. It withholds the project id from both lookups until the choices say isInformed, so
 * older schedule info isn't used before that.
 */
import { breakdownOf, respellOps, type SuggestionInScene } from '#domain/breakdown'
import { applyOps } from '#domain/operations'
import { at, defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'
import './types'

export const subscriptions = defineSubscriptions({
  'schedule-info': (projectId, draftId) => remoteQuery('schedule-info', projectId, draftId),
  'publish-choices': () => at('ui', 'publishDialog'),
  'publishing?': () => at('ui', 'publishing'),
  'missing-tags': (projectId, draftId) => (subscribe) => {
    const document = subscribe('document')
    if (!document) return []
    const categories = subscribe('named-categories')
    const { respellings = [] } = (projectId && draftId && subscribe('schedule-info', projectId, draftId)) || {}
    // Respellings are applied before the breakdown is taken, so that an element which was merely
    // renamed isn't listed as missing.
    const respelled = applyOps({ document }, respellOps(document, respellings)).document!
    const found = new Map<string, SuggestionInScene>()
    for (const [sceneId, { suggestions }] of breakdownOf(respelled, categories).scenes)
      for (const suggestion of suggestions)
        if (!found.has(suggestion.key)) found.set(suggestion.key, { sceneId, suggestion })
    // toSorted is stable: sets move to the front, and within both groups the order in which the
    // scenes named them stays.
    const isSet = ({ suggestion }: SuggestionInScene) => Number(suggestion.category === categories.set)
    return [...found.values()].toSorted((a, b) => isSet(b) - isSet(a))
  },
  'publish-dialog': () => (subscribe) => {
    const choices = subscribe('publish-choices')
    const scriptId = subscribe('current-script-id')
    const projectId = subscribe('current-project-id')
    if (!choices || scriptId === undefined) return undefined
    const draftId = subscribe('current-draft-id')
    const informedId = choices.isInformed ? projectId : undefined
    const info = informedId && draftId ? subscribe('schedule-info', informedId, draftId) : undefined
    const { scriptCount = 1, episodes = {}, boards = [], respellings = [] } = info ?? {}
    const known = episodes[scriptId]
    const asksEpisode = scriptCount > 1 && known === undefined
    // A choice wins, then the known number, then one more than the highest: episodes 1 and 4
    // propose 5. The 0 makes the proposal 1 when no episode is known.
    const episode = choices.episode ?? known ?? Math.max(0, ...Object.values(episodes)) + 1
    const main = boards.find((board) => board.main) ?? boards[0]
    const offersBoards = scriptCount > 1 && episode > 1 && main !== undefined
    // Without a project there is no answer to wait for, and a failed request ends the wait too, so
    // neither keeps the dialog loading.
    const isLoading = !choices.isInformed && !choices.infoFailed && projectId !== undefined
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
      missingTags: subscribe('missing-tags', informedId, draftId),
      respellings,
    }
  },
})
