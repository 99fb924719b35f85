/*
 * Reads and writes the spelling state in the database and derives from it what views and handlers
 * ask for. The stored results hold just places and ranges; spelling-mistakes joins them with the
 * present texts to give words in the order of the script. A script's language falls back to the
 * writer's default, and that to the browser's.
 */
import { paragraphPlainText, richtextKeys } from '#domain/document'
import { keyList } from '#domain/paths'
import { spellingLanguage } from '#domain/spelling'
import { type AppDb, at, defineSubscriptions, scriptSetting, set, setting, userSetting } from '#page/core'
import { textPlace } from '#page/editor'
import type { Misspelling, SpellingState } from './types'

/**
 * Shared by all readers of a state that isn't there yet, so it must not be changed in place.
 */
export const nothingChecked: SpellingState = { pending: new Set(), checked: 0, mostlyMisspelled: 0, results: {} }

export const stateOf = (db: AppDb): SpellingState => db.ui.spellingState ?? nothingChecked
/**
 * Writes the whole object, built from the db passed in, so of two updates in one list the second
 * would undo the first. A field left out of changes keeps its value; clearing one takes an
 * explicit undefined.
 */
export const update = (db: AppDb, changes: Partial<SpellingState>) =>
  set(['ui', 'spellingState'], { ...stateOf(db), ...changes })

/** Whose text stands at a place. */
export const paragraphOf = (place: string): string => keyList(place)[0]!

/**
 * The setting is stored as disabled, so a writer who has never touched it has spelling on.
 */
export const isSpellingOn = (db: AppDb): boolean =>
  db.topic[0] === 'drafts' && userSetting(db, setting('spellcheck', 'disabled')) !== true

/** The words that the writer has taught, in all scripts. */
export const learntWords = (db: AppDb): readonly string[] => userSetting(db, setting('spellcheck', 'words')) ?? []

export const subscriptions = defineSubscriptions({
  'spelling-state': () => at('ui', 'spellingState'),
  'spelling-mistakes': () => (subscribe) => {
    const { results = {} } = subscribe('spelling-state') ?? {}
    // Paragraphs without results are passed over before they are subscribed to.
    const mistaken = new Set(Object.keys(results).map(paragraphOf))
    return (subscribe('order-ids') ?? []).flatMap((paragraphId) => {
      const paragraph = mistaken.has(paragraphId) && subscribe('paragraph-by-id', paragraphId)
      if (!paragraph) return []
      return richtextKeys(paragraph).flatMap((field): Misspelling[] => {
        const text = paragraphPlainText(paragraph, field)
        const ranges = results[textPlace(paragraphId, field)] ?? []
        return ranges.map(([start, end]) => ({ paragraphId, field, start, end, word: text.slice(start, end) }))
      })
    })
  },
  'default-spelling-language': () => (subscribe) =>
    spellingLanguage(String(subscribe('user-setting', setting('spellcheck', 'language')) ?? navigator.language)),
  'spelling-language': () => (subscribe) => {
    const own = subscribe('script-setting', scriptSetting('language'))
    return typeof own === 'string' ? spellingLanguage(own) : subscribe('default-spelling-language')
  },
})
