import { mainOrder, newParagraph, nextId, paragraphById } from '#domain/document'
import { equal } from '#domain/equal'
import { type FormatIssue, formatFixOps, formatIssues, formatIssueTable } from '#domain/format-check'
import { handOver, type ParagraphOp } from '#domain/operations'
import { type AppDb, defineEvents, event, set } from '#page/core'
import type { FormatCheckState } from './types'

const idle: FormatCheckState = { issues: [], fixing: false, active: false }

const stateOf = (db: AppDb) => db.ui.formatCheckState ?? idle
const update = (state: FormatCheckState) => set(['ui', 'formatCheckState'], state)

/** Where in the list the shown issue stands; -1 without one. */
export const placeOf = ({ issues, current }: FormatCheckState): number => (current ? issues.indexOf(current) : -1)

/** The issue to go on with: the one asked for, else the next of the old list that is left, else the first. */
function nextCurrent(state: FormatCheckState, found: readonly FormatIssue[]) {
  const isLeft = (issue: FormatIssue | undefined) => issue && found.find((other) => equal(other, issue))
  const place = placeOf(state)
  const behind = place < 0 ? [] : state.issues.slice(place)
  return [state.preferred, ...behind].map(isLeft).find((issue) => issue) ?? found[0]
}

/** An empty line that a fix has made: it waits to be written in. */
function newBlankLine(ops: readonly ParagraphOp[]): FormatIssue | undefined {
  for (const [kind, params] of ops) {
    const first = kind === 'insert-paragraphs-after' ? params.paragraphs[0] : undefined
    if (first && !first.content?.text.trim()) return { kind: 'blank-line', paragraphId: first.id, ids: [first.id] }
  }
  return undefined
}

export const events = defineEvents({
  'toggle-format-check': ({ db }, { open, close }) => {
    const active = close ? false : open || !stateOf(db).active
    if (!active) return { dbUpdates: [update(idle)] }
    return {
      dbUpdates: [update({ ...idle, active })],
      dispatch: [event('format-check-refresh'), event('format-check-focus-issue')],
    }
  },
  'deactivate-format-check': () => ({ dbUpdates: [update(idle)] }),
  'next-format-issue': ({ db }, { backwards }) => {
    const state = stateOf(db)
    const { issues } = state
    if (issues.length === 0) return undefined
    const next = issues.at((placeOf(state) + (backwards ? -1 : 1)) % issues.length)
    return { dbUpdates: [update({ ...state, current: next })], dispatch: [event('format-check-focus-issue')] }
  },
  'format-check-refresh': ({ db }) => {
    const state = stateOf(db)
    const found = formatIssues(db)
    const current = nextCurrent(state, found)
    const next = { issues: found, current, fixing: false, active: state.active }
    return {
      dbUpdates: equal(state, next) ? [] : [update(next)],
      dispatch: state.fixing && current && !equal(current, state.current) ? [event('format-check-focus-issue')] : [],
    }
  },
  'format-check-focus-issue': ({ db }) => {
    const paragraphId = stateOf(db).current?.paragraphId
    return paragraphId && paragraphById(db, paragraphId)
      ? {
          dispatch: [
            event('scroll-to-paragraph', { paragraphId, block: 'nearest' }),
            event('focus-paragraph', { paragraphId }),
          ],
        }
      : undefined
  },
  'format-check-apply-fix': ({ db, newId }, params) => {
    const state = stateOf(db)
    const { current } = state
    const fixId = params.fixId ?? (current && formatIssueTable[current.kind].fixes[0]?.id)
    if (state.fixing || !current || !fixId) return undefined
    const isOnly = fixId === 'blank-line/delete' && db.document?.order.length === 1
    const docOps = isOnly
      ? []
      : formatFixOps(db, current.paragraphId, fixId, (kind, fields) =>
          newParagraph(kind, { withId: newId(), ...fields }),
        )
    const removed = docOps.flatMap((op) => (op[0] === 'remove-paragraphs-after' ? op[1].paragraphs : []))
    const next = removed[0] && paragraphById(db, nextId(db, mainOrder, removed[0].id))
    return {
      docOps: [...handOver(removed, next, mainOrder), ...docOps],
      dbUpdates: [update({ ...state, fixing: true, preferred: newBlankLine(docOps) })],
      dispatch: [event('format-check-refresh')],
    }
  },
})
