/*
 * Loads a merge review step by step and shows it. Draft info comes first, then a fresh snapshot of
 * both drafts, then the server's comparison, and last the three documents from which the review is
 * built. The status in ui.merge goes from 'awaiting-versions' through 'comparing' to 'ready', and
 * each answer is dropped if the topic or status is no longer the one it was asked under. A failure
 * either begins again from the first status or leaves the review.
 */
import type { DocumentFormat } from '#domain/document'
import type { Id } from '#domain/ids'
import { pageLabel, paginate } from '#domain/layout'
import { type MergeReview, type MergeVersions, reviewMerge, withScriptOfMain } from '#domain/merge'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
  setFields,
  type Topic,
  uiValue,
} from '#page/core'
import { sameTopic, whenAgain } from '#page/sync'
import { type MergeComparison, remoteQuery } from '#protocol'
import type { MergeState, MergeStatus } from './types'

const infoTimeout = 5_000
const noticeTime = 3_000
const pause = 100

const change = (changes: Partial<MergeState>) => setFields(at('ui', 'merge'), changes)

/** An answer counts only for the review that asked, and while it waits for it. */
const awaits = (db: AppDb, topic: Topic, status: MergeStatus) =>
  sameTopic(topic, db.topic) && db.ui.merge?.status === status

/**
 * The last version of the copy is the base, the first of each list the state to be merged. With
 * copyVersions c3, c2, c1 and mainVersions m2, m1 the result is c1, m2, c3. Both lists must have
 * an entry.
 */
const documentsOf = ({ copyVersions, mainVersions }: MergeComparison): [base: Id, main: Id, copy: Id] => [
  copyVersions.at(-1)!,
  mainVersions[0]!,
  copyVersions[0]!,
]

function versionsFor({ snapshots, draftInfo, topic }: AppDb, comparison: MergeComparison): MergeVersions | undefined {
  const [base, main, copy] = documentsOf(comparison).map((id) => snapshots?.[id]?.document)
  const { mainChanges, copyChanges } = comparison
  // The three documents arrive one by one and each arrival calls 'merge/show'. Until the last is
  // there this gives undefined, and nothing is shown.
  if (!base || !main || !copy) return undefined
  const versions = { base, main, copy, mainChanges, copyChanges }
  return draftInfo?.[topic[1]!]?.branchScope?.scriptVisible === false ? withScriptOfMain(versions) : versions
}

/** The page of the copy on which each paragraph begins; one that was taken out, on that of the one before it. */
export function pagesOf({ versions: { copy }, sections: [script] }: MergeReview, format: DocumentFormat) {
  const analysis = paginate(copy, format)
  const pages = new Map<Id, string>()
  // Runs along with the rows as the number of page breaks passed so far, so the rows have to be
  // gone through in order.
  let page = 0
  for (const { id } of script.rows) {
    // A paragraph that the copy no longer has gets no breaks, and so takes the page reached by
    // then.
    const breaks = analysis.paragraphs.get(id)?.pageBreaks ?? []
    // A break at offset 0 lies before the paragraph's first character, so the paragraph begins on
    // the page after it.
    const isFirst = breaks[0]?.splitOffset === 0
    pages.set(id, pageLabel(analysis, isFirst ? page + 1 : page))
    // Breaks within the paragraph count for those that follow. With page at 2 and breaks at
    // offsets 0 and 40, this paragraph is labelled for 3 and the next row starts from 4.
    page += breaks.length
  }
  return pages
}

/** The next connection goes on with it, unless there is one already. */
export const compareAgain: EffectsMap = {
  dbUpdates: change({ status: 'awaiting-versions' }),
  dispatch: [event('merge/load')],
}

const backToMain = (mainDraftId: Id, text: string): EffectsMap => ({
  dispatch: [
    event('switch-topic', { topic: ['drafts', mainDraftId] }),
    event('add-toast', { kind: 'info', text, duration: noticeTime }),
  ],
})

/**
 * Needs the draft info and ui.merge to be there; the steps before it have checked both.
 */
function show({ db, translate, read }: EventContext, versions: MergeVersions): EffectsMap {
  const info = db.draftInfo![db.topic[1]!]!
  const script = db.scripts?.[info.scriptId]
  const review = reviewMerge(versions)
  // A section counts as changed if one of its rows is, or if the section as a whole is of another
  // kind than 'change'.
  const hasChanges = review.sections.some(({ kinds, kind }) => kinds.size > 0 || kind !== 'change')
  if (!hasChanges) return backToMain(info.mainDraftId, translate('merge.nothing', 'Nothing changed'))
  const { sectionKey } = db.ui.merge!
  // After a renewed comparison the section that was open stays open, if it still exists.
  const section = review.sections.find(({ key }) => key === sectionKey) ?? review.sections[0]
  // An old preview is dropped because it was made from the former versions. The layout is set only
  // where none was chosen and the screen is wide: split with conflicts, combined without. Stepping
  // by 0 keeps the current hunk if it is still listed and otherwise takes the first. The page
  // count follows after 100 ms, since it paginates the whole copy and the review can be shown
  // without it.
  return {
    windowTitle: script?.title || db.env.appName,
    dbUpdates: [
      ...change({
        status: 'ready',
        review,
        sectionKey: section.key,
        preview: undefined,
      }),
      set(['ui', 'draft'], { ...db.ui.draft, id: info.id, scriptId: info.scriptId, projectId: script?.projectId }),
      set(['ui', 'loading'], 'done'),
      ...(uiValue(db, 'merge-preview-layout') || read('narrow-screen?')
        ? []
        : [set(['ui', 'values', 'merge-preview-layout'], review.conflicts.size > 0 ? 'split' : 'combined')]),
    ],
    dispatchAfter: [event('merge/step', { by: 0 })],
    dispatch: [{ event: event('merge/count-pages'), delayMs: pause }],
  }
}

export const events = defineEvents({
  'merge/open': ({ db }, { mergeId }) => {
    const review: AppEvent = event('switch-topic', { topic: ['merge', mergeId] })
    // From the copy itself the switch is handed to 'once-sent' as the next event; from anywhere
    // else it is made directly.
    const isOpen = db.topic[0] === 'drafts' && db.topic[1] === mergeId
    return { dispatch: [isOpen ? event('once-sent', { topic: db.topic, next: review }) : review] }
  },
  'merge/load': ({ db }) => {
    const { topic, env } = db
    // Without a connection the status stays 'awaiting-versions', so a later 'merge/load' can take
    // up the work from here.
    if (!env.connected || topic[0] !== 'merge' || db.ui.merge?.status !== 'awaiting-versions') return undefined
    // The list of filed drafts is emptied, or snapshots of an earlier round would count for this
    // one.
    return {
      dbUpdates: change({ filed: [] }),
      remoteFetches: [
        {
          ...remoteQuery('draft-info', topic[1]!),
          force: true,
          timeout: infoTimeout,
          onSuccess: event('merge/info-loaded', { topic }),
          onFailure: event('merge/not-loaded', { topic }),
        },
      ],
    }
  },
  'merge/info-loaded': ({ db, newId, translate }, { topic }) => {
    const info = db.draftInfo?.[topic[1]!]
    if (!awaits(db, topic, 'awaiting-versions') || !info) return undefined
    const { id, mainDraftId, scriptId, mergedAt } = info
    // A main draft has nothing to be merged into, so its id leads to the draft itself.
    if (id === mainDraftId) return { dispatch: [event('switch-topic', { topic: ['drafts', id] })] }
    if (mergedAt !== undefined) return backToMain(mainDraftId, translate('merge.merged', 'This copy has been merged.'))
    // Both drafts get a snapshot of their own, and the two answers may come in either order.
    return {
      remoteFetches: [remoteQuery('scripts', scriptId)],
      channelMessages: [id, mainDraftId].map((draftId) => ({
        command: ['take-snapshot', { topic: ['drafts', draftId], requestId: newId() }] as const,
        onSuccess: event('merge/version-arrived', { topic }),
        onFailure: event('merge/not-loaded', { topic }),
      })),
    }
  },
  'merge/version-arrived': ({ db }, { topic, response }) => {
    if (!awaits(db, topic, 'awaiting-versions') || !response) return undefined
    // The set counts a draft once, however often it answers: the copy twice makes one entry, and
    // only the main draft brings it to two.
    const filed = [...new Set([...(db.ui.merge?.filed ?? []), response.draftId])]
    if (filed.length < 2) return { dbUpdates: change({ filed }) }
    // Setting 'comparing' in the same step makes a further snapshot answer fail the check above,
    // so the comparison is asked for once per round.
    return {
      dbUpdates: change({ filed, status: 'comparing' }),
      channelMessages: [
        // Followed from before they are read, so that no decision of others falls between the two.
        { command: ['watch-topic', { topic }], onFailure: event('noop') },
        {
          command: ['merge-compare', { topic, mergeId: topic[1]! }],
          onSuccess: event('merge/compared', { topic }),
          onFailure: event('merge/not-loaded', { topic }),
        },
      ],
    }
  },
  'merge/compared': ({ db, translate }, { topic, response }) => {
    if (!awaits(db, topic, 'comparing') || !response) return undefined
    // With a single version the base and the copy would be the same document.
    if (response.copyVersions.length < 2)
      return backToMain(db.draftInfo![topic[1]!]!.mainDraftId, translate('merge.nothing', 'Nothing changed'))
    const { mainDraftId } = db.draftInfo![topic[1]!]!
    const [base, main, copy] = documentsOf(response)
    // The base is one of the copy's versions, so it is asked for under the copy's id like the copy
    // itself.
    const asked = [
      remoteQuery('snapshots', base, topic[1]!),
      remoteQuery('snapshots', main, mainDraftId),
      remoteQuery('snapshots', copy, topic[1]!),
    ]
    // The comparison has to be stored before the documents arrive, because 'merge/show' reads from
    // it which ones to take.
    return {
      dbUpdates: change({ comparison: response, decisions: response.decisions }),
      remoteFetches: asked.map((query) => ({
        ...query,
        onSuccess: event('merge/show', { topic }),
        onFailure: event('merge/not-loaded', { topic }),
      })),
    }
  },
  'merge/show': (context, { topic }) => {
    const { db } = context
    const comparison = db.ui.merge?.comparison
    const versions = comparison && versionsFor(db, comparison)
    return awaits(db, topic, 'comparing') && versions ? show(context, versions) : undefined
  },
  'merge/count-pages': ({ db, read }) => {
    const review = db.ui.merge?.review
    return review && { dbUpdates: change({ pages: pagesOf(review, read('merge-format')) }) }
  },
  'merge/not-loaded': ({ db, translate }, { topic, error }) => {
    const status = db.ui.merge?.status
    // Several requests are out at a time, and the failure of a late one must not take away a
    // review that is already shown.
    if (!sameTopic(topic, db.topic) || status === 'ready') return undefined
    if (whenAgain(error) === 'connected') return compareAgain
    // Without draft info it is not known that the draft exists, so the page goes to the desk
    // instead of the copy.
    const mainDraftId = db.draftInfo?.[topic[1]!]?.mainDraftId
    const text = translate('merge.not-loaded', 'Error loading merge info.')
    return {
      reportError: { kind: 'merge--not-loaded', error, data: { topic, status }, level: 'warning' },
      dispatch: [
        event('switch-topic', { topic: mainDraftId === undefined ? ['desk'] : ['drafts', topic[1]!] }),
        event('add-toast', { kind: 'error', text: error?.message ?? text }),
      ],
    }
  },
})
