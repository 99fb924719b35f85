import { useState } from 'react'
import type { AnchorCopy } from '#domain/comments'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, timeAgo, UiAccountAvatar, UiKitButton, useClock } from '#page/kit'
import { CommentText, DeletedComment } from './comment-text'
import { CommentCard, SendRow, ThreadActions, useRead } from './thread'

export interface CommentDrawerProps {
  /** What a new comment is about. */
  about: AnchorCopy
  /** Its earlier selves; what was said of them still counts. */
  formerIds?: readonly Id[]
}

const drawerFlag = 'comment-drawer'

const ThreadRow = view<{ threadId: string; onOpen: () => void }>('comments/drawer-row', (props, context) => {
  const { threadId, onOpen } = props
  const { subscribe, translate } = context
  const thread = subscribe('comment-thread', threadId)
  const now = useClock()
  if (!thread) return null
  const { root, replies, unread } = thread
  const account = { ...subscribe('account-by-id', root.author), id: root.author }
  return (
    <li>
      <button
        type="button"
        className={cn(
          'tw:grid tw:w-full tw:grid-cols-[24px_1fr] tw:gap-x-2 tw:px-3 tw:py-2 tw:text-left tw:-outline-offset-2 tw:hover:bg-light-ui-off',
          root.resolvedAt !== undefined && 'tw:text-faint-foreground',
        )}
        onClick={onOpen}
      >
        <UiAccountAvatar account={account} />
        <span className="tw:min-w-0">
          <span className="tw:flex tw:items-baseline tw:gap-2">
            <b className={cn('tw:truncate', unread > 0 ? 'tw:font-semibold' : 'tw:font-medium')}>{account.name}</b>
            <time className="tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground">
              {timeAgo(root.createdAt, { translate, now }) ?? translate('time.just-now', 'just now')}
            </time>
          </span>
          {root.deleted ? (
            <DeletedComment />
          ) : (
            <CommentText text={root.content} className="tw:line-clamp-2 tw:text-xs tw:text-muted-foreground" />
          )}
          {replies.length > 0 && (
            <span className="tw:text-xs tw:text-faint-foreground">
              {replies.length === 1
                ? translate('comments.one-reply', '1 reply')
                : translate('comments.reply-count', '%1 replies', [replies.length])}
            </span>
          )}
        </span>
      </button>
    </li>
  )
})

/** What is said about something that has no line of text, at the lower edge of the panel that shows it. */
export const CommentDrawer = view<CommentDrawerProps>('comments/drawer', ({ about, formerIds = [] }, context) => {
  const { subscribe, dispatch, translate } = context
  /** Whoever has opened it writes; what was open before takes nobody's keyboard. */
  const [isPressed, setPressed] = useState(false)
  const byParagraph = subscribe('threads-by-paragraph')
  const threadIds = [...new Set([about.id, ...formerIds].flatMap((id) => byParagraph.get(id) ?? []))]
  const isResolved = (id: string) => subscribe('comment-thread', id)?.root.resolvedAt !== undefined
  const open = threadIds.find((id) => id === subscribe('comments-ui')?.openThread)
  const thread = open === undefined ? undefined : subscribe('comment-thread', open)
  const isExpanded = subscribe('ui-flag-open?', drawerFlag) === true
  useRead(isExpanded ? thread : undefined, dispatch)
  const title = thread
    ? translate('comments.drawer-replies', 'Comments · Replies')
    : translate('sidebar.comments', 'Comments')
  const close = () => dispatch(event('close-comment-thread', {}))
  return (
    <section
      aria-label={title}
      className={cn(
        'tw:box-content tw:flex tw:shrink-0 tw:flex-col tw:rounded-t-lg tw:border-t tw:border-border tw:transition-[height] tw:duration-500',
        isExpanded ? 'tw:h-1/2' : 'tw:h-11',
      )}
    >
      <header className="tw:flex tw:h-11 tw:shrink-0 tw:items-center tw:gap-1 tw:pr-3 tw:pl-3">
        {thread && isExpanded && (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrow-left"
            tooltip={translate('comments.back', 'Back to comments')}
            onClick={close}
          />
        )}
        <UiKitButton
          variant="quiet"
          size="sm"
          icon={isExpanded ? 'phosphor/caret-down' : 'phosphor/caret-up'}
          aria-expanded={isExpanded}
          className="tw:min-w-0 tw:flex-1 tw:justify-start tw:overflow-hidden"
          label={
            <>
              {title}
              <span className="tw:pl-2 tw:text-faint-foreground tw:tabular-nums">
                {thread ? thread.replies.length + 1 : threadIds.length}
              </span>
            </>
          }
          onClick={() => {
            setPressed(!isExpanded)
            dispatch(event('toggle-ui-flag', { key: drawerFlag }))
          }}
        />
        {thread && isExpanded && <ThreadActions threadId={thread.id} small />}
      </header>
      {isExpanded && (
        <>
          <ol className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto">
            {thread
              ? [thread.root, ...thread.replies].map((comment) => <CommentCard key={comment.id} comment={comment} />)
              : threadIds
                  .toSorted((a, b) => Number(isResolved(a)) - Number(isResolved(b)))
                  .map((threadId) => (
                    <ThreadRow
                      key={threadId}
                      threadId={threadId}
                      onOpen={() => {
                        setPressed(true)
                        dispatch(event('open-comment-thread', { threadId, fromList: true }))
                      }}
                    />
                  ))}
            {threadIds.length === 0 && (
              <li className="tw:px-3 tw:text-muted-foreground">{translate('comments.none-yet', 'No comments yet.')}</li>
            )}
          </ol>
          {(thread ? subscribe('can-answer?', thread.id) : subscribe('can-comment?')) && (
            <SendRow
              key={thread?.id ?? about.id}
              draftKey={thread?.id ?? about.id}
              {...(thread ? { threadId: thread.id } : { about })}
              quiet={!isPressed}
              placeholder={
                thread ? translate('comments.reply', 'Reply...') : translate('comments.comment', 'Comment...')
              }
              sendLabel={
                thread
                  ? translate('comments.send-reply', 'Reply')
                  : translate('comments.start-thread', 'Start new thread')
              }
              onCancel={() => {
                if (!thread) dispatch(event('set-comment-draft', { key: about.id, content: undefined }))
              }}
            />
          )}
        </>
      )}
    </section>
  )
})
