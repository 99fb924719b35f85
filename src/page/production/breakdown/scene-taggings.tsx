import { type Category, listedName, type Suggestion, type Tagging } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, InNextFrame, view } from '#page/core'
import { ColorSwatch, contextMenuHandler, Ledger, UiIcon, UiKitButton } from '#page/kit'
import { AddTagging } from './add-tagging'

const row =
  'tw:grid tw:h-6.5 tw:w-full tw:grid-cols-[20px_1fr] tw:items-center tw:gap-x-3 tw:pr-12 tw:pl-4 tw:text-left tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground tw:touch:h-11 tw:aria-[current]:text-foreground tw:aria-[current]:before:absolute tw:aria-[current]:before:inset-y-0.75 tw:aria-[current]:before:left-0 tw:aria-[current]:before:w-0.75 tw:aria-[current]:before:bg-mark'

interface TaggingRowProps {
  tagging: Tagging
  color: string
  sceneId: Id
  /** Something marks it there; what the script names by itself can't be taken off. */
  isTagged: boolean
}

const TaggingRow = view<TaggingRowProps>('production/tagging-row', (props, context) => {
  const { tagging, color, sceneId, isTagged } = props
  const { subscribe, dispatch, translate } = context
  const { id: taggingId } = tagging
  const inspect = event('inspect-tagging', { taggingId })
  const canRemove = isTagged && subscribe('can-edit-topic?')
  return (
    <div className="tw:group tw:relative">
      <button
        type="button"
        aria-current={subscribe('open-tagging')?.taggingId === taggingId || undefined}
        className={row}
        onClick={() => dispatch(inspect)}
        onContextMenu={contextMenuHandler(context, [
          { label: translate('breakdown.inspect', 'Show in inspector'), event: inspect },
          ...(canRemove
            ? [
                {
                  label: translate('breakdown.delete', 'Delete'),
                  event: event('remove-tagging', { taggingId, sceneId }),
                },
              ]
            : []),
        ])}
      >
        <ColorSwatch color={color} className="tw:justify-self-end" />
        <span className="tw:written tw:truncate tw:text-xs">
          {listedName(tagging) || translate('editor.untitled', 'Untitled')}
        </span>
      </button>
      {canRemove && (
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/x"
          className="tw:absolute tw:top-0.5 tw:right-3 tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
          tooltip={translate('breakdown.remove', 'Remove element')}
          event={event('remove-tagging', { taggingId, sceneId })}
        />
      )}
    </div>
  )
})

/** A hollow dot: the script names it, and nobody has tagged it. */
const SuggestionRow = view<{ suggestion: Suggestion; sceneId: Id }>(
  'production/suggestion-row',
  ({ suggestion: { key, name }, sceneId }, { subscribe, dispatch }) => (
    <button
      type="button"
      className={row}
      disabled={!subscribe('can-edit-topic?')}
      onClick={() => dispatch(event('add-suggested-scene-taggings', { sceneId, key }))}
    >
      <span className="tw:size-2 tw:justify-self-end tw:rounded-full tw:inset-ring-2 tw:inset-ring-faint-foreground" />
      <span className="tw:written tw:truncate tw:text-xs">{name}</span>
    </button>
  ),
)

interface GroupProps {
  sceneId: Id
  category: Category
  /** Where the scene plays stands first, and is always open. */
  isSet?: boolean
}

const Group = view<GroupProps>('production/tagging-group', ({ sceneId, category, isSet = false }, context) => {
  const { subscribe, dispatch, translate } = context
  const { taggingIds = [], namedIds = [], suggestions = [] } = subscribe('breakdown')?.scenes.get(sceneId) ?? {}
  const taggings = taggingIds
    .flatMap((id) => subscribe('tagging-by-id', id) ?? [])
    .filter((tagging) => tagging.category === category.id)
  const suggested = suggestions.filter((suggestion) => suggestion.category === category.id)
  const flag = ['tag-group-collapsed', category.id] as const
  const isOpen = isSet || subscribe('ui-flag-open?', flag) !== true
  if (!isSet && taggings.length + suggested.length === 0) return null
  const caret = (
    <UiIcon icon={isOpen ? 'phosphor/caret-down' : 'phosphor/caret-right'} size={12} className="tw:text-icon" />
  )
  const head = 'tw:flex tw:h-7 tw:w-full tw:items-center tw:gap-3 tw:pr-5 tw:pl-6 tw:font-medium tw:touch:h-11'
  return (
    <section>
      {isSet ? (
        <h3 className={head}>
          {caret}
          {translate('breakdown.set', 'Set')}
        </h3>
      ) : (
        <h3>
          <button
            type="button"
            aria-expanded={isOpen}
            className={head}
            onClick={() => dispatch(event('toggle-ui-flag', { key: flag }))}
          >
            {caret}
            {category.label}
            <span className="tw:text-xs tw:text-faint-foreground">{taggings.length + suggested.length}</span>
          </button>
        </h3>
      )}
      {isOpen &&
        suggested.map((suggestion) => <SuggestionRow key={suggestion.key} suggestion={suggestion} sceneId={sceneId} />)}
      {isOpen &&
        taggings.map((tagging) => (
          <TaggingRow
            key={tagging.id}
            tagging={tagging}
            color={category.color}
            sceneId={sceneId}
            isTagged={!namedIds.includes(tagging.id)}
          />
        ))}
    </section>
  )
})

/** What a scene needs, by category. */
export const SceneTaggings = view<{ sceneId: Id }>('production/scene-taggings', ({ sceneId }, { subscribe }) => {
  const enabled = subscribe('breakdown-tags').filter(({ disabled }) => !disabled)
  const set = enabled.find(({ kind }) => kind === 'tag/set')
  return (
    <Ledger>
      <InNextFrame>
        {set && <Group sceneId={sceneId} category={set} isSet />}
        {enabled
          .filter((category) => category !== set)
          .map((category) => (
            <Group key={category.id} sceneId={sceneId} category={category} />
          ))}
      </InNextFrame>
      {subscribe('can-edit-topic?') && <AddTagging sceneId={sceneId} />}
    </Ledger>
  )
})
