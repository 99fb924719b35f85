/*
 * Lists categories beside the table, with the number of taggings in each, and takes rows dragged
 * from the table. The numbers are counted anew from the taggings and their places, narrowed to the
 * chosen scene if there is one. A click changes the manager's shared state, which the table reads
 * too; a drop sends the dragged ids with the category they landed on.
 */
import type { Category } from '#domain/breakdown'
import { event, view } from '#page/core'
import { ColorSwatch, cn, dropArea, UiKitButton } from '#page/kit'
import { dragKind } from './elements-table'
import { nothingSelected } from './rows'

/** Each category with how much it has; rows that are dropped on one change into it. */
export const Categories = view('production/manager-categories', (_props, { subscribe, dispatch, translate }) => {
  const { category: shown, others, sceneId } = subscribe('shown-elements')
  const places = subscribe('breakdown')?.places
  const counts = new Map<string, number>()
  // A tagging counts once, however often it occurs. One that is found in scenes 2 and 5 adds 1
  // when no scene is chosen, 1 when it is scene 2 and 0 when it is scene 3. One without an entry
  // in `places` is left out.
  for (const { id, category } of subscribe('taggings')) {
    const found = places?.get(id)
    if (found && (sceneId === undefined || found.sceneIds.includes(sceneId)))
      counts.set(category, (counts.get(category) ?? 0) + 1)
  }
  // A click also clears the opened element, the named one and the selection, since they may belong
  // to the category that is being left.
  const row = (category: Category) => {
    // Categories without any counted tagging have no entry in the map. Their 0 dims the row just
    // when a scene is chosen.
    const count = counts.get(category.id) ?? 0
    return (
      <button
        key={category.id}
        type="button"
        data-column={category.id}
        aria-current={category === shown || undefined}
        className={cn(
          'tw:relative tw:flex tw:h-6.5 tw:shrink-0 tw:items-center tw:gap-3 tw:pr-5 tw:pl-7 tw:text-left tw:text-muted-foreground tw:hover:text-foreground tw:touch:h-11 tw:data-drop-here:bg-success-wash tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-success tw:aria-[current]:text-foreground tw:aria-[current]:after:absolute tw:aria-[current]:after:inset-y-0.75 tw:aria-[current]:after:right-0 tw:aria-[current]:after:w-0.75 tw:aria-[current]:after:bg-mark',
          sceneId !== undefined && count === 0 && 'tw:opacity-40',
        )}
        onClick={() =>
          dispatch(
            event('change-elements-manager', {
              categoryId: category.id,
              openId: undefined,
              namedId: undefined,
              selection: nothingSelected,
            }),
          )
        }
      >
        <ColorSwatch color={category.color} />
        <span className="tw:flex-1 tw:truncate">{category.label}</span>
        <span className="tw:text-xs tw:tabular-nums">{count}</span>
      </button>
    )
  }
  const title = translate('breakdown.manager-categories', 'Categories')
  // Holds the category objects, so the filter below compares by identity: `shown-elements` must
  // give the same objects as `breakdown-tags`. Filtering the tags keeps their order, wherever the
  // shown one stands.
  const isShown = new Set([shown, ...others])
  return (
    <nav
      aria-label={title}
      className="tw:flex tw:w-60 tw:shrink-0 tw:flex-col tw:overflow-y-auto tw:bg-light-ui-off/50 tw:py-2"
      ref={dropArea({
        takes: [dragKind],
        // A drop between the rows has no `columnId` and changes nothing.
        drop: ({ ids }, { columnId }) =>
          columnId && dispatch(event('change-tagging-category', { taggingIds: ids, categoryId: columnId })),
      })}
    >
      <h3 className="tw:px-12 tw:text-xs tw:leading-7 tw:text-faint-foreground">{title}</h3>
      {subscribe('breakdown-tags')
        .filter((category) => isShown.has(category))
        .map(row)}
      {subscribe('can-edit-production-settings?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          className="tw:mt-1 tw:ml-4 tw:gap-2 tw:self-start"
          label={translate('breakdown.add-category', 'Add category')}
          event={event('add-breakdown-tag')}
        />
      )}
    </nav>
  )
})
