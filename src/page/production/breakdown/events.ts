import {
  acceptSuggestionsOps,
  changeCategoryOps,
  entityNameKey,
  mergeTaggingsOps,
  nameKeyOf,
  removeTaggingOps,
  splitTaggingOps,
  type Tagging,
  tagAsNewOps,
  taggingById,
  taggingsOf,
  tagSceneAsNewOps,
  tagSceneOps,
  tagTextOps,
} from '#domain/breakdown'
import { documentTitle, richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  flagOpen,
} from '#page/core'
import { breakdownMode, isOn } from './state'
import type { SelectedWords } from './types'

const dontSuggest = 'skip-merge-suggestions'

/** What is selected within one text, if that says anything. */
function selectedWords({ document, ui }: AppDb): SelectedWords | undefined {
  const { paragraphId, field = 'content', offset = 0, length = 0 } = ui.focusState ?? {}
  const paragraph = paragraphId === undefined ? undefined : document?.paragraphs[paragraphId]
  if (!paragraph || typeof offset !== 'number' || length === 0 || ui.blockSelection?.active) return undefined
  const text = richTextOf(paragraph, field)?.text.slice(offset, offset + length) ?? ''
  // A double click takes the blank behind a word along.
  const start = offset + text.length - text.trimStart().length
  const words = text.trim()
  return words ? { paragraphId: paragraph.id, field, start, end: start + words.length, text: words } : undefined
}

const sceneOf = ({ ui }: AppDb, paragraphId: Id) => ui.analysis?.paragraphs.get(paragraphId)?.sceneId

/** Whoever tags something in a scene has begun with it. */
function begun(db: AppDb, sceneId: Id | undefined): AppEvent[] {
  const scene = sceneId === undefined ? undefined : db.document?.paragraphs[sceneId]
  return scene && scene.breakdownStatus === undefined
    ? [event('set-scene-fact', { sceneId: scene.id, field: 'breakdownStatus', value: 'tagged' })]
    : []
}

const sameName = ({ document }: AppDb, categoryId: Id, name: string): Tagging | undefined =>
  document && taggingsOf(document).find((tagging) => nameKeyOf(tagging) === entityNameKey(categoryId, name))

const projectOf = ({ db, read }: EventContext) => {
  const projectId = read('current-project-id')
  return projectId === undefined ? undefined : db.projects?.[projectId]
}

/** Where a name is known: whether both are one thing. */
function askToMerge({ translate }: EventContext, words: SelectedWords, categoryId: Id): EffectsMap {
  const answer = (answer: 'separate' | 'merge') => event('tag-selection', { words, categoryId, answer })
  return {
    dispatch: [
      event('open-prompt', {
        message: translate('breakdown.merge', 'Merge with existing tagging?'),
        info: translate(
          'breakdown.merge-info',
          '“%1” already exists in this category. Merging will also merge future matches automatically.',
          [words.text],
        ),
        toggle: {
          toggleKey: dontSuggest,
          label: translate('breakdown.no-merge', 'Do not suggest merging taggings'),
          description: translate('breakdown.no-merge-info', 'You can change this later in Settings → Breakdown Tags.'),
        },
        buttons: [
          { label: translate('breakdown.separate', 'Keep separate'), event: answer('separate') },
          { label: translate('breakdown.merge-button', 'Merge'), event: answer('merge'), primary: true },
        ],
      }),
    ],
  }
}

export const events = defineEvents({
  'set-breakdown-mode': ({ db, read, translate }, { open, close, fromSidebar }) => {
    const next = !close && (open ?? !isOn(db))
    const script = read('current-script')
    if (next && script && script.projectId === undefined) {
      const title = documentTitle(script, { translate })
      return {
        dispatch: [
          event('open-prompt', {
            message: translate('breakdown.project', 'Project required'),
            info: translate('breakdown.project-info', 'Would you like to create a project for "%1"?', [title]),
            okLabel: translate('breakdown.create-project', 'Create Project'),
            okEvent: event('create-project-for-script', { scriptId: script.id, name: title }),
          }),
        ],
      }
    }
    return {
      dbUpdates: [set(['ui', 'breakdown'], undefined)],
      dispatchAfter: [
        ...(fromSidebar ? [] : [event('show-right-sidebar-tab', next ? { mode: breakdownMode } : {})]),
        event('set-url-query', { key: 'mode', ...(next && { value: breakdownMode }) }),
      ],
    }
  },
  'create-project-for-script': (_context, { scriptId, name }) => ({
    backendRequests: [
      { request: ['create-project', { scriptId, name }], onSuccess: event('set-breakdown-mode', { open: true }) },
    ],
  }),
  'press-breakdown-letter': ({ read }, { letter }) => {
    const category = read('offered-breakdown-tags').find(({ shortcut }) => shortcut?.toLowerCase() === letter)
    return category && { dispatch: [event('choose-breakdown-tag', { categoryId: category.id })] }
  },
  'choose-breakdown-tag': ({ db, read }, { categoryId }) => {
    const words = selectedWords(db)
    return {
      dbUpdates: [set(['ui', 'breakdown', 'categoryId'], categoryId)],
      dispatch: words && read('can-edit-topic?') ? [event('tag-selection', { words, categoryId })] : [],
    }
  },
  'tag-selection': (context, { words, categoryId, answer }) => {
    const { db } = context
    if (!db.document) return undefined
    const { mergedNames, skipMergeSuggestions } = projectOf(context)?.settings.production ?? {}
    const known = answer === 'separate' ? undefined : sameName(db, categoryId, words.text)
    const merges = answer === 'merge' || mergedNames?.has(entityNameKey(categoryId, words.text))
    if (known && !merges && !skipMergeSuggestions && answer === undefined) return askToMerge(context, words, categoryId)
    const projectId = context.read('current-project-id')
    const ops =
      known && merges
        ? tagTextOps(words, known.id)
        : tagAsNewOps(db.document, words, { name: words.text, category: categoryId }).ops
    return {
      docOps: ops,
      dispatch: begun(db, sceneOf(db, words.paragraphId)),
      ...(projectId !== undefined &&
        answer !== undefined && {
          backendRequests: [
            ...(answer === 'merge'
              ? [{ request: ['merge-name', { projectId, tagId: categoryId, name: words.text }] as const }]
              : []),
            ...(flagOpen(db, dontSuggest)
              ? [{ request: ['skip-merge-suggestions', { projectId, skip: true }] as const }]
              : []),
          ],
        }),
    }
  },
  'breakdown-selection-changed': ({ db }) => {
    const { paragraphId, field = 'content', offset, length = 0 } = db.ui.focusState ?? {}
    const paragraph = paragraphId === undefined ? undefined : db.document?.paragraphs[paragraphId]
    if (!isOn(db) || !paragraph || typeof offset !== 'number') return undefined
    const mark = richTextOf(paragraph, field)?.ranges?.find(
      ({ start, end, attrs }) => attrs['production-tagging'] && start <= offset && offset < end,
    )
    const taggingId = mark?.attrs['production-tagging']
    const tagging = taggingId && length === 0 ? taggingById(db.document!, taggingId) : undefined
    const open = tagging && { taggingId: tagging.id, paragraphId: paragraph.id }
    return { dbUpdates: [set(['ui', 'breakdown', 'open'], open)] }
  },
  'open-tagging-for-paragraph': (_context, open) => ({
    dbUpdates: [set(['ui', 'breakdown', 'open'], open)],
    dispatch: [event('scroll-to-paragraph', { paragraphId: open.paragraphId })],
  }),
  'close-tagging-bubble': () => ({ dbUpdates: [set(['ui', 'breakdown', 'open'], undefined)] }),
  'rename-tagging': ({ db }, { taggingId, name }) => {
    const old = db.document?.paragraphs[taggingId]?.content
    return name.trim() && old?.text !== name.trim()
      ? { docOps: [['set-fields', { id: taggingId, old: { content: old }, new: { content: { text: name.trim() } } }]] }
      : undefined
  },
  'remove-tagging': ({ db, read }, { taggingId, paragraphId, sceneId }) => {
    const breakdown = read('breakdown')
    if (!db.document || !breakdown) return undefined
    const inScene = new Set(sceneId === undefined ? [] : db.document.order.filter((id) => sceneOf(db, id) === sceneId))
    const part = {
      ...(paragraphId !== undefined && { paragraphIds: [paragraphId] }),
      ...(sceneId !== undefined && { sceneId, inScene }),
    }
    return {
      dbUpdates: [set(['ui', 'breakdown', 'open'], undefined)],
      docOps: removeTaggingOps(db.document, breakdown, taggingId, part),
    }
  },
  'remove-tagging-occurrence': ({ read, translate }, { taggingId, paragraphId }) => {
    const tagging = read('tagging-by-id', taggingId)
    const occurrences = read('breakdown')?.places.get(taggingId)?.occurrences ?? []
    const isLast = !tagging?.sceneIds?.length && occurrences.every((each) => each.paragraphId === paragraphId)
    const remove = event('remove-tagging', { taggingId, paragraphId })
    if (!isLast) return { dispatch: [remove] }
    const categoryId = tagging?.category
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('breakdown.remove-last', 'Remove tagging?'),
          info: translate(
            'breakdown.remove-last-info',
            'This will delete the tagging entirely since it only applies to this paragraph. Are you sure?',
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
  'open-elements-manager': ({ db }, info) => ({
    dispatch: [
      ...(isOn(db) ? [] : [event('set-breakdown-mode', { open: true })]),
      event('close-tagging-bubble'),
      event('open-modal', { modalKey: 'breakdown-taggings', info }),
    ],
  }),
  'merge-taggings': ({ db }, { toId, fromIds }) => ({
    docOps: db.document && mergeTaggingsOps(db.document, toId, fromIds),
  }),
  'split-tagging': ({ db, read }, { taggingId, paragraphIds }) => {
    const breakdown = read('breakdown')
    return { docOps: db.document && breakdown && splitTaggingOps(db.document, breakdown, taggingId, paragraphIds)?.ops }
  },
  'describe-tagging': ({ db }, { taggingId: id, text }) => {
    const old = db.document?.paragraphs[id]?.['description']
    return {
      docOps: [['set-fields', { id, old: { description: old }, new: { description: text ? { text } : undefined } }]],
    }
  },
  'add-tagging-scene': ({ db }, { taggingId, sceneId }) => ({
    docOps: tagSceneOps(taggingId, sceneId),
    dispatch: begun(db, sceneId),
  }),
  'create-scene-tagging': ({ db }, { sceneId, name, categoryId }) => {
    if (!db.document || !name.trim()) return undefined
    const known = sameName(db, categoryId, name)
    return {
      docOps: known
        ? tagSceneOps(known.id, sceneId)
        : tagSceneAsNewOps(db.document, sceneId, { name, category: categoryId }),
      dispatch: begun(db, sceneId),
    }
  },
  'add-suggested-scene-taggings': ({ db, read }, { sceneId, key }) => {
    const suggestions = read('breakdown')?.scenes.get(sceneId)?.suggestions ?? []
    const wanted = suggestions.filter((suggestion) => key === undefined || suggestion.key === key)
    return db.document && { docOps: acceptSuggestionsOps(db.document, sceneId, wanted), dispatch: begun(db, sceneId) }
  },
  'set-scene-fact': ({ db }, { sceneId: id, field, value }) => ({
    docOps: [['set-fields', { id, old: { [field]: db.document?.paragraphs[id]?.[field] }, new: { [field]: value } }]],
  }),
})
