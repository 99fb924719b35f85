import { promisify } from 'node:util'
import { gunzipSync, gzip } from 'node:zlib'
import { decode, type Id, type Time, type Version } from '#protocol'
import type { ChangeRow } from '../store/rows'
import type { Store } from '../store/store'

/** A change as the database has it: its operations are text. */
export interface WrittenChange extends Omit<ChangeRow, 'ops'> {
  ops: string
}

const columns = ['version', 'draftId', 'previous', 'messageId', 'accountId', 'time', 'ops'] as const

/** What stands in a pack of one draft's changes. */
type PackedChange = readonly [
  version: Version,
  previous: Version,
  messageId: Id,
  accountId: Id,
  time: Time,
  ops: string,
]

const changesIn = (draftId: Id, text: Buffer): WrittenChange[] =>
  (JSON.parse(String(text)) as PackedChange[]).map(([version, previous, messageId, accountId, time, ops]) => ({
    version,
    draftId,
    previous,
    messageId,
    accountId,
    time,
    ops,
  }))

const unpacked = (draftId: Id, packed: Uint8Array) => changesIn(draftId, gunzipSync(packed))

/**
 * The next changes of a draft after one version and up to another, in their order; none when there are no more. The latest
 * have a row each; older ones lie in packs, which keep all that was known of them.
 */
export function nextChanges(store: Store, draftId: Id, after: Version, upTo: Version, most: number): WrittenChange[] {
  const packs = 'draftId = ? AND last > ? AND first <= ? ORDER BY last LIMIT 1'
  const [pack] = store.list('packedChanges', packs, draftId, after, upTo)
  if (pack)
    return unpacked(draftId, pack.packed)
      .filter(({ version }) => version > after && version <= upTo)
      .slice(0, most)
  const latest = 'draftId = ? AND version > ? AND version <= ? ORDER BY version LIMIT ?'
  return store.stored('latestChanges', columns, latest, draftId, after, upTo, most)
}

/** The same one after the other. Whoever rests in between finds all that was written meanwhile. */
export function* writtenChanges(
  store: Store,
  draftId: Id,
  after: Version,
  upTo: Version,
  atOnce = 1,
): Generator<WrittenChange> {
  for (let last = after; ; ) {
    const changes = nextChanges(store, draftId, last, upTo, atOnce)
    if (changes.length === 0) return
    yield* changes
    last = changes.at(-1)!.version
  }
}

export const readChange = (change: WrittenChange): ChangeRow => ({
  ...change,
  ops: decode(change.ops) as ChangeRow['ops'],
})

/** The changes after one version and up to another. */
export const changesBetween = (store: Store, draftId: Id, after: Version, upTo: Version): ChangeRow[] =>
  Array.from(writtenChanges(store, draftId, after, upTo, Number.MAX_SAFE_INTEGER), readChange)

/** The changes of a draft up to a version in whose text an id stands. Takes long where there are many: it is for workers. */
export function changesNaming(store: Store, draftId: Id, id: Id, upTo: Version): ChangeRow[] {
  const packs = store.column('packedChanges', 'last', 'draftId = ? AND first <= ? ORDER BY last', draftId, upTo)
  const packed = packs.flatMap((last) => {
    const text = gunzipSync(store.bytes('packedChanges', 'packed', 'draftId = ? AND last = ?', draftId, last)!)
    return text.includes(id) ? changesIn(draftId, text) : []
  })
  const latest = store.stored('latestChanges', columns, 'draftId = ? AND version <= ? ORDER BY version', draftId, upTo)
  return [...packed, ...latest].filter(({ version, ops }) => version <= upTo && ops.includes(id)).map(readChange)
}

export const lastVersion = (store: Store, draftId: Id): Version | undefined =>
  store.column('latestChanges', 'version', 'draftId = ? ORDER BY version DESC LIMIT 1', draftId)[0] ??
  store.column('packedChanges', 'last', 'draftId = ? ORDER BY last DESC LIMIT 1', draftId)[0]

/** A message comes again when its answer was lost: it is looked for behind the version that it was made on. */
export function changeOfMessage(store: Store, draftId: Id, messageId: Id, after: Version): ChangeRow | undefined {
  const latest = store.first('latestChanges', 'draftId = ? AND messageId = ?', draftId, messageId)
  if (latest) return latest
  for (const { packed } of store.list('packedChanges', 'draftId = ? AND last > ? ORDER BY last', draftId, after)) {
    const found = unpacked(draftId, packed).find((change) => change.messageId === messageId)
    if (found) return readChange(found)
  }
  return undefined
}

/** Bytes that the changes between two versions take, written out. */
export function lettersBetween(store: Store, draftId: Id, after: Version, upTo: Version): number {
  const latest = 'draftId = ? AND version > ? AND version <= ?'
  const packs = store.list('packedChanges', 'draftId = ? AND last > ? AND first <= ?', draftId, after, upTo)
  return packs.reduce(
    (sum, { packed }) => sum + unpackedSize(packed),
    store.bytesOfLong('latestChanges', 'ops', 0, latest, draftId, after, upTo),
  )
}

/** A packed text ends with the number of bytes that it has otherwise. */
export const unpackedSize = ({ buffer, byteOffset, length }: Uint8Array): number =>
  Buffer.from(buffer, byteOffset, length).readUInt32LE(length - 4)

const [fewestInPack, mostInPack, mostLetters] = [50, 200, 1_000_000]

/**
 * Packs the oldest changes of a draft that have a row each and are older than this, which takes a tenth of the room.
 * Answers whether there may be more.
 */
export async function packChanges(store: Store, draftId: Id, olderThan: Time): Promise<boolean> {
  const old: WrittenChange[] = []
  let letters = 0
  for (const change of writtenChanges(store, draftId, lastPacked(store, draftId), Number.MAX_SAFE_INTEGER, 20)) {
    if (change.time >= olderThan || old.length === mostInPack || letters > mostLetters) break
    old.push(change)
    letters += change.ops.length
  }
  if (old.length < fewestInPack && letters < mostLetters) return false
  const [first, last] = [old[0]!.version, old.at(-1)!.version]
  const rows = old.map(({ version, previous, messageId, accountId, time, ops }): PackedChange => {
    return [version, previous, messageId, accountId, time, ops]
  })
  const packed = await promisify(gzip)(JSON.stringify(rows))
  store.atomically(() => {
    if (!store.column('drafts', 'id', 'id = ?', draftId)[0]) return
    store.insert('packedChanges', { draftId, first, last, packed })
    store.remove('latestChanges', 'draftId = ? AND version <= ?', draftId, last)
  })
  return true
}

const lastPacked = (store: Store, draftId: Id): Version =>
  store.column('packedChanges', 'last', 'draftId = ? ORDER BY last DESC LIMIT 1', draftId)[0] ?? 0
