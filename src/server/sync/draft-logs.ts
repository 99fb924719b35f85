import { setImmediate as othersFirst } from 'node:timers/promises'
import { getHeapStatistics } from 'node:v8'
import { movedTexts } from '#domain/comments'
import { type Document, type DocumentState, wordsIn } from '#domain/document'
import { type Batches, carryOut, Draft, type ParagraphOp } from '#domain/operations'
import { decode, encode, type Id, type Version } from '#protocol'
import { faultAfter } from '#protocol/shapes/changed-document'
import { logger } from '../log'
import { encodeLong, isLongText } from '../long-transit'
import type { ChangeRow } from '../store/rows'
import type { Store } from '../store/store'
import { changeOfMessage, changesBetween, lastVersion, nextChanges } from './change-log'
import {
  applied,
  bytesOf,
  documentAt,
  nearestDocument,
  readInPieces,
  type StoredVersion,
  sizeOf,
} from './stored-version'

/** A draft as it is now, with the latest part of its log: the changes after `since`. */
interface Head {
  /** Nobody else holds its value, so that an edit of a long script needs no copy of it. */
  draft: Draft<DocumentState>
  version: Version
  since: Version
  recent: readonly ChangeRow[]
  /** How many it had when it was opened. */
  paragraphs: number
}

/** `ops` is the text that the database has. */
export interface StoredChange extends Pick<ChangeRow, 'version' | 'accountId' | 'time'> {
  ops: string
}

/** What a paragraph takes in memory, or a change of a few letters. */
const partBytes = 700
/** Open drafts may have a fifth of this process' memory: a whole school's, or some hundred long ones. */
const mostParts = getHeapStatistics().heap_size_limit / 5 / partBytes
/** Changes that are read at once where they are many. */
const piece = 2000
/** Documents with more paragraphs aren't read or written in one go. */
const fewParagraphs = 500

const log = logger('sync')

function hasMany({ paragraphs }: Document): boolean {
  let count = 0
  for (const _id in paragraphs) if (++count > fewParagraphs) return true
  return false
}

/**
 * The documents of all drafts and the logs of what made them; the latest ones stay in memory. After every transaction
 * comes `keepStored` or `discardUnstored`.
 */
export class DraftLogs {
  /** The one that was used last stands last. */
  private readonly heads = new Map<Id, Head>()
  /** Drafts that the transaction under way has changed. */
  private readonly unstored = new Set<Id>()
  /** Drafts that are being read in pieces. */
  private readonly waking = new Map<Id, Promise<void>>()
  /** Long drafts whose document has to be stored again. */
  private readonly overdue = new Set<Id>()

  constructor(
    private readonly store: Store,
    /** At most twice as many changes are kept in memory, or applied again when a draft is opened. */
    private readonly recentChanges = 500,
  ) {}

  private head(draftId: Id): Head {
    const known = this.heads.get(draftId)
    if (!known) return this.keep(draftId, this.read(draftId))
    this.heads.delete(draftId)
    this.heads.set(draftId, known)
    return known
  }

  private keep(draftId: Id, read: Omit<Head, 'paragraphs'>): Head {
    const head = { ...read, paragraphs: Object.keys(read.draft.value.document!.paragraphs).length }
    this.heads.set(draftId, head)
    let parts = 0
    for (const [openId, { paragraphs, recent }] of [...this.heads].reverse()) {
      parts += paragraphs + recent.length
      if (parts > mostParts && openId !== draftId) this.heads.delete(openId)
    }
    return head
  }

  private read(draftId: Id): Omit<Head, 'paragraphs'> {
    const stored = nearestDocument(this.store, draftId, Number.MAX_SAFE_INTEGER)
    const since = stored.version
    const recent = this.changesFrom(draftId, since)
    const draft = applied(decode(String(bytesOf(this.store, stored))) as Document, recent)
    return { draft, version: recent.at(-1)?.version ?? since, since, recent }
  }

  isAwake(draftId: Id): boolean {
    return this.heads.has(draftId)
  }

  /**
   * Reads a long draft that isn't in memory, in pieces. Whoever needs its document waits for this first, since all else
   * here is done in one go; nothing when there is nothing to wait for.
   */
  wake(draftId: Id): Promise<void> | undefined {
    const known = this.waking.get(draftId)
    if (known || this.heads.has(draftId)) return known
    if (!this.isLong(draftId)) return undefined
    const waking = readInPieces(this.store, draftId, Number.MAX_SAFE_INTEGER, (head) => {
      if (!this.heads.has(draftId)) this.keep(draftId, head)
    }).finally(() => this.waking.delete(draftId))
    this.waking.set(draftId, waking)
    return waking
  }

  /** A version for a worker; the latest one unless said otherwise. */
  stored(draftId: Id, version = this.version(draftId)) {
    return { file: this.store.file, draftId, version } satisfies StoredVersion
  }

  /** Whether a draft takes long to read, to write and to compare. */
  isLong(draftId: Id): boolean {
    const awake = this.heads.get(draftId)
    if (awake) return hasMany(awake.draft.value.document!)
    const stored = nearestDocument(this.store, draftId, Number.MAX_SAFE_INTEGER)
    return isLongText({ length: sizeOf(this.store, stored) })
  }

  private changesFrom(draftId: Id, after: Version): ChangeRow[] {
    return changesBetween(this.store, draftId, after, Number.MAX_SAFE_INTEGER)
  }

  /** The document as it is now; what comes later does not change it. */
  document(draftId: Id): Document {
    const head = this.head(draftId)
    const { value } = head.draft
    head.draft = new Draft(value)
    return value.document!
  }

  /** Of the script, or of some of its paragraphs. */
  words(draftId: Id, ids?: Iterable<Id>): number {
    const document = this.head(draftId).draft.value.document!
    return wordsIn(document, ids ?? document.order)
  }

  version(draftId: Id): Version {
    const known = this.heads.get(draftId)
    if (known) return known.version
    return lastVersion(this.store, draftId) ?? this.firstVersion(draftId)
  }

  private firstVersion(draftId: Id): Version {
    const [version] = this.store.column('snapshots', 'changeId', 'draftId = ? ORDER BY changeId LIMIT 1', draftId)
    return version ?? 0
  }

  /** The changes after a version, if they are in memory. */
  recentAfter(draftId: Id, base: Version): readonly ChangeRow[] | undefined {
    const { version, since, recent } = this.head(draftId)
    if (base === version) return []
    if (base === since) return recent
    const index = recent.findIndex((change) => change.version === base)
    return index < 0 ? undefined : recent.slice(index + 1)
  }

  /** Whether this draft ever had that version. */
  knows(draftId: Id, version: Version): boolean {
    return (
      nextChanges(this.store, draftId, version - 1, version, 1).length > 0 || version === this.firstVersion(draftId)
    )
  }

  /** The changes after a version of this draft; nothing when it never had that version. */
  changesAfter(draftId: Id, base: Version): readonly ChangeRow[] | undefined {
    return this.recentAfter(draftId, base) ?? (this.knows(draftId, base) ? this.changesFrom(draftId, base) : undefined)
  }

  /** What was changed between two versions, as it is stored. However much it is, others get their turns. */
  async storedChanges(
    draftId: Id,
    after: Version,
    upTo: Version,
    most = Number.POSITIVE_INFINITY,
  ): Promise<StoredChange[]> {
    const found: StoredChange[] = []
    for (let last = after; found.length < most; await othersFirst()) {
      const rows = nextChanges(this.store, draftId, last, upTo, Math.min(piece, most - found.length))
      if (rows.length === 0) break
      found.push(...rows)
      last = rows.at(-1)!.version
    }
    return found
  }

  /** The change that a message became which was made on a version, if it came before. */
  changeOfMessage(draftId: Id, messageId: Id, baseId: Version): ChangeRow | undefined {
    return changeOfMessage(this.store, draftId, messageId, baseId)
  }

  /** The document as it was at an earlier version of this draft. */
  documentAt(draftId: Id, version: Version): Document {
    if (version === this.version(draftId)) return this.document(draftId)
    return documentAt(this.store, draftId, version)
  }

  private insert(about: Omit<ChangeRow, 'version' | 'ops'>, ops: string): Version {
    return this.store.insert('latestChanges', about as Omit<ChangeRow, 'ops'>, { ops: Buffer.from(ops) })
  }

  /**
   * The first version of a new draft; the caller stores its first snapshot. Where that was made elsewhere nobody needs the
   * document yet.
   */
  begin(draftId: Id, accountId: Id, document?: Document): void {
    const version = this.insert({ draftId, previous: 0, messageId: draftId, accountId, time: Date.now() }, encode([]))
    if (!document) return
    this.unstored.add(draftId)
    this.keep(draftId, { draft: new Draft<DocumentState>({ document }), version, since: version, recent: [] })
  }

  /** Makes a change and writes it into the log. Throws when the document can't take it; then nothing has happened. */
  append(draftId: Id, messageId: Id, accountId: Id, ops: Batches): ChangeRow {
    const head = this.head(draftId)
    this.unstored.add(draftId)
    const complete = carryOut(head.draft, ops.flat())
    const fault = faultAfter(head.draft.value.document!, complete)
    if (fault) throw new Error(`The document would be broken${fault}`)
    // What an operation took out of the document may still change in place there, so the log gets a copy of its own.
    const written = encode(complete.length > 0 ? [complete] : [])
    const about = { draftId, previous: head.version, messageId, accountId, time: Date.now() }
    const change: ChangeRow = { ...about, version: this.insert(about, written), ops: decode(written) as Batches }
    this.keepTextMoves(draftId, complete)
    head.version = change.version
    head.recent = [...head.recent, change]
    if (head.recent.length >= 2 * this.recentChanges) {
      head.recent = head.recent.slice(-this.recentChanges)
      head.since = head.recent[0]!.previous
      if (this.isLong(draftId)) this.overdue.add(draftId)
      else this.storeHead(draftId, head.version, Buffer.from(encode(head.draft.value.document!)))
    }
    return change
  }

  private storeHead(draftId: Id, version: Version, document: Buffer): void {
    this.store.remove('heads', 'id = ?', draftId)
    this.store.insert('heads', { id: draftId, version }, { document })
  }

  private async storeLongHead(draftId: Id): Promise<void> {
    try {
      const version = this.version(draftId)
      this.storeHead(draftId, version, await encodeLong(this.document(draftId)))
    } catch (error) {
      // It only makes opening the draft faster.
      log.warn(`the document of draft ${draftId} was not stored`, error)
    }
  }

  /** Where text went that somebody may have commented on. */
  keepTextMoves(draftId: Id, ops: readonly ParagraphOp[]): void {
    for (const [fromId, toId] of ops.flatMap(movedTexts)) {
      const known = this.store.first('textMoves', 'draftId = ? AND fromId = ? AND toId = ?', draftId, fromId, toId)
      if (!known) this.store.insert('textMoves', { draftId, fromId, toId })
    }
  }

  keepStored(): void {
    this.unstored.clear()
    for (const draftId of this.overdue) void this.storeLongHead(draftId)
    this.overdue.clear()
  }

  /** Forgets what may be half done; it is read again from what was stored. */
  discardUnstored(): void {
    for (const draftId of this.unstored) {
      this.heads.delete(draftId)
      this.overdue.delete(draftId)
    }
    this.unstored.clear()
  }
}
