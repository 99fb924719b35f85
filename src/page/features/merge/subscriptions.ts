/*
 * Derives what the review shows from the state in ui.merge. The review and the section key give
 * the open section; section and decisions give its hunks, which feed the filtered list, the
 * current hunk and the lookup by paragraph. While a preview is set, rows and numbers are taken
 * from it instead of from the compared versions.
 */
import { buildDocumentFormat, type Document, footnoteLabels, orderIds, paragraphsOfOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { listNumbers } from '#domain/layout'
import { type Hunk, markedDrafts, mergeSummary, sectionHunks } from '#domain/merge'
import { citationStyle, citedSources } from '#domain/notes'
import { at, defineSubscriptions, type Subscribe } from '#page/core'

/** The copy has changed it since somebody decided on it. */
export const isUnread = ({ action, isCurrent }: Hunk): boolean => action !== undefined && !isCurrent

/**
 * A constant, so that each call without a review returns the same array and not a new one that
 * looks like a change.
 */
const noHunks: readonly Hunk[] = []
const nothingOpen = { open: [], conflicts: 0, others: 0 }

const idsIn = (subscribe: Subscribe, draft: 'main' | 'copy'): ReadonlySet<Id> => {
  const [drafts, section] = [subscribe('merge-drafts'), subscribe('merge-section')]
  // Empty until both the review and a section are there, so callers can ask for an id without
  // checking first.
  return new Set(drafts && section ? orderIds({ document: drafts[draft] }, section.orderPath) : [])
}

export const subscriptions = defineSubscriptions({
  'merge-review': () => at('ui', 'merge', 'review'),
  'merge-decisions': () => at('ui', 'merge', 'decisions'),
  'merge-section-key': () => at('ui', 'merge', 'sectionKey'),
  'merge-current-id': () => at('ui', 'merge', 'current'),
  'merge-tried': () => at('ui', 'merge', 'tried'),
  'merge-preview': () => at('ui', 'merge', 'preview'),
  'merge-open-threads': () => at('ui', 'merge', 'comparison', 'openThreads'),
  'merge-pages': () => at('ui', 'merge', 'pages'),
  'merge-section': () => (subscribe) => {
    const key = subscribe('merge-section-key')
    const { sections } = subscribe('merge-review') ?? {}
    // An unknown key falls back to the first section, just as 'merge/open-section' does.
    return sections?.find((section) => section.key === key) ?? sections?.[0]
  },
  'merge-hunks': () => {
    // Lives outside the inner function, so it lasts from one calculation to the next and holds the
    // hunks returned last.
    let known: ReadonlyMap<Id, Hunk> = new Map()
    return (subscribe) => {
      const [review, section] = [subscribe('merge-review'), subscribe('merge-section')]
      if (!review || !section) return noHunks
      // After a decision only what it changed is drawn again.
      const hunks = sectionHunks(review, section, subscribe('merge-decisions') ?? []).map((hunk) => {
        // Hunks are matched by their first paragraph, and an equal one is swapped for its earlier
        // object. If only the second of three hunks gets a decision, the first and third come back
        // as the same objects as before.
        const before = known.get(hunk.paragraphIds[0])
        return before && equal(before, hunk) ? before : hunk
      })
      // Built from the returned hunks alone, so those that have gone from the section, or belong
      // to another one, are forgotten.
      known = new Map(hunks.map((hunk) => [hunk.paragraphIds[0], hunk]))
      return hunks
    }
  },
  'merge-hunks-by-id': () => (subscribe) =>
    new Map(subscribe('merge-hunks').flatMap((hunk) => hunk.paragraphIds.map((id): [Id, Hunk] => [id, hunk]))),
  'merge-hunk': (paragraphId) => (subscribe) => subscribe('merge-hunks-by-id').get(paragraphId),
  'merge-list': () => (subscribe) => {
    const filter = subscribe('ui-value', 'merge-filter')
    if (filter === undefined) return subscribe('merge-hunks')
    // 'unread' keeps the hunks whose decision was made on an older state of the copy; any other
    // filter keeps those without a decision. A hunk that is decided and current is in neither.
    return subscribe('merge-hunks').filter((hunk) => (filter === 'unread' ? isUnread(hunk) : !hunk.action))
  },
  'merge-current-hunk': () => (subscribe) => {
    // The id can outlast its hunk, for instance after a new comparison, and the lookup then gives
    // undefined.
    const id = subscribe('merge-current-id')
    return id === undefined ? undefined : subscribe('merge-hunk', id)
  },
  'merge-current?': (paragraphId) => (subscribe) =>
    subscribe('merge-current-hunk')?.paragraphIds.includes(paragraphId) === true,
  'merge-layout': () => (subscribe) =>
    subscribe('ui-value', 'merge-preview-layout') === 'split' && !subscribe('narrow-screen?') ? 'split' : 'combined',
  'merge-drafts': () => (subscribe) => {
    const [review, section] = [subscribe('merge-review'), subscribe('merge-section')]
    return review && section && markedDrafts(review, section)
  },
  'merge-main-ids': () => (subscribe) => idsIn(subscribe, 'main'),
  'merge-copy-ids': () => (subscribe) => idsIn(subscribe, 'copy'),
  'merge-rows': () => (subscribe) => {
    const section = subscribe('merge-section')
    const preview = subscribe('merge-preview')
    const { conflicts, versions } = subscribe('merge-review') ?? {}
    // An empty list stands for a review that is not loaded yet.
    if (!section || !versions || !conflicts) return []
    // The preview is a merged document of its own, so its order counts and not that of the
    // compared rows.
    if (preview) return orderIds({ document: preview }, section.orderPath).map((id) => ({ id }))
    // Side by side, all rows are kept, the former places of moved paragraphs included. The
    // combined layout below leaves those out.
    if (subscribe('merge-layout') === 'split') return section.rows
    // What the main draft alone took out is no question of this copy's.
    return section.rows.filter(
      ({ id, isFormerPlace }) =>
        !isFormerPlace && (section.kinds.has(id) || conflicts.has(id) || versions.main.paragraphs[id] !== undefined),
    )
  },
  'merge-numbers': () => (subscribe) => {
    const { versions } = subscribe('merge-review') ?? {}
    const preview = subscribe('merge-preview')
    const orderPath = subscribe('merge-section')?.orderPath
    // Takes a document that may be undefined, as both are before the review is loaded; footnotes
    // and sources are then empty.
    const numbersIn = (document: Document | undefined) => ({
      items: listNumbers(paragraphsOfOrder({ document }, orderPath)),
      footnotes: document ? footnoteLabels(document) : {},
      citations: { sources: document ? citedSources(document) : [], style: document && citationStyle(document) },
    })
    // With a preview both sides get the same numbers, since the one merged document stands in for
    // main and copy alike.
    return { main: numbersIn(preview ?? versions?.main), copy: numbersIn(preview ?? versions?.copy) }
  },
  'merge-format': () => (subscribe) => {
    // The copy's format is used for the whole review. A field it lacks is left out altogether and
    // not passed on as undefined.
    const { format, customElements } = subscribe('merge-review')?.versions.copy ?? {}
    return buildDocumentFormat(subscribe('app-id'), {
      ...(format && { format }),
      ...(customElements && { customElements }),
    })
  },
  'merge-summary': () => (subscribe) => {
    const review = subscribe('merge-review')
    // Decisions that are not there count as none taken, while a missing review gives a summary
    // with nothing open.
    return review ? mergeSummary(review, subscribe('merge-decisions') ?? []) : nothingOpen
  },
  'merge-copy-name': () => (subscribe) => (subscribe('draft-info', subscribe('topic')[1] ?? '')?.name ?? '').trim(),
})
