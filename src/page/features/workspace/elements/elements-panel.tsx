import { view } from '#page/core'
import { WindowedList } from '#page/kit'
import { LedgerHint, LedgerRow, LedgerTitle } from '../sidebars/ledger'
import type { NamedCount } from './types'

/** Nobody has given them a colour yet. */
const dot = <span className="tw:inline-block tw:size-2 tw:rounded-full tw:bg-(--gray-40)" />

interface Group {
  title: string
  entries: readonly NamedCount[]
}

type Row = { key: string; title: string; first: boolean } | ({ key: string } & NamedCount)

const rowsOf = (groups: readonly Group[]): Row[] =>
  groups
    .filter(({ entries }) => entries.length > 0)
    .flatMap(({ title, entries }, index) => [
      { key: title, title, first: index === 0 },
      ...entries.map((entry) => ({ key: `${title}/${entry.name}`, ...entry })),
    ])

/** Who and what the script is about, as far as it says so itself. */
export const ElementsPanel = view('editor.components.story-elements/panel', (_props, { subscribe, translate }) => {
  const rows = rowsOf([
    { title: translate('elements.characters', 'Characters'), entries: subscribe('speaking-characters') },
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
          <LedgerRow first={dot} written={row.name} measure={row.count} />
        )
      }
    />
  )
})
