/*
 * Builds the dropdown of a single chat, shown in the head of the chat panel and on its row in the
 * list; each entry only hands over events, with the thread's records deciding which entries and
 * labels appear.
 */
import { event, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import { describingChat } from '../events/chat'

/** What it is about, and what ends it for all who are in it. */
export const ChatMenu = view<{ chatId: string }>('comments/chat-menu', ({ chatId }, context) => {
  const { subscribe, translate } = context
  const thread = subscribe('comment-thread', chatId)
  const self = subscribe('current-account')?.id
  // Deleting is offered to whoever wrote the root or at least one reply; somebody who only reads
  // along gets the other two entries.
  const isIn = [thread?.root, ...(thread?.replies ?? [])].some((comment) => comment?.author === self)
  const archived = thread?.root.resolvedAt !== undefined
  // The description field stands in the head of the open chat, and its flag names no chat. So a
  // chat that isn't open has to be opened first, or the field would belong to another one.
  // Archiving closes the chat as well, unarchiving doesn't.
  return (
    <UiDropdown
      tooltip={translate('desk.more', 'More actions')}
      align="end"
      items={[
        {
          icon: 'phosphor/pencil-simple',
          label: translate('chat.describe', 'Add description'),
          event: [
            ...(subscribe('chat-ui')?.chatId === chatId ? [] : [event('toggle-chat', { chatId })]),
            event('open-ui-flag', { key: describingChat }),
          ],
        },
        {
          icon: archived ? 'phosphor/arrow-counter-clockwise' : 'phosphor/archive',
          label: archived ? translate('desk.unarchive', 'Unarchive') : translate('desk.archive', 'Archive'),
          event: [
            event('toggle-comment-resolved', { threadId: chatId }),
            ...(archived ? [] : [event('toggle-chat', { close: true })]),
          ],
        },
        isIn && {
          icon: 'phosphor/trash',
          label: translate('comments.delete', 'Delete'),
          destructive: true,
          event: event('open-prompt', {
            message: translate('chat.delete', 'Delete this chat for everybody?'),
            info: translate('comments.no-undo', 'This cannot be undone'),
            okLabel: translate('comments.delete', 'Delete'),
            okEvent: event('delete-comment', { commentId: chatId }),
          }),
        },
      ]}
    />
  )
})
