import { keyList, keyText } from '#domain/paths'
import type { Participant, Topic } from '#protocol'
import type { Connection, Connections } from '../socket/connections'

type Sets = Map<string, Set<Connection>>

function add(sets: Sets, topic: Topic, connection: Connection): boolean {
  const key = keyText(topic)
  const set = sets.get(key) ?? new Set()
  if (set.has(connection)) return false
  sets.set(key, set.add(connection))
  return true
}

function remove(sets: Sets, topic: Topic, connection: Connection): boolean {
  const key = keyText(topic)
  const set = sets.get(key)
  if (!set?.delete(connection)) return false
  if (set.size === 0) sets.delete(key)
  return true
}

const topicOf = (key: string) => keyList(key) as readonly string[] as Topic

/** Whoever comes or goes in this time is told of together: a hundred who come at once would be ten thousand messages. */
export const arrivalTime = 50

/** Which sockets are present in a topic, and which only want to hear of it. */
export class Topics {
  private readonly joined: Sets = new Map()
  private readonly watching: Sets = new Map()
  /** Topics whose people will be told in a moment who is there. */
  private readonly toTell = new Set<string>()

  constructor(private readonly connections: Connections) {}

  /** Whether the socket is new there. */
  join(topic: Topic, connection: Connection): boolean {
    const isNew = !connection.isGone && add(this.joined, topic, connection)
    if (isNew) this.tellParticipants(topic)
    return isNew
  }

  leave(topic: Topic, connection: Connection): void {
    if (remove(this.joined, topic, connection)) this.tellParticipants(topic)
  }

  watch(topic: Topic, connection: Connection): void {
    if (!connection.isGone) add(this.watching, topic, connection)
  }

  unwatch(topic: Topic, connection: Connection): void {
    remove(this.watching, topic, connection)
  }

  isJoined(topic: Topic, connection: Connection): boolean {
    return this.joined.get(keyText(topic))?.has(connection) ?? false
  }

  /** The topics that a socket is present in, or hears of. */
  topicsOf(connection: Connection): Topic[] {
    const keys = [...this.joined, ...this.watching].flatMap(([key, set]) => (set.has(connection) ? [key] : []))
    return [...new Set(keys)].map((key) => topicOf(key))
  }

  participants(topic: Topic): Participant[] {
    const present = this.joined.get(keyText(topic)) ?? []
    return Array.from(present, ({ id, accountId = '' }) => ({ accountId, connectionId: id }))
  }

  isEmpty(topic: Topic): boolean {
    return !this.joined.has(keyText(topic))
  }

  present(topic: Topic): Iterable<Connection> {
    return this.joined.get(keyText(topic)) ?? []
  }

  /** Everybody who hears of the topic, present or not. */
  listeners(topic: Topic, except?: Connection): Set<Connection> {
    const listeners = new Set([...this.present(topic), ...(this.watching.get(keyText(topic)) ?? [])])
    if (except) listeners.delete(except)
    return listeners
  }

  private tellParticipants(topic: Topic): void {
    const key = keyText(topic)
    if (this.toTell.has(key)) return
    this.toTell.add(key)
    setTimeout(() => {
      this.toTell.delete(key)
      this.connections.push(this.present(topic), 'participants', { topic, participants: this.participants(topic) })
    }, arrivalTime).unref()
  }
}
