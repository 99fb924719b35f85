import { caretAfter, followSelection, type ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Id, RemoteSelection, Topic } from '#protocol'
import { ownTurn, type Services } from '../context'
import { logger } from '../log'
import { isLong } from '../long-transit'
import type { Connection } from '../socket/connections'
import type { ChangeRow } from '../store/rows'
import { arrivalTime } from './topics'

const log = logger('sync')

/** In paragraphs that came or went: to find a place again in more takes long. */
const mostLetters = 5000
const lettersOf = (ops: readonly ParagraphOp[]): number =>
  ops
    .flatMap(([, params]) => ('paragraphs' in params ? params.paragraphs : []))
    .reduce((sum, { content }) => sum + (content?.text.length ?? 0), 0)

/** Where somebody was when they last said so, or wrote. */
interface Place {
  selection: RemoteSelection
  /** Nobody waits until it is found behind a whole script that changed: it is told again with their next key. */
  isLost?: boolean
}

type Change = Pick<ChangeRow, 'accountId' | 'ops'>

/** Takes places along with a change: others move them, and whoever writes is there. */
function follower({ accountId, ops: batches }: Change) {
  const ops = batches.flat()
  const written = caretAfter(ops)
  const isMuch = isLong(ops) || lettersOf(ops) > mostLetters
  return (owner: Id | undefined, { selection, isLost }: Place): Place => {
    if (written && accountId === owner) return { selection: { ...selection, ...written } }
    return isMuch || isLost ? { selection, isLost: true } : { selection: followSelection(ops, selection) }
  }
}

export const placeSince = (changes: readonly Change[], owner: Id | undefined, selection: RemoteSelection): Place =>
  changes.reduce<Place>((place, change) => follower(change)(owner, place), { selection })

/** In the text that everybody has been told of. */
const carets = new WeakMap<Connection, Place & { topic: Topic }>()

export const keepCaret = (connection: Connection, topic: Topic, place: Place) =>
  void carets.set(connection, { topic, ...place })

/** Everybody who is present in a topic and has a caret there. */
function caretsIn({ topics }: Services, topic: Topic) {
  const key = keyText(topic)
  return [...topics.present(topic)].flatMap((connection) => {
    const caret = carets.get(connection)
    return caret && keyText(caret.topic) === key ? [{ connection, ...caret }] : []
  })
}

/** Takes everybody's caret along with a change that is being told. */
export function moveCarets(services: Services, topic: Topic, change: Change): void {
  const present = caretsIn(services, topic)
  if (present.length === 0) return
  const follow = follower(change)
  for (const { connection, ...place } of present) keepCaret(connection, topic, follow(connection.accountId, place))
}

/** Whether somebody else has their caret in a paragraph. */
export const isOccupied = (services: Services, topic: Topic, paragraphId: Id, except: Connection): boolean =>
  caretsIn(services, topic).some(
    ({ connection, selection, isLost }) => connection !== except && !isLost && selection.paragraphId === paragraphId,
  )

/** Says where the others are, as soon as the listener has their last answer. */
async function tellCarets(services: Services, topic: Topic, listener: Connection): Promise<void> {
  await ownTurn(services)
  if (!services.topics.isJoined(topic, listener)) return
  for (const { connection, selection, isLost } of caretsIn(services, topic)) {
    const { accountId } = connection
    // Somebody whose line was lost may still be there by the old one.
    if (accountId && accountId !== listener.accountId && !isLost)
      listener.push('remote-selection-received', { topic, accountId, selection })
  }
}

const tellSoon = (wait: number, ...to: Parameters<typeof tellCarets>) =>
  setTimeout(() => tellCarets(...to).catch((error: unknown) => log.warn('carets were not told', error)), wait).unref()

/** Whoever comes in sees where the others are; those say it again only when they move. */
export function joinTopic(services: Services, topic: Topic, newcomer: Connection): void {
  if (services.topics.join(topic, newcomer)) tellSoon(arrivalTime, services, topic, newcomer)
}

/** A class that writes all at once would hear of everybody with every key of each. */
const restingTime = 300
const corrections = new WeakMap<Connection, NodeJS.Timeout>()

/**
 * Whoever wrote while others did has heard of carets that counted letters of a text that they didn't have yet. They see them
 * right as soon as they rest.
 */
export function correctCarets(services: Services, topic: Topic, writer: Connection): void {
  clearTimeout(corrections.get(writer))
  corrections.set(writer, tellSoon(restingTime, services, topic, writer))
}
