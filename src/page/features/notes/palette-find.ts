/*
 * Offers notes in the palette by a fuzzy search over their titles.
 */
import { event } from '#page/core'
import { fuzzySearch } from '#page/kit'
import type { PaletteFind } from '../commands'

/** Every note whose title fits; the best one has a key. */
export const paletteFind: PaletteFind = {
  kind: 'thing',
  order: 20,
  // The index counts the results, not the notes, so 0 is the first hit. The hidden palette command
  // looks for exactly this shortcut to find the row.
  items: ({ read, translate }, query, how) =>
    fuzzySearch(
      query,
      ['title'],
      read('note-ids').map((id) => ({ id, title: read('note-title', id) })),
      how,
    ).map(({ item, indexes }, index) => ({
      label: translate('palette.open-note', "Open note '%1'"),
      name: item.title,
      indexes,
      icon: 'phosphor/note',
      ...(index === 0 && { shortcut: { mod: true, key: 'n' } }),
      events: [event('open-note', { noteId: item.id })],
    })),
}
