import {
  acceptSuggestionsOps,
  begunOps,
  changeCategoryOps,
  entityNameKey,
  mergeTaggingsOps,
  removeFoundOps,
  removeTaggingOps,
  splitTaggingOps,
  type Tagging,
  tagAsKnownOps,
  tagAsNewOps,
  taggingsByName,
  tagSceneAsNewOps,
  tagSceneOps,
} from '#domain/breakdown'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  flagOpen,
  set,
} from '#page/core'
import { sceneOf } from './state'
import type { SameName } from './types'

const dontSuggest = 'skip-merge-suggestions'

const begun = ({ document }: AppDb, sceneId: Id | undefined): ParagraphOp[] =>
  document && sceneId !== undefined ? begunOps(document, sceneId) : []

/** What somebody tags: its name, and the category that may have it already. */
interface Named {
  name: string
  categoryId: Id
  answer?: SameName
}

/** What a name stands for: something that its category has, something new, or nobody knows before somebody is asked. */
function meantBy({ db, read }: EventContext, { name, categoryId, answer }: Named): Tagging | 'unclear' | undefined {
  const key = entityNameKey(categoryId, name)
  const known = db.document && taggingsByName(db.document).get(key)
  if (!known || answer === 'separate') return undefined
  const settings = read('production-settings')
  if (answer === 'merge' || settings?.mergedNames?.has(key)) return known
  return settings?.skipMergeSuggestions ? undefined : 'unclear'
}

function askToMerge(
  { translate }: EventContext,
  name: string,
  answered: (answer: SameName) => AppEvent,
  cancelEvent?: AppEvent,
): EffectsMap {
  return {
    dispatch: [
      event('close-ui-flag', { key: dontSuggest }),
      event('open-prompt', {
        message: translate('breakdown.merge', 'Merge with existing element?'),
        info: translate(
          'breakdown.merge-info',
          '“%1” already exists in this category. Merging will also merge future matches automatically.',
          [name],
        ),
        toggle: {
          toggleKey: dontSuggest,
          label: translate('breakdown.no-merge', 'Do not suggest merging elements'),
          description: translate('breakdown.no-merge-info', 'You can change this later in Settings → Breakdown Tags.'),
        },
        buttons: [
          { label: translate('breakdown.separate', 'Keep separate'), event: answered('separate') },
          { label: translate('breakdown.merge-button', 'Merge'), event: answered('merge'), primary: true },
        ],
        ...(cancelEvent && { cancelEvent }),
      }),
    ],
  }
}

/** What the project learns from an answer: names that are merged from now on, and whether to ask again. */
function rememberAnswer({ db, read }: EventContext, { name, categoryId, answer }: Named): EffectsMap {
  const projectId = read('current-project-id')
  if (projectId === undefined || answer === undefined) return {}
  return {
    backendRequests: [
      ...(answer === 'merge' ? [{ request: ['merge-name', { projectId, tagId: categoryId, name }] as const }] : []),
      ...(flagOpen(db, dontSuggest)
        ? [{ request: ['skip-merge-suggestions', { projectId, skip: true }] as const }]
        : []),
    ],
  }
}

/** What people do to taggings. */
export const events = defineEvents({
  'tag-selection': (context, { words, categoryId, answer }) => {
    const { db } = context
    if (!db.document) return undefined
    const { paragraphId, field, end, text: name } = words
    const meant = meantBy(context, { name, categoryId, answer })
    if (meant === 'unclear')
      return askToMerge(context, name, (given) => event('tag-selection', { words, categoryId, answer: given }))
    return {
      docOps: [
        ...(meant
          ? tagAsKnownOps(db.document, words, meant)
          : tagAsNewOps(db.document, words, { name, category: categoryId }).ops),
        ...begun(db, sceneOf(db, paragraphId)),
      ],
      // The next letter is for the next words; nobody has pressed what stands there.
      dbUpdates: [
        set(['ui', 'breakdown', 'passed'], { paragraphId, offset: end }),
        set(['ui', 'breakdown', 'categoryId'], categoryId),
      ],
      editorCommands: [{ paragraphId, field, command: ['quill/set-selection', { offset: end }] }],
      ...rememberAnswer(context, { name, categoryId, answer }),
    }
  },
  'create-scene-tagging': (context, { sceneId, name, categoryId, answer }) => {
    const { db } = context
    if (!db.document || !name.trim()) return undefined
    const meant = meantBy(context, { name, categoryId, answer })
    if (meant === 'unclear')
      return askToMerge(
        context,
        name.trim(),
        (given) => event('create-scene-tagging', { sceneId, name, categoryId, answer: given }),
        event('open-create-tagging', { sceneId, name, categoryId }),
      )
    return {
      docOps: [
        ...(meant
          ? tagSceneOps(meant.id, sceneId)
          : tagSceneAsNewOps(db.document, sceneId, { name, category: categoryId })),
        ...begun(db, sceneId),
      ],
      ...rememberAnswer(context, { name, categoryId, answer }),
    }
  },
  'add-tagging-scene': ({ db }, { taggingId, sceneId }) => ({
    docOps: [...tagSceneOps(taggingId, sceneId), ...begun(db, sceneId)],
  }),
  'add-suggested-scene-taggings': ({ db, read }, { sceneId, key }) => {
    const suggestions = read('breakdown')?.scenes.get(sceneId)?.suggestions ?? []
    const wanted = suggestions.filter((suggestion) => key === undefined || suggestion.key === key)
    return db.document && { docOps: [...acceptSuggestionsOps(db.document, sceneId, wanted), ...begun(db, sceneId)] }
  },
  'undo-auto-breakdown': ({ db, read }, { runId }) => {
    const breakdown = read('breakdown')
    return { docOps: db.document && breakdown && removeFoundOps(db.document, breakdown, runId) }
  },
  'set-scene-fact': ({ db }, { sceneId: id, field, value }) => ({
    docOps: [['set-fields', { id, old: { [field]: db.document?.paragraphs[id]?.[field] }, new: { [field]: value } }]],
  }),
  'remove-tagging': ({ db, read }, { taggingId, paragraphId, sceneId }) => {
    const breakdown = read('breakdown')
    if (!db.document || !breakdown) return undefined
    const inScene = new Set(sceneId === undefined ? [] : db.document.order.filter((id) => sceneOf(db, id) === sceneId))
    const part = {
      ...(paragraphId !== undefined && { paragraphIds: [paragraphId] }),
      ...(sceneId !== undefined && { sceneId, inScene }),
    }
    return {
      docOps: removeTaggingOps(db.document, breakdown, taggingId, part),
      dispatchAfter: db.ui.breakdown?.open?.taggingId === taggingId ? [event('inspect-tagging', {})] : [],
    }
  },
  'remove-tagging-occurrence': ({ db, read, translate }, { taggingId, paragraphId }) => {
    const breakdown = read('breakdown')
    const ops =
      db.document && breakdown && removeTaggingOps(db.document, breakdown, taggingId, { paragraphIds: [paragraphId] })
    const remove = event('remove-tagging', { taggingId, paragraphId })
    if (!ops?.some(([kind]) => kind === 'remove-paragraphs-after')) return { dispatch: [remove] }
    const categoryId = read('tagging-by-id', taggingId)?.category
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('breakdown.remove-last', 'Remove element?'),
          info: translate(
            'breakdown.remove-last-info',
            'This will delete the element entirely since it only applies to this paragraph. Are you sure?',
          ),
          buttons: [
            {
              label: translate('breakdown.delete', 'Delete'),
              events: [remove, event('open-elements-manager', { categoryId })],
              primary: true,
            },
          ],
          cancelEvent: event('open-elements-manager', { categoryId, taggingId, isOpen: true }),
        }),
      ],
    }
  },
  'change-tagging-category': ({ db }, { taggingIds, categoryId }) => ({
    docOps: db.document && changeCategoryOps(db.document, taggingIds, categoryId),
  }),
  'merge-taggings': ({ db }, { toId, fromIds }) => ({
    docOps: db.document && mergeTaggingsOps(db.document, toId, fromIds),
  }),
  'split-tagging': ({ db, read }, { taggingId, paragraphIds }) => {
    const breakdown = read('breakdown')
    return { docOps: db.document && breakdown && splitTaggingOps(db.document, breakdown, taggingId, paragraphIds)?.ops }
  },
})
