import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ColorSwatch, Ledger, LedgerIcon, LedgerLink } from '#page/kit'
import { SavedViews } from '../../schedule'
import type { ResourcePlace } from '../types'

/** Who and what a schedule knows, in the side bar: all, by their categories, and what was deleted. */
export const ResourcePlaces = view<{ boardId: Id }>('production/resource-places', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const resources = subscribe('resources')
  const live = resources.filter(({ deleted }) => !deleted)
  const isHere = subscribe('schedule-view') === 'resource' && subscribe('view-id', 'resource') === undefined
  const named = (name: string) => <span className="tw:font-ui tw:text-sm">{name}</span>
  const at = (place: ResourcePlace) => ({
    current: isHere && subscribe('resource-place') === place,
    onClick: () => dispatch(event('open-resources', { place })),
  })
  return (
    <Ledger>
      <LedgerLink
        {...at(undefined)}
        first={<LedgerIcon icon="phosphor/package" />}
        written={named(translate('resources.all', 'All Resources'))}
        measure={live.length || undefined}
      />
      {subscribe('resource-categories').map(({ id, label, color }) => (
        <LedgerLink
          key={id}
          {...at(id)}
          first={<ColorSwatch color={color} />}
          written={named(label)}
          measure={live.filter(({ category }) => category === id).length || undefined}
        />
      ))}
      {live.length < resources.length && (
        <LedgerLink
          {...at('deleted')}
          first={<LedgerIcon icon="phosphor/trash" />}
          written={named(translate('resources.deleted', 'Deleted Resources'))}
          measure={resources.length - live.length}
        />
      )}
      <SavedViews kind="resource" />
    </Ledger>
  )
})
