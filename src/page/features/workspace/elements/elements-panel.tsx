import { type ViewContext, view } from '#page/core'
import { Ledger, LedgerHint, LedgerRow, LedgerTitle } from '../sidebars/ledger'
import type { NamedCount } from './types'

/** Nobody has given them a colour yet. */
const dot = <span className="tw:inline-block tw:size-2 tw:rounded-full tw:bg-(--gray-40)" />

const rows = (entries: readonly NamedCount[]) =>
  entries.map(({ name, count }) => <LedgerRow key={name} first={dot} written={name} measure={count} />)

const hint = ({ translate }: ViewContext) => (
  <LedgerHint>{translate('elements.empty', 'Characters and locations appear here as you write them.')}</LedgerHint>
)

/** Who and what the script is about, as far as it says so itself. */
export const ElementsPanel = view('editor.components.story-elements/panel', (_props, context) => {
  const { subscribe, translate } = context
  const characters = subscribe('speaking-characters')
  const locations = subscribe('scene-locations')
  if (characters.length + locations.length === 0) return hint(context)
  return (
    <Ledger>
      {characters.length > 0 && <LedgerTitle first>{translate('elements.characters', 'Characters')}</LedgerTitle>}
      {rows(characters)}
      {locations.length > 0 && (
        <LedgerTitle first={characters.length === 0}>{translate('elements.locations', 'Locations')}</LedgerTitle>
      )}
      {rows(locations)}
    </Ledger>
  )
})
