/*
 * Turns two lists of counted names, characters and locations, into one flat list of rows for a
 * windowed list. Characters first get a colour, looked up by their lower-cased name; rowsOf then
 * puts a title row before each list that has entries. With no rows at all, a hint takes the list's
 * place.
 */
import { view } from '#page/core'
import { ColorSwatch, WindowedList } from '#page/kit'
import { LedgerHint, LedgerRow, LedgerTitle } from '../sidebars/ledger'
import type { NamedCount } from './types'

/** Gray until somebody gives them a colour. */
const Dot = ({ color }: { color: string | undefined }) =>
  color ? (
    <ColorSwatch color={color} />
  ) : (
    <span className="tw:inline-block tw:size-2 tw:rounded-full tw:bg-(--gray-40)" />
  )

type Entry = NamedCount & { color?: string | undefined }

interface Group {
  title: string
  entries: readonly Entry[]
}

/**
 * The two shapes are told apart by whether `title` is there, so an entry with a field of that name
 * would be drawn as a heading.
 */
type Row = { key: string; title: string; first: boolean } | ({ key: string } & Entry)

/**
 * Empty groups go before the index is taken, so with no characters the Locations title gets
 * `first: true`. The title in the key keeps a name that is both a character and a location from
 * giving two rows the same key.
 */
const rowsOf = (groups: readonly Group[]): Row[] =>
  groups
    .filter(({ entries }) => entries.length > 0)
    .flatMap(({ title, entries }, index) => [
      { key: title, title, first: index === 0 },
      ...entries.map((entry) => ({ key: `${title}/${entry.name}`, ...entry })),
    ])

/** Who and what the script is about, as far as it says so itself. */
export const ElementsPanel = view('editor.components.story-elements/panel', (_props, { subscribe, translate }) => {
  const colors = subscribe('character-colors')
  const characters = subscribe('speaking-characters').map((entry) => ({
    ...entry,
    color: colors.get(entry.name.toLowerCase()),
  }))
  const rows = rowsOf([
    { title: translate('elements.characters', 'Characters'), entries: characters },
    { title: translate('elements.locations', 'Locations'), entries: subscribe('scene-locations') },
  ])
  if (rows.length === 0)
    return (
      <LedgerHint>{translate('elements.empty', 'Characters and locations appear here as you write them.')}</LedgerHint>
    )
  return (
    <WindowedList
      items={rows}
      itemKey={(_index, { key }) => key}
      paddingTop="4px"
      paddingBottom="12px"
      renderItem={(_index, row) =>
        'title' in row ? (
          <LedgerTitle first={row.first}>{row.title}</LedgerTitle>
        ) : (
          <LedgerRow first={<Dot color={row.color} />} written={row.name} measure={row.count} />
        )
      }
    />
  )
})
