import { emptyRichText } from '#domain/document'
import { isUuid } from '#domain/ids'
import { defineEvents, type EffectsMap, event, set } from '#page/core'
import { remoteQuery } from '#protocol'
import { post } from './sending'
import { asServerHas, chatDraft, chatDraftKey, chatOf, isBlank, stateOf, updateChat } from './state'

/** Open while the description of the chat is being written. */
export const describingChat = 'chat-description'

/** For how long somebody counts as typing after the last sign of it. */
const typingTime = 5000

export const events = defineEvents({
  'toggle-chat': (context, { open, close, fromSidebar, chatId, new: isNew, isLate }) => {
    const { db, read, newId } = context
    const { chatId: shown } = chatOf(db)
    const isOpen = read('right-sidebar')?.mode === 'chat'
    const opens = open || isNew || (!close && (!isOpen || (chatId !== undefined && chatId !== shown)))
    if (!opens)
      return {
        dbUpdates: [updateChat(db, { chatId: undefined, replyTo: undefined, isAwaited: false })],
        dispatchAfter: fromSidebar ? [] : [event('show-right-sidebar-tab', {})],
      }
    // Comments beside the page would take the room of the chat.
    const dbUpdates = [set(['ui', 'commentMarginWanted'], false), set(['ui', 'rightSidebar', 'mode'], 'chat')]
    const show: EffectsMap = {
      dispatchAfter: [event('restore-sidebars'), event('show-right-sidebar-tab', { mode: 'chat' })],
      ...(read('can-comment?') &&
        !isLate && {
          awaitText: 'here',
          dispatch: [{ event: event('focus-element', { id: 'chat-message' }) }],
        }),
    }
    if (chatId !== undefined)
      return { ...show, dbUpdates: [...dbUpdates, updateChat(db, { chatId, replyTo: undefined, isAwaited: false })] }
    if (db.topic[0] !== 'drafts' || !read('can-comment?')) return { awaitText: 'nowhere' }
    // Which chats there are is known once the comments are here. One writes already meanwhile.
    if (!isNew && !db.draftComments?.[db.topic[1] ?? '']?.ids)
      return {
        ...show,
        dbUpdates: [...dbUpdates, updateChat(db, { chatId: undefined, isAwaited: true })],
        remoteFetches: [{ ...remoteQuery('draft-comments', db.topic), onSuccess: event('comments-loaded') }],
      }
    const going = read('chat-threads').filter(({ root }) => root.resolvedAt === undefined && !root.deleted)
    const latest = isNew ? undefined : going.toSorted((a, b) => b.lastActivity - a.lastActivity)[0]
    if (latest) return { dispatch: [event('toggle-chat', { open: true, chatId: latest.id, isLate })] }
    const id = newId()
    const { dbUpdates: posted = [], ...sending } = post(context, {
      id,
      topic: db.topic,
      content: { text: '' },
      visibility: 'public',
      chat: true,
      info: { chat: true, clientId: id },
    })
    return {
      ...sending,
      ...show,
      dbUpdates: [...dbUpdates, ...posted, updateChat(db, { chatId: id, replyTo: undefined, isAwaited: false })],
    }
  },
  /** The server has stored the chat, under an id of its own. */
  'sync-chat-state': ({ db }) => {
    const { chatId } = chatOf(db)
    if (!isUuid(chatId)) return undefined
    const stored = Object.values(db.comments ?? {}).find(
      (comment) => comment?.info.clientId === chatId && comment.id !== chatId,
    )
    return stored && { dbUpdates: [updateChat(db, { chatId: stored.id })] }
  },
  'update-chat-draft': ({ db, now }, { content }) => {
    const { chatId, toldAt = 0 } = chatOf(db)
    const tells = chatId !== undefined && !isUuid(chatId) && !isBlank(content) && now - toldAt > typingTime / 2
    return {
      dbUpdates: [chatDraft(db, content), ...(tells ? [updateChat(db, { toldAt: now })] : [])],
      channelMessages: tells ? [{ command: ['chat-typing', { topic: db.topic, chatId }] }] : [],
    }
  },
  'set-chat-reply-target': ({ db }, { messageId }) => ({ dbUpdates: [updateChat(db, { replyTo: messageId })] }),
  'send-chat-message': (context) => {
    const { db, newId, translate } = context
    const { chatId, replyTo } = chatOf(db)
    const message = stateOf(db).drafts?.[chatDraftKey]
    if (!message || isBlank(message)) return undefined
    if (chatId === undefined || isUuid(chatId)) {
      const text = translate('chat.not-connected', 'Chat not connected. Try again.')
      return { dispatch: [event('add-toast', { text, bubble: true, duration: 3000 })] }
    }
    const { dbUpdates = [], ...sending } = post(context, {
      id: newId(),
      topic: db.topic,
      content: message,
      visibility: 'public',
      parentId: chatId,
      chat: true,
      info: { ...(replyTo !== undefined && { replyTo }) },
    })
    return {
      ...sending,
      dbUpdates: [...dbUpdates, chatDraft(db, emptyRichText), updateChat(db, { replyTo: undefined })],
    }
  },
  'edit-chat-description': ({ translate }, { chatId, description }) => ({
    dbUpdates: [set(['comments', chatId, 'info', 'description'], description)],
    backendRequests: [
      {
        request: ['edit-chat-description', { commentId: chatId, description }],
        onFailure: asServerHas,
        errorNotice: { text: translate('comments.not-changed', 'The comment could not be changed.') },
      },
    ],
    dispatch: [event('close-ui-flag', { key: describingChat })],
  }),
  'chat-typing': ({ db, now }, { chatId, accountIds, over }) => {
    const ended = event('chat-typing-ended', { chatId })
    return {
      dbUpdates: accountIds.map((id) => set(['ui', 'chat', 'typing', chatId, id], over ? now : now + typingTime)),
      dispatch: over ? [ended] : db.ui.chat ? [{ event: ended, delayMs: typingTime + 50 }] : [],
    }
  },
  'chat-typing-ended': ({ db, now }, { chatId }) => {
    const left = Object.entries(db.ui.chat?.typing?.[chatId] ?? {}).filter(([, until]) => until > now)
    return { dbUpdates: [set(['ui', 'chat', 'typing', chatId], Object.fromEntries(left))] }
  },
})
