import { type SyntheticEvent, useEffect, useId } from 'react'
import { pageLabel } from '#domain/layout'
import { event, view } from '#page/core'
import {
  cn,
  type IconId,
  LedgerHint,
  LoadingDots,
  ToolSeparator,
  timeAgo,
  UiAccountAvatar,
  UiKitButton,
  useClock,
  WindowedList,
} from '#page/kit'
import { versionTitle } from '../../history'
import { ChatPanel } from './chat-panel'
import { ChatRow } from './chat-row'
import { CommentText, DeletedComment } from './comment-text'
import { CommentFilters } from './filters'
import { Reactions } from './reactions'
import { ThreadTags } from './tags'
import { Teller } from './teller'
import { OpenThread, ThreadActions } from './thread'

/** Where the words stand that a thread is about. */
const Location = view<{ threadId: string }>('comments/location', ({ threadId }, context) => {
  const { subscribe, translate } = context
  const [place] = subscribe('thread-places', threadId)
  const analysis = subscribe('paper-analysis')
  const page = place && analysis?.paragraphs.get(place.paragraphId)?.page
  const { draftId = '', snapshotId, visibility } = subscribe('comment-thread', threadId)?.root ?? {}
  const isElsewhere = snapshotId !== undefined && snapshotId !== subscribe('topic')[1]
  const version = isElsewhere && subscribe('draft-snapshots', draftId).find(({ id }) => id === snapshotId)
  return [
    visibility === 'private' && translate('comments.private', 'Private'),
    draftId === subscribe('main-comments-from') && translate('draft.main', 'Main Draft'),
    version && versionTitle(version),
    subscribe('deleted-text?', threadId) && translate('comments.deleted-text', 'deleted text'),
    analysis && page !== undefined && translate('comments.page', 'p. %1', [pageLabel(analysis, page)]),
  ]
    .filter(Boolean)
    .join(' · ')
})

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** In place of where it stands, while the pointer or the keyboard is there; with a finger one opens the thread. */
const RowActions = ({ threadId }: { threadId: string }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: what is pressed here doesn't open the thread
  <span
    className="tw:absolute tw:top-1 tw:right-3 tw:flex tw:rounded-md tw:opacity-0 tw:focus-within:bg-container tw:[&_button]:size-6 tw:group-hover/row:opacity-100 tw:focus-within:opacity-100 tw:has-data-popup-open:opacity-100 tw:touch:hidden"
    onClick={stop}
    onKeyDown={stop}
  >
    <ThreadActions threadId={threadId} small />
  </span>
)

const Row = view<{ threadId: string }>('comments/row', ({ threadId }, context) => {
  const { subscribe, dispatch, translate } = context
  const thread = subscribe('comment-thread', threadId)
  const now = useClock()
  const headingId = useId()
  if (!thread) return null
  const { root, replies, unread } = thread
  if (root.info.chat) return <ChatRow threadId={threadId} />
  const current = subscribe('comments-ui')?.openThread === threadId
  const open = () => dispatch(event('open-comment-thread', { threadId, fromList: true }))
  const repliers = [...new Set(replies.map(({ author }) => author))]
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: its heading is the button for the keyboard
    <div
      role="group"
      aria-labelledby={headingId}
      aria-current={current}
      className={cn(
        'tw:group/row tw:relative tw:grid tw:cursor-default tw:grid-cols-[24px_1fr] tw:gap-x-3 tw:pt-2 tw:pr-5 tw:pb-3 tw:pl-3 tw:-outline-offset-2 tw:outline-ring tw:hover:bg-light-ui-off tw:has-[h3_:focus-visible]:outline-2',
        unread > 0 || current ? 'tw:text-foreground' : 'tw:text-muted-foreground',
        root.resolvedAt !== undefined && 'tw:text-faint-foreground',
        current && 'tw:after:absolute tw:after:inset-y-0.75 tw:after:right-0 tw:after:w-0.75 tw:after:bg-mark',
      )}
      onClick={open}
      onPointerEnter={() => dispatch(event('point-at-threads', { threadIds: [threadId] }))}
      onPointerLeave={() => dispatch(event('point-at-threads', {}))}
    >
      <Teller threadId={threadId} />
      <div className="tw:min-w-0">
        <header
          className={cn(
            'tw:flex tw:items-baseline tw:gap-2',
            !current && 'tw:group-hover/row:pr-24 tw:group-has-data-popup-open/row:pr-24',
          )}
        >
          <h3 id={headingId} className="tw:min-w-0">
            <button type="button" className="tw:flex tw:max-w-full tw:items-baseline tw:gap-2 tw:outline-none">
              <b className="tw:truncate tw:font-medium">{subscribe('account-by-id', root.author)?.name}</b>{' '}
              <time className="tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground">
                {timeAgo(root.createdAt, { translate, now }) ?? translate('time.just-now', 'just now')}
              </time>
            </button>
          </h3>
          <span
            className={cn(
              'tw:ml-auto tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground',
              !current && 'tw:group-hover/row:hidden tw:group-has-data-popup-open/row:hidden',
            )}
          >
            <Location threadId={threadId} />
          </span>
          {!current && <RowActions threadId={threadId} />}
        </header>
        {root.deleted ? (
          <DeletedComment />
        ) : (
          <CommentText text={root.content} className="tw:line-clamp-3 tw:text-xs tw:leading-4" />
        )}
        <footer className="tw:mt-1 tw:flex tw:flex-wrap tw:items-center tw:gap-1 tw:text-xs tw:text-faint-foreground tw:empty:hidden">
          {replies.length > 0 && (
            <span className="tw:mr-auto tw:flex tw:items-center tw:gap-1">
              {translate('comments.replies', 'Replies: %1', [replies.length])}
              {replies.some((reply) => reply.unread) &&
                ` • ${translate('comments.new-replies', '%1 New', [replies.filter((reply) => reply.unread).length])}`}
              {repliers.slice(0, 4).map((id) => (
                <UiAccountAvatar key={id} size="xs" account={{ ...subscribe('account-by-id', id), id }} />
              ))}
            </span>
          )}
          <ThreadTags threadId={threadId} fixed />
          <Reactions comment={root} />
        </footer>
      </div>
    </div>
  )
})

const Head = view('comments/head', (_props, { subscribe, dispatch, translate }) => {
  const loading = subscribe('fetch-state', 'draft-comments', subscribe('topic'))?.inFlight
  /** With Shift only to those with something new. */
  const step = (icon: IconId, tooltip: string, backwards: boolean) => (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon={icon}
      tooltip={tooltip}
      onClick={({ shiftKey }) => dispatch(event('step-comment', { backwards, unread: shiftKey }))}
    />
  )
  return (
    <header className="tw:flex tw:h-8 tw:shrink-0 tw:items-center tw:pr-3 tw:pl-12 tw:touch:h-11 tw:touch:pr-0 tw:touch:pl-4">
      <h2 className="tw:flex-1 tw:font-semibold">{translate('sidebar.comments', 'Comments')}</h2>
      {step('phosphor/caret-up', translate('comments.previous', 'Previous comment'), true)}
      {step('phosphor/caret-down', translate('comments.next', 'Next comment'), false)}
      <ToolSeparator className="tw:touch:hidden" />
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/arrows-clockwise"
        spinning={loading}
        tooltip={translate('comments.reload', 'Reload comments')}
        event={event('load-comments', { force: true })}
      />
      {subscribe('topic')[0] === 'drafts' && subscribe('can-comment?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/chat-circle"
          tooltip={translate('chat.open', 'Open chat')}
          event={event('toggle-chat', {})}
        />
      )}
      {subscribe('can-comment?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          tooltip={{
            label: translate('comments.add-global', 'Add a global comment'),
            shortcut: subscribe('command-shortcut', 'global-comment'),
          }}
          event={event('add-global-comment', {})}
        />
      )}
    </header>
  )
})

const Body = view('comments/body', (_props, { subscribe, system, translate }) => {
  const [kind, draftId = ''] = subscribe('topic')
  const threadIds = subscribe('listed-threads')
  const open = subscribe('comments-ui')?.openThread
  useEffect(() => {
    const index = open === undefined ? -1 : threadIds.indexOf(open)
    if (index >= 0) system.read('list-state', 'comments')?.handle?.scrollToIndex({ index, align: 'center' })
  }, [open])
  if (threadIds.length === 0) {
    if (subscribe('fetch-state', 'draft-comments', subscribe('topic'))?.failed)
      return <LedgerHint>{translate('comments.load-failed', 'Error loading comments')}</LedgerHint>
    return (
      <LedgerHint>
        {/* To whoever reads without an account no comments are shown. */}
        {subscribe('loaded-comments', draftId) || kind === 'reviews-pre' ? (
          translate('comments.none', 'No comments so far.')
        ) : (
          <>
            {translate('comments.loading', 'Loading comments')} <LoadingDots />
          </>
        )}
      </LedgerHint>
    )
  }
  return (
    <WindowedList
      listId="comments"
      items={threadIds}
      itemKey={(_index, id) => id}
      paddingTop="0.5rem"
      paddingBottom="1rem"
      renderItem={(_index, threadId) => <Row threadId={threadId} />}
    />
  )
})

/** On a phone a chat takes the place of the list. */
const PhoneChat = view('comments/phone-chat', (_props, { translate }) => (
  <div className="tw:relative tw:h-full">
    <ChatPanel />
    <span className="tw:absolute tw:top-0 tw:right-1">
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/x"
        tooltip={translate('comments.close', 'Close')}
        event={event('toggle-chat', { close: true })}
      />
    </span>
  </div>
))

/** Everything that was said about the script. What has no line, or no room beside it, is read and written here. */
export const CommentsPanel = view('comments/comments-panel', (_props, context) => {
  const { subscribe } = context
  const { openThread, composer } = subscribe('comments-ui') ?? {}
  if (subscribe('narrow-screen?') && subscribe('right-sidebar')?.mode === 'chat') return <PhoneChat />
  const writes = composer !== undefined && subscribe('thread-shown-in', composer.id) === 'panel'
  const reads =
    openThread !== undefined &&
    subscribe('comment-thread', openThread) !== undefined &&
    subscribe('thread-shown-in', openThread) === 'panel'
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <Head />
      <CommentFilters />
      {(writes || reads) && (
        <div className="tw:mx-3 tw:my-2 tw:shrink-0 tw:rounded-lg tw:bg-popover tw:shadow-small">
          <OpenThread {...(!writes && { threadId: openThread! })} />
        </div>
      )}
      <div className="tw:min-h-0 tw:flex-1">
        <Body />
      </div>
    </div>
  )
})
