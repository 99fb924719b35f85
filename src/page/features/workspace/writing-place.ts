import { orderIds, paragraphById, paragraphPlainText, richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  event,
  followOtherWindows,
  mergeEffects,
  type NoParams,
  type System,
  saveSetting,
  set,
  setting,
  userSetting,
} from '#page/core'
import type { FocusState } from '#page/editor'

/** Where somebody was in a draft. The account has the same, so that they find the place at every machine. */
interface Place {
  /** What stood at the top of the window. */
  topParagraph?: Id
  /** Where the caret was; nothing for those who only read. */
  caretParagraph?: Id
}

/**
 * The latest first. `told` is what the account said at the time: another place there means that they have been at
 * another machine since.
 */
type WritingPlaces = readonly (readonly [draftId: Id, place: Place, told?: Place])[]

declare module '#page/core' {
  interface Environment {
    writingPlaces?: WritingPlaces
  }
  interface UiState {
    /** The account will be told soon. */
    writingPlaceWaits?: boolean
    /** The window moves; its place is looked at once it rests. */
    readingPlaceWaits?: boolean
    /** The draft that was opened at its place. Until then the window stands anywhere. */
    placedDraft?: Id
  }
  interface Events {
    'remember-writing-place': NoParams
    /** Somebody wrote in another window, and may go on in this one. */
    'places-of-other-window': { places: WritingPlaces }
    'remember-reading-place': NoParams
    'reading-place-rests': NoParams
    /** The caret stays where it is, as if one had scrolled there. */
    'show-reading-place': { paragraphId: Id }
    /** So that the writer finds the place at every machine. */
    'save-writing-place': NoParams
    /**
     * The caret goes where the writer was the last time; in a script that is new here, into its first line. What one
     * reads there stays, unless the page has just come and shall `show` the place.
     */
    'return-to-writing-place': { show?: true }
    /** As a draft opens, the window shows what it showed the last time, unless somebody has pressed into the text. */
    'begin-at-writing-place': NoParams
  }
}

const storageKey = 'reading-places'
const kept = 50
/** A writer moves on all the time; the account needn't hear of every step. */
const pause = 30_000
const rest = 500

const inAccount = (draftId: Id) => setting('drafts', draftId, 'viewState')

const places = ({ env }: AppDb): WritingPlaces =>
  env.writingPlaces ?? (env.storedValues?.[storageKey] as WritingPlaces | undefined) ?? []

const keep = (next: WritingPlaces): EffectsMap => ({
  dbUpdates: [set(['env', 'writingPlaces'], next)],
  storage: { current: { [storageKey]: next } },
})

export const followPlaces = (system: System): void =>
  followOtherWindows(system, storageKey, (value) =>
    event('places-of-other-window', { places: (value as WritingPlaces | undefined) ?? [] }),
  )

const samePlace = (a: Place = {}, b: Place = {}) =>
  a.topParagraph === b.topParagraph && a.caretParagraph === b.caretParagraph

/** A copy has the paragraphs of the draft that it was made from. */
function knownPlace(db: AppDb): Place {
  const ids = orderIds(db)
  const draftId = db.topic[1] ?? ''
  const isHere = (id: Id | undefined) => id !== undefined && ids.includes(id)
  const [, here, told] =
    places(db).find(([id]) => id === draftId) ??
    places(db).find(([, place]) => isHere(place.caretParagraph ?? place.topParagraph)) ??
    []
  const saved = userSetting(db, inAccount(draftId))
  const { topParagraph, caretParagraph } = (saved && !samePlace(saved, told) ? saved : here) ?? {}
  return {
    topParagraph: isHere(topParagraph) ? topParagraph : undefined,
    caretParagraph: isHere(caretParagraph) ? caretParagraph : undefined,
  }
}

/** Whoever was writing goes on in the same place. Where that is gone, their next letters belong nowhere else. */
function goOn(db: AppDb, { paragraphId, field, offset, place }: FocusState): AppEvent[] {
  const paragraph = place === 'document' && orderIds(db).includes(paragraphId) && paragraphById(db, paragraphId)
  if (!paragraph || db.ui.readOnly) return []
  const { length } = richTextOf(paragraph, field)?.text ?? ''
  return [
    event('focus-paragraph', { paragraphId, field, offset: offset === 'end' ? offset : Math.min(offset, length) }),
  ]
}

export const events = defineEvents({
  'remember-writing-place': ({ db }) => {
    const { topic, ui } = db
    const [kind, draftId] = topic
    if (kind !== 'drafts' || !draftId || ui.placedDraft !== draftId) return undefined
    const before = places(db).find(([id]) => id === draftId)?.[1]
    const { paragraphId, place: field } = ui.focusState ?? {}
    const place: Place = {
      topParagraph: ui.viewportState?.topParagraphId ?? before?.topParagraph,
      caretParagraph: field === 'document' ? paragraphId : before?.caretParagraph,
    }
    // Asked after every letter.
    if (places(db)[0]?.[0] === draftId && samePlace(before, place)) return undefined
    const told = userSetting(db, inAccount(draftId))
    const others = places(db).filter(([id]) => id !== draftId)
    return mergeEffects(
      keep([[draftId, place, told] as const, ...others].slice(0, kept)),
      ui.writingPlaceWaits
        ? undefined
        : {
            dbUpdates: [set(['ui', 'writingPlaceWaits'], true)],
            dispatch: [{ event: event('save-writing-place'), delayMs: pause }],
          },
    )
  },
  'places-of-other-window': ({ db }, { places: theirs }) => {
    // The account has yet to hear of the first one here.
    const mine = db.ui.writingPlaceWaits ? places(db).slice(0, 1) : []
    const others = theirs.filter(([id]) => id !== mine[0]?.[0])
    return { dbUpdates: [set(['env', 'writingPlaces'], [...mine, ...others].slice(0, kept))] }
  },
  'remember-reading-place': ({ db }) =>
    db.ui.readingPlaceWaits
      ? undefined
      : {
          dbUpdates: [set(['ui', 'readingPlaceWaits'], true)],
          dispatch: [{ event: event('reading-place-rests'), delayMs: rest }],
        },
  'reading-place-rests': () => ({
    dbUpdates: [set(['ui', 'readingPlaceWaits'], false)],
    dispatch: [event('remember-writing-place')],
  }),
  'save-writing-place': ({ db }) => {
    const [latest, ...others] = places(db)
    if (!latest || !db.ui.writingPlaceWaits) return undefined
    const [draftId, place, told] = latest
    const waits = { dbUpdates: [set(['ui', 'writingPlaceWaits'], false)] }
    if (samePlace(told, place)) return waits
    return mergeEffects(keep([[draftId, place, place], ...others]), waits, {
      dispatch: [saveSetting(inAccount(draftId), place)],
    })
  },
  'begin-at-writing-place': ({ db, read }) => {
    const { caretBefore } = db.ui
    const dbUpdates = [set(['ui', 'placedDraft'], db.topic[1]), set(['ui', 'caretBefore'], undefined)]
    if (db.ui.focusState || db.pendingNavigation?.paragraphId) return { dbUpdates }
    const { topParagraph } = knownPlace(db)
    const isReader = db.ui.readOnly || read('narrow-screen?')
    const begin = topParagraph && isReader ? [] : [event('return-to-writing-place', { show: true })]
    return {
      dbUpdates,
      dispatchBefore: caretBefore ? goOn(db, caretBefore) : begin,
      // By then the caret is there, and what one reads is drawn.
      dispatch: topParagraph ? [{ event: event('show-reading-place', { paragraphId: topParagraph }) }] : [],
    }
  },
  'show-reading-place': ({ db, read }, { paragraphId }) => {
    const positions = read('page-positions')
    if (!positions) return undefined
    const lineOf = (id: Id | undefined) => positions.tops[positions.ids.indexOf(id ?? '')] ?? Number.NaN
    const below = lineOf(db.ui.focusState?.paragraphId) - lineOf(paragraphId)
    // The caret was in sight, too, and the window has gone there already.
    if (below >= 0 && below * read('line-pitch') < read('window-size')[1]) return undefined
    return { dispatch: [event('scroll-to-paragraph', { paragraphId, block: 'top' })] }
  },
  'return-to-writing-place': ({ db, read }, { show = false }) => {
    const beatId = read('selected-beat')
    // Cards stand in place of the text: there one goes on at the last of them.
    if (!show && ['board', 'treatment'].includes(read('workspace-view')))
      return beatId ? { dispatch: [event('go-to-beat', { beatId })] } : undefined
    const ids = orderIds(db)
    const { topParagraph, caretParagraph: last = topParagraph } = knownPlace(db)
    const paragraphId = last ?? ids[0]
    if (!paragraphId || db.ui.readOnly) return undefined
    const isNew = ids.length === 1 && paragraphPlainText(paragraphById(db, paragraphId)!) === ''
    // A field with the caret in it would cover half of a phone with keys before anything was read.
    if (read('narrow-screen?') && !isNew)
      return { dispatch: last && show ? [event('scroll-to-paragraph', { paragraphId: last })] : [] }
    return { dispatch: [event('focus-paragraph', { paragraphId, offset: last ? 'end' : 0, scroll: show })] }
  },
})
