/*
 * Draws one chat as a row that opens it when clicked. Everything comes from the thread's record:
 * the authors give the sentence and the avatars, the root gives the description, and the last
 * activity gives the time. `ChatMenu` lies over the row's corner, beside the button and not inside
 * it, because buttons can't be nested in HTML.
 */
import { event, view } from '#page/core'
import { cn, timeAgo, UiAccountAvatar, UiIcon, useClock } from '#page/kit'
import { ChatMenu } from './chat-menu'

/** A chat in the list of comments: who talks there, and what about. */
export const ChatRow = view<{ threadId: string }>('comments/chat-row', (props, context) => {
  const { threadId } = props
  const { subscribe, dispatch, translate } = context
  const thread = subscribe('comment-thread', threadId)
  // Has to stay above the early return, as React hooks must run in the same order at each render.
  const now = useClock()
  if (!thread) return null
  const { root, replies, unread, lastActivity } = thread
  // A Set keeps the order of first appearance, and the root goes in first, so whoever started the
  // chat leads. A root by A with replies by B, A and C gives A, B, C.
  const people = [...new Set([root, ...replies].map(({ author }) => author))]
  const nameOf = (id = '') => subscribe('account-by-id', id)?.name ?? '?'
  const [starter, other] = people
  // Names at most two people and counts the rest: A, B, C and D become "Chat between A, B, and 2
  // more". The avatars below stop at six.
  const text =
    people.length === 1
      ? translate('chat.started-by', 'Chat started by %1', [nameOf(starter)])
      : people.length === 2
        ? translate('chat.between-two', 'Chat between %1 and %2', [nameOf(starter), nameOf(other)])
        : translate('chat.between', 'Chat between %1, %2, and %3 more', [
            nameOf(starter),
            nameOf(other),
            people.length - 2,
          ])
  // Marks the row of the chat that is open now, which gets the same strong text colour as one with
  // unread messages. The badge counts up to 99; from 100 on it reads "99+".
  const current = subscribe('chat-ui')?.chatId === threadId
  return (
    <div className="tw:group/chat tw:relative">
      <button
        type="button"
        aria-current={current}
        className={cn(
          'tw:grid tw:w-full tw:grid-cols-[24px_1fr] tw:gap-x-3 tw:pt-2 tw:pr-5 tw:pb-3 tw:pl-3 tw:text-left tw:-outline-offset-2 tw:hover:bg-light-ui-off',
          unread > 0 || current ? 'tw:text-foreground' : 'tw:text-muted-foreground',
          current && 'tw:bg-light-ui-off',
        )}
        onClick={() => dispatch(event('toggle-chat', { chatId: threadId }))}
      >
        <span className="tw:relative tw:grid tw:size-6 tw:place-items-center tw:text-primary-text">
          <UiIcon icon="phosphor/chats-circle" size={24} />
          {unread > 0 && (
            <b className="tw:absolute tw:top-3.5 tw:left-3.75 tw:h-4 tw:min-w-4 tw:rounded-full tw:bg-new tw:px-1 tw:text-center tw:text-xs tw:leading-4 tw:text-(--page)">
              {unread > 99 ? '99+' : unread}
            </b>
          )}
        </span>
        <span className="tw:min-w-0">
          {root.info.description && <b className="tw:block tw:truncate tw:written">{root.info.description}</b>}
          {text}{' '}
          <time className="tw:text-xs tw:text-faint-foreground">
            {timeAgo(lastActivity, { translate, now }) ?? translate('time.just-now', 'just now')}
          </time>
          <span className="tw:mt-1 tw:flex tw:gap-1">
            {people.slice(0, 6).map((id) => (
              <UiAccountAvatar key={id} size="xs" account={{ ...subscribe('account-by-id', id), id }} />
            ))}
          </span>
        </span>
      </button>
      {subscribe('can-comment?') && (
        <span className="tw:absolute tw:top-1 tw:right-3 tw:rounded-md tw:bg-container tw:opacity-0 tw:group-hover/chat:opacity-100 tw:focus-within:opacity-100 tw:has-data-popup-open:opacity-100 tw:touch:hidden">
          <ChatMenu chatId={threadId} />
        </span>
      )}
    </div>
  )
})
