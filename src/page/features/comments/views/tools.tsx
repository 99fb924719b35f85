/*
 * Three buttons for comments. Each reads its state through `subscribe` and acts by giving an event
 * to UiKitButton, so none of them holds state of its own or changes any directly.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Shows and hides the comments, and says how many are new. */
export const CommentsButton = view('comments/comments-button', (_props, { subscribe, translate }) => {
  // The badge appears from 1 upwards and stops counting at 99: 0 draws nothing, 99 reads "99" and
  // 100 reads "99+".
  const unread = subscribe('unread-comments')
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/chats-circle"
      className="tw:relative"
      pressed={subscribe('comments-shown?')}
      tooltip={translate('sidebar.comments', 'Comments')}
      event={event('toggle-comments')}
    >
      {unread > 0 && (
        <b className="tw:absolute tw:top-0 tw:left-4 tw:h-3.5 tw:min-w-3.5 tw:rounded-full tw:bg-new tw:px-0.75 tw:text-center tw:text-xs tw:leading-3.5 tw:text-(--page)">
          {unread > 99 ? '99+' : unread}
        </b>
      )}
    </UiKitButton>
  )
})

/**
 * The button is enabled when the focus is in the document or a block is selected; either is
 * enough. `keepFocus` goes with `useSelection`: a click that took the focus away could lose the
 * selection that the event is to use.
 */
export const CommentTool = view('comments/comment-tool', (_props, context) => {
  const { subscribe, translate } = context
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/chats-circle"
      tooltip={{
        label: translate('comments.add', 'Add comment'),
        shortcut: subscribe('command-shortcut', 'comment'),
        side: 'top',
      }}
      disabled={subscribe('focus-state')?.place !== 'document' && !subscribe('block-selected?')}
      keepFocus
      event={event('new-comment-at', { useSelection: true })}
    />
  )
})

export const CloseComments = view('comments/close-comments', (_props, { translate }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    icon="phosphor/chats-circle"
    tooltip={{ label: translate('comments.close-mode', 'Close comment mode'), side: 'top' }}
    event={event('close-comment-mode')}
  />
))
