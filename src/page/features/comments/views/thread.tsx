import { type ReactNode, useEffect, useState } from 'react'
import { type AnchorCopy, anchorText } from '#domain/comments'
import { richTextRuns } from '#domain/document'
import { assistantAccountId } from '#domain/ids'
import { type Dispatch, event, view } from '#page/core'
import {
  cn,
  isSearching,
  isWriting,
  type MenuItems,
  timeAgo,
  UiAccountAvatar,
  UiDropdown,
  UiKitButton,
  useClock,
} from '#page/kit'
import type { Comment } from '#protocol'
import { useReturnToText } from '../../workspace'
import { editKey, isBlank } from '../events/state'
import type { CommentThread } from '../types'
import { CommentText, DeletedComment } from './comment-text'
import { CommentComposer } from './composer'
import { ReactionPicker, Reactions } from './reactions'
import { TagPicker, ThreadTags } from './tags'
import { Typing } from './typing'

/** Whoever has read or said enough goes on writing. */
const leaveThread = (dispatch: Dispatch) => dispatch(event('close-comment-thread', { next: event('return-to-text') }))

/** Copying, editing and deleting; to others than its author a comment offers its link. */
const CommentMenu = view<{ comment: Comment }>('comments/comment-menu', ({ comment }, { subscribe, translate }) => {
  const { id: commentId } = comment
  const isOwn =
    comment.author === subscribe('current-account')?.id && subscribe('can-answer?', comment.parentId ?? commentId)
  const mayDelete = isOwn || (comment.author === assistantAccountId && subscribe('can-edit-topic?'))
  const items: MenuItems = [
    {
      label: translate('comments.copy-link', 'Copy link to comment'),
      icon: 'phosphor/link-simple',
      event: event('copy-comment-link', { commentId }),
    },
    isOwn && {
      label: translate('comments.edit', 'Edit'),
      icon: 'phosphor/pencil-simple',
      event: event('start-comment-edit', { commentId }),
    },
    mayDelete && { separator: true },
    mayDelete && {
      label: translate('comments.delete', 'Delete'),
      icon: 'phosphor/trash',
      destructive: true,
      event: event('delete-comment', { commentId }),
    },
  ]
  return <UiDropdown align="end" tooltip={translate('comments.more', 'More')} items={items} stopPropagation />
})

/** What became of a comment on its way to the server. */
const Unsent = view<{ commentId: string }>('comments/unsent', ({ commentId }, context) => {
  const { subscribe, translate } = context
  const state = subscribe('unsent-comment?', commentId)
  if (state !== 'failed') return null
  return (
    <p role="status" className="tw:col-start-2 tw:flex tw:items-center tw:gap-3 tw:text-xs tw:text-destructive">
      {translate('comments.not-sent', 'Not sent')}
      <UiKitButton
        variant="link"
        label={translate('comments.try-again', 'Try again')}
        event={event('send-again', { commentId })}
      />
      <UiKitButton
        variant="link"
        label={translate('comments.discard', 'Discard')}
        event={event('discard-unsent', { commentId })}
      />
    </p>
  )
})

const Editor = view<{ comment: Comment }>('comments/editor', ({ comment }, context) => {
  const { subscribe, dispatch, translate } = context
  useReturnToText()
  return (
    <div className="tw:col-start-2 tw:mt-1">
      <CommentComposer
        value={subscribe('comments-ui')?.drafts?.[editKey(comment.id)] ?? comment.content}
        placeholder={translate('comments.comment', 'Comment...')}
        editing
        autoFocus
        onChange={(content) => dispatch(event('set-comment-draft', { key: editKey(comment.id), content }))}
        onSubmit={() => dispatch(event('save-comment-edit'))}
        onCancel={() => dispatch(event('cancel-comment-edit'))}
      />
      <p className="tw:mt-1 tw:flex tw:gap-3 tw:text-xs">
        <UiKitButton variant="link" label={translate('comments.save', 'Save')} event={event('save-comment-edit')} />
        <UiKitButton
          variant="link"
          label={translate('comments.cancel', 'Cancel')}
          event={event('cancel-comment-edit')}
        />
      </p>
    </div>
  )
})

/** One comment of a thread: who said it, when and what. */
export const CommentCard = view<{ comment: Comment }>('comments/comment-card', ({ comment }, context) => {
  const { subscribe, translate } = context
  const { id, author, content, createdAt, deleted, parentId } = comment
  const sending = subscribe('unsent-comment?', id) !== undefined
  const account = { ...subscribe('account-by-id', author), id: author }
  return (
    <li
      className={cn(
        'tw:group/card tw:grid tw:grid-cols-[24px_1fr] tw:gap-x-2 tw:px-3 tw:pt-2 tw:pb-1',
        sending && 'tw:opacity-70',
      )}
    >
      <UiAccountAvatar account={account} />
      <div className="tw:min-w-0">
        <header className="tw:flex tw:h-6 tw:items-center tw:gap-2">
          <b className="tw:truncate tw:font-medium">{account.name}</b>
          <time className="tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground">
            {timeAgo(createdAt, { translate, now: useClock() }) ?? translate('time.just-now', 'just now')}
          </time>
          {!deleted && !sending && (
            <span className="tw:ml-auto tw:flex tw:opacity-0 tw:group-focus-within/card:opacity-100 tw:group-hover/card:opacity-100 tw:touch:opacity-100">
              {parentId !== undefined && subscribe('can-answer?', parentId) && <ReactionPicker commentId={id} />}
              {parentId !== undefined && <CommentMenu comment={comment} />}
            </span>
          )}
        </header>
        {subscribe('comments-ui')?.editing === id ? (
          <Editor comment={comment} />
        ) : deleted ? (
          <DeletedComment />
        ) : (
          <CommentText text={content} commentId={id} />
        )}
        <footer className="tw:mt-1 tw:flex tw:flex-wrap tw:items-center tw:gap-1 tw:empty:hidden">
          {parentId === undefined && <ThreadTags threadId={id} />}
          <Reactions comment={comment} />
        </footer>
      </div>
      <Unsent commentId={id} />
    </li>
  )
})

interface VisibilityProps {
  value: Comment['visibility']
  onChange: (visibility: Comment['visibility']) => void
  locked?: boolean
}

const Visibility = view<VisibilityProps>('comments/visibility', (props, { subscribe, translate }) => {
  const { value, onChange, locked = false } = props
  const labels = { public: translate('comments.public', 'Public'), private: translate('comments.private', 'Private') }
  const descriptions = {
    public: translate('comments.public-hint', 'A comment anyone can see'),
    private: translate('comments.private-hint', 'A comment only you can see'),
  }
  return (
    <UiDropdown
      label={labels[value]}
      disabled={locked || subscribe('topic')[0].startsWith('snapshots/compare')}
      className={cn(value === 'private' && 'tw:text-primary-text')}
      items={(['public', 'private'] as const).map((visibility) => ({
        label: labels[visibility],
        description: descriptions[visibility],
        radio: true,
        checked: value === visibility,
        onClick: () => onChange(visibility),
      }))}
    />
  )
})

interface SendRowProps {
  draftKey: string
  threadId?: string
  /** What a new thread is about, where it has no composer. */
  about?: AnchorCopy
  placeholder: string
  sendLabel?: string
  /** Leaves the keyboard where it is. */
  quiet?: boolean
  onCancel: () => void
}

/** One's own face, the field and the button that sends. */
export const SendRow = view<SendRowProps>('comments/send-row', (props, context) => {
  const { draftKey, threadId, about, placeholder, sendLabel, quiet, onCancel } = props
  const { subscribe, dispatch, translate } = context
  const draft = subscribe('comments-ui')?.drafts?.[draftKey]
  const self = subscribe('current-account')
  // Who opens a thread on a phone reads first; its keyboard would cover half of it.
  const isRead = threadId !== undefined && subscribe('narrow-screen?')
  const send = () =>
    dispatch(event('send-comment', { ...(threadId !== undefined && { threadId }), ...(about && { about }) }))
  return (
    <div className="tw:flex tw:items-end tw:gap-2 tw:px-3 tw:pt-2 tw:pb-3">
      <span className="tw:mb-1">
        <UiAccountAvatar account={{ ...self, ...subscribe('account-by-id', self?.id ?? '') }} />
      </span>
      <CommentComposer
        value={draft}
        placeholder={placeholder}
        autoFocus={!quiet && !isRead && !isWriting() && !isSearching()}
        onChange={(content) => dispatch(event('set-comment-draft', { key: draftKey, content }))}
        onSubmit={send}
        onCancel={onCancel}
      />
      <UiKitButton
        icon="phosphor/paper-plane-right"
        className="tw:rounded-full"
        tooltip={sendLabel ?? translate('comments.send-comment', 'Send comment')}
        disabled={isBlank(draft)}
        onClick={send}
      />
    </div>
  )
})

function Frame({ label, children }: { label: string; children: ReactNode }) {
  useReturnToText()
  return (
    <section aria-label={label} className="tw:text-sm tw:text-foreground">
      {children}
    </section>
  )
}

/** The words that a thread is about, where it doesn't stand beside them; a press leads there. */
const Quote = view<{ threadId: string }>('comments/quote', ({ threadId }, context) => {
  const { subscribe, dispatch } = context
  const text = subscribe('comment-thread', threadId)?.root.info.paragraphs.map(anchorText).join(' ').trim()
  const [place] = subscribe('thread-places', threadId)
  const isPhone = subscribe('narrow-screen?')
  if (!text || subscribe('thread-shown-in', threadId) === 'margin') return null
  const show = () => {
    if (!place) return
    if (isPhone) dispatch(event('set-narrow-view', { view: 'document' }))
    dispatch(event('scroll-to-text', { paragraphId: place.paragraphId, offset: place.start }))
  }
  return (
    <button
      type="button"
      disabled={!place}
      className="tw:mx-3 tw:mt-1 tw:flex tw:items-center tw:border-l-2 tw:border-(--yellow-30) tw:pl-2 tw:text-left tw:touch:min-h-11"
      onClick={show}
    >
      <span
        className={cn('tw:line-clamp-2 tw:written tw:text-xs tw:text-muted-foreground', !place && 'tw:line-through')}
      >
        {text}
      </span>
    </button>
  )
})

/** What can be done about a thread as a whole; `small`: without words. */
export const ThreadActions = view<{ threadId: string; small?: boolean }>(
  'comments/thread-actions',
  ({ threadId, small = false }, { subscribe, translate }) => {
    const root = subscribe('comment-thread', threadId)?.root
    if (!root || subscribe('unsent-comment?', threadId) !== undefined) return null
    const label =
      root.resolvedAt === undefined
        ? translate('comments.resolve', 'Resolve')
        : translate('comments.unresolve', 'Unresolve')
    return (
      <>
        {subscribe('can-answer?', threadId) && (
          <>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/check-circle"
              {...(small ? { tooltip: label } : { label })}
              event={event('toggle-comment-resolved', { threadId })}
            />
            {!root.deleted && <ReactionPicker commentId={threadId} />}
            {/* Tags are made by those who have the draft. */}
            {subscribe('topic')[0] !== 'reviews' && <TagPicker threadId={threadId} />}
          </>
        )}
        {!root.deleted && <CommentMenu comment={root} />}
      </>
    )
  },
)

/** What is on screen has been read. */
export function useRead(thread: CommentThread | undefined, dispatch: Dispatch): void {
  const unread = thread ? [thread.root, ...thread.replies].filter((comment) => comment.unread).map(({ id }) => id) : []
  useEffect(() => {
    if (unread.length > 0) dispatch(event('mark-comments-read', { commentIds: unread }))
  }, [unread.join()])
}

/** Whoever comes to a thread by keys hears it: the keyboard is where they write. */
const SpokenThread = view<{ comments: readonly Comment[] }>('comments/spoken-thread', ({ comments }, { subscribe }) => {
  const nameOf = (id: string) => subscribe('account-by-id', id)?.name ?? '…'
  const textOf = ({ content }: Comment) =>
    richTextRuns(content)
      .map(({ text, attrs: { mention } }) => (mention ? `@${nameOf(mention)}` : text))
      .join('')
  const [text, setText] = useState('')
  useEffect(
    () =>
      setText(comments.flatMap((each) => (each.deleted ? [] : `${nameOf(each.author)}: ${textOf(each)}`)).join('\n')),
    [],
  )
  return (
    <p role="status" className="tw:sr-only">
      {text}
    </p>
  )
})

/** A thread with everything that can be done about it. */
const ThreadView = view<{ threadId: string }>('comments/thread-view', ({ threadId }, context) => {
  const { subscribe, dispatch, translate } = context
  const thread = subscribe('comment-thread', threadId)
  useRead(thread, dispatch)
  if (!thread) return null
  const { root, replies } = thread
  const may = subscribe('can-answer?', threadId)
  const isOwn = root.author === subscribe('current-account')?.id
  const isSent = subscribe('unsent-comment?', threadId) === undefined
  // Nobody hides from others what they said themselves.
  const isAnswered = root.visibility === 'public' && replies.some((one) => one.author !== root.author && !one.deleted)
  const close = () => leaveThread(dispatch)
  return (
    <Frame label={translate('comments.thread', 'Comment thread')}>
      <header className="tw:flex tw:items-center tw:px-1 tw:pt-1">
        <Visibility
          value={root.visibility}
          locked={!isOwn || !may || !isSent || isAnswered || root.deleted === true}
          onChange={(visibility) => dispatch(event('set-comment-visibility', { threadId, visibility }))}
        />
        <span className="tw:ml-auto" />
        <ThreadActions threadId={threadId} />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('comments.close', 'Close')}
          onClick={close}
        />
      </header>
      <Quote threadId={threadId} />
      <SpokenThread comments={[root, ...replies]} />
      <ol className="tw:max-h-[50vh] tw:overflow-y-auto tw:overscroll-contain">
        {[root, ...replies].map((comment) => (
          <CommentCard key={comment.id} comment={comment} />
        ))}
      </ol>
      <div className="tw:px-3">
        <Typing threadId={threadId} />
      </div>
      {may && (
        <SendRow
          draftKey={threadId}
          threadId={threadId}
          placeholder={translate('comments.reply', 'Reply...')}
          onCancel={close}
        />
      )}
    </Frame>
  )
})

/** A thread that is about to be begun. */
const NewThread = view('comments/new-thread', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const composer = subscribe('comments-ui')?.composer
  if (!composer) return null
  const close = () => leaveThread(dispatch)
  return (
    <Frame label={translate('comments.new', 'New comment')}>
      <header className="tw:flex tw:items-center tw:justify-between tw:px-1 tw:pt-1">
        <Visibility
          value={composer.visibility}
          onChange={(visibility) => dispatch(event('set-composer-visibility', { visibility }))}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('comments.close', 'Close')}
          onClick={close}
        />
      </header>
      <SendRow
        draftKey={composer.id}
        placeholder={translate('comments.comment', 'Comment...')}
        quiet={composer.kept}
        onCancel={close}
      />
    </Frame>
  )
})

/** The thread, or the one that is about to be begun. In one piece, so that the keyboard goes from this to that. */
export const OpenThread = ({ threadId }: { threadId?: string }) =>
  threadId === undefined ? <NewThread /> : <ThreadView key={threadId} threadId={threadId} />
