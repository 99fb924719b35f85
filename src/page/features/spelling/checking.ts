/*
 * Handles the events by which a script's texts go to the speller worker and its answers become
 * state and underlines. check-spelling turns paragraphs into texts, hands them to the speller
 * effect and notes them as pending; spelling-results takes the answers in, keeps the tallies and
 * has changed places drawn through drawMistakes. Handlers return updates and further events and
 * share the spelling state in the database. A check without ids covers the whole script and starts
 * the tallies again; one with ids goes on with them.
 */
import {
  type ElementKind,
  keepSpellingRange,
  kindOfText,
  mainOrder,
  orderIds,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  richtextKeys,
} from '#domain/document'
import { keyList } from '#domain/paths'
import { type AppEvent, defineEvents, event, saveSetting, set, setting, userSetting } from '#page/core'
import { textPlace } from '#page/editor'
import type { SpelledText, SpellerMessage } from '#protocol/speller'
import { isSpellingOn, learntWords, nothingChecked, stateOf, update } from './state'
import type { SpellingState } from './types'

/** Neither reading all texts nor loading a dictionary may hold up the opening. */
const grace = 1000

/** Paragraphs in one request, so that the first answers come soon. */
const batch = 500

/** From so many paragraphs on, this share of foreign-looking ones means that the script is in another language. */
const enough = 100
const tooMany = 0.1

const nameKinds = new Set<ElementKind>(['character', 'scene'])

/** Each of a paragraph's texts, by its place. */
const spelledTexts = (paragraph: Paragraph): SpelledText[] =>
  richtextKeys(paragraph).map((field) => ({
    id: textPlace(paragraph.id, field),
    text: paragraphPlainText(paragraph, field),
    ...(nameKinds.has(kindOfText(paragraph, field)) && { isName: true }),
  }))

/** What is drawn of the mistakes; a word that is still being written is none yet. */
export function drawMistakes(
  results: SpellingState['results'],
  places: readonly string[],
  unfinished?: SpellingState['unfinished'],
): AppEvent {
  // Without an unfinished word this is undefined and no place equals it, so nothing is held back.
  // With the caret at 18 in a text that has [3, 6] and [14, 18], only [3, 6] is drawn there.
  const writtenAt = unfinished && textPlace(unfinished.paragraphId, unfinished.field)
  const drawn = places.map((place) => [
    place,
    (results[place] ?? [])
      .filter(([, end]) => place !== writtenAt || end !== unfinished?.offset)
      .map(([start, end]) => ({ start, end, className: 'misspelled', ofWord: true })),
  ])
  return event('decorate-texts', { source: 'spelling', texts: Object.fromEntries(drawn) })
}

/**
 * toggle-spellcheck stores only the off state, and without on it turns to the opposite of what is
 * stored. It resets the state, yet draws empty lists for the places that the old results had,
 * since their underlines would otherwise stay.
 */
export const events = defineEvents({
  'check-spelling': ({ db, read }, { ids }) => {
    if (!isSpellingOn(db) || !read('can-edit-topic?') || (ids && stateOf(db).foreign)) return undefined
    const written = ids ?? [...orderIds(db, mainOrder), ...orderIds(db, ['document', 'footnotes'])]
    const texts = paragraphsOfOrder(db, undefined, written).flatMap(spelledTexts)
    const requests: SpellerMessage[] = []
    // The words and the language stand first, because the worker needs them before the texts that
    // are judged by them.
    if (!ids) requests.push(['know', { words: learntWords(db), language: read('spelling-language') }])
    // 1200 texts go out as 500, 500 and 200. Only the first batch of a whole check is marked
    // fresh.
    for (let start = 0; start < texts.length; start += batch)
      requests.push(['check', { texts: texts.slice(start, start + batch), fresh: !ids && start === 0 }])
    // What is drawn stays until the new answer takes its place.
    const state = ids ? stateOf(db) : { ...nothingChecked, results: stateOf(db).results }
    return {
      speller: requests,
      dbUpdates: [update(db, { ...state, pending: new Set([...state.pending, ...texts.map(({ id }) => id)]) })],
    }
  },
  'check-spelling-later': () => ({ dispatch: [{ event: event('check-spelling', {}), delayMs: grace }] }),
  'spelling-results': ({ db }, { mostlyMisspelled, ranges }) => {
    const state = stateOf(db)
    if (state.foreign) return undefined
    const places = Object.keys(ranges)
    // Each text counts about once, however often it is written anew.
    const isCounted = state.checked < orderIds(db, mainOrder).length
    // In a script of two paragraphs, a first answer with two places brings the count to 2; from
    // then on 2 < 2 fails and later answers leave both tallies alone. An answer is counted whole
    // or not at all.
    const checked = state.checked + (isCounted ? places.length : 0)
    const misspelled = state.mostlyMisspelled + (isCounted ? mostlyMisspelled : 0)
    // Only foreign is written here, so tallies, results and pending stay as they were before this
    // answer.
    if (checked > enough && misspelled / checked > tooMany)
      return { dbUpdates: [update(db, { foreign: true })], dispatch: [event('too-many-spelling-errors')] }
    const results = { ...state.results }
    const changed: string[] = []
    for (const place of places) {
      const [id, field] = keyList(place)
      const kept = ranges[place]!.filter((range) => keepSpellingRange(db, id!, range, field))
      // A place that had mistakes before counts as changed even if none are left: without that
      // redraw the underline of a mended word would stay.
      if (kept.length || results[place]) changed.push(place)
      if (kept.length) results[place] = kept
      else delete results[place]
    }
    const { paragraphId = '', field = '', offset, length } = db.ui.focusState ?? {}
    const here = results[textPlace(paragraphId, field)]
    // A caret without a selection, right at the end of a mistake, means that the word may still be
    // growing: with a range [14, 18], offset 18 qualifies and 17 doesn't.
    const isWriting = typeof offset === 'number' && !length && here?.some(([, end]) => end === offset)
    const unfinished = isWriting ? { paragraphId, field, offset } : undefined
    // Places left out of the answer stay pending. The client removes those whose paragraph has
    // changed again since, and they wait for a later answer.
    const pending = new Set([...state.pending].filter((id) => !(id in ranges)))
    return {
      dbUpdates: [
        update(db, { unavailable: undefined, pending, checked, mostlyMisspelled: misspelled, results, unfinished }),
      ],
      dispatch: changed.length ? [drawMistakes(results, changed, unfinished)] : [],
    }
  },
  'finish-spelled-word': ({ db }) => {
    // The word was held back when its text was drawn; drawing that one text again without an
    // unfinished word lets the underline appear.
    const { results, unfinished } = stateOf(db)
    return unfinished
      ? {
          dbUpdates: [update(db, { unfinished: undefined })],
          dispatch: [drawMistakes(results, [textPlace(unfinished.paragraphId, unfinished.field)])],
        }
      : undefined
  },
  'spelling-suggestions': ({ db }, { word, suggestions }) => ({
    dbUpdates: [update(db, { suggestions: { word, list: suggestions } })],
  }),
  'spelling-unavailable': ({ db }, { message }) => ({
    dbUpdates: [update(db, { pending: new Set(), unavailable: true })],
    dispatch: [event('report-error', { kind: 'spelling-unavailable', error: new Error(message), level: 'warning' })],
  }),
  'too-many-spelling-errors': ({ db }) =>
    db.ui.modal?.open ? undefined : { dispatch: [event('open-modal', { modalKey: 'spellcheck-too-many-errors' })] },
  'toggle-spellcheck': ({ db }, { on = userSetting(db, setting('spellcheck', 'disabled')) === true }) => ({
    dbUpdates: [set(['ui', 'spellingState'], nothingChecked)],
    dispatch: [
      saveSetting(setting('spellcheck', 'disabled'), on ? undefined : true),
      drawMistakes({}, Object.keys(stateOf(db).results)),
      event('check-spelling', {}),
    ],
  }),
  'set-spellcheck-language': (_context, { language }) => ({
    dispatch: [saveSetting(setting('spellcheck', 'language'), language), event('check-spelling', {})],
  }),
  'set-script-language': ({ read }, { language }) => {
    const scriptId = read('current-script-id')
    return scriptId
      ? {
          dispatch: [saveSetting(setting('scripts', scriptId, 'language'), language), event('check-spelling', {})],
        }
      : undefined
  },
  'retry-spellcheck': (_context, { language }) => ({
    dispatch: [event('close-modal'), event('set-script-language', { language })],
  }),
})
