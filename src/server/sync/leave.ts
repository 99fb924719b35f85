import type { Id, Topic } from '#protocol'
import { draftIdOf, mayOpenDraft } from '../access'
import type { Services } from '../context'
import type { Connection } from '../socket/connections'

/** Ends a presence. Whoever is the last to leave a changed draft leaves a snapshot of it behind. */
export function leaveTopic(
  { topics, farewells }: Services,
  topic: Topic,
  connection: Connection,
  mayReturn = false,
): void {
  if (!topics.isJoined(topic, connection)) return
  topics.leave(topic, connection)
  const [kind, draftId] = topic
  if (kind !== 'drafts' || !draftId || !topics.isEmpty(topic)) return
  if (mayReturn) farewells.wait(draftId)
  else void farewells.keep(draftId)
}

/** Ends all that a socket took part in. */
export function leaveAllTopics(services: Services, connection: Connection): void {
  const { topics } = services
  for (const topic of topics.topicsOf(connection)) {
    leaveTopic(services, topic, connection, true)
    topics.unwatch(topic, connection)
  }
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
