import { emptyRichText, paragraphById, richTextOf } from '#domain/document'
import { type Replacement, replaceMatches, type Spot } from '#domain/find'
import type { ParagraphOp } from '#domain/operations'
import { defineEvents, type EffectsMap, type EventContext, event } from '#page/core'
import { textPlace } from '#page/editor'
import { currentMatch, isSameMatch, listedMatches, stateOf, update } from './state'
import type { FoundMatch, PlaceToGoOn } from './types'

/** Puts the replacement in place of the matches, text by text. What stands outside the document stays as it is. */
function replace({ db, read }: EventContext, matches: readonly FoundMatch[], single: Replacement['singleCapital']) {
  const { found, replacement: text, options } = stateOf(db)
  const current = currentMatch(stateOf(db))
  const ops: ParagraphOp[] = []
  const spots: Spot[] = []
  let last: PlaceToGoOn | undefined
  if (!found || !read('can-edit-topic?')) return { ops, spots, last }
  const texts = new Map<string, FoundMatch[]>()
  for (const match of matches) {
    const place = textPlace(match.id, match.field)
    const known = texts.get(place)
    if (known) known.push(match)
    else texts.set(place, [match])
  }
  for (const inText of texts.values()) {
    const { id, field, part: partId } = inText[0]!
    const part = found.parts[partId]
    const paragraph = paragraphById(db, id)
    if (!part || !('orderPath' in part) || !paragraph) continue
    const { replaced, textOps } = replaceMatches(richTextOf(paragraph, field) ?? emptyRichText, found.query, inText, {
      text,
      keepCase: !options.asTyped,
      singleCapital: single,
    })
    if (textOps.length === 0) continue
    ops.push(['change-content', { id, ...(field !== 'content' && { field }), parentOrder: part.orderPath, textOps }])
    const inPlace = replaced.map((spot) => ({ id, field, ...spot }))
    spots.push(...inPlace)
    const place = inText.findIndex((match) => isSameMatch(match, current))
    const spot = inPlace[place] ?? inPlace.at(-1)
    if (spot && (place >= 0 || !last)) last = { spot, orderPath: part.orderPath }
  }
  return { ops, spots, last }
}

/** The words in the field are searched already; before that nobody knows what would be replaced. */
const isSettled = ({ db }: EventContext) => {
  const { waiting, running } = stateOf(db)
  return !(waiting && !waiting.again) && !(running && !running.again)
}

export const events = defineEvents({
  'replace-one': (context): EffectsMap | undefined => {
    const match = currentMatch(stateOf(context.db))
    const { waiting } = stateOf(context.db)
    // What would be replaced is shown first.
    if (!isSettled(context))
      return waiting && !waiting.again ? { dispatchAfter: [event('run-search', { searchId: waiting.id })] } : undefined
    if (!match) return undefined
    const { ops, spots, last } = replace(context, [match], 'word')
    if (ops.length === 0) return { dispatch: [event('next-search-result', {})] }
    return {
      docOps: ops,
      dispatch: [event('matches-replaced', { spots, last }), event('next-search-result', { stay: true })],
    }
  },
  'replace-all': (context): EffectsMap | undefined => {
    const { db } = context
    const { waiting } = stateOf(db)
    if (!isSettled(context))
      return {
        dbUpdates: [update(db, { replacesAll: true })],
        dispatchAfter: waiting ? [event('run-search', { searchId: waiting.id })] : [],
      }
    const listed = listedMatches(stateOf(db))
    if (listed.length === 0) return undefined
    const { ops, spots, last } = replace(context, listed, 'shout')
    return { docOps: ops, dispatch: [event('matches-replaced', { spots, count: spots.length, last })] }
  },
  /** Behind the edits themselves, by which the other matches have moved. */
  'matches-replaced': ({ db }, { spots, count, last: lastReplaced }) => {
    const { replaced, replacements } = stateOf(db)
    return {
      dbUpdates: [
        update(db, {
          replaced: [...replaced, ...spots],
          replacedCount: count,
          replacesAll: false,
          replacements: replacements + (spots.length > 0 ? 1 : 0),
          lastReplaced,
        }),
      ],
    }
  },
  'undo-replacement': ({ db }) => ({
    dbUpdates: [update(db, { replacedCount: undefined, replacements: Math.max(0, stateOf(db).replacements - 1) })],
    dispatchAfter: [event('undo', { keepKeyboard: true })],
  }),
  'undo-replace-all': ({ db }) => ({
    dbUpdates: [update(db, { focus: { field: 'search-input' } })],
    dispatchAfter: [event('undo-replacement')],
  }),
})
