/*
 * Shows the open chat: its head with the description, the messages, and the footer in which a new
 * one is written. `ChatPanel` takes the chat's id and reply target from `chat-ui`, the messages
 * from that thread's replies, and the unsent words from the drafts in `comments-ui`. It cuts the
 * messages to the latest ones, and `grouped` splits them into runs that `Group` and `Message`
 * draw. Changes to the chat leave as events and come back through subscriptions; local state holds
 * just the scroll position and how many messages are drawn.
 */
import { useEffect, useRef, useState } from 'react'
import { isUuid } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, KeptField, LoadingDots, UiAccountAvatar, UiKitButton, UiRetry } from '#page/kit'
import type { Comment } from '#protocol'
import { describingChat } from '../events/chat'
import { chatDraftKey, isBlank } from '../events/state'
import { ChatMenu } from './chat-menu'
import { CommentText } from './comment-text'
import { CommentComposer } from './composer'
import { ReactionPicker, Reactions } from './reactions'
import { Typing } from './typing'

/**
 * Both the first number of messages and the step by which "Earlier messages" raises it. With 450
 * messages the list draws 200, then 400, then all of them, and the button goes because 450 is not
 * above 600.
 */
const shownAtFirst = 200

/**
 * Stands above a message that answers another, and in the footer for the message about to be
 * answered. Both pass just an id, so the quoted words come from the current records and change
 * with them.
 */
const Quote = view<{ messageId: string }>('comments/chat-quote', ({ messageId }, context) => {
  const { subscribe, translate } = context
  const message = subscribe('comment-records')?.[messageId]
  // False for a message without a record as well as for a deleted one; either way the placeholder
  // replaces the words, and the author's name is left out.
  const left = message && !message.deleted
  // The id has to match the one that `Message` sets on its list item. A message older than the
  // drawn ones has no element, and then the click does nothing.
  const show = () => document.getElementById(`chat-message-${messageId}`)?.scrollIntoView({ block: 'center' })
  return (
    <button
      type="button"
      className="tw:block tw:max-w-40 tw:rounded-md tw:bg-light-ui-off tw:px-2 tw:py-1 tw:text-left tw:text-xs tw:text-muted-foreground"
      onClick={show}
    >
      {left && (
        <b className="tw:block tw:truncate tw:font-medium">{subscribe('account-by-id', message.author)?.name}</b>
      )}
      <span className="tw:line-clamp-3 tw:written">
        {left ? message.content.text : translate('chat.deleted', 'message deleted')}
      </span>
    </button>
  )
})

/**
 * One message with its quote, actions and reactions. `own` comes from `Group`, and decides the
 * side, the colours and whether deleting is offered. A deleted message keeps its place in the
 * list, with a placeholder for its words.
 */
const Message = view<{ message: Comment; own: boolean }>('comments/message', (props, context) => {
  const { message, own } = props
  const { subscribe, translate } = context
  const { id: messageId, info, content, deleted } = message
  // Undefined once nothing is pending. While it is 'sending' or 'failed' the bubble is dimmed and
  // reply, reaction and delete are held back; only 'failed' brings the button that sends it again.
  const state = subscribe('unsent-comment?', messageId)
  return (
    <li
      id={`chat-message-${messageId}`}
      className={cn('tw:group/message tw:flex tw:flex-col', own ? 'tw:items-end' : 'tw:items-start')}
    >
      {info.replyTo !== undefined && <Quote messageId={info.replyTo} />}
      <span className={cn('tw:flex tw:max-w-full tw:items-center tw:gap-1', own && 'tw:flex-row-reverse')}>
        <span
          className={cn(
            'tw:min-w-0 tw:rounded-lg tw:px-2.5 tw:py-1.5',
            own ? 'tw:bg-primary tw:text-primary-foreground tw:[&_*]:text-inherit' : 'tw:bg-light-ui-off',
            state !== undefined && 'tw:opacity-70',
          )}
        >
          {deleted ? (
            translate('chat.deleted', 'message deleted')
          ) : (
            <CommentText text={content} commentId={messageId} />
          )}
        </span>
        {!deleted && state === undefined && subscribe('can-comment?') && (
          <span className="tw:flex tw:opacity-0 tw:group-focus-within/message:opacity-100 tw:group-hover/message:opacity-100 tw:touch:opacity-100">
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/arrow-bend-up-left"
              tooltip={translate('chat.reply', 'Reply')}
              event={event('set-chat-reply-target', { messageId })}
            />
            <ReactionPicker commentId={messageId} />
            {own && (
              <UiKitButton
                variant="quiet"
                size="xs"
                icon="phosphor/trash"
                tooltip={translate('comments.delete', 'Delete')}
                event={event('delete-comment', { commentId: messageId })}
              />
            )}
          </span>
        )}
      </span>
      {state === 'failed' && (
        <UiKitButton
          variant="link"
          className="tw:text-xs"
          label={translate('comments.try-again', 'Try again')}
          event={event('send-again', { commentId: messageId })}
        />
      )}
      <span className="tw:mt-0.5 tw:flex tw:gap-1 tw:empty:hidden">
        <Reactions comment={message} />
      </span>
    </li>
  )
})

/** Messages of one person that follow each other. */
const Group = view<{ messages: readonly Comment[] }>('comments/group', ({ messages }, { subscribe }) => {
  // Needs at least one message, which `grouped` ensures: it begins a group only with a message in
  // hand. The first author speaks for all, since a group never mixes authors.
  const author = messages[0]!.author
  const own = author === subscribe('current-account')?.id
  // The id is set after the spread, so it is there even when no account is found and the spread
  // adds nothing.
  const account = { ...subscribe('account-by-id', author), id: author }
  return (
    <li className={cn('tw:flex tw:items-end tw:gap-2 tw:pt-3', own && 'tw:justify-end')}>
      {!own && <UiAccountAvatar account={account} />}
      <ol className="tw:grid tw:min-w-0 tw:gap-0.5">
        {!own && <li className="tw:text-xs tw:text-faint-foreground">{account.name}</li>}
        {messages.map((message) => (
          <Message key={message.id} message={message} own={own} />
        ))}
      </ol>
    </li>
  )
})

/**
 * Splits the messages into runs of one author without changing their order: authors A, A, B, A
 * give [A, A], [B], [A]. Somebody who writes again after another person gets a new group. No
 * messages give no groups.
 */
function grouped(messages: readonly Comment[]): Comment[][] {
  const groups: Comment[][] = []
  for (const message of messages) {
    // Undefined in the first round; the comparison below then fails and the first group is begun.
    const last = groups.at(-1)
    if (last?.[0]?.author === message.author) last.push(message)
    else groups.push([message])
  }
  return groups
}

/**
 * `chatId` is undefined until a chat is known, and a UUID while the chat is still connecting. In
 * both cases the description can't be edited and the menu is missing, while "New chat" stays
 * available.
 */
const ChatHead = view<{ chatId: string | undefined }>('comments/chat-head', ({ chatId }, context) => {
  const { subscribe, dispatch, translate } = context
  // A chat's description lies in the info of its root comment. Without one, or with an empty one,
  // the button shows the invitation to add it.
  const description = chatId === undefined ? undefined : subscribe('comment-thread', chatId)?.root.info.description
  // The same flag that `ChatMenu` opens, so the field can be called from there or by the button
  // here. Leaving the field closes the flag.
  const describes = subscribe('ui-flag-open?', describingChat) === true
  const label = translate('chat.add-description', 'Add a description')
  return (
    <header className="tw:-mt-3 tw:flex tw:min-h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-2 tw:pr-12 tw:pl-4">
      <h2 className="tw:font-semibold">{translate('chat.title', 'Chat')}</h2>
      {describes ? (
        <KeptField
          whenLeft
          size="sm"
          autoFocus
          aria-label={label}
          value={description}
          onLeave={() => dispatch(event('close-ui-flag', { key: describingChat }))}
          onSave={(text = '') =>
            chatId && dispatch(event('edit-chat-description', { chatId, description: String(text) }))
          }
        />
      ) : (
        <UiKitButton
          variant="quiet"
          size="sm"
          className="tw:min-w-0 tw:text-muted-foreground"
          label={description || label}
          disabled={chatId === undefined || isUuid(chatId) || !subscribe('can-comment?')}
          event={event('open-ui-flag', { key: describingChat })}
        />
      )}
      <span className="tw:ml-auto tw:flex">
        {chatId !== undefined && !isUuid(chatId) && subscribe('can-comment?') && <ChatMenu chatId={chatId} />}
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          tooltip={translate('chat.new', 'New chat')}
          event={event('toggle-chat', { new: true })}
        />
      </span>
    </header>
  )
})

/** A talk about the script, beside it. */
export const ChatPanel = view('comments/chat-panel', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { chatId, replyTo } = subscribe('chat-ui') ?? {}
  const message = subscribe('comments-ui')?.drafts?.[chatDraftKey]
  const thread = chatId === undefined ? undefined : subscribe('comment-thread', chatId)
  // Only replies count as messages. The root carries the description and isn't drawn, so a chat
  // that has nothing but its root says that there are no messages so far.
  const messages = thread?.replies ?? []
  const list = useRef<HTMLDivElement>(null)
  // True at first, because the reversed column starts out scrolled to its end.
  const [isAtEnd, setAtEnd] = useState(true)
  const [shown, setShown] = useState(shownAtFirst)
  const isMissing = subscribe('fetch-state', 'draft-comments', subscribe('topic'))?.failed === true
  // Taken from all messages of the thread, not just from those that are drawn.
  const unread = messages.filter((each) => each.unread).map(({ id }) => id)
  useEffect(() => {
    if (unread.length > 0) dispatch(event('mark-comments-read', { commentIds: unread }))
  }, [unread.join()])
  // In a reversed column the end is at `scrollTop` 0, and scrolling up makes it negative. That is
  // why the list counts as at its end above -40: at -39 the button to the recent messages is
  // hidden, at -40 it shows.
  const toEnd = () => list.current?.scrollTo({ top: 0, behavior: 'smooth' })
  const send = () => {
    dispatch(event('send-chat-message'))
    toEnd()
  }
  // `slice(-shown)` keeps the latest messages: of 250 with 200 shown, the first 50 are left out.
  // An empty list has three faces: a retry if loading failed and no chat is known, dots while none
  // is known yet, and the hint that nothing was said once there is one.
  return (
    <section aria-label={translate('chat.title', 'Chat')} className="tw:flex tw:h-full tw:flex-col">
      <ChatHead key={chatId} chatId={chatId} />
      {/* Laid out from its end, the list stays there while messages come. */}
      <div
        ref={list}
        className="tw:flex tw:min-h-0 tw:flex-1 tw:flex-col-reverse tw:overflow-y-auto tw:px-4"
        onScroll={({ currentTarget }) => setAtEnd(currentTarget.scrollTop > -40)}
      >
        {messages.length > 0 ? (
          <ol className="tw:pb-2">
            {messages.length > shown && (
              <li className="tw:text-center">
                <UiKitButton
                  variant="link"
                  label={translate('chat.earlier', 'Earlier messages')}
                  onClick={() => setShown(shown + shownAtFirst)}
                />
              </li>
            )}
            {grouped(messages.slice(-shown)).map((group) => (
              <Group key={group[0]!.id} messages={group} />
            ))}
          </ol>
        ) : chatId === undefined && isMissing ? (
          <UiRetry
            text={translate('chat.not-connected', 'Chat not connected. Try again.')}
            onRetry={() => dispatch(event('toggle-chat', { open: true }))}
          />
        ) : (
          <p className="tw:m-auto tw:grid tw:gap-1 tw:text-center tw:text-faint-foreground">
            {chatId === undefined ? <LoadingDots /> : translate('chat.empty', 'No messages so far.')}
            {chatId !== undefined && subscribe('assistant-answers?') && (
              <span>{translate('chat.call-assistant', 'Call @Assistant to ask it about the text.')}</span>
            )}
          </p>
        )}
      </div>
      <footer className="tw:relative tw:shrink-0 tw:px-4 tw:pb-4">
        {!isAtEnd && (
          <UiKitButton
            variant="outline"
            size="sm"
            icon="phosphor/arrow-down"
            className="tw:absolute tw:-top-9 tw:right-4 tw:rounded-full"
            tooltip={translate('chat.to-recent', 'Scroll to recent messages')}
            onClick={toEnd}
          />
        )}
        {chatId !== undefined && <Typing threadId={chatId} />}
        {isUuid(chatId) && (
          <p className="tw:text-xs tw:text-faint-foreground">{translate('chat.connecting', 'Chat connecting...')}</p>
        )}
        {replyTo !== undefined && (
          <div className="tw:flex tw:items-start tw:gap-1 tw:py-1">
            <Quote messageId={replyTo} />
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/x"
              tooltip={translate('chat.no-reply', 'Reply to no message')}
              event={event('set-chat-reply-target', {})}
            />
          </div>
        )}
        {subscribe('can-comment?') && (
          <div data-uncovered className="tw:flex tw:items-end tw:gap-2">
            <CommentComposer
              id="chat-message"
              value={message}
              placeholder={translate('comments.comment', 'Comment...')}
              answers={replyTo}
              atBottom
              onChange={(content) => dispatch(event('update-chat-draft', { content }))}
              onSubmit={send}
              onCancel={() => dispatch(event('return-to-text'))}
            />
            <UiKitButton
              icon="phosphor/paper-plane-right"
              className="tw:rounded-full"
              tooltip={translate('chat.send', 'Send message')}
              disabled={isBlank(message)}
              onClick={send}
            />
          </div>
        )}
      </footer>
    </section>
  )
})
