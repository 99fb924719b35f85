/*
 * Shows the panel in which the display of the open schedule view is set: sorting, a few tick boxes
 * and the list of columns. Values are read from the 'view-settings' subscription and each change
 * goes out as one 'set-view-setting' event with a path, so the components hold no state of their
 * own. A column's row writes under its own name, while dragging writes the order of all columns at
 * once.
 */
import { columnsInOrder, savedKind, type ViewSettings } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, dragSource, dropArea, movedTo, TickMark, UiCheckbox, UiKitButton, UiSelect } from '#page/kit'
import { columnsHere } from './columns-here'

/**
 * Given to both the drag source and the drop area; if they differed, the list wouldn't take its
 * own rows.
 */
const columnDrag = 'schedule-column'

interface ColumnRowProps {
  column: string
  label: string
  isShown: boolean
}

/**
 * Pressing the name shows or hides the column, pressing the pin holds it; the name is also the
 * grip for dragging. The row finds out itself whether it is pinned, but is told whether it is
 * shown, because that depends on the column's definition too.
 */
const ColumnRow = view<ColumnRowProps>('production/column-row', ({ column, label, isShown }, context) => {
  const { subscribe, dispatch, translate } = context
  const { pinnedColumns } = subscribe('view-settings', savedKind(subscribe('schedule-view')))
  const isPinned = pinnedColumns?.[column] === true
  // The path reaches one column, such as ['shownColumns', 'cast'], so the settings of other
  // columns aren't part of the event. Hiding sends false and not undefined, because undefined
  // would bring back the column's default; unpinning can send undefined, as unpinned is the
  // default.
  const set = (setting: 'shownColumns' | 'pinnedColumns', value: boolean | undefined) =>
    dispatch(event('set-view-setting', { path: [setting, column], value }))
  return (
    <li data-column={column} className="tw:flex tw:items-center">
      <button
        type="button"
        data-grip
        aria-pressed={isShown}
        className={cn(
          'tw:flex tw:h-7 tw:flex-1 tw:items-center tw:gap-2 tw:text-left tw:touch:h-11',
          !isShown && 'tw:text-muted-foreground',
        )}
        {...dragSource(context, { kind: columnDrag, id: column, name: label })}
        onClick={() => set('shownColumns', !isShown)}
      >
        <TickMark checked={isShown} />
        {label}
      </button>
      <UiKitButton
        variant="quiet"
        size="sm"
        className="tw:-mr-1.5"
        pressed={isPinned}
        icon="phosphor/push-pin"
        filledIcon={isPinned}
        tooltip={translate('schedule.pin-column', 'Pin %1', [label])}
        onClick={() => set('pinnedColumns', isPinned ? undefined : true)}
      />
    </li>
  )
})

/** Which columns there are, in which order; they are dragged and pressed. */
const Columns = view('production/view-columns', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const kind = savedKind(subscribe('schedule-view'))
  const columns = columnsHere(subscribe, system.registry('scheduleViews')[kind]?.columns)
  const settings = subscribe('view-settings', kind)
  // Both the rows below and the drop use this order, so the place where something is dropped
  // refers to what is on the screen.
  const order = columnsInOrder(Object.keys(columns), settings)
  if (order.length === 0) return null
  return (
    <section>
      <h3 id="schedule-columns" className="tw:pb-1 tw:font-medium">
        {translate('schedule.columns', 'Columns')}
      </h3>
      <ul
        aria-labelledby="schedule-columns"
        ref={dropArea({
          takes: [columnDrag],
          rows: 'column',
          // Sends the complete new order, not just the move. Columns that were never dragged get a
          // fixed place by this as well.
          drop: ({ ids }, place) =>
            dispatch(event('set-view-setting', { path: ['columnOrder'], value: movedTo(order, ids, place) })),
        })}
      >
        {order.map((column) => (
          <ColumnRow
            key={column}
            column={column}
            label={columns[column]!.label(translate)}
            isShown={settings.shownColumns?.[column] ?? !columns[column]!.optional}
          />
        ))}
      </ul>
    </section>
  )
})

/**
 * A function and not a constant, because the labels need the translation of the current context.
 */
const sortOrders = ({
  translate,
}: ViewContext): { value: NonNullable<ViewSettings['resourceSort']>; label: string }[] => [
  { value: 'number', label: translate('schedule.sort-number', 'Resource No.') },
  { value: 'name', label: translate('schedule.sort-name', 'Name') },
  { value: 'script', label: translate('schedule.sort-script', 'Script order') },
  { value: 'strip', label: translate('schedule.sort-strip', 'Strip order') },
]

/** How the open view is shown, to everybody. */
export const ViewSettingsPanel = view('production/view-settings', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const shown = subscribe('schedule-view')
  const settings = subscribe('view-settings', savedKind(shown))
  // These two kinds list resources: they get the choice of sorting and none of the boxes about
  // strips.
  const ofResources = shown === 'dood' || shown === 'resource'
  const set = (setting: keyof ViewSettings, value: unknown) =>
    dispatch(event('set-view-setting', { path: [setting], value }))
  // Ticking stores true and unticking stores undefined, so an unticked box leaves no false behind.
  // Just true counts as ticked.
  const box = (setting: 'hidePauses' | 'showSetLocation', label: string) => (
    <UiCheckbox label={label} checked={settings[setting] === true} onChange={(is) => set(setting, is || undefined)} />
  )
  // The box for colours is the reverse of its setting: ticked means hideColors is absent.
  // Unticking gives `!false || undefined`, which is true; ticking gives `!true || undefined`,
  // which is undefined.
  return (
    <div className="tw:grid tw:w-70 tw:gap-3 tw:p-4">
      <h2 className="tw:font-medium">{translate('schedule.display-settings', 'Display Settings')}</h2>
      {ofResources && (
        <UiSelect
          aria-label={translate('schedule.sort-by', 'Sort by')}
          value={settings.resourceSort ?? 'number'}
          options={sortOrders(context)}
          onChange={(value) => set('resourceSort', value)}
        />
      )}
      {shown === 'board' && box('hidePauses', translate('schedule.hide-pauses', 'Hide Setup/Travel time banners'))}
      {!ofResources &&
        shown !== 'calendar' &&
        box('showSetLocation', translate('schedule.show-set-location', 'Display Set location'))}
      {!ofResources && (
        <UiCheckbox
          label={translate('schedule.show-colors', 'Display Slug Color')}
          checked={!settings.hideColors}
          onChange={(is) => set('hideColors', !is || undefined)}
        />
      )}
      <Columns />
    </div>
  )
})
