import { orderIds, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap, event, mergeEffects, type NoParams, userSetting } from '#page/core'

/**
 * In which paragraph the writer was, by draft; the latest first. `told` is what the account said at the time: another
 * place there means that the writer has been at another machine since.
 */
type WritingPlaces = readonly (readonly [draftId: Id, paragraphId: Id, told?: Id | undefined])[]

declare module '#page/core' {
  interface Environment {
    writingPlaces?: WritingPlaces
  }
  interface UiState {
    /** The account will be told soon. */
    writingPlaceWaits?: boolean
  }
  interface Events {
    'remember-writing-place': NoParams
    /** So that the writer finds the place at every machine. */
    'save-writing-place': NoParams
    /** The caret goes where the writer was the last time; in a script that is new here, into its first line. */
    'return-to-writing-place': NoParams
    /** The same as a draft opens, unless the writer has pressed into the text meanwhile. */
    'begin-at-writing-place': NoParams
  }
}

const storageKey = 'writing-places'
const kept = 50
/** A writer moves on all the time; the account needn't hear of every step. */
const pause = 30_000

const inAccount = (draftId: Id) => ['drafts', draftId, 'viewState', 'topParagraph'] as const

const places = ({ env }: AppDb): WritingPlaces =>
  env.writingPlaces ?? (env.storedValues?.[storageKey] as WritingPlaces | undefined) ?? []

const keep = (next: WritingPlaces): EffectsMap => ({
  dbUpdates: [set(['env', 'writingPlaces'], next)],
  storage: { current: { [storageKey]: next } },
})

export const events = defineEvents({
  'remember-writing-place': ({ db }) => {
    const { topic, ui } = db
    const { paragraphId, place } = ui.focusState ?? {}
    const [kind, draftId] = topic
    if (kind !== 'drafts' || !draftId || !paragraphId || place !== 'document') return undefined
    const [latest] = places(db)
    // Asked after every letter.
    if (latest?.[0] === draftId && latest[1] === paragraphId) return undefined
    const told = userSetting(db, inAccount(draftId)) as Id | undefined
    const others = places(db).filter(([id]) => id !== draftId)
    return mergeEffects(
      keep([[draftId, paragraphId, told] as const, ...others].slice(0, kept)),
      ui.writingPlaceWaits
        ? undefined
        : {
            dbUpdates: [set(['ui', 'writingPlaceWaits'], true)],
            dispatch: [{ event: event('save-writing-place'), delayMs: pause }],
          },
    )
  },
  'save-writing-place': ({ db }) => {
    const [latest, ...others] = places(db)
    if (!latest || !db.ui.writingPlaceWaits) return undefined
    const [draftId, paragraphId, told] = latest
    const waits = { dbUpdates: [set(['ui', 'writingPlaceWaits'], false)] }
    if (told === paragraphId) return waits
    return mergeEffects(keep([[draftId, paragraphId, paragraphId], ...others]), waits, {
      dispatch: [event('set-user-setting', { path: inAccount(draftId), value: paragraphId })],
    })
  },
  'begin-at-writing-place': ({ db }) =>
    db.ui.focusState ? undefined : { dispatchBefore: [event('return-to-writing-place')] },
  'return-to-writing-place': ({ db, read }) => {
    const ids = orderIds(db)
    const ofDraft = places(db).find(([draftId]) => draftId === db.topic[1])
    // A copy has the paragraphs of the draft that it was made from.
    const [, here, told] = ofDraft ?? places(db).find(([, paragraphId]) => ids.includes(paragraphId)) ?? []
    const saved = userSetting(db, inAccount(db.topic[1] ?? '')) as Id | undefined
    const known = saved !== undefined && saved !== told ? saved : here
    const last = known !== undefined && ids.includes(known) ? known : undefined
    const paragraphId = last ?? ids[0]
    if (!paragraphId || db.ui.readOnly) return undefined
    const isNew = ids.length === 1 && paragraphPlainText(paragraphById(db, paragraphId)!) === ''
    // A field with the caret in it would cover half of a phone with keys before anything was read.
    if (read('narrow-screen?') && !isNew)
      return { dispatch: last ? [event('scroll-to-paragraph', { paragraphId: last })] : [] }
    return { dispatch: [event('focus-paragraph', { paragraphId, offset: last ? 'end' : 0 })] }
  },
})
