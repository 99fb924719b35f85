import { mainOrder, paragraphById, paragraphPlainText } from '#domain/document'
import { equal } from '#domain/equal'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  documentTopicKinds,
  type EffectsMap,
  type EventContext,
  event,
} from '#page/core'
import { textElementId } from '#page/editor'
import { markCurrent } from './marks'
import { currentMatch, listedMatches, offeredSections, stateOf, update } from './state'
import type { FindField, FindState, FoundMatch, PlaceToGoOn } from './types'

/** What is selected within one paragraph is most likely what is looked for. */
function selectedWords(db: AppDb): Pick<FindState, 'takenWords' | 'takenFrom'> {
  const { focusState, blockSelection } = db.ui
  const paragraph = paragraphById(db, focusState?.paragraphId)
  if (!focusState?.length || !paragraph || blockSelection || focusState.offset === 'end') return {}
  const { field, offset, length } = focusState
  const takenWords = paragraphPlainText(paragraph, field).slice(offset, offset + length)
  return { takenWords, takenFrom: { id: paragraph.id, field, offset } }
}

/** In lower windows the list would leave no room for what it finds. */
const roomForList = 600

/** The keyboard, for a field that may not be there yet. */
const toField = (field: FindField) => ({ focus: { field } })

const partOf = ({ found }: FindState, match: FoundMatch) => found?.parts[match.part]

function showMatch({ db, read, registry }: EventContext, match: FoundMatch): EffectsMap['dispatch'] {
  const state = stateOf(db)
  const part = partOf(state, match)
  const section = registry('findSections')[match.section]
  if (!part || !section) return undefined
  const isOnSheet = 'orderPath' in part && equal(part.orderPath, mainOrder)
  const element = event('scroll-to-element', { id: textElementId(match.id, match.field) })
  const isOnScreen = !section.onPages || read('workspace-view') === 'script'
  return [
    ...(isOnScreen ? [] : [event('show-view', { view: 'script', place: 'elsewhere' })]),
    // The script is drawn first, and the panel, which covers more of it when it lists matches.
    ...[...section.show(match, part, { db, read }), ...(isOnSheet ? [] : [element])].map((step) => ({ event: step })),
  ]
}

/** The current match, unless all of them were replaced: then only what can't be is left. */
function placeToGoOn(state: FindState): PlaceToGoOn | undefined {
  const match = state.replacedCount === undefined ? currentMatch(state) : undefined
  const part = match && partOf(state, match)
  return match && part && 'orderPath' in part ? { spot: match, orderPath: part.orderPath } : state.lastReplaced
}

/** Where the writer goes on: behind the current match, or where they were. */
function returnToText({ db, read }: EventContext): AppEvent[] {
  // With a caret in the text a phone would cover half of it with keys.
  if (read('narrow-screen?')) return []
  const place = placeToGoOn(stateOf(db))
  if (place) {
    const { id: paragraphId, field, offset, length } = place.spot
    const { orderPath } = place
    return [event('focus-paragraph', { paragraphId, orderPath, field, offset: offset + length, scroll: false })]
  }
  const { focusState } = db.ui
  if (!focusState) return []
  const { orderPath } = focusState
  // Undo may have taken away the text that had the caret.
  return [
    event(
      'focus-paragraph',
      paragraphById(db, focusState.paragraphId) ? { ...focusState, scroll: false } : { orderPath },
    ),
  ]
}

export const events = defineEvents({
  'open-search': ({ db, read }, { query }) => {
    if (!documentTopicKinds.has(db.topic[0])) return undefined
    const state = stateOf(db)
    const { takenWords: selected, takenFrom } = selectedWords(db)
    // Asked for once more from its own field: the words in it stay.
    if (state.open && !query && (selected ?? state.takenWords) === state.takenWords)
      return { dbUpdates: [update(db, toField('search-input'))] }
    const text = query || selected || state.text
    return {
      dbUpdates: [
        update(db, {
          open: true,
          text,
          takenWords: selected,
          takenFrom: text === selected ? takenFrom : undefined,
          replacements: 0,
          lastReplaced: undefined,
          options: { listHidden: read('window-size')[1] < roomForList, ...state.options },
          ...toField('search-input'),
        }),
      ],
      dispatchAfter: text ? [event('search-query-changed', { now: true })] : [],
    }
  },
  'close-search': (context, { stay = false }) => ({
    dbUpdates: [update(context.db, { open: false })],
    uncoverPage: true,
    dispatchAfter: [event('clear-search-results'), ...(stay ? [] : returnToText(context))],
  }),
  'reset-search': ({ db }) =>
    db.ui.findReplace && {
      dbUpdates: [update(db, { open: false, filter: undefined })],
      dispatchAfter: [event('clear-search-results')],
    },
  'next-search-result': (context, { previous = false, stay = false, index }) => {
    const { db } = context
    const state = stateOf(db)
    const step = stay ? 0 : previous ? -1 : 1
    const { waiting, running } = state
    const isComing = (waiting && !waiting.again) || (running && !running.again)
    // Whoever goes on before the matches are there means the words as they stand now, and that many steps.
    if (step !== 0 && index === undefined && isComing)
      return {
        dbUpdates: [update(db, { steps: state.steps + step })],
        dispatchAfter: waiting && !waiting.again ? [event('run-search', { searchId: waiting.id })] : [],
      }
    const listed = listedMatches(state)
    if (listed.length === 0) return { dispatchAfter: [markCurrent(undefined)] }
    const active = ((index ?? state.active) + (index === undefined ? step : 0) + listed.length) % listed.length
    const match = listed[active]!
    return {
      dbUpdates: [update(db, { active })],
      dispatchAfter: [markCurrent(match)],
      dispatch: showMatch(context, match),
    }
  },
  'filter-results-by-section': ({ db }, { section }) => ({
    dbUpdates: [update(db, { filter: section, active: 0 })],
    dispatchAfter: [event('next-search-result', { stay: true })],
  }),
  'next-search-section': ({ db, read, registry }, { previous = false }) => {
    const sections = [undefined, ...offeredSections(registry, read, db.appId).map(([name]) => name)]
    const next = sections.indexOf(stateOf(db).filter) + (previous ? -1 : 1) + sections.length
    return { dispatchAfter: [event('filter-results-by-section', { section: sections[next % sections.length] })] }
  },
  'toggle-replace-field': ({ db }, { open = false }) => {
    const { options } = stateOf(db)
    const replacing = open || !options.replacing
    return {
      dbUpdates: [
        update(db, { options: { ...options, replacing }, ...toField(replacing ? 'replace-input' : 'search-input') }),
      ],
    }
  },
})
