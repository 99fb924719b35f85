import { event, view } from '#page/core'
import { type IconId, UiIcon } from '#page/kit'
import { Ledger, LedgerLink } from '../../features/workspace'
import type { ViewKind } from './types'

interface PlaceProps {
  kind: ViewKind
  name: string
  icon: IconId
  count?: number
}

const Place = view<PlaceProps>('production/place', ({ kind, name, icon, count }, { subscribe, dispatch }) => (
  <LedgerLink
    current={subscribe('schedule-view') === kind}
    first={<UiIcon icon={icon} className="tw:inline" />}
    written={<span className="tw:font-ui tw:text-sm">{name}</span>}
    measure={count}
    onClick={() => dispatch(event('open-schedule-view', { kind }))}
  />
))

/** All that a schedule shows of the open board. */
export const Places = view('production/places', (_props, { subscribe, translate }) => {
  const boardId = subscribe('current-board-id')
  if (boardId === undefined) return null
  return (
    <nav aria-label={translate('schedule.places', 'Schedule')}>
      <Ledger>
        <Place kind="board" icon="phosphor/rows" name={translate('schedule.board', 'Board')} />
        <Place
          kind="unscheduled"
          icon="phosphor/tray-arrow-down"
          name={translate('schedule.unscheduled-place', 'Unscheduled')}
          count={subscribe('unscheduled-ids', boardId).length}
        />
      </Ledger>
      <Ledger>
        <Place
          kind="sheet"
          icon="phosphor/files"
          name={translate('schedule.all-sheets', 'All Sheets')}
          count={subscribe('board-sheets', boardId).length}
        />
      </Ledger>
    </nav>
  )
})
