import { orderedBreakdownTags } from '#domain/analysis'
import { sectionsOf } from '#domain/assistant'
import { newId } from '#domain/ids'
import { id, list, oneOf, optional, record, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { startRun, stopRun } from '../assistant/runs'
import { sceneText, tagScene, writeSynopsis } from '../assistant/tagging'
import { translationPieces } from '../assistant/translating'
import { call } from '../call'
import type { Context } from '../context'
import { invalid } from '../refusal'
import { writable } from '../rights'
import type { ScriptRow } from '../store/rows'
import { publishChange } from './sync'

const mostScenes = 3000

/** Into what the things of a production are sorted. */
function categoriesOf({ store }: Context, { projectId }: ScriptRow) {
  const project = projectId && store.find('projects', projectId)
  if (!project) throw invalid('This script belongs to no project.')
  const { tags, tagOrder } = project.info.settings.production
  return orderedBreakdownTags(tags, tagOrder).filter(({ disabled, hidden }) => !disabled && !hidden)
}

/** What the assistant does piece by piece, while everybody writes on. */
export const assistantRunCalls = [
  call('auto-tag', {
    params: record({ topic, sceneIds: optional(upTo(mostScenes, list(id))) }),
    right: writable(),
    run(context, { topic, sceneIds }, { draft, script }) {
      const categories = categoriesOf(context, script)
      const document = context.services.drafts.document(draft.id)
      const scenes = sectionsOf(document).filter(
        ({ id: sceneId }) =>
          document.paragraphs[sceneId]?.kind === 'scene' &&
          !document.paragraphs[sceneId].omitted &&
          (!sceneIds || sceneIds.includes(sceneId)),
      )
      if (scenes.length === 0) throw invalid('There is no scene to tag yet.')
      const pieces = scenes.map((scene) => tagScene(scene.id, scene.number || scene.name, categories))
      return startRun(context, { topic, draft, kind: 'tagging', pieces })
    },
  }),
  call('write-scene-synopsis', {
    params: record({ topic, sceneId: id }),
    right: writable(),
    prepare({ services, accountId }, { sceneId }, { draft }) {
      const document = services.drafts.document(draft.id)
      const scene = sectionsOf(document).find((section) => section.id === sceneId)
      if (!scene || !sceneText(document, scene)) throw invalid('There is no text here yet.')
      const { synopsis: before } = document.paragraphs[sceneId]!
      return services.models.carryOut(accountId, sceneId, async (ask) => ({
        before,
        synopsis: await writeSynopsis(ask, document, scene),
      }))
    },
    run(context, { sceneId }, { draft }, { before, synopsis }) {
      const { services, accountId } = context
      const scene = services.drafts.document(draft.id).paragraphs[sceneId]
      if (!scene) throw invalid('Somebody has deleted this scene.')
      if (scene.synopsis !== before) throw invalid('Somebody has written a synopsis meanwhile.')
      publishChange(context, draft, {
        messageId: newId(),
        accountId,
        baseId: services.drafts.version(draft.id),
        ops: [[['set-fields', { id: sceneId, old: { synopsis: before }, new: { synopsis } }]]],
      })
    },
  }),
  call('auto-translate-scene', {
    params: record({ topic, sceneId: id, languageId: id }),
    right: writable(),
    run(context, { topic, sceneId, languageId }, { draft }) {
      const document = context.services.drafts.document(draft.id)
      const language = document.translationLanguages?.[languageId]
      const scene = sectionsOf(document).find((section) => section.id === sceneId)
      if (!language || !scene) throw invalid('Somebody has deleted this meanwhile.')
      const pieces = translationPieces(document, scene.ids, language, scene.number || scene.name)
      if (pieces.length === 0) throw invalid('Everything in this scene is translated already.')
      return startRun(context, { topic, draft, kind: 'translation', pieces })
    },
  }),
  call('stop-ai-run', {
    params: record({ topic, kind: oneOf('tagging', 'translation') }),
    right: writable(),
    run: (context, { kind }, { draft }) => stopRun(context, { draft, kind }),
  }),
]
