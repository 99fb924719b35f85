import { paragraphsOfOrder } from '#domain/document'
import { equal } from '#domain/equal'
import { type FoundText, followEdits, paragraphMatcher, type Query, type Spot } from '#domain/find'
import { opParagraphIds } from '#domain/operations'
import { type AppEvent, defineEvents, type EffectsMap, type EventContext, event } from '#page/core'
import { markCurrent, markMatches } from './marks'
import { currentMatch, isSameMatch, listedMatches, offeredSections, stateOf, update } from './state'
import type { Findings, FindState, FoundMatch, SearchedPart } from './types'

/** How long a pause in typing is; a single letter is hardly ever all. */
const pause = (text: string) => (text.length < 2 ? 1500 : 250)

const nextTry = 10_000

const queryOf = ({ text, options: { matchCase, wholeWords } }: FindState): Query => ({ text, matchCase, wholeWords })

/** All that can be searched now, in the order of the list: first what the writer is at. */
const searchedParts = ({ db, read, registry, translate }: EventContext): SearchedPart[] => {
  const sections = offeredSections(registry, read, db.appId)
  const inView = sections.filter(([, { isInView }]) => isInView?.(read))
  return [...new Set([...inView, ...sections])].flatMap(([section, { parts }]) =>
    parts(db, translate).map((part) => ({ ...part, id: `${section} ${part.id}`, section })),
  )
}

function flatMatches({ db }: EventContext, results: readonly FoundText[], { parts }: Findings): FoundMatch[] {
  const paragraphs = db.ui.analysis?.paragraphs
  return results.flatMap(({ section: part, id, kind, matches }) => {
    const { sceneId, nodeId } = paragraphs?.get(id) ?? {}
    const common = { section: parts[part]!.section, part, id, kind, heading: sceneId ?? nodeId }
    return Object.entries(matches).flatMap(([field, inText]) => inText.map((match) => ({ ...common, ...match, field })))
  })
}

const overlaps = (a: Spot, b: Spot) =>
  a.id === b.id && a.field === b.field && a.offset < b.offset + b.length && b.offset < a.offset + a.length

/** What a replacement has brought is no match of its own: from "cat" to "cats" it would go on for ever. */
const withoutReplaced = (matches: readonly FoundMatch[], replaced: readonly Spot[]) => {
  if (replaced.length === 0) return matches
  const texts = new Set(replaced.map(({ id }) => id))
  return matches.filter((match) => !texts.has(match.id) || !replaced.some((spot) => overlaps(spot, match)))
}

/**
 * New findings. Of a first answer the selected words are current, or the first match; later the one that was, or what
 * stands in its place now. From there it goes on as far as somebody went who didn't wait for them.
 */
function show(context: EventContext, findings: Findings, again: boolean, changes: Partial<FindState>): EffectsMap {
  const before = stateOf(context.db)
  const { steps, takenFrom } = before
  const matches = withoutReplaced(findings.matches, before.replaced)
  if (again && steps === 0 && equal(matches, before.found?.matches)) return { dbUpdates: [update(context.db, changes)] }
  const found = { ...findings, matches }
  const listed = listedMatches({ ...before, found })
  const current = again ? currentMatch(before) : takenFrom
  const same = listed.findIndex((match) => isSameMatch(match, current))
  const start = same >= 0 ? same : again ? Math.max(0, Math.min(before.active, listed.length - 1)) : 0
  const active = listed.length > 0 ? (((start + steps) % listed.length) + listed.length) % listed.length : 0
  return {
    dbUpdates: [update(context.db, { ...changes, found, active, steps: 0, takenFrom: undefined })],
    dispatchAfter: [
      markMatches(matches),
      again && steps === 0 ? markCurrent(listed[active]) : event('next-search-result', { stay: true, index: active }),
    ],
  }
}

const stopWorker = [['analyzer.search/cancel', {}]] as const

export const events = defineEvents({
  'set-replacement': ({ db }, { text }) => ({ dbUpdates: [update(db, { replacement: text, replacements: 0 })] }),
  'search-query-changed': ({ db, newId }, { query = stateOf(db).text, now = false }) => {
    const typed = now ? {} : { takenFrom: undefined, replacements: 0 }
    if (query === '')
      return { dbUpdates: [update(db, { text: query, ...typed })], dispatchAfter: [event('clear-search-results')] }
    const searchId = newId()
    const run: AppEvent = event('run-search', { searchId })
    return {
      // What was found before stays in sight until there is something to take its place.
      dbUpdates: [
        update(db, {
          text: query,
          waiting: { id: searchId, again: false },
          replaced: [],
          replacedCount: undefined,
          replacesAll: false,
          steps: 0,
          ...typed,
        }),
      ],
      ...(now ? { dispatchAfter: [run] } : { dispatch: [{ event: run, delayMs: pause(query) }] }),
    }
  },
  'run-search': (context, { searchId }) => {
    const { db } = context
    const state = stateOf(db)
    if (!state.open || state.waiting?.id !== searchId) return undefined
    const parts = searchedParts(context)
    const query = queryOf(state)
    const running = {
      id: searchId,
      query,
      parts: Object.fromEntries(parts.map((part) => [part.id, part])),
      matches: [],
      edits: [],
      again: state.waiting.again,
    }
    const sections = parts.map((part) =>
      'texts' in part ? { id: part.id, texts: part.texts } : { id: part.id, orderPath: part.orderPath },
    )
    return {
      dbUpdates: [update(db, { running, waiting: undefined })],
      // Each search tries for a new worker; without one it comes again by itself.
      ...(db.env.workerGone && {
        resetAnalyzer: true,
        dispatch: [{ event: event('search-unanswered', { searchId }), delayMs: nextTry }],
      }),
      workerMessages: [['analyzer.search/start', { searchId, query, sections, withoutKinds: state.withoutKinds }]],
    }
  },
  'search-unanswered': ({ db }, { searchId }) =>
    db.env.workerGone && stateOf(db).running?.id === searchId
      ? { dispatchAfter: [event('rerun-search-on-change', {})] }
      : undefined,
  'search-batch': (context, { searchId, results }) => {
    const { running, open, takenFrom, steps } = stateOf(context.db)
    if (!open || running?.id !== searchId) return undefined
    const more = followEdits(flatMatches(context, results, running), running.edits)
    const next = { ...running, matches: [...running.matches, ...more] }
    // The first ones show at once, the others together; where a certain one is meant, all have to be there.
    const showsNow = !running.isShown && !running.again && !takenFrom && steps === 0
    return showsNow
      ? show(context, next, false, { running: { ...next, isShown: true } })
      : { dbUpdates: [update(context.db, { running: next })] }
  },
  'search-done': (context, { searchId }) => {
    const { running, open, replacesAll } = stateOf(context.db)
    if (!open || running?.id !== searchId) return undefined
    const { again, edits, isShown = false, ...findings } = running
    // Said for this answer alone: nothing that is typed later may be replaced by it.
    const effects = show(context, findings, again || isShown, { running: undefined, replacesAll: false })
    const next: AppEvent[] = [
      ...(edits.length > 0 ? [event('rerun-search-on-change', { paragraphIds: [...opParagraphIds(edits)] })] : []),
      ...(replacesAll ? [event('replace-all')] : []),
    ]
    return { ...effects, dispatch: next }
  },
  'clear-search-results': ({ db }) => ({
    dbUpdates: [
      update(db, { found: undefined, running: undefined, waiting: undefined, active: 0, replacedCount: undefined }),
    ],
    workerMessages: stopWorker,
    dispatchAfter: [markMatches([]), markCurrent(undefined)],
  }),
  /** Whoever writes: the marks move along, and what came or went by it is looked for in the next pause. */
  'searched-text-edited': ({ db }, { ops }) => {
    const state = stateOf(db)
    const { found, running } = state
    if (!state.open) return undefined
    const isOwn = ops.some(([, { remote }]) => !remote)
    const changes: Partial<FindState> = {
      ...(running && {
        running: { ...running, edits: [...running.edits, ...ops], matches: followEdits(running.matches, ops) },
      }),
      ...(isOwn && state.replacedCount !== undefined && { replacedCount: undefined }),
    }
    const replaced = followEdits(state.replaced, ops)
    if (replaced !== state.replaced) changes.replaced = replaced
    const { lastReplaced } = state
    if (lastReplaced) {
      const [spot] = followEdits([lastReplaced.spot], ops)
      if (spot !== lastReplaced.spot) changes.lastReplaced = spot && { ...lastReplaced, spot }
    }
    const matches = found && followEdits(found.matches, ops)
    const isMoved = found !== undefined && matches !== found.matches
    if (isMoved) {
      const before = listedMatches(state).slice(0, state.active)
      changes.found = { ...found, matches: matches! }
      changes.active = followEdits(before, ops).length
    }
    const next = { ...state, ...changes }
    return {
      dbUpdates: Object.keys(changes).length > 0 ? [update(db, changes)] : [],
      dispatchAfter: [
        ...(isMoved ? [markMatches(matches!), markCurrent(currentMatch(next))] : []),
        event('rerun-search-on-change', { paragraphIds: [...opParagraphIds(ops)] }),
      ],
    }
  },
  'rerun-search-on-change': ({ db, newId }, { paragraphIds }) => {
    const state = stateOf(db)
    const { found, waiting, open } = state
    if (!open || state.text === '' || (waiting && !waiting.again)) return undefined
    const matchesIn = paragraphMatcher(queryOf(state))
    const changed = new Set(paragraphIds)
    const isConcerned =
      !paragraphIds ||
      paragraphsOfOrder(db, undefined, paragraphIds).some(matchesIn) ||
      found?.matches.some(({ id }) => changed.has(id))
    if (!isConcerned) return undefined
    const searchId = newId()
    return {
      dbUpdates: [update(db, { waiting: { id: searchId, again: true } })],
      dispatch: [{ event: event('run-search', { searchId }), delayMs: pause(state.text) }],
    }
  },
  'toggle-search-option': ({ db }, { path, noRerun }) => {
    const { options } = stateOf(db)
    return {
      dbUpdates: [update(db, { options: { ...options, [path]: !options[path] } })],
      // The panel covers more of the page now, or less.
      ...(path === 'listHidden' && { uncoverPage: true }),
      dispatchAfter: [
        noRerun ? event('next-search-result', { stay: true }) : event('search-query-changed', { now: true }),
      ],
    }
  },
  'leave-out-of-search': ({ db }, { kinds }) => ({
    dbUpdates: [update(db, { withoutKinds: kinds })],
    dispatchAfter: [event('search-query-changed', { now: true })],
  }),
})
