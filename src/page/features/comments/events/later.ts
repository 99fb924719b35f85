/*
 * Merges the events that index.ts imports dynamically; on equal names the later spread wins.
 */
import * as chat from './chat'
import * as sending from './sending'
import * as tags from './tags'
import * as threads from './threads'

export const events = {
  ...chat.events,
  ...sending.events,
  ...tags.events,
  ...threads.events,
}
