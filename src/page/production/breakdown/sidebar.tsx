import { useState } from 'react'
import type { Category, Suggestion } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import { Ledger } from '#page/features/workspace'
import { ColorSwatch, cn, KeptField, KeptText, UiDropdown, UiIcon, UiKitButton, UiPickList, UiSelect } from '#page/kit'

const statuses = [
  [undefined, 'breakdown.not-tagged', 'Not tagged', 'gray'],
  ['tagged', 'breakdown.in-progress', 'In Progress', 'orange'],
  ['done', 'breakdown.status-done', 'Done', 'green'],
] as const

const statusOf = ({ subscribe }: ViewContext, sceneId: Id) =>
  statuses.find(([status]) => status === subscribe('paragraph-by-id', sceneId)?.breakdownStatus) ?? statuses[0]

const StatusMenu = view<{ sceneId: Id }>('production/status-menu', ({ sceneId }, context) => {
  const { translate } = context
  const [, key, label, color] = statusOf(context, sceneId)
  return (
    <UiDropdown
      align="end"
      label={
        <span className="tw:flex tw:items-center tw:gap-2">
          <ColorSwatch color={color} />
          {translate(key, label)}
        </span>
      }
      items={statuses.map(([value, itemKey, text, dot]) => ({
        key: text,
        label: (
          <span className="tw:flex tw:items-center tw:gap-2">
            <ColorSwatch color={dot} />
            {translate(itemKey, text)}
          </span>
        ),
        event: event('set-scene-fact', { sceneId, field: 'breakdownStatus', value }),
      }))}
    />
  )
})

interface RowProps {
  color: string | undefined
  name: string
  isOpen?: boolean
  onPress: () => void
  onRemove?: (() => void) | undefined
}

/** One thing of a scene; a hollow dot stands for something that the script names and nobody tagged. */
const Row = view<RowProps>('production/tagging-row', ({ color, name, isOpen = false, onPress, onRemove }, context) => (
  <div className="tw:group tw:relative">
    <button
      type="button"
      aria-current={isOpen || undefined}
      className="tw:grid tw:h-6.5 tw:w-full tw:grid-cols-[20px_1fr] tw:items-center tw:gap-x-3 tw:pr-12 tw:pl-4 tw:text-left tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground tw:touch:h-11 tw:aria-[current]:text-foreground tw:aria-[current]:before:absolute tw:aria-[current]:before:inset-y-0.75 tw:aria-[current]:before:left-0 tw:aria-[current]:before:w-0.75 tw:aria-[current]:before:bg-mark"
      onClick={onPress}
    >
      <span className="tw:justify-self-end">
        {color === undefined ? (
          <span className="tw:block tw:size-2 tw:rounded-full tw:inset-ring-2 tw:inset-ring-faint-foreground" />
        ) : (
          <ColorSwatch color={color} />
        )}
      </span>
      <span className="tw:written tw:truncate tw:text-xs">{name}</span>
    </button>
    {onRemove && (
      <UiKitButton
        variant="quiet"
        size="xs"
        icon="phosphor/x"
        className="tw:absolute tw:top-0.5 tw:right-3 tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
        tooltip={context.translate('breakdown.remove', 'Remove tagging')}
        onClick={onRemove}
      />
    )}
  </div>
))

interface GroupProps {
  sceneId: Id
  category: Category
  taggingIds: readonly Id[]
  suggestions: readonly Suggestion[]
}

const Group = view<GroupProps>('production/tagging-group', (props, { subscribe, dispatch }) => {
  const { sceneId, category, taggingIds, suggestions } = props
  const flag = ['tag-group-collapsed', category.id] as const
  const isOpen = subscribe('ui-flag-open?', flag) !== true
  const canEdit = subscribe('can-edit-topic?')
  const shown = subscribe('open-tagging')?.taggingId
  return (
    <section>
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          className="tw:flex tw:h-7 tw:w-full tw:items-center tw:gap-3 tw:pr-4 tw:pl-5 tw:font-medium tw:touch:h-11"
          onClick={() => dispatch(event('toggle-ui-flag', { key: flag }))}
        >
          <UiIcon icon={isOpen ? 'phosphor/caret-down' : 'phosphor/caret-right'} size={12} className="tw:text-icon" />
          {category.label}
          <span className="tw:text-xs tw:text-faint-foreground">{taggingIds.length + suggestions.length}</span>
        </button>
      </h3>
      {isOpen &&
        suggestions.map(({ key, name }) => (
          <Row
            key={key}
            color={undefined}
            name={name}
            onPress={() => canEdit && dispatch(event('add-suggested-scene-taggings', { sceneId, key }))}
          />
        ))}
      {isOpen &&
        taggingIds.map((taggingId) => {
          const tagging = subscribe('tagging-by-id', taggingId)
          const occurrence = subscribe('breakdown')
            ?.places.get(taggingId)
            ?.occurrences.find(({ paragraphId }) => subscribe('paragraph-analysis', paragraphId)?.sceneId === sceneId)
          return (
            <Row
              key={taggingId}
              color={category.color}
              name={tagging?.content.text ?? ''}
              isOpen={taggingId === shown}
              onPress={() =>
                occurrence &&
                dispatch(event('open-tagging-for-paragraph', { taggingId, paragraphId: occurrence.paragraphId }))
              }
              onRemove={canEdit ? () => dispatch(event('remove-tagging', { taggingId, sceneId })) : undefined}
            />
          )
        })}
    </section>
  )
})

/** Something that the scene needs without a word for it. */
const AddTagging = view<{ sceneId: Id }>('production/add-tagging', ({ sceneId }, context) => {
  const { subscribe, dispatch, translate } = context
  const [isOpen, setOpen] = useState(false)
  const categories = subscribe('offered-breakdown-tags')
  const [categoryId, setCategory] = useState(categories[0]?.id)
  const taken = subscribe('breakdown')?.scenes.get(sceneId)?.taggingIds ?? []
  const known = subscribe('taggings').filter(({ id, category }) => !taken.includes(id) && category === categoryId)
  if (!isOpen)
    return (
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/plus"
        className="tw:mt-1 tw:ml-2.5 tw:self-start"
        label={translate('breakdown.add-tagging', 'Add tagging')}
        onClick={() => setOpen(true)}
      />
    )
  return (
    <div className="tw:grid tw:gap-2 tw:px-4 tw:pt-2">
      <UiSelect
        value={categoryId}
        aria-label={translate('breakdown.choose', 'Choose a tag')}
        options={categories.map(({ id, label, color }) => ({ value: id, label, color }))}
        onChange={(next) => next && setCategory(next)}
      />
      <UiPickList
        aria-label={translate('breakdown.search', 'Search taggings')}
        placeholder={translate('breakdown.search-here', 'Search taggings...')}
        items={known}
        labelKey={['content', 'text']}
        creatable
        kindName={translate('breakdown.tagging', 'tagging')}
        width="100%"
        onSelect={({ id }) => dispatch(event('add-tagging-scene', { taggingId: id, sceneId }))}
        onCreate={({ label: name }) =>
          categoryId && dispatch(event('create-scene-tagging', { sceneId, name, categoryId }))
        }
        onClose={() => setOpen(false)}
      />
    </div>
  )
})

/** What the scene needs that one is in, by category. */
export const BreakdownSidebar = view('production/breakdown-sidebar', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const sceneId = subscribe('breakdown-scene')
  const scene = sceneId === undefined ? undefined : subscribe('paragraph-by-id', sceneId)
  const { taggingIds = [], suggestions = [] } = (sceneId && subscribe('breakdown')?.scenes.get(sceneId)) || {}
  const canEdit = subscribe('can-edit-topic?')
  const ofCategory = (categoryId: Id) => ({
    taggingIds: taggingIds.filter((id) => subscribe('tagging-by-id', id)?.category === categoryId),
    suggestions: suggestions.filter(({ category }) => category === categoryId),
  })
  const scriptDay = translate('breakdown.script-day', 'Script Day')
  const synopsis = translate('breakdown.synopsis', 'Scene Synopsis')
  const label = 'tw:font-medium'
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:pr-12 tw:pl-4">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('breakdown.title', 'Breakdown')}</h2>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/table"
          tooltip={translate('breakdown.view-elements', 'View breakdown elements')}
          event={event('open-elements-manager', { categoryId: subscribe('chosen-breakdown-tag') })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/gear-six"
          tooltip={translate('nav-bar.settings', 'Settings')}
          event={event('show-settings-page', { page: 'production/breakdown-tags' })}
        />
      </header>
      {sceneId !== undefined && scene && (
        <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-2">
          <div className="tw:grid tw:gap-2 tw:px-4">
            <span className={label}>{translate('breakdown.scene', 'Scene')}</span>
            <UiSelect
              className="tw:w-full"
              value={sceneId}
              aria-label={translate('breakdown.scene', 'Scene')}
              options={(subscribe('ids-of-kind', 'scene') ?? []).map((id) => ({
                value: id,
                written: true,
                color: statusOf(context, id)[3],
                label: [subscribe('scene-number-text', id), subscribe('heading-text', id)].filter(Boolean).join(' '),
              }))}
              onChange={(paragraphId) => paragraphId && dispatch(event('go-to-heading', { paragraphId }))}
            />
            <div className="tw:flex tw:items-center tw:justify-between">
              <span className={label}>{scriptDay}</span>
              <KeptField
                key={sceneId}
                className="tw:w-16"
                placeholder="2"
                aria-label={scriptDay}
                disabled={!canEdit}
                value={scene.scriptDay}
                onSave={(value) =>
                  dispatch(
                    event('set-scene-fact', {
                      sceneId,
                      field: 'scriptDay',
                      value: value === undefined ? undefined : String(value),
                    }),
                  )
                }
              />
            </div>
            <span className={label}>{synopsis}</span>
            <KeptText
              key={`synopsis ${sceneId}`}
              aria-label={synopsis}
              className="tw:written"
              disabled={!canEdit}
              value={scene.synopsis}
              onSave={(value) => dispatch(event('set-scene-fact', { sceneId, field: 'synopsis', value }))}
            />
            <div className={cn('tw:flex tw:items-center tw:justify-between', label)}>
              {translate('breakdown.tags', 'Tags')}
              {canEdit && <StatusMenu sceneId={sceneId} />}
            </div>
            {canEdit && suggestions.length > 0 && (
              <UiKitButton
                variant="outline"
                size="sm"
                label={translate('breakdown.add-suggested', 'Add Cast and Location taggings from script')}
                event={event('add-suggested-scene-taggings', { sceneId })}
              />
            )}
          </div>
          <Ledger>
            {subscribe('breakdown-tags').map((category) => {
              const found = ofCategory(category.id)
              return (
                !category.disabled &&
                found.taggingIds.length + found.suggestions.length > 0 && (
                  <Group key={category.id} {...{ sceneId, category, ...found }} />
                )
              )
            })}
            {canEdit && <AddTagging key={sceneId} sceneId={sceneId} />}
          </Ledger>
        </div>
      )}
    </div>
  )
})
