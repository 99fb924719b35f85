import { orderedBreakdownTags } from '#domain/analysis'
import { type Breakdown, breakdownOf, type Category, taggingById, taggingsOf } from '#domain/breakdown'
import { type Document, mainOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, samePath } from '#domain/operations'
import { type AppDb, defineSubscriptions, type Interceptor, localOps, type Subscribe } from '#page/core'

import { highlightRules } from './highlights'

export const breakdownMode = 'breakdown'

export const isOn = ({ ui }: AppDb): boolean => ui.rightSidebar?.mode === breakdownMode

const categoryOfKind = (categories: readonly Category[], kind: string) =>
  categories.find((category) => category.kind === kind)?.id

/** The same breakdown for everybody who asks while the document is the same. */
function breakdownReader() {
  let last: { document: Document; categories: readonly Category[]; breakdown: Breakdown } | undefined
  return (subscribe: Subscribe): Breakdown | undefined => {
    const document = subscribe('document')
    if (!document) return undefined
    const categories = subscribe('breakdown-tags')
    if (last?.document !== document || last.categories !== categories) {
      const named = { cast: categoryOfKind(categories, 'tag/cast'), set: categoryOfKind(categories, 'tag/set') }
      last = { document, categories, breakdown: breakdownOf(document, named) }
    }
    return last.breakdown
  }
}

const none: readonly Category[] = []

function categoriesReader() {
  let last: { settings: object; categories: readonly Category[] } | undefined
  return (subscribe: Subscribe): readonly Category[] => {
    const projectId = subscribe('current-project-id')
    const settings = projectId === undefined ? undefined : subscribe('project-by-id', projectId)?.settings.production
    if (!settings) return none
    if (last?.settings !== settings)
      last = { settings, categories: orderedBreakdownTags(settings.tags, settings.tagOrder) }
    return last.categories
  }
}

/** What somebody does to the text is refused while they mark it: a letter there is a category. */
export const keepText: Interceptor = ({ db, event: [name] }, effects) => {
  if (!isOn(db) || name === 'undo' || name === 'redo') return effects
  const changesText = ([kind, params]: ParagraphOp) => {
    if (kind === 'change-content') return params.textOps.some((op) => !('retain' in op))
    const isScript = 'orderPath' in params ? samePath(params.orderPath ?? mainOrder, mainOrder) : kind !== 'set-fields'
    return isScript && !('mapOnly' in params && params.mapOnly)
  }
  return localOps(effects).some(changesText) ? {} : effects
}

export const subscriptions = defineSubscriptions({
  'chosen-breakdown-tag': () => ['ui', 'breakdown', 'categoryId'],
  'open-tagging': () => ['ui', 'breakdown', 'open'],
  'highlight-rules': () => (subscribe) => {
    const document = subscribe('document')
    return document && highlightRules(document, subscribe('breakdown-tags'), subscribe('open-tagging')?.taggingId)
  },
  taggings: () => (subscribe) => {
    const document = subscribe('document')
    return document ? taggingsOf(document) : []
  },
  'breakdown-mode?': () => (subscribe) => subscribe('right-sidebar')?.mode === breakdownMode,
  'breakdown-tags': categoriesReader,
  'offered-breakdown-tags': () => (subscribe) =>
    subscribe('breakdown-tags').filter(({ disabled, hidden }) => !disabled && !hidden),
  breakdown: breakdownReader,
  'tagging-by-id': (taggingId) => (subscribe) => {
    const document = subscribe('document')
    return document && taggingById(document, taggingId)
  },
  'breakdown-scene': () => (subscribe) => {
    const focus = subscribe('focus-state')
    const id: Id | undefined =
      focus?.place === 'document' ? focus.paragraphId : subscribe('viewport-state')?.topParagraphId
    const paragraphs = subscribe('analysis')?.paragraphs
    return (id && paragraphs?.get(id)?.sceneId) || subscribe('ids-of-kind', 'scene')?.[0]
  },
})
