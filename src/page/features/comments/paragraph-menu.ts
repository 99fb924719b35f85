/*
 * Offers comments in the menu of a paragraph to those who may comment; choosing it opens the first
 * thread marked there or begins a new comment.
 */
import { event, type Registries } from '#page/core'
import { commentKey } from './commands'

/** In the menu of every paragraph. */
export const paragraphMenu = {
  comments: {
    place: 60,
    forReaders: true,
    item: ({ read, translate }, { id }) =>
      read('can-comment?')
        ? {
            label: translate('comments.menu', 'Comments'),
            icon: 'phosphor/chats-circle',
            shortcut: commentKey,
            event: event('open-comment-thread', { paragraphId: id }),
          }
        : undefined,
  },
} satisfies Partial<Registries['paragraphMenu']>
