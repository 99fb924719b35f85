import * as chat from './chat'
import * as composing from './composing'
import * as sending from './sending'
import * as tags from './tags'
import * as threads from './threads'

export const events = {
  ...chat.events,
  ...composing.events,
  ...sending.events,
  ...tags.events,
  ...threads.events,
}
