import type { Id, Topic } from '#protocol'
import { mayOpenDraft } from '../access'
import type { Services } from '../context'
import { takeSnapshot } from '../snapshots'
import type { Connection } from '../socket/connections'
import { draftIdOf } from './topics'

/** Ends a presence. Whoever is the last to leave a changed draft leaves a snapshot of it behind. */
export function leaveTopic(services: Services, topic: Topic, connection: Connection): void {
  const { topics, store } = services
  if (!topics.isJoined(topic, connection)) return
  topics.leave(topic, connection)
  const [kind, draftId] = topic
  if (kind === 'drafts' && draftId && topics.isEmpty(topic) && store.find('drafts', draftId)) {
    takeSnapshot(services, draftId)
  }
}

/** Ends all that a socket took part in. */
export function leaveAllTopics(services: Services, connection: Connection): void {
  const { topics, store } = services
  store.atomically(() => {
    for (const topic of topics.topicsOf(connection)) {
      leaveTopic(services, topic, connection)
      topics.unwatch(topic, connection)
    }
  })
}

/** After an account lost a right: ends its presence wherever that rested on it. */
export function endLostJoins(services: Services, accountId: Id): void {
  const { topics, connections, store } = services
  for (const connection of connections.ofAccount(accountId)) {
    for (const topic of topics.topicsOf(connection)) {
      if (mayOpenDraft(store, accountId, draftIdOf(topic) ?? '')) continue
      leaveTopic(services, topic, connection)
      topics.unwatch(topic, connection)
    }
  }
}
