import type { Id, Topic } from '#protocol'
import { mayOpenDraft } from '../access'
import type { Services } from '../context'
import { logger } from '../log'
import { type FiledVersion, fileBeside, takeSnapshot } from '../scripts/snapshots'
import type { Connection } from '../socket/connections'
import { draftIdOf } from './topics'

const log = logger('sync')

/** Most whose line drops are back by then; each snapshot holds the whole script. */
const returnTime = 10 * 60_000

const reportLost = (error: unknown) => log.error('a draft was left without its snapshot', error)

/** Drafts that everybody has left, until they get the snapshot that is left behind. */
export class Farewells {
  private readonly waiting = new Map<Id, NodeJS.Timeout | undefined>()

  constructor(private readonly services: Pick<Services, 'store' | 'drafts' | 'topics' | 'edition' | 'threads'>) {}

  /** Whoever only lost the line will come back, and then nothing has ended. */
  wait(draftId: Id): void {
    clearTimeout(this.waiting.get(draftId))
    this.waiting.set(draftId, setTimeout(() => void this.keep(draftId), returnTime).unref())
  }

  async keep(draftId: Id): Promise<void> {
    const timer = this.waiting.get(draftId)
    clearTimeout(timer)
    this.waiting.set(draftId, timer)
    try {
      const made = this.isLeft(draftId) ? await fileBeside(this.services, `farewell ${draftId}`, draftId) : undefined
      if (this.waiting.has(draftId) && this.isLeft(draftId)) this.take(draftId, made)
    } catch (error) {
      if (this.waiting.has(draftId)) reportLost(error)
    }
    this.waiting.delete(draftId)
  }

  private isLeft(draftId: Id): boolean {
    const { store, topics } = this.services
    return topics.isEmpty(['drafts', draftId]) && store.find('drafts', draftId) !== undefined
  }

  private take(draftId: Id, made?: FiledVersion): void {
    try {
      this.services.store.atomically(() => takeSnapshot(this.services, draftId, { unlessSame: true }, made))
    } catch (error) {
      reportLost(error)
    }
  }

  /** When the server ends, nobody waits for it any more. */
  keepAll(): void {
    for (const [draftId, timer] of this.waiting) {
      clearTimeout(timer)
      if (this.isLeft(draftId)) this.take(draftId)
    }
    this.waiting.clear()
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
