/*
 * Events store what each source draws in the UI state, keyed by source and then by text place.
 * `text-decorations` gathers these entries for one text and joins them with speech colour,
 * changes, comments, other people's carets and the selection into one list. Whoever writes and
 * whoever reads must build the place with `textPlace`, or the entry isn't found.
 */
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { at, defineEvents, defineSubscriptions, dissoc, set, stable } from '#page/core'
import { colorClasses } from '#page/kit'
import type { TextDecoration } from '../fields/decorations-plugin'
import { nobody, othersSelections } from './presence'

declare module '#page/core' {
  interface UiState {
    /** Source (search, spelling …) → place of a text → what it draws there. */
    decorations?: Readonly<Record<string, Readonly<Record<string, readonly TextDecoration[]>>>>
  }
  interface Events {
    /** Draws over a paragraph's text; each source replaces only what it drew before. */
    'decorate-text': {
      paragraphId: Id
      field?: string
      source: string
      decorations: readonly TextDecoration[]
    }
    /** The same for many texts at once, by `textPlace`. */
    'decorate-texts': { source: string; texts: Readonly<Record<string, readonly TextDecoration[]>> }
    /** All that a source draws, by `textPlace`; what it drew before goes. */
    'decorate-all-texts': { source: string; texts: Readonly<Record<string, readonly TextDecoration[]>> }
  }
  interface Subscriptions {
    'text-decorations': (paragraphId: Id, field?: string) => readonly TextDecoration[]
    decorations: () => UiState['decorations']
    'decoration-sources': () => readonly string[]
    'drawn-decorations': (source: string, place: string) => readonly TextDecoration[] | undefined
    /** What people are talking about. */
    'commented-parts': (paragraphId: Id, field: string) => readonly TextDecoration[]
  }
}

export const textPlace = (paragraphId: Id, field = 'content') => keyText([paragraphId, field])
/**
 * One shared empty list, so that a text with nothing drawn gives back the same reference each
 * time.
 */
const none: readonly TextDecoration[] = []

/**
 * An empty list takes the place out of the source's record, so clearing one text leaves no entry
 * behind.
 */
const draw = (source: string, place: string, decorations: readonly TextDecoration[]) =>
  decorations.length
    ? set(['ui', 'decorations', source, place], decorations)
    : dissoc(['ui', 'decorations', source], place)

/**
 * Say a source has drawn on a and b. `decorate-texts` with an empty list for a removes a and keeps
 * b; `decorate-all-texts` with the same input puts the record in whole, so b goes and a stays with
 * its empty list.
 */
export const events = defineEvents({
  'decorate-text': (_context, { paragraphId, field, source, decorations }) => ({
    dbUpdates: [draw(source, textPlace(paragraphId, field), decorations)],
  }),
  'decorate-texts': (_context, { source, texts }) => ({
    dbUpdates: Object.entries(texts).map(([place, decorations]) => draw(source, place, decorations)),
  }),
  'decorate-all-texts': (_context, { source, texts }) => ({ dbUpdates: [set(['ui', 'decorations', source], texts)] }),
})

export const subscriptions = defineSubscriptions({
  'text-decorations': (paragraphId, field = 'content') => {
    // Kept for each subscription between runs, so that the last result can be compared and handed
    // out again.
    let last = none
    return (subscribe) => {
      const text = subscribe('paragraph-text', paragraphId, field)
      const place = textPlace(paragraphId, field)
      const drawn = subscribe('decoration-sources').flatMap(
        (source) => subscribe('drawn-decorations', source, place) ?? none,
      )
      const commented = subscribe('commented-parts', paragraphId, field) ?? none
      const selected = subscribe('selected-span', paragraphId, field)
      const others = subscribe('carets-in', paragraphId, field)
      const spoken = colorClasses(subscribe('speech-color', paragraphId, field))?.background
      const changes = subscribe('text-changes', paragraphId, field)
      const isBare = [drawn, changes, commented].every(({ length }) => length === 0)
      // `nobody` is compared by identity, so it has to be that very constant and not another empty
      // value.
      if (isBare && !spoken && !selected && others === nobody) return (last = none)
      // The order is fixed: the speech colour over the whole text comes first, 0 to 5 for a text
      // of five letters, and the reader's own selection last.
      const next = [
        ...(text && spoken ? [{ start: 0, end: text.text.length, className: spoken }] : none),
        ...changes,
        ...commented,
        ...drawn,
        ...othersSelections(others, (accountId) => subscribe('collaborator-color', accountId)),
        ...(selected ? [{ start: selected.start, end: selected.end, className: 'page-text-selected' }] : none),
      ]
      // A list with equal contents keeps the old reference, so comparing by identity shows no
      // change.
      if (!equal(last, next)) last = next
      return last
    }
  },
  'decoration-sources': () => stable((subscribe) => Object.keys(subscribe('decorations') ?? {})),
  decorations: () => at('ui', 'decorations'),
  'drawn-decorations': (source, place) => at('ui', 'decorations', source, place),
})
