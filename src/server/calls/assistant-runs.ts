import { orderedBreakdownTags } from '#domain/analysis'
import {
  type LiveEdit,
  liveEdit,
  type OutlineItem,
  ownWords,
  requestText,
  sectionsOf,
  setOutlineItems,
  styleGuide,
  takeBackEdit,
} from '#domain/assistant'
import { mapTexts, paragraphPlainText, richTextOf, wholePlainText } from '#domain/document'
import { assistantAccountId, newId } from '#domain/ids'
import { completeOps, invertOps, type ParagraphOp, textDifferences } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Id, Version } from '#protocol'
import { id, list, on, oneOf, optional, record, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { writable } from '../access'
import { OtherAnswer } from '../assistant/models'
import { adviseOnOutline } from '../assistant/outline'
import { editSpeeches } from '../assistant/paragraph-edits'
import { filmOf, pictureOf, putBehind, showFilm } from '../assistant/pictures'
import { startRun, stopRun } from '../assistant/runs'
import { sceneText, tagScene, writeSynopsis } from '../assistant/tagging'
import { translationPieces } from '../assistant/translating'
import { call } from '../call'
import type { Context } from '../context'
import { invalid } from '../refusal'
import type { DraftRow, ScriptRow } from '../store/rows'
import { isOccupied } from '../sync/carets'
import { publishChange } from '../sync/publish'
import { checks, request } from './assistant'

const mostScenes = 3000

/** Into what the things of a production are sorted. */
function categoriesOf({ store }: Context, { projectId }: ScriptRow) {
  const project = projectId && store.find('projects', projectId)
  if (!project) throw invalid('This script belongs to no project.')
  const { tags, tagOrder } = project.info.settings.production
  return orderedBreakdownTags(tags, tagOrder).filter(({ disabled, hidden }) => !disabled && !hidden)
}

const keepEdits = (edits: Record<Id, LiveEdit | undefined>): ParagraphOp[] => [
  [
    'set-fields',
    { old: {}, new: Object.fromEntries(Object.entries(edits).map(([id, edit]) => [keyText(['liveEdits', id]), edit])) },
  ],
]

/** Answers the version that comes of it. */
const changeAsAssistant = (context: Context, draft: DraftRow, ops: readonly ParagraphOp[]): Version =>
  publishChange(context, draft, {
    messageId: newId(),
    accountId: assistantAccountId,
    baseId: context.services.drafts.version(draft.id),
    ops: [ops],
  }).change.version

/** Among people's own words nobody could tell the assistant's. */
function mustBeMarked({ trackingBaseId }: DraftRow): void {
  if (!trackingBaseId) throw invalid('Changes aren’t marked here, so the AI editor changes nothing.')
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
  call('edit-left-paragraph', {
    params: record({ topic, paragraphId: id, checks }),
    right: writable(),
    prepare({ services, accountId }, { paragraphId, checks: chosen }, { draft }) {
      mustBeMarked(draft)
      const document = services.drafts.document(draft.id)
      const before = document.paragraphs[paragraphId]
      if (!before || !wholePlainText(before).trim()) throw invalid('There is no text here yet.')
      if (chosen.length === 0) throw invalid('Please say what is to change.')
      return services.models.carryOut(accountId, paragraphId, async (ask) => {
        try {
          return { before, edited: await editSpeeches(ask, before, { checks: chosen }, styleGuide(document)) }
        } catch (error) {
          if (error instanceof OtherAnswer) return { before, misunderstood: true as const }
          throw error
        }
      })
    },
    run(context, { topic, paragraphId }, { draft }, { before, edited, misunderstood }) {
      mustBeMarked(draft)
      const { services, from } = context
      const now = services.drafts.document(draft.id).paragraphs[paragraphId]
      if (!now) return {}
      const isOthers = from.connection && isOccupied(services, topic, paragraphId, from.connection)
      if (isOthers || wholePlainText(now) !== wholePlainText(before)) return { again: true }
      if (!edited) return { misunderstood }
      const document = services.drafts.document(draft.id)
      const after = mapTexts(now, (text, field) =>
        edited[field] === before[field] ? text : (richTextOf(edited, field) ?? text),
      )
      changeAsAssistant(context, draft, [
        ...textDifferences(now, after),
        ...keepEdits({ [now.id]: liveEdit(context.accountId, ownWords(document, now), after) }),
      ])
      return {}
    },
  }),
  call('finish-live-edits', {
    params: record({ topic, accepted: optional(on) }),
    right: writable(),
    run(context, { accepted }, { draft }) {
      const document = context.services.drafts.document(draft.id)
      const own = Object.entries(document.liveEdits ?? {}).filter(([, edit]) => edit?.accountId === context.accountId)
      if (own.length === 0) return {}
      const back = own.flatMap(([id, edit]): ParagraphOp[] => {
        const paragraph = document.paragraphs[id]
        return paragraph && edit ? takeBackEdit(paragraph, edit) : []
      })
      const forgotten = keepEdits(Object.fromEntries(own.map(([id]) => [id, undefined])))
      if (accepted || back.length === 0) {
        changeAsAssistant(context, draft, forgotten)
        return {}
      }
      // For a moment the script is what people wrote: beside that version the assistant's changes can be seen alone.
      const complete = completeOps({ document }, back)
      const changeId = changeAsAssistant(context, draft, complete)
      changeAsAssistant(context, draft, [...invertOps(complete), ...forgotten])
      return { changeId }
    },
  }),
  call('ask-outline-question', {
    params: record({ topic, question: request }),
    right: writable(),
    run(context, { topic, question }, { draft }) {
      const { accountId, services } = context
      services.models.demand(accountId)
      if (!question.text.trim()) throw invalid('Please say what you want to know.')
      const itemId = newId()
      const asked = requestText(services.drafts.document(draft.id), question)
      const item: OutlineItem = { since: Date.now(), question: asked }
      publishChange(context, draft, {
        messageId: newId(),
        accountId,
        baseId: services.drafts.version(draft.id),
        ops: [[setOutlineItems({ [itemId]: item })]],
      })
      context.afterwards(() => void adviseOnOutline(context, { topic, itemId, item, question }))
      return { itemId }
    },
  }),
  call('generate-paragraph-image', {
    params: record({ topic, paragraphId: id }),
    right: writable(),
    prepare(context, { paragraphId }, { draft, script }) {
      context.services.models.demand(context.accountId, 'pictures')
      const document = context.services.drafts.document(draft.id)
      const paragraph = document.paragraphs[paragraphId]
      if (!paragraph) throw invalid('Somebody has deleted this meanwhile.')
      return pictureOf(context, script, document, paragraph)
    },
    run(context, { paragraphId }, { draft }, picture) {
      const ops = putBehind(context.services.drafts.document(draft.id), paragraphId, picture)
      if (ops.length === 0) throw invalid('Somebody has deleted this meanwhile.')
      changeAsAssistant(context, draft, ops)
    },
  }),
  call('video-request', {
    params: record({ topic, paragraphId: id, noteId: id }),
    right: writable(),
    prepare(context, { topic, paragraphId, noteId }, { draft, script }) {
      const { paragraphs } = context.services.drafts.document(draft.id)
      const picture = paragraphs[paragraphId]
      const isInNote = paragraphs[noteId]?.kind === 'document/note' && paragraphs[noteId].order?.includes(paragraphId)
      if (!picture?.imageKey || !isInNote) throw invalid('A video is made of a picture in a note.')
      if (!paragraphPlainText(picture).trim()) throw invalid('Please describe what is to be seen first.')
      return filmOf(context, topic, script, picture)
    },
    run: (context, { paragraphId }, { draft }, filmKey) =>
      void changeAsAssistant(
        context,
        draft,
        showFilm(context.services.drafts.document(draft.id), paragraphId, filmKey),
      ),
  }),
  call('stop-ai-run', {
    params: record({ topic, kind: oneOf('tagging', 'translation') }),
    right: writable(),
    run: (context, { kind }, { draft }) => stopRun(context, { draft, kind }),
  }),
]
