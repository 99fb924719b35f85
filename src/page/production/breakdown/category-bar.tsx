import { useEffect } from 'react'
import type { Category } from '#domain/breakdown'
import { event, InNextFrame, view } from '#page/core'
import { ColorSwatch, cn, Kbd, UiIcon } from '#page/kit'
import { rehearseTagging } from './rehearsal'

const Chip = view<{ category: Category; chosen: boolean }>('production/chip', (props, { dispatch }) => {
  const { category, chosen } = props
  const { id: categoryId, label, color, shortcut } = category
  return (
    <button
      type="button"
      aria-pressed={chosen}
      className="tw:flex tw:h-6.5 tw:min-w-0 tw:items-center tw:gap-1 tw:rounded-md tw:px-1 tw:transition-colors tw:hover:bg-accent tw:touch:h-11 tw:aria-pressed:bg-primary-wash tw:aria-pressed:text-primary-text"
      onClick={() =>
        dispatch(
          chosen
            ? event('show-settings-page', { page: 'production/breakdown-tags' })
            : event('choose-breakdown-tag', { categoryId }),
        )
      }
    >
      <ColorSwatch color={color} className="tw:mr-0.5" />
      <span className="tw:truncate">{label}</span>
      <span className="tw:ml-auto tw:grid tw:w-4 tw:place-items-center">
        {chosen ? (
          <UiIcon icon="phosphor/sliders-horizontal" size={12} />
        ) : (
          <Kbd className={cn('tw:bg-transparent!', !shortcut && 'tw:invisible')}>{shortcut?.toUpperCase() ?? '?'}</Kbd>
        )}
      </span>
    </button>
  )
})

/** What can be marked, each with its letter. */
const Categories = view('production/categories', (_props, { subscribe, translate }) => {
  const chosen = subscribe('chosen-breakdown-tag')
  return (
    <div
      role="toolbar"
      aria-label={translate('breakdown.categories', 'Breakdown categories')}
      className="tw:pointer-events-auto tw:relative tw:grid tw:max-w-136 tw:grid-cols-[repeat(auto-fill,minmax(7.25rem,1fr))] tw:gap-x-1 tw:rounded-lg tw:bg-popover tw:p-1 tw:shadow-tool"
      // The text keeps its selection.
      onMouseDown={(mouseEvent) => mouseEvent.preventDefault()}
    >
      {subscribe('offered-breakdown-tags').map((category) => (
        <Chip key={category.id} category={category} chosen={category.id === chosen} />
      ))}
    </div>
  )
})

export const CategoryBar = view('production/category-bar', (_props, { system }) => {
  useEffect(() => rehearseTagging(system), [system])
  return (
    <InNextFrame>
      <Categories />
    </InNextFrame>
  )
})
