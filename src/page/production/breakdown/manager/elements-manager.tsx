import { useState } from 'react'
import type { Category } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import {
  ColorSwatch,
  cn,
  dragSource,
  dropArea,
  isDragged,
  modalTitleId,
  UiDialogContent,
  UiDropdown,
  UiIcon,
  UiKitButton,
  UiSelect,
  UiTextField,
  WindowedList,
} from '#page/kit'
import type { ManagerStart } from '../types'
import { MergeForm } from './merge-form'
import { TaggingDetail } from './occurrences'
import { type ElementRow, elementRows, type Filter, nothingSelected, pressed, type Sort } from './rows'

const dragKind = 'breakdown-tagging'

interface CategoriesProps {
  shown: Id | undefined
  sceneId: Id | undefined
  onChoose: (categoryId: Id) => void
}

/** Each category with how much it has; rows that are dropped on one change into it. */
const Categories = view<CategoriesProps>('production/manager-categories', ({ shown, sceneId, onChoose }, context) => {
  const { subscribe, dispatch, translate } = context
  const places = subscribe('breakdown')?.places
  const taggings = subscribe('taggings')
  const countOf = ({ id }: Category) =>
    taggings.filter((tagging) => {
      const found = tagging.category === id && places?.get(tagging.id)
      return found && (sceneId === undefined || found.sceneIds.includes(sceneId))
    }).length
  return (
    <nav
      aria-label={translate('breakdown.manager-categories', 'Categories')}
      className="tw:flex tw:w-60 tw:shrink-0 tw:flex-col tw:overflow-y-auto tw:bg-light-ui-off tw:py-2"
      ref={dropArea({
        takes: [dragKind],
        drop: ({ ids }, { columnId }) =>
          columnId && dispatch(event('change-tagging-category', { taggingIds: ids, categoryId: columnId })),
      })}
    >
      <h3 className="tw:px-12 tw:text-xs tw:leading-7 tw:text-faint-foreground">
        {translate('breakdown.manager-categories', 'Categories')}
      </h3>
      {subscribe('breakdown-tags')
        .filter(({ disabled }) => !disabled)
        .map((category) => {
          const count = countOf(category)
          return (
            <button
              key={category.id}
              type="button"
              data-column={category.id}
              aria-current={category.id === shown || undefined}
              className={cn(
                'tw:relative tw:flex tw:h-6.5 tw:shrink-0 tw:items-center tw:gap-3 tw:pr-5 tw:pl-7 tw:text-left tw:text-muted-foreground tw:hover:text-foreground tw:touch:h-11 tw:data-drop-here:bg-green-10 tw:aria-[current]:text-foreground tw:aria-[current]:after:absolute tw:aria-[current]:after:inset-y-0.75 tw:aria-[current]:after:right-0 tw:aria-[current]:after:w-0.75 tw:aria-[current]:after:bg-mark',
                count === 0 && 'tw:opacity-60',
              )}
              onClick={() => onChoose(category.id)}
            >
              <ColorSwatch color={category.color} />
              <span className="tw:flex-1 tw:truncate">{category.label}</span>
              <span className="tw:text-xs tw:tabular-nums">{count}</span>
            </button>
          )
        })}
      {subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          className="tw:mt-1 tw:ml-3 tw:self-start"
          label={translate('breakdown.add-category', 'Add category')}
          event={event('add-breakdown-tag')}
        />
      )}
    </nav>
  )
})

/** Numbers as the script has them; a scene without one is known by the beginning of its id. */
const sceneNumbers =
  ({ subscribe }: ViewContext) =>
  (sceneIds: readonly Id[]): string =>
    sceneIds.map((id) => subscribe('scene-number-text', id) || `[${id.slice(0, 3)}]`).join(', ')

interface HeadProps {
  label: string
  sort: Sort
  by: Sort['by']
  onSort: (sort: Sort) => void
}

/** Sorts by its column; pressed again, the other way round. */
const Head = ({ label, sort, by, onSort }: HeadProps) => {
  const isSorted = sort.by === by
  return (
    <button
      type="button"
      aria-pressed={isSorted}
      className="tw:flex tw:h-7 tw:items-center tw:gap-1 tw:text-xs tw:text-faint-foreground tw:touch:h-11"
      onClick={() => onSort({ by, descending: isSorted && !sort.descending })}
    >
      {label}
      {isSorted && <UiIcon icon={sort.descending ? 'phosphor/arrow-down' : 'phosphor/arrow-up'} size={10} />}
    </button>
  )
}

/** All that a film needs, to be put in order: found, sorted, merged, and given to other categories. */
export const ElementsManager = view<{ info: ManagerStart | undefined }>(
  'production/elements-manager',
  ({ info }, context) => {
    const { subscribe, dispatch, translate } = context
    const enabled = subscribe('breakdown-tags').filter(({ disabled }) => !disabled)
    const [asked, setCategory] = useState(info?.categoryId)
    const [sort, setSort] = useState<Sort>({ by: 'name', descending: false })
    const [filter, setFilter] = useState<Filter>({ text: '' })
    const [selection, select] = useState(
      info?.taggingId === undefined ? nothingSelected : { ids: new Set([info.taggingId]), anchor: info.taggingId },
    )
    const [openId, open] = useState(info?.isOpen ? info.taggingId : undefined)
    const category = enabled.find(({ id }) => id === asked) ?? enabled[0]
    const scenes = subscribe('ids-of-kind', 'scene') ?? []
    const breakdown = subscribe('breakdown')
    const canEdit = subscribe('can-edit-topic?')
    const taggings = subscribe('taggings').filter((tagging) => tagging.category === category?.id)
    const rows = breakdown ? elementRows(breakdown, taggings, scenes, sort, filter) : []
    const visible = rows.map(({ tagging }) => tagging.id)
    const opened = rows.find(({ tagging }) => tagging.id === openId)
    const chosen = opened ? [opened.tagging.id] : visible.filter((id) => selection.ids.has(id))
    const scenesText = sceneNumbers(context)
    const step = (by: number) => {
      const sceneId = scenes[scenes.indexOf(filter.sceneId ?? '') + by] ?? (by > 0 ? scenes[0] : scenes.at(-1))
      setFilter({ ...filter, sceneId })
    }
    const chooseCategory = (categoryId: Id) => {
      setCategory(categoryId)
      open(undefined)
      select(nothingSelected)
    }
    const choices = enabled.filter(({ id }) => id !== category?.id)

    const drawRow = ({ tagging, name, sceneIds }: ElementRow) => (
      <div
        role="option"
        tabIndex={0}
        data-element={tagging.id}
        aria-selected={selection.ids.has(tagging.id)}
        className={cn(
          'tw:group tw:grid tw:h-7 tw:grid-cols-[1fr_2fr] tw:items-center tw:border-b tw:border-border tw:px-6 tw:data-drop-here:bg-green-10 tw:aria-selected:bg-primary-wash tw:touch:h-11',
          isDragged(tagging.id) && 'tw:opacity-50',
        )}
        onClick={({ shiftKey: shift, metaKey, ctrlKey }) =>
          select(pressed(selection, visible, tagging.id, { shift, toggle: metaKey || ctrlKey }))
        }
        onDoubleClick={() => open(tagging.id)}
        onKeyDown={({ key }) => key === 'Enter' && open(tagging.id)}
        {...dragSource(
          context,
          canEdit && {
            kind: dragKind,
            id: tagging.id,
            name,
            ids: () => (selection.ids.has(tagging.id) ? chosen : [tagging.id]),
          },
        )}
      >
        <span className="tw:written tw:flex tw:min-w-0 tw:items-center tw:gap-1">
          <span className="tw:truncate" title={name}>
            {name}
          </span>
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/caret-right"
            className="tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
            tooltip={translate('breakdown.open', 'Open')}
            onClick={() => open(tagging.id)}
          />
        </span>
        <span className="tw:truncate tw:text-muted-foreground" title={scenesText(sceneIds)}>
          {scenesText(sceneIds)}
        </span>
      </div>
    )

    return (
      <UiDialogContent
        header={null}
        className="tw:h-[90dvh] tw:w-[95vw] tw:max-w-381"
        bodyClassName="tw:flex tw:flex-col tw:overflow-hidden tw:p-0"
      >
        <header className="tw:flex tw:h-16 tw:shrink-0 tw:items-center tw:gap-2 tw:border-b tw:border-border tw:pr-4 tw:pl-6">
          <h2 id={modalTitleId} className="tw:mr-4 tw:text-lg tw:font-semibold">
            {translate('breakdown.elements', 'Breakdown elements')}
          </h2>
          <UiSelect
            className="tw:w-78"
            aria-label={translate('breakdown.scene', 'Scene')}
            value={filter.sceneId ?? 'all'}
            options={[
              { value: 'all', label: translate('breakdown.all-scenes', 'All Scenes') },
              ...scenes.map((id) => ({
                value: id,
                written: true,
                label: [subscribe('scene-number-text', id), subscribe('heading-text', id)].filter(Boolean).join(' '),
              })),
            ]}
            onChange={(id) => setFilter({ ...filter, sceneId: id === 'all' ? undefined : id })}
          />
          <UiKitButton
            variant="outline"
            size="sm"
            icon="phosphor/caret-left"
            tooltip={translate('breakdown.previous-scene', 'Previous scene')}
            onClick={() => step(-1)}
          />
          <UiKitButton
            variant="outline"
            size="sm"
            icon="phosphor/caret-right"
            tooltip={translate('breakdown.next-scene', 'Next scene')}
            onClick={() => step(1)}
          />
          {(filter.sceneId !== undefined || filter.text.trim()) && (
            <UiKitButton
              variant="quiet"
              size="sm"
              label={translate('breakdown.clear-filters', 'Clear Filters')}
              onClick={() => setFilter({ text: '' })}
            />
          )}
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/x"
            className="tw:ml-auto"
            tooltip={translate('settings.close', 'Close')}
            event={event('close-modal')}
          />
        </header>
        <div className="tw:flex tw:min-h-0 tw:flex-1">
          <Categories shown={category?.id} sceneId={filter.sceneId} onChoose={chooseCategory} />
          <main className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
            <div className="tw:flex tw:h-12 tw:shrink-0 tw:items-center tw:gap-2 tw:px-6">
              <span className="tw:mr-auto tw:flex tw:items-center tw:gap-2">
                {opened ? (
                  <>
                    <UiKitButton variant="link" label={category?.label} onClick={() => open(undefined)} />
                    <UiIcon icon="phosphor/caret-right" size={12} />
                    <b className="tw:written">{opened.name}</b>
                  </>
                ) : (
                  <b>{category?.label}</b>
                )}
              </span>
              {!opened && (
                <UiTextField
                  className="tw:w-48"
                  size="sm"
                  placeholder={translate('breakdown.filter', 'Filter elements...')}
                  aria-label={translate('breakdown.filter', 'Filter elements...')}
                  value={filter.text}
                  onChange={(text) => setFilter({ ...filter, text: String(text ?? '') })}
                />
              )}
              {canEdit && (
                <>
                  <UiDropdown
                    variant="outline"
                    size="sm"
                    align="end"
                    flagKey="elements-merge"
                    label={translate('breakdown.merge-button', 'Merge')}
                    disabled={chosen.length === 0 || rows.length < 2}
                    content={
                      <MergeForm
                        rows={rows}
                        taggingIds={chosen}
                        scenesText={scenesText}
                        onClose={() => dispatch(event('close-ui-flag', { key: 'elements-merge' }))}
                      />
                    }
                  />
                  <UiDropdown
                    variant="outline"
                    size="sm"
                    align="end"
                    label={translate('breakdown.change-category', 'Change category')}
                    disabled={chosen.length === 0 || choices.length === 0}
                    items={choices.map(({ id, label, color }) => ({
                      key: id,
                      label: (
                        <span className="tw:flex tw:items-center tw:gap-2">
                          <ColorSwatch color={color} />
                          {label}
                        </span>
                      ),
                      event: event('change-tagging-category', { taggingIds: chosen, categoryId: id }),
                    }))}
                  />
                  {opened && (
                    <UiDropdown
                      variant="quiet"
                      size="sm"
                      align="end"
                      tooltip={translate('breakdown.actions', 'Tagging Actions')}
                      items={[
                        {
                          key: 'merge',
                          label: translate('breakdown.merge-into', 'Merge into another tagging'),
                          disabled: rows.length < 2,
                          event: event('open-ui-flag', { key: 'elements-merge' }),
                        },
                        {
                          key: 'remove',
                          label: translate('breakdown.remove', 'Remove tagging'),
                          event: event('remove-tagging', { taggingId: opened.tagging.id }),
                        },
                      ]}
                    />
                  )}
                </>
              )}
            </div>
            {opened ? (
              <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto">
                <TaggingDetail key={opened.tagging.id} taggingId={opened.tagging.id} />
              </div>
            ) : (
              <div className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col">
                <div className="tw:grid tw:grid-cols-[1fr_2fr] tw:border-b tw:border-border tw:px-6">
                  <Head label={translate('breakdown.name', 'Name')} by="name" sort={sort} onSort={setSort} />
                  <Head
                    label={translate('breakdown.scene-numbers', 'Scene Numbers')}
                    by="scenes"
                    sort={sort}
                    onSort={setSort}
                  />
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
                    sides: ({ ids }, { rowId }) => (rowId !== undefined && !ids.includes(rowId) ? ['inside'] : []),
                    drop: ({ ids }, { rowId }) =>
                      rowId && dispatch(event('merge-taggings', { toId: rowId, fromIds: ids })),
                  })}
                >
                  {rows.length === 0 && (
                    <p className="tw:p-6 tw:text-muted-foreground">
                      {translate('breakdown.no-elements', 'No %1 elements yet', [category?.label ?? ''])}
                    </p>
                  )}
                  <WindowedList
                    items={rows}
                    itemKey={(_index, { tagging }) => tagging.id}
                    renderItem={(_index, row) => drawRow(row)}
                  />
                </div>
              </div>
            )}
          </main>
        </div>
      </UiDialogContent>
    )
  },
)
