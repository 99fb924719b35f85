import { orderIds, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import { type AppDb, defineEvents, type NoParams } from '#page/core'

/** In which paragraph the writer was, by draft; the latest first. */
type WritingPlaces = readonly (readonly [draftId: Id, paragraphId: Id])[]

declare module '#page/core' {
  interface Environment {
    writingPlaces?: WritingPlaces
  }
  interface Events {
    'remember-writing-place': NoParams
    /** The caret goes where the writer was the last time; in a script that is new here, into its first line. */
    'return-to-writing-place': NoParams
  }
}

const storageKey = 'writing-places'
const kept = 50

const places = ({ env }: AppDb): WritingPlaces =>
  env.writingPlaces ?? (env.storedValues?.[storageKey] as WritingPlaces | undefined) ?? []

export const events = defineEvents({
  'remember-writing-place': ({ db }) => {
    const { topic, ui } = db
    const { paragraphId, place } = ui.focusState ?? {}
    const [kind, draftId] = topic
    if (kind !== 'drafts' || !draftId || !paragraphId || place !== 'document') return undefined
    const [latest] = places(db)
    // Asked after every letter.
    if (latest?.[0] === draftId && latest[1] === paragraphId) return undefined
    const others = places(db).filter(([id]) => id !== draftId)
    const next: WritingPlaces = [[draftId, paragraphId] as const, ...others].slice(0, kept)
    return { dbUpdates: [set(['env', 'writingPlaces'], next)], storage: { current: { [storageKey]: next } } }
  },
  'return-to-writing-place': ({ db, read }) => {
    const ids = orderIds(db)
    const [, known] = places(db).find(([draftId]) => draftId === db.topic[1]) ?? []
    const last = known !== undefined && ids.includes(known) ? known : undefined
    const paragraphId = last ?? ids[0]
    if (!paragraphId || db.ui.readOnly) return undefined
    const isNew = ids.length === 1 && paragraphPlainText(paragraphById(db, paragraphId)!) === ''
    // A field with the caret in it would cover half of a phone with keys before anything was read.
    if (read('narrow-screen?') && !isNew)
      return { dispatch: last ? [['scroll-to-paragraph', { paragraphId: last }]] : [] }
    return { dispatch: [['focus-paragraph', { paragraphId, offset: last ? 'end' : 0 }]] }
  },
})
