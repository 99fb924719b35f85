import { keepSpellingRange, paragraphPlainText, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import { type AppDb, type AppEvent, defineEvents, defineSubscriptions, userSetting } from '#page/core'
import type { Misspelling, SpellerRequest, SpellingRange, SpellingState } from './types'

export const nothingChecked: SpellingState = { pending: new Set(), checked: 0, mostlyMisspelled: 0, results: {} }

export const stateOf = (db: AppDb): SpellingState => db.ui.spellingState ?? nothingChecked
export const update = (db: AppDb, changes: Partial<SpellingState>) =>
  set(['ui', 'spellingState'], { ...stateOf(db), ...changes })

/** Paragraphs in one request, so that the first answers come soon. */
const batch = 200

/** From so many paragraphs on, this share of foreign-looking ones means that the script is in another language. */
const enough = 100
const tooMany = 0.1

const isOn = (db: AppDb) => db.env.desktop === true && userSetting(db, ['spellcheck', 'disabled']) !== true

const draw = (paragraphId: Id, ranges: readonly SpellingRange[]): AppEvent => [
  'decorate-text',
  {
    paragraphId,
    source: 'spelling',
    decorations: ranges.map(([start, end]) => ({ start, end, className: 'misspelled' })),
  },
]

export const events = defineEvents({
  'check-spelling': ({ db }, { ids }) => {
    if (!isOn(db)) return undefined
    const items = paragraphsOfOrder(db, undefined, ids).map((paragraph) => ({
      id: paragraph.id,
      text: paragraphPlainText(paragraph),
    }))
    const requests: SpellerRequest[] = []
    for (let start = 0; start < items.length; start += batch)
      requests.push(['check', { items: items.slice(start, start + batch) }])
    const pending = new Set([...stateOf(db).pending, ...items.map(({ id }) => id)])
    return { speller: requests, dbUpdates: [update(db, { pending })] }
  },
  'spelling-results': ({ db }, { mostlyMisspelled, ranges }) => {
    const state = stateOf(db)
    const ids = Object.keys(ranges)
    const checked = state.checked + ids.length
    const misspelled = state.mostlyMisspelled + mostlyMisspelled
    if (checked > enough && misspelled / checked > tooMany) return { dispatch: [['too-many-spelling-errors']] }
    const results = { ...state.results }
    const changed: AppEvent[] = []
    for (const id of ids) {
      const kept = ranges[id]!.filter((range) => keepSpellingRange(db, id, range))
      if (kept.length || results[id]) changed.push(draw(id, kept))
      if (kept.length) results[id] = kept
      else delete results[id]
    }
    const pending = new Set([...state.pending].filter((id) => !(id in ranges)))
    return {
      dbUpdates: [update(db, { pending, checked, mostlyMisspelled: misspelled, results })],
      dispatch: changed,
    }
  },
  'spelling-suggestions': ({ db }, { word, suggestions }) => ({
    dbUpdates: [update(db, { suggestions: { word, list: suggestions } })],
  }),
  'spellcheck-languages': ({ db }, { languages }) => ({ dbUpdates: [update(db, { languages })] }),
  'too-many-spelling-errors': ({ db }) =>
    db.ui.modal?.open ? undefined : { dispatch: [['open-modal', { modalKey: 'spellcheck-too-many-errors' }]] },
  'toggle-spellcheck': ({ db }, { on = userSetting(db, ['spellcheck', 'disabled']) === true }) => ({
    dbUpdates: [set(['ui', 'spellingState'], { ...nothingChecked, languages: stateOf(db).languages })],
    dispatch: [
      ['set-user-setting', { path: ['spellcheck', 'disabled'], value: on ? undefined : true }],
      ...Object.keys(stateOf(db).results).map((id) => draw(id, [])),
      ['close-modal'],
      ['check-spelling', {}],
    ],
  }),
  'retry-spellcheck': ({ db }, { language }) => ({
    speller: [['set-language', { language }]],
    dbUpdates: [update(db, { checked: 0, mostlyMisspelled: 0 })],
    dispatch: [['close-modal'], ['check-spelling', {}]],
  }),
})

export const subscriptions = defineSubscriptions({
  'spelling-state': () => ['ui', 'spellingState'],
  'spelling-mistakes': () => (subscribe) => {
    const { results = {} } = subscribe('spelling-state') ?? {}
    return (subscribe('order-ids') ?? []).flatMap((paragraphId): Misspelling[] => {
      const text = results[paragraphId] && subscribe('paragraph-text', paragraphId)?.text
      if (!text) return []
      return results[paragraphId]!.map(([start, end]) => ({ paragraphId, start, end, word: text.slice(start, end) }))
    })
  },
})
