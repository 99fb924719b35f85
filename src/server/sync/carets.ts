import { caretAfter, followSelection, type ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Id, RemoteSelection, Topic, Version } from '#protocol'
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

/**
 * Where a caret is after changes. It is told again with the next key: nobody waits until it is found behind a whole
 * script that changed.
 */
const caretBehind = (ops: readonly ParagraphOp[], selection: RemoteSelection): RemoteSelection | undefined =>
  isLong(ops) || lettersOf(ops) > mostLetters ? undefined : followSelection(ops, selection)

/** The same for somebody's own caret: others' changes have moved it since, and whoever writes has it there. */
export const caretSince = (
  changes: readonly ChangeRow[],
  owner: Id | undefined,
  selection: RemoteSelection,
): RemoteSelection | undefined =>
  changes.reduce<RemoteSelection | undefined>((place, { accountId, ops }) => {
    const written = accountId === owner ? caretAfter(ops.flat()) : undefined
    return written ? { ...selection, ...written } : place && caretBehind(ops.flat(), place)
  }, selection)

/** Where somebody was when they last said so, in the text of this version. */
interface Caret {
  topic: Topic
  selection: RemoteSelection
  /** Absent where nobody writes. */
  version?: Version
}

const carets = new WeakMap<Connection, Caret>()

export const keepCaret = (connection: Connection, caret: Caret) => void carets.set(connection, caret)

function caretNow({ drafts }: Services, connection: Connection): RemoteSelection | undefined {
  const { topic, selection, version } = carets.get(connection)!
  if (version === undefined) return selection
  const changes = drafts.isAwake(topic[1]!) ? drafts.recentAfter(topic[1]!, version) : undefined
  return changes && caretSince(changes, connection.accountId, selection)
}

const isIn = (topic: Topic, connection: Connection): boolean =>
  keyText(carets.get(connection)?.topic ?? []) === keyText(topic)

/** Whether somebody else has their caret in a paragraph. */
export const isOccupied = (services: Services, topic: Topic, paragraphId: Id, except: Connection): boolean =>
  [...services.topics.present(topic)].some(
    (other) => other !== except && isIn(topic, other) && caretNow(services, other)?.paragraphId === paragraphId,
  )

/** Whoever comes in sees where the others are; those say it again only when they move. */
export function joinTopic(services: Services, topic: Topic, newcomer: Connection): void {
  const { topics } = services
  if (!topics.join(topic, newcomer)) return
  const tell = async () => {
    if (!topics.isJoined(topic, newcomer)) return
    const places = [...topics.present(topic)].flatMap((other) => {
      const { accountId } = other
      // Somebody whose line was lost may still be there by the old one.
      const selection = isIn(topic, other) && accountId !== newcomer.accountId && caretNow(services, other)
      return accountId && selection ? [{ topic, accountId, selection }] : []
    })
    // They count letters that the newcomer may only just be told of.
    await ownTurn(services)
    for (const place of places) newcomer.push('remote-selection-received', place)
  }
  setTimeout(() => tell().catch((error: unknown) => log.warn('carets were not told', error)), arrivalTime).unref()
}
