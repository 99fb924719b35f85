import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { defaultPalette, type MenuItem, UiBadge, UiDropdown, UiKitButton, UiPickList, UiPopoverToggle } from '#page/kit'
import type { CommentTag } from '#protocol'

export const TagBadge = view<{ tagId: Id }>('comments/tag-badge', ({ tagId }, { subscribe }) => {
  const tag = subscribe('comment-tags').find(({ id }) => id === tagId)
  return tag ? (
    <UiBadge size="sm" color={tag.color}>
      {tag.name}
    </UiBadge>
  ) : null
})

/** What can be done with a tag itself, wherever it is used. */
const TagActions = view<{ tag: CommentTag }>('comments/tag-actions', ({ tag }, { translate }) => {
  const { id: tagId, name, color } = tag
  const recolor = (choice: string | undefined, label: string): MenuItem => ({
    label,
    color: choice,
    radio: true,
    checked: choice === color,
    event: event('rename-comment-tag', { tagId, changes: { color: choice } }),
  })
  return (
    <UiDropdown
      trigger={
        <UiBadge size="sm" color={color} onClick={() => undefined} propagate>
          {name}
        </UiBadge>
      }
      aria-label={translate('comments.tag-actions', 'Tag actions')}
      items={[
        {
          label: translate('comments.color', 'Color'),
          icon: 'phosphor/palette',
          items: [
            ...defaultPalette.map((choice) => recolor(choice, translate(`color.${choice}`, choice))),
            recolor(undefined, translate('color.none', 'None')),
          ],
        },
        {
          label: translate('comments.rename-tag', 'Rename tag'),
          icon: 'phosphor/pencil-simple',
          event: event('ask-tag-name', { tagId }),
        },
        { separator: true },
        {
          label: translate('comments.delete', 'Delete'),
          icon: 'phosphor/trash',
          destructive: true,
          event: event('open-prompt', {
            message: translate('comments.delete-tag', 'Delete tag?'),
            info: translate('comments.no-undo', 'This cannot be undone'),
            okLabel: translate('comments.delete', 'Delete'),
            okEvent: event('delete-comment-tag', { tagId }),
          }),
        },
      ]}
    />
  )
})

/** The tags of a thread; `fixed`: to read only. */
export const ThreadTags = view<{ threadId: string; fixed?: boolean }>(
  'comments/thread-tags',
  ({ threadId, fixed }, { subscribe }) => {
    const own = subscribe('comment-thread', threadId)?.root.tags
    const tags = subscribe('comment-tags').filter(({ id }) => own?.has(id))
    return tags.map((tag) => (fixed ? <TagBadge key={tag.id} tagId={tag.id} /> : <TagActions key={tag.id} tag={tag} />))
  },
)

export const TagPicker = view<{ threadId: string }>(
  'comments/tag-picker',
  ({ threadId }, { subscribe, dispatch, translate }) => {
    const { tags: own, draftId } = subscribe('comment-thread', threadId)?.root ?? {}
    const flagKey = ['tag-picker', threadId]
    const label = translate('comments.add-tag', 'Add a tag')
    return (
      <UiPopoverToggle
        flagKey={flagKey}
        framed={false}
        align="end"
        aria-label={label}
        trigger={<UiKitButton variant="quiet" size="sm" icon="phosphor/tag" tooltip={label} />}
        content={
          <UiPickList
            items={subscribe('comment-tags').filter((tag) => tag.draftId === draftId)}
            labelKey="name"
            placeholder={translate('comments.search-tags', 'Search tags...')}
            kindName={translate('comments.tag', 'tag')}
            width={224}
            keepOpen
            creatable
            isChosen={({ id }) => own?.has(id) ?? false}
            onSelect={({ id: tagId }) => dispatch(event('toggle-comment-tag', { threadId, tagId }))}
            onCreate={({ label: name }) => dispatch(event('create-comment-tag', { name, threadId }))}
            onClose={() => dispatch(event('close-ui-flag', { key: flagKey }))}
          />
        }
      />
    )
  },
)
