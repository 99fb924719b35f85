/*
 * Answers what the breakdown side of the page needs to know: whether the mode is on, which words
 * are selected, which categories exist, and which scene one is in. Most answers are subscriptions
 * derived from the document, the analysis and the production settings. Categories come out of the
 * settings, named categories out of those, and the breakdown out of the document with both. The
 * two readers remember their last result and compare by identity, so each step relies on the one
 * before it handing back the same object. The edit rule keepText uses the same mode subscription
 * to refuse changes to the script's words.
 */
import { orderedBreakdownTags } from '#domain/analysis'
import { type Breakdown, breakdownOf, type Category, foundBy, taggingById, taggingsOf } from '#domain/breakdown'
import { type Document, formatSceneNumber, mainOrder, type OrderPath, richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, samePath } from '#domain/operations'
import { type AppDb, type AppEvent, at, defineSubscriptions, type EditRule, type Subscribe, stable } from '#page/core'
import { highlightReader } from './highlights'
import type { BreakdownScene, SelectedWords } from './types'

export const breakdownMode = 'breakdown'

/**
 * Looks at the side bar alone. The subscription 'breakdown-mode?' asks for a screen that is not
 * narrow as well, so the two can differ on a phone.
 */
export const isOn = ({ ui }: AppDb): boolean => ui.rightSidebar?.mode === breakdownMode

/**
 * Undefined as long as there is no analysis, and for a paragraph that the analysis puts in no
 * scene.
 */
export const sceneOf = ({ ui }: AppDb, paragraphId: Id | undefined): Id | undefined =>
  ui.analysis?.paragraphs.get(paragraphId ?? '')?.sceneId

/** What is selected within one text of the script, if that says anything. */
export function selectedWords({ document, ui }: AppDb): SelectedWords | undefined {
  // Without a field the content is meant, and without a length there is only a caret, which
  // selects nothing.
  const { paragraphId, field = 'content', offset = 0, length = 0, place } = ui.focusState ?? {}
  const paragraph = paragraphId === undefined ? undefined : document?.paragraphs[paragraphId]
  // The offset may be something other than a number, and a selection of whole blocks names no
  // words, so both give undefined.
  if (!paragraph || place !== 'document' || typeof offset !== 'number' || length === 0 || ui.blockSelection?.active)
    return undefined
  const text = richTextOf(paragraph, field)?.text.slice(offset, offset + length) ?? ''
  // A double click takes the blank behind a word along.
  const start = offset + text.length - text.trimStart().length
  // With 'A red car, a lamp.', offset 12 and length 5 cut out ' lamp'. The start moves on to 13,
  // and the end is 13 + 4 = 17. A selection of nothing but blanks leaves no words and gives
  // undefined.
  const words = text.trim()
  return words ? { paragraphId: paragraph.id, field, start, end: start + words.length, text: words } : undefined
}

/**
 * The first category of a kind wins; undefined where the project has none.
 */
const categoryOfKind = (categories: readonly Category[], kind: string) =>
  categories.find((category) => category.kind === kind)?.id

/** The same breakdown for everybody who asks while the document is the same. */
function breakdownReader() {
  // Kept per reader and not per caller, so one result serves everybody until the document or the
  // categories change.
  let last: { document: Document; categories: readonly Category[]; breakdown: Breakdown } | undefined
  return (subscribe: Subscribe): Breakdown | undefined => {
    const document = subscribe('document')
    if (!document) return undefined
    const categories = subscribe('breakdown-tags')
    // The named categories need no comparison of their own, since they are worked out from the
    // same 'breakdown-tags'.
    if (last?.document !== document || last.categories !== categories) {
      last = { document, categories, breakdown: breakdownOf(document, subscribe('named-categories')) }
    }
    return last.breakdown
  }
}

/**
 * One shared list, so that a script without settings gives the same object each time and
 * breakdownReader does not count again.
 */
const none: readonly Category[] = []

function categoriesReader() {
  let last: { settings: object; categories: readonly Category[] } | undefined
  return (subscribe: Subscribe): readonly Category[] => {
    const settings = subscribe('production-settings')
    if (!settings) return none
    // Handing back the same list for the same settings is what makes the identity check in
    // breakdownReader hold.
    if (last?.settings !== settings)
      last = { settings, categories: orderedBreakdownTags(settings.tags, settings.tagOrder) }
    return last.categories
  }
}

/** Changes of the script's own words, and of what stands where in it. */
function changesText([kind, params]: ParagraphOp): boolean {
  // Fields such as a status, and operations that are marked as concerning the map only, leave the
  // words alone.
  if (kind === 'set-fields' || ('mapOnly' in params && params.mapOnly)) return false
  // Retains keep the letters as they are, so formatting goes through. An empty list of text
  // operations counts as no change too.
  if (kind === 'change-content' && params.textOps.every((op) => 'retain' in op)) return false
  // A move has two ends and counts if either lies in the main order. Other operations name their
  // place as orderPath or as parentOrder.
  const places =
    kind === 'paragraphs/move'
      ? [params.fromPath, params.toPath]
      : ['orderPath' in params ? params.orderPath : (params as { parentOrder?: OrderPath }).parentOrder]
  // A missing path means the main order. An operation that names another order, as the fields for
  // tagging names do, is not refused.
  return places.some((place) => samePath(place ?? mainOrder, mainOrder))
}

/** Nobody does these by a letter. */
const meant: ReadonlySet<AppEvent[0]> = new Set([
  'undo',
  'redo',
  'omit-scene',
  'un-omit-scene',
  'create-dual-dialogue',
  'break-dual',
])

/** What somebody writes in the text is refused while they mark it: a letter there is a category. */
export const keepText: EditRule = ({ read, event: [name] }, ops) =>
  read('breakdown-mode?') && !meant.has(name) && ops.some(changesText) ? {} : undefined

/**
 * Plain paths into the breakdown's own ui state stand beside derived values. A name that ends in a
 * question mark answers with a boolean.
 */
export const subscriptions = defineSubscriptions({
  'chosen-breakdown-tag': () => at('ui', 'breakdown', 'categoryId'),
  'open-tagging': () => at('ui', 'breakdown', 'open'),
  'passed-words': () => at('ui', 'breakdown', 'passed'),
  'highlight-rules': highlightReader,
  taggings: () => (subscribe) => {
    const document = subscribe('document')
    return document ? taggingsOf(document) : []
  },
  // A phone has no room for it: whoever comes there by a link writes as usual.
  'breakdown-mode?': () => (subscribe) =>
    subscribe('right-sidebar')?.mode === breakdownMode && !subscribe('narrow-screen?'),
  'breakdown-tags': categoriesReader,
  'offered-breakdown-tags': () => (subscribe) =>
    subscribe('breakdown-tags').filter(({ disabled, hidden }) => !disabled && !hidden),
  'named-categories': () =>
    stable((subscribe) => {
      // Either id is undefined when no category of that kind exists.
      const categories = subscribe('breakdown-tags')
      return { cast: categoryOfKind(categories, 'tag/cast'), set: categoryOfKind(categories, 'tag/set') }
    }),
  breakdown: breakdownReader,
  'tagging-by-id': (taggingId) => (subscribe) => {
    const document = subscribe('document')
    return document && taggingById(document, taggingId)
  },
  'found-in-scene?': (sceneId, runId) => (subscribe) => {
    const document = subscribe('document')
    const analysis = subscribe('analysis')
    // Goes from the run's occurrences to their paragraphs and from there to the scene. Without an
    // analysis no paragraph has a scene, and the answer is false.
    return (
      document !== undefined &&
      foundBy(document, runId).occurrences.some(
        ({ paragraphId }) => analysis?.paragraphs.get(paragraphId)?.sceneId === sceneId,
      )
    )
  },
  'breakdown-scene': () => (subscribe) => {
    const focus = subscribe('focus-state')
    const { paragraphs } = subscribe('analysis') ?? {}
    const sceneAt = (id: Id | undefined) => (id === undefined ? undefined : paragraphs?.get(id)?.sceneId)
    const isInScript = focus?.place === 'document'
    // Each step is tried only if the one before gave no scene: the caret or the scene it left,
    // then the top of the window, then the first scene. The scene that was left is looked up as
    // well, so one that the analysis no longer knows falls through to the next step.
    return (
      // Whoever describes a tagging does so in the scene that they found it in.
      sceneAt(isInScript ? focus.paragraphId : subscribe('scene-left')) ??
      sceneAt(subscribe('viewport-state')?.topParagraphId) ??
      subscribe('ids-of-kind', 'scene')?.[0]
    )
  },
  'scene-left': () => at('ui', 'breakdown', 'sceneId'),
  'breakdown-scenes': () =>
    stable((subscribe): readonly BreakdownScene[] => {
      // The order and the choice of scenes come from the analysis; the document and the paper only
      // fill in details. Without an analysis the list is empty.
      const { idsByKind, sceneNumbers } = subscribe('analysis') ?? {}
      const paper = subscribe('paper-analysis')
      const paragraphs = subscribe('document')?.paragraphs
      const format = subscribe('document-format').elements.scene
      return (idsByKind?.scene ?? []).map((id) => {
        const { sceneNumber, breakdownStatus: status } = paragraphs?.[id] ?? {}
        // A number that is written on the scene goes before the counted one, and only the written
        // one sets isNumbered.
        const number = sceneNumber ?? sceneNumbers?.[id]
        return {
          id,
          status,
          number: number ? formatSceneNumber(number, format) : '',
          isNumbered: sceneNumber !== undefined,
          text: paragraphs?.[id]?.content?.text.trim() ?? '',
          page: paper?.nodes[id]?.page,
        }
      })
    }),
})
