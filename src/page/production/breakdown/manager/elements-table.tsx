/*
 * Lists the elements of the shown category in a windowed table that can be sorted, selected with
 * mouse or keys, and dragged. Rows, sorting and selection come from `shown-elements`; a press
 * works out a new value and sends it back with `change-elements-manager`, after which the rows are
 * drawn from it. Dragged rows carry their ids under `dragKind`. Dropping them on another row
 * merges them into it, while the category list takes the same kind to change their category.
 */
import { listedName } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, dragSource, dropArea, InfoHint, isDragged, UiIcon, UiKitButton, WindowedList } from '#page/kit'
import { sceneLabels } from '../scenes'
import { type ElementRow, pressed, type Sort } from './rows'

/**
 * The category list imports this too. Source and both drop areas must use the same kind, or rows
 * could no longer be dropped there.
 */
export const dragKind = 'breakdown-tagging'

/**
 * Shared by the head and the rows, so that their columns stay in line.
 */
const columns = 'tw:grid tw:grid-cols-[1fr_2fr] tw:gap-x-6 tw:px-6'

/** Sorts by its column; pressed again, the other way round. */
const Head = view<{ label: string; by: Sort['by'] }>('production/elements-head', ({ label, by }, context) => {
  const { sort } = context.subscribe('shown-elements')
  // The first press on a column sorts it ascending, the second descending, the third ascending
  // again. Changing to another column starts ascending, whatever the direction was before.
  const isSorted = sort.by === by
  return (
    <button
      type="button"
      aria-current={isSorted}
      className="tw:flex tw:h-7 tw:items-center tw:gap-1 tw:text-xs tw:font-medium tw:text-faint-foreground tw:hover:text-foreground tw:touch:h-11"
      onClick={() =>
        context.dispatch(event('change-elements-manager', { sort: { by, descending: isSorted && !sort.descending } }))
      }
    >
      {label}
      {isSorted && <UiIcon icon={sort.descending ? 'phosphor/arrow-down' : 'phosphor/arrow-up'} size={10} />}
    </button>
  )
})

/**
 * Other keys have no entry and give `undefined`, which the key handler takes as no step.
 */
const steps: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 }

/**
 * Reads the neighbour from the page and not from the data, so it finds just rows that are drawn at
 * the moment. Before the first and after the last of them the index has no element, and the result
 * is `undefined`.
 */
function besideIn(row: HTMLElement, by: 1 | -1): HTMLElement | undefined {
  const rows = [...(row.closest('[role=listbox]')?.querySelectorAll<HTMLElement>('[data-element]') ?? [])]
  return rows[rows.indexOf(row) + by]
}

/**
 * `scenes` is the finished text for the second column, worked out by the table.
 */
interface RowProps {
  row: ElementRow
  scenes: string
}

const Row = view<RowProps>('production/elements-row', ({ row, scenes }, context) => {
  const { subscribe, dispatch, translate } = context
  const { tagging } = row
  const { id } = tagging
  const { selection, chosenIds, rows } = subscribe('shown-elements')
  const isSelected = selection.ids.has(id)
  // `||` and not `??`, so an empty name is replaced as well.
  const name = listedName(tagging) || translate('editor.untitled', 'Untitled')
  const open = event('change-elements-manager', { openId: id })
  // Passes the ids in the order shown, so a range goes by what the user sees under the current
  // sorting. `chosenId` need not be this row: the arrow keys choose the neighbour.
  const choose = (chosenId: Id, how: Parameters<typeof pressed>[3]) => {
    const ids = rows.map((each) => each.tagging.id)
    dispatch(event('change-elements-manager', { selection: pressed(selection, ids, chosenId, how) }))
  }
  return (
    <div
      role="option"
      tabIndex={0}
      data-element={id}
      aria-selected={isSelected}
      className={cn(
        columns,
        'tw:group tw:h-7 tw:items-center tw:hover:bg-light-ui-off tw:data-drop-here:bg-success-wash tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-success tw:aria-selected:bg-primary-wash tw:touch:h-11',
        selection.anchor === id && isSelected && 'tw:inset-ring tw:inset-ring-primary/40',
        isDragged(id) && 'tw:opacity-50',
      )}
      onClick={({ shiftKey: shift, metaKey, ctrlKey }) => choose(id, { shift, toggle: metaKey || ctrlKey })}
      onDoubleClick={() => dispatch(open)}
      onKeyDown={(press) => {
        const { key, shiftKey: shift, target, currentTarget } = press
        // Keys pressed on the button inside the row bubble up to here. Without this check, Enter
        // on it would count as Enter on the row too.
        if (target !== currentTarget) return
        if (key === 'Enter') dispatch(open)
        const by = steps[key]
        const next = by && besideIn(currentTarget, by)
        // Ends here for keys without a step, Enter among them, and at either end of the drawn
        // rows. The browser then keeps its own handling of the key.
        if (!next) return
        // Otherwise the arrow key would also scroll the list while the focus moves.
        press.preventDefault()
        next.focus()
        // Selection follows the focus. Shift is passed on, so Shift with an arrow asks for a range
        // as a click with Shift does. The id is there, since `besideIn` picks elements by this
        // very attribute.
        choose(next.dataset['element']!, { shift, toggle: false })
      }}
      {...dragSource(
        context,
        // With several selected, only they go.
        subscribe('can-edit-topic?') &&
          (isSelected || chosenIds.length < 2) && {
            kind: dragKind,
            id,
            name,
            // With a and b selected, dragging a takes both, and c can't be dragged. With at most
            // one selected, an unselected c can be dragged and takes just itself, leaving the
            // selection alone.
            ids: () => (isSelected ? chosenIds : [id]),
          },
      )}
    >
      <span className="tw:written tw:flex tw:min-w-0 tw:items-center tw:gap-1">
        <span className="tw:min-w-0 tw:flex-1 tw:truncate" title={name}>
          {name}
        </span>
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/arrow-square-out"
          iconSize={14}
          className="tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
          tooltip={translate('breakdown.open', 'Open')}
          event={open}
          stopPropagation
        />
      </span>
      <span className="tw:truncate tw:tabular-nums" title={scenes}>
        {scenes}
      </span>
    </div>
  )
})

/** Why there is nothing in the list. */
const Nothing = view('production/no-elements', (_props, { subscribe, translate }) => {
  // Three cases: no category at all, a category without a scene filter, and a category within a
  // chosen scene, where the text says that none were found and not that there are none yet.
  const { category, sceneId } = subscribe('shown-elements')
  const text = category
    ? sceneId === undefined
      ? translate('breakdown.no-elements', 'No %1 elements yet', [category.label])
      : translate('breakdown.none-found', 'No elements found for %1', [category.label])
    : translate('breakdown.nothing', 'No breakdown elements yet')
  return <p className="tw:p-6 tw:text-muted-foreground">{text}</p>
})

/** The things of a category, to be selected, opened and dropped on each other. */
export const ElementsTable = view('production/elements-table', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { rows, category } = subscribe('shown-elements')
  // Made once here and called for each drawn row with its scene ids.
  const scenesText = sceneLabels(context)
  // Leaves before the head and the drop area, so an empty list offers neither sorting nor a place
  // to drop.
  if (rows.length === 0) return <Nothing />
  return (
    <div className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col">
      <div className={columns}>
        <Head label={translate('breakdown.name', 'Name')} by="name" />
        <span className="tw:flex tw:items-center tw:gap-1">
          <Head label={translate('breakdown.scene-numbers', 'Scene Numbers')} by="scenes" />
          {subscribe('breakdown-scenes').some(({ isNumbered }) => !isNumbered) && (
            <InfoHint
              text={translate(
                'breakdown.brackets',
                'Square brackets indicate that a scene has no assigned scene number. They contain a temporary scene number or a shortened internal ID.',
              )}
            />
          )}
        </span>
      </div>
      <div
        role="listbox"
        tabIndex={-1}
        aria-multiselectable
        aria-label={category?.label}
        className="tw:min-h-0 tw:flex-1"
        ref={dropArea({
          takes: [dragKind],
          rows: 'element',
          // A row can't be merged into itself: with a and b dragged, b offers no side, while c
          // offers its inside. Empty space has no `rowId` and offers none either.
          sides: ({ ids }, { rowId }) => (rowId !== undefined && !ids.includes(rowId) ? ['inside'] : []),
          // The row under the pointer stays as the target, and the dragged ones go into it.
          drop: ({ ids }, { rowId }) => rowId && dispatch(event('merge-taggings', { toId: rowId, fromIds: ids })),
        })}
      >
        <WindowedList
          items={rows}
          itemKey={(_index, { tagging }) => tagging.id}
          renderItem={(_index, row) => <Row row={row} scenes={scenesText(row.sceneIds)} />}
        />
      </div>
    </div>
  )
})
