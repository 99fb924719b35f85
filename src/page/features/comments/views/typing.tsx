/*
 * Tells who is typing in a comment thread and offers a stop button for the assistant's answer. The
 * view gathers ids from the chat state, turns them into names, and leaves the wording to a helper.
 */
import { assistantAccountId } from '#domain/ids'
import { event, type Translate, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Who writes just now: two names, and a number for the others. */
function typingText(names: readonly string[], translate: Translate): string {
  // One name gives -1 and two give 0, so neither gets a tail. Five names give 3: "A, B, + 3 more".
  const more = names.length - 2
  const shown = [...names.slice(0, 2), ...(more > 0 ? [translate('chat.more-typing', '+ %1 more', [more])] : [])].join(
    ', ',
  )
  return names.length === 1
    ? translate('chat.is-typing', '%1 is typing', [shown])
    : translate('chat.are-typing', '%1 are typing', [shown])
}

/** Others who are about to say something in a thread. Whoever has asked the assistant can stop it. */
export const Typing = view<{ threadId: string }>('comments/typing', ({ threadId }, { subscribe, translate }) => {
  const self = subscribe('current-account')?.id
  // A thread without typing data counts as an empty one, and the reader's own account is left out.
  const ids = Object.keys(subscribe('chat-ui')?.typing?.[threadId] ?? {}).filter((id) => id !== self)
  if (ids.length === 0) return null
  const { root, replies } = subscribe('comment-thread', threadId) ?? { replies: [] }
  // The latest reply not written by the assistant decides who asked; without such a reply, it is
  // the thread's first comment.
  const asker = replies.findLast(({ author }) => author !== assistantAccountId) ?? root
  return (
    <p role="status" className="tw:flex tw:min-h-6 tw:items-center tw:gap-2 tw:text-xs tw:text-faint-foreground">
      {typingText(
        ids.map((id) => subscribe('account-by-id', id)?.name ?? '?'),
        translate,
      )}
      {ids.includes(assistantAccountId) && asker?.author === self && (
        <UiKitButton
          variant="link"
          className="tw:text-xs"
          label={translate('chat.stop', 'Stop')}
          event={event('stop-assistant', { key: threadId })}
        />
      )}
    </p>
  )
})
