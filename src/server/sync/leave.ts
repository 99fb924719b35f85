import type { Id, Topic } from '#protocol'
import { mayOpenDraft } from '../access'
import type { Services } from '../context'
import { logger } from '../log'
import { takeSnapshot } from '../snapshots'
import type { Connection } from '../socket/connections'
import { draftIdOf } from './topics'

const log = logger('sync')

/** Most whose line drops are back by then; each snapshot holds the whole script. */
const returnTime = 10 * 60_000

/** Drafts that everybody has left, until they get the snapshot that is left behind. */
export class Farewells {
  private readonly waiting = new Map<Id, NodeJS.Timeout>()

  constructor(private readonly services: Pick<Services, 'store' | 'drafts' | 'topics' | 'edition'>) {}

  /** Whoever only lost the line will come back, and then nothing has ended. */
  wait(draftId: Id): void {
    clearTimeout(this.waiting.get(draftId))
    this.waiting.set(draftId, setTimeout(() => this.keep(draftId), returnTime).unref())
  }

  keep(draftId: Id): void {
    const { store, topics } = this.services
    clearTimeout(this.waiting.get(draftId))
    this.waiting.delete(draftId)
    if (!topics.isEmpty(['drafts', draftId]) || !store.find('drafts', draftId)) return
    try {
      store.atomically(() => takeSnapshot(this.services, draftId))
    } catch (error) {
      log.error('a draft was left without its snapshot', error)
    }
  }

  keepAll(): void {
    for (const draftId of this.waiting.keys()) this.keep(draftId)
  }
}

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
  else farewells.keep(draftId)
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
