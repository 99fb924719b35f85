import { type Reaction, reactions } from '#domain/comments'
import { event, view } from '#page/core'
import { UiKitButton, UiPopoverToggle } from '#page/kit'
import type { Comment } from '#protocol'

export const ReactionPicker = view<{ commentId: string }>(
  'comments/reaction-picker',
  ({ commentId }, { dispatch, translate }) => {
    const flagKey = ['reaction-picker', commentId]
    const label = translate('comments.react', 'React')
    const pick = (reaction: Reaction) => {
      dispatch(event('add-comment-reaction', { commentId, reaction }))
      dispatch(event('close-ui-flag', { key: flagKey }))
    }
    return (
      <UiPopoverToggle
        flagKey={flagKey}
        align="end"
        aria-label={label}
        className="tw:flex tw:rounded-full tw:p-1"
        trigger={<UiKitButton variant="quiet" size="sm" icon="phosphor/smiley" tooltip={label} />}
      >
        {reactions.map((reaction) => (
          <UiKitButton key={reaction} variant="quiet" size="sm" label={reaction} onClick={() => pick(reaction)} />
        ))}
      </UiPopoverToggle>
    )
  },
)

/** Who feels how about a comment; a press joins them, or takes one's own back. */
export const Reactions = view<{ comment: Comment }>(
  'comments/reactions',
  ({ comment }, { subscribe, dispatch, translate }) => {
    const self = subscribe('current-account')?.id ?? ''
    return reactions.map((reaction) => {
      const people = comment.info.reactions?.[reaction]
      if (!people?.size) return null
      return (
        <button
          key={reaction}
          type="button"
          aria-pressed={people.has(self)}
          aria-label={translate('comments.reaction', '%1 from %2', [reaction, people.size])}
          className="tw:finger tw:inline-flex tw:h-5 tw:items-center tw:gap-1 tw:rounded-full tw:bg-light-ui-off tw:px-2 tw:text-xs tw:font-medium tw:text-muted-foreground tw:aria-pressed:bg-primary-wash tw:aria-pressed:text-primary-text"
          disabled={!subscribe('can-comment?')}
          onClick={(mouseEvent) => {
            mouseEvent.stopPropagation()
            dispatch(event('add-comment-reaction', { commentId: comment.id, reaction }))
          }}
        >
          {reaction}
          <span>{people.size}</span>
        </button>
      )
    })
  },
)
