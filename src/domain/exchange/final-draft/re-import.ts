import { buildDocumentFormat } from '#domain/document/document-format'
import { elementTables } from '#domain/document/element-tables'
import { richTextOf, richtextKeys, wholePlainText } from '#domain/document/paragraph'
import { paragraphsOfOrder } from '#domain/document/queries'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { Document, ElementFormat, ElementKind, Paragraph } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { RevisionOrder } from '#domain/history/revision-order'
import type { Id } from '#domain/ids'
import { applyOps, documentDiffOps, followDocument, type ParagraphOp, wordDiff } from '#domain/operations'
import { mergeText } from './merge-text'
import { pairByText } from './pair-paragraphs'
import { readFinalDraft } from './reader'
import { writeFinalDraft } from './writer'

// A script that was edited in another program comes back as a file, which knows much less than the script does. So the
// script is written to such a file once more: what differs between the two files was changed there, and only that.

export interface ReImport {
  ops: readonly ParagraphOp[]
  /** Ids, so that somebody can say how much it is. */
  added: Id[]
  deleted: Id[]
  edited: Id[]
  /** Some paragraphs came without ids and were found by their words. */
  isOlder: boolean
  document: Document
  revisions?: RevisionOrder | undefined
}

const nameOf = ({ fdxId, id }: Paragraph) => (typeof fdxId === 'string' ? fdxId : id)

function groupBy<T, K>(items: readonly T[], keyOf: (item: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>()
  for (const item of items) {
    const key = keyOf(item)
    const group = groups.get(key)
    if (group) group.push(item)
    else groups.set(key, [item])
  }
  return groups
}

/** The script as its own file says it: one paragraph for each id. */
function asWritten(document: Document): { file: Document; paragraphs: ReadonlyMap<Id, Paragraph> } {
  const paragraphs = Object.fromEntries(
    Object.entries(document.paragraphs).map(([id, { fdxId: _name, ...paragraph }]) => [id, paragraph as Paragraph]),
  )
  const file = readFinalDraft(writeFinalDraft({ document: { ...document, paragraphs } }), { keepLines: true }).document
  return { file, paragraphs: new Map(paragraphsOfOrder({ document: file }).map((own) => [nameOf(own), own])) }
}

/** Own kinds have other names in each file; what they are called tells which is which. */
function kindTranslator(document: Document, file: Document) {
  const customElements = { ...document.customElements }
  return {
    customElements,
    kindOf(kind: ElementKind): ElementKind {
      const format = file.customElements?.[kind]
      if (elementTables[kind] || !format) return kind
      const known = Object.keys(customElements).find((own) => customElements[own]!.label === format.label)
      if (known) return known
      customElements[kind] = format
      return kind
    },
  }
}

const usual: ElementFormat = { firstIndent: 0, indent: 0, lineHeight: 1, spaceBefore: 0, align: 'left', newPage: false }

function mergeFormat(
  current: ElementFormat | undefined,
  written: ElementFormat = {},
  revised: ElementFormat = {},
  element: ElementFormat = {},
): ElementFormat | undefined {
  const keys = [...new Set([...Object.keys(written), ...Object.keys(revised)])] as (keyof ElementFormat)[]
  const shown = (format: ElementFormat, key: keyof ElementFormat) => format[key] ?? element[key] ?? usual[key]
  const changed = keys.filter((key) => !equal(shown(written, key), shown(revised, key)))
  if (changed.length === 0) return current
  const format = { ...current, ...Object.fromEntries(changed.map((key) => [key, revised[key]])) }
  const entries = Object.entries(format).filter(([, value]) => value !== undefined)
  return entries.length > 0 ? Object.fromEntries(entries) : undefined
}

class ReImporter {
  private readonly revised: Document
  private readonly revisions: RevisionOrder | undefined
  private readonly written: ReadonlyMap<Id, Paragraph>
  private readonly own: readonly Paragraph[]
  private readonly elements: Readonly<Record<string, ElementFormat>>
  private readonly kinds: ReturnType<typeof kindTranslator>
  private readonly writtenKinds: ReturnType<typeof kindTranslator>

  constructor(
    private readonly document: Document,
    text: string,
  ) {
    const { document: revised, revisions } = readFinalDraft(text, { keepLines: true })
    this.revised = revised
    this.revisions = revisions
    const written = asWritten(document)
    this.written = written.paragraphs
    this.own = paragraphsOfOrder({ document }).filter(({ del }) => !del)
    this.elements = buildDocumentFormat('velmorapro', document).elements
    this.kinds = kindTranslator(document, this.revised)
    this.writtenKinds = kindTranslator(document, written.file)
  }

  run(): ReImport {
    const { paragraphs, pairs, isOlder } = this.pair()
    const merged = paragraphs.map((paragraph) => {
      const current = this.document.paragraphs[pairs.get(paragraph.id) ?? '']
      return current ? this.merge(current, paragraph) : { ...paragraph, kind: this.kinds.kindOf(paragraph.kind) }
    })
    const kept = new Set(pairs.values())
    const deleted = this.own.filter(({ id }) => !kept.has(id))
    const gone = new Set(deleted.flatMap(({ id, alts = [] }) => [id, ...alts]))
    const remaining = Object.entries(this.document.paragraphs).filter(([id]) => !gone.has(id))
    const { customElements } = this.kinds
    const document: Document = {
      ...this.document,
      paragraphs: Object.fromEntries([...remaining, ...merged.map((paragraph) => [paragraph.id, paragraph] as const)]),
      order: this.withMarkedDeleted(merged.map(({ id }) => id)),
      ...(Object.keys(customElements).length > 0 && { customElements }),
    }
    return {
      ops: documentDiffOps(this.document, document),
      added: merged.flatMap(({ id }) => (this.document.paragraphs[id] ? [] : id)),
      deleted: deleted.map(({ id }) => id),
      edited: merged.flatMap((paragraph) => {
        const current = this.document.paragraphs[paragraph.id]
        return current && current !== paragraph ? paragraph.id : []
      }),
      isOlder,
      document,
      revisions: this.revisions,
    }
  }

  /** Each paragraph of the script at most once: among equal names the first with the first, and so on. */
  private pair() {
    const byName = groupBy(this.own, nameOf)
    const pairs = new Map<Id, Id>()
    const paragraphs = paragraphsOfOrder({ document: this.revised })
    for (const { id, fdxId } of paragraphs) {
      const current = typeof fdxId === 'string' ? byName.get(fdxId)?.shift() : undefined
      if (current) pairs.set(id, current.id)
    }
    const nameless = paragraphs.filter(({ fdxId }) => fdxId === undefined)
    if (nameless.length > 0) {
      const taken = new Set(pairs.values())
      const free = this.own.flatMap(({ id }) => (taken.has(id) ? [] : (this.written.get(id) ?? [])))
      const owners = new Map(this.own.map((paragraph) => [this.written.get(paragraph.id)?.id, paragraph.id]))
      for (const [revised, written] of pairByText(free, nameless)) pairs.set(revised, owners.get(written)!)
    }
    return { paragraphs, pairs, isOlder: nameless.length > 0 }
  }

  private merge(current: Paragraph, revised: Paragraph): Paragraph {
    const written = this.written.get(current.id) ?? revised
    const [kindBefore, kindNow] = [this.writtenKinds.kindOf(written.kind), this.kinds.kindOf(revised.kind)]
    const isOther = kindBefore !== kindNow
    const kind = isOther ? kindNow : current.kind
    // Two columns have other fields than one.
    if (isOther && (kindBefore === 'dual') !== (kindNow === 'dual')) return { ...revised, kind, id: current.id }
    const changes: Partial<Paragraph> = {}
    if (isOther) changes.kind = kind
    for (const field of richtextKeys({ kind: written.kind })) {
      const [before, now] = [richTextOf(written, field), richTextOf(revised, field)]
      const text = mergeText({ current: richTextOf(current, field), written: before, revised: now }, kind)
      if (text !== richTextOf(current, field) && !equal(text, richTextOf(current, field) ?? { text: '' }))
        changes[field] = text
    }
    const numberOf = ({ sceneNumber }: Paragraph) => (sceneNumber ? formatSceneNumber(sceneNumber) : '')
    if (numberOf(written) !== numberOf(revised)) changes.sceneNumber = revised.sceneNumber
    const format = mergeFormat(current.format, written.format, revised.format, this.elements[kind])
    if (format !== current.format) changes.format = format
    return Object.keys(changes).length > 0 ? { ...current, ...changes } : current
  }

  /** Paragraphs that are only marked as deleted aren't in any file; they stay behind those that they follow. */
  private withMarkedDeleted(ids: readonly Id[]): Id[] {
    const order = [...ids]
    const { paragraphs } = this.document
    this.document.order.forEach((id, index) => {
      if (!paragraphs[id]?.del) return
      const before = this.document.order.slice(0, index).findLast((other) => order.includes(other))
      order.splice(before === undefined ? 0 : order.indexOf(before) + 1, 0, id)
    })
    return order
  }
}

const wordsOf = (paragraph: Paragraph) => wholePlainText(paragraph).toUpperCase()

const distance = (a: string, b: string) =>
  a === b ? 0 : wordDiff(a, b).reduce((sum, [side, text]) => sum + (side === 0 ? 0 : text.length), 0)

/**
 * The script as it was when it left for this file. Somebody else may have written the file later than the last one that
 * is known of: then the file says so itself, by what it has of the newer text.
 */
function versionOfFile(exported: Document, document: Document, text: string): Document {
  const file = paragraphsOfOrder({ document: readFinalDraft(text, { keepLines: true }).document })
  if (exported === document) return document
  const byName = new Map(file.map((paragraph) => [nameOf(paragraph), wordsOf(paragraph)]))
  // What has no id in the file is known by its words.
  const unnamed = paragraphsOfOrder({ document }).filter((paragraph) => !byName.has(nameOf(paragraph)))
  const nameless = new Map(file.flatMap((own) => (own.fdxId === undefined ? [[own.id, own] as const] : [])))
  const byWords = new Map(
    [...pairByText(unnamed, [...nameless.values()])].map(([revised, own]) => [own, wordsOf(nameless.get(revised)!)]),
  )
  const known = new Set(exported.order)
  const newer = document.order.flatMap((id): Paragraph[] => {
    const now = document.paragraphs[id]
    const inFile = now && (byName.get(nameOf(now)) ?? byWords.get(id))
    if (!now || inFile === undefined) return []
    const then = known.has(id) ? exported.paragraphs[id] : undefined
    const isNewer = !then || distance(wordsOf(now), inFile) < distance(wordsOf(then), inFile)
    return isNewer ? [now] : []
  })
  const order = [...exported.order]
  for (const { id } of newer)
    if (!known.has(id)) {
      const before = document.order[document.order.indexOf(id) - 1]
      order.splice(before === undefined ? 0 : order.indexOf(before) + 1 || order.length, 0, id)
    }
  const paragraphs = Object.fromEntries(newer.map((paragraph) => [paragraph.id, paragraph]))
  return { ...exported, order, paragraphs: { ...exported.paragraphs, ...paragraphs } }
}

/**
 * What an edited file changes in the script. `exported` is the script as it was when it left for that file: what was
 * written here since then stays.
 */
export function reImport(document: Document, text: string, exported = document): ReImport {
  const base = versionOfFile(exported, document, text)
  const result = new ReImporter(base, text).run()
  if (base === document) return result
  const ops = followDocument(base, document, result.ops)
  return { ...result, ops, document: applyOps({ document }, ops).document! }
}
