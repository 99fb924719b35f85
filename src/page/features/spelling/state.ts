import { spellingLanguage } from '#domain/spelling'
import { type AppDb, at, defineSubscriptions, scriptSetting, set, setting, userSetting } from '#page/core'
import type { Misspelling, SpellingState } from './types'

export const nothingChecked: SpellingState = { pending: new Set(), checked: 0, mostlyMisspelled: 0, results: {} }

export const stateOf = (db: AppDb): SpellingState => db.ui.spellingState ?? nothingChecked
export const update = (db: AppDb, changes: Partial<SpellingState>) =>
  set(['ui', 'spellingState'], { ...stateOf(db), ...changes })

export const isSpellingOn = (db: AppDb): boolean =>
  db.topic[0] === 'drafts' && userSetting(db, setting('spellcheck', 'disabled')) !== true

/** The words that the writer has taught, in all scripts. */
export const learntWords = (db: AppDb): readonly string[] => userSetting(db, setting('spellcheck', 'words')) ?? []

export const subscriptions = defineSubscriptions({
  'spelling-state': () => at('ui', 'spellingState'),
  'spelling-mistakes': () => (subscribe) => {
    const { results = {} } = subscribe('spelling-state') ?? {}
    return (subscribe('order-ids') ?? []).flatMap((paragraphId): Misspelling[] => {
      const text = results[paragraphId] && subscribe('paragraph-text', paragraphId)?.text
      if (!text) return []
      return results[paragraphId]!.map(([start, end]) => ({ paragraphId, start, end, word: text.slice(start, end) }))
    })
  },
  'default-spelling-language': () => (subscribe) =>
    spellingLanguage(String(subscribe('user-setting', setting('spellcheck', 'language')) ?? navigator.language)),
  'spelling-language': () => (subscribe) => {
    const own = subscribe('script-setting', scriptSetting('language'))
    return typeof own === 'string' ? spellingLanguage(own) : subscribe('default-spelling-language')
  },
})
