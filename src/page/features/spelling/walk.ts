/*
 * Walks a writer through the misspelled words, each of which can be replaced or added to the
 * learnt words. The handlers read the spelling state and the 'spelling-mistakes' list and return
 * effects that describe the change. Both ways of settling a word, learn and replace, take its
 * range out of `results`, which keeps ranges by text place. During the walk `mode.index` holds the
 * position: 'apply-spelling-choice' settles the word there, then dispatches
 * 'go-to-spelling-mistake' with the same index.
 */
import { emptyRichText, paragraphById, richTextRuns, spanText } from '#domain/document'
import { deleteOps, type ParagraphOp } from '#domain/operations'
import { knownWord } from '#domain/spelling'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  saveSetting,
  setting,
} from '#page/core'
import { textPlace } from '#page/editor'
import type { SpellingRange } from '#protocol/speller'
import { drawMistakes } from './checking'
import { learntWords, stateOf, update } from './state'
import type { Misspelling } from './types'

/** Wherever the word stands, it is no mistake any more, in this script and in all others. */
function learn({ db, read }: EventContext, word: string): EffectsMap {
  // Words are compared in the form that knownWord gives, so mistakes that share this form go
  // together, not just the one that was chosen.
  const known = knownWord(word)
  // The Set keeps a word that is learnt twice from standing in the list twice. Speller and setting
  // both get the whole list, not the addition alone.
  const words = [...new Set([...learntWords(db), known])]
  // Built anew from the mistakes that stay, so a place where this word was the last mistake has no
  // key here. drawMistakes therefore gets the keys of the old results as well.
  const results: Record<string, SpellingRange[]> = {}
  for (const mistake of read('spelling-mistakes').filter((each) => knownWord(each.word) !== known))
    (results[textPlace(mistake.paragraphId, mistake.field)] ??= []).push([mistake.start, mistake.end])
  return {
    speller: [['know', { words, language: read('spelling-language') }]],
    dbUpdates: [update(db, { popover: undefined, results })],
    dispatch: [
      saveSetting(setting('spellcheck', 'words'), words),
      drawMistakes(results, Object.keys(stateOf(db).results)),
    ],
  }
}

/** Puts the right word in place of the wrong one, in the same type; what follows it in its paragraph moves along. */
function replace(db: AppDb, { paragraphId, field, start, end }: Misspelling, word: string): EffectsMap | undefined {
  const paragraph = paragraphById(db, paragraphId)
  const old = paragraph ? spanText(paragraph, { field, start, end }) : emptyRichText
  // If the paragraph is gone or its text has become too short for the range, the lengths differ
  // and nothing is changed.
  if (old.text.length !== end - start) return undefined
  // A word in mixed type takes the attributes of its first run throughout.
  const { attrs = {} } = richTextRuns(old)[0] ?? {}
  const change: ParagraphOp = [
    'change-content',
    { id: paragraphId, field, textOps: [...deleteOps(start, old), { pos: start, insert: word, attrs }] },
  ]
  const { results } = stateOf(db)
  const place = textPlace(paragraphId, field)
  const by = word.length - old.text.length
  // The replaced range drops out, later ones shift by the difference in length, earlier ones stay.
  // With "alot" at [2, 6] turned into "a lot", `by` is 1 and a range [10, 14] becomes [11, 15].
  const left = (results[place] ?? []).flatMap((range): SpellingRange[] => {
    if (range[0] === start) return []
    return [range[0] > start ? [range[0] + by, range[1] + by] : range]
  })
  return {
    docOps: [change],
    dbUpdates: [update(db, { popover: undefined, results: { ...results, [place]: left } })],
  }
}

/** The list grows shorter while words are mended elsewhere: then the last one is meant. */
export const mistakeAt = (mistakes: readonly Misspelling[], index: number): Misspelling | undefined =>
  mistakes[Math.min(index, mistakes.length - 1)]

/** Behind the word that somebody sees to. */
const caretAt = ({ paragraphId, field }: Misspelling, offset: number): AppEvent =>
  event('focus-paragraph', { paragraphId, field, offset, scroll: false })

/**
 * Scrolls without moving the focus, unlike caretAt, so the keyboard stays where it is during the
 * walk.
 */
const show = ({ paragraphId }: Misspelling): AppEvent[] => [
  event('scroll-to-paragraph', { paragraphId, block: 'nearest' }),
]

export const events = defineEvents({
  'spelling-popover-open': ({ db }, mistake) => ({
    dispatchBefore: [caretAt(mistake, mistake.end)],
    dbUpdates: [update(db, { popover: mistake, suggestions: undefined })],
    speller: [['suggest', { word: mistake.word }]],
  }),
  'close-spelling-popover': ({ db }) =>
    stateOf(db).popover ? { dbUpdates: [update(db, { popover: undefined })] } : undefined,
  'replace-misspelling': ({ db }, { mistake, suggestion }) => ({
    ...replace(db, mistake, suggestion),
    dispatchAfter: [caretAt(mistake, mistake.start + suggestion.length)],
  }),
  'learn-spelling': (context, { word }) => learn(context, word),
  'spellcheck-mode': ({ db }, { force }) => ({
    dbUpdates: [update(db, { mode: force ? { running: true, index: 0 } : undefined, popover: undefined })],
    dispatch: force ? [event('go-to-spelling-mistake', { index: 0 })] : [],
    // The keyboard goes back to where the writer was.
    dispatchAfter: force || !db.ui.focusState ? [] : [event('focus-paragraph', db.ui.focusState)],
  }),
  'go-to-spelling-mistake': ({ db, read }, { index }) => {
    const mistakes = read('spelling-mistakes')
    // Wraps at both ends: with five mistakes, index 5 leads to 0 and -1 to 4. An empty list gives
    // 0, as a remainder by zero would be NaN.
    const place = mistakes.length ? (index + mistakes.length) % mistakes.length : 0
    const mistake = mistakes[place]
    return {
      dbUpdates: [update(db, { mode: { running: true, index: place }, suggestions: undefined })],
      ...(mistake && { speller: [['suggest', { word: mistake.word }]] as const, dispatch: show(mistake) }),
    }
  },
  'apply-spelling-choice': (context, { index = 0, learn: learning }) => {
    const { db, read } = context
    const state = stateOf(db)
    const place = state.mode?.index ?? 0
    const mistake = mistakeAt(read('spelling-mistakes'), place)
    const suggestion = state.suggestions?.list[index]
    // Learning needs no suggestion; replacing does, and the list is undefined until suggestions
    // have come in.
    if (!mistake || (!learning && suggestion === undefined)) return undefined
    const done = learning ? learn(context, mistake.word) : replace(db, mistake, suggestion!)
    // The next one takes the place of the one that is mended.
    const next: AppEvent = event('go-to-spelling-mistake', { index: place })
    // If replace gave up, the walk stays where it is. Otherwise the step comes after what learn
    // dispatches, since a plain `dispatch` here would overwrite that list.
    return done && { ...done, dispatch: [...(done.dispatch ?? []), next] }
  },
  'continue-spellcheck': ({ db }) => ({
    dispatch: [event('go-to-spelling-mistake', { index: stateOf(db).mode?.index ?? 0 })],
  }),
  'spellcheck-input-blurred': ({ db }) => {
    // The index is kept while `running` goes off, so that 'continue-spellcheck' can take up the
    // walk at the same position.
    const { mode } = stateOf(db)
    return mode ? { dbUpdates: [update(db, { mode: { ...mode, running: false } })] } : undefined
  },
})
