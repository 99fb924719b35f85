import { movedWithin } from '#domain/compare/ordered-ids'
import { buildDocumentFormat } from '#domain/document/document-format'
import { elementTables } from '#domain/document/element-tables'
import { richTextOf, richtextKeys, wholePlainText } from '#domain/document/paragraph'
import { paragraphsOfOrder } from '#domain/document/queries'
import { formatSceneNumber } from '#domain/document/scene-number'
import { type Document, type ElementFormat, type ElementKind, mainOrder, type Paragraph } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { RevisionOrder } from '#domain/history/revision-order'
import type { Id } from '#domain/ids'
import {
  applyOps,
  documentDiffOps,
  followDocument,
  handOver,
  type ParagraphOp,
  pagesInPlace,
  wordDiff,
} from '#domain/operations'
import { mergeText } from './merge-text'
import { pairByText } from './pair-paragraphs'
import { readFinalDraft } from './reader'
import { writeFinalDraft } from './writer'

// A script that was edited in another program comes back as a file, which knows much less than the script does. So the
// script is written to such a file once more: what differs between the two files was changed there, and only that.

/** The script as it left for a file, or as the last file that came home had it. */
export interface ExportedScript extends Document {
  /** What that file was compared with. */
  previous?: Document
}

export interface ReImport {
  ops: readonly ParagraphOp[]
  /** Ids, so that somebody can say how much it is. */
  added: Id[]
  deleted: Id[]
  edited: Id[]
  /** Some paragraphs came without ids and were found by their words. */
  isOlder: boolean
  document: Document
  /** With this the next file is compared. */
  exported: ExportedScript
  revisions?: RevisionOrder
}

/**
 * Which paragraph of a file is which of the script's own: by the name that the file gives it, else by its words. Other
 * programs have names of their own; the script's count wherever a file has kept them. Among equal names the first comes
 * first.
 */
function pairParagraphs(own: readonly Paragraph[], file: readonly Paragraph[]): Map<Id, Id> {
  const named = new Map<unknown, Paragraph[]>()
  for (const field of ['fdxId', 'id'] as const)
    for (const paragraph of own) {
      const others = named.get(paragraph[field])
      if (others) others.push(paragraph)
      else named.set(paragraph[field], [paragraph])
    }
  const free = new Set(own)
  const pairs = new Map<Id, Id>()
  for (const { id, fdxId } of file) {
    const found = fdxId === undefined ? undefined : named.get(fdxId)?.find((paragraph) => free.delete(paragraph))
    if (found) pairs.set(id, found.id)
  }
  const unknown = file.filter(({ id }) => !pairs.has(id))
  return new Map([...pairs, ...pairByText([...free], unknown)])
}

/** The script as its own file says it: one paragraph for each id. */
function asWritten(document: Document): { file: Document; paragraphs: ReadonlyMap<Id, Paragraph> } {
  const paragraphs = Object.fromEntries(
    Object.entries(document.paragraphs).map(([id, { fdxId: _name, ...paragraph }]) => [id, paragraph as Paragraph]),
  )
  const file = readFinalDraft(writeFinalDraft({ document: { ...document, paragraphs } }), { keepLines: true }).document
  return { file, paragraphs: new Map(paragraphsOfOrder({ document: file }).map((own) => [String(own.fdxId), own])) }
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

/** Paragraphs that were found by their words are known by their names the next time. */
function withNames(document: Document, file: readonly Paragraph[], pairs: ReadonlyMap<Id, Id>): Document {
  const named = file.flatMap(({ id, fdxId }): [Id, Paragraph][] => {
    const own = document.paragraphs[pairs.get(id) ?? '']
    return own && fdxId !== undefined && fdxId !== own.id ? [[own.id, { ...own, fdxId }]] : []
  })
  return { ...document, paragraphs: { ...document.paragraphs, ...Object.fromEntries(named) } }
}

/** Hears which part of the file has been compared. */
type Progress = (share: number) => void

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

  run(onProgress: Progress): ReImport {
    const paragraphs = paragraphsOfOrder({ document: this.revised })
    // Words are compared as files have them.
    const own = this.own.map((each) => ({ ...(this.written.get(each.id) ?? each), id: each.id, fdxId: each.fdxId }))
    const pairs = pairParagraphs(own, paragraphs)
    const merged = paragraphs.map((paragraph, index) => {
      onProgress(index / paragraphs.length)
      const current = this.document.paragraphs[pairs.get(paragraph.id) ?? '']
      return current ? this.merge(current, paragraph) : { ...paragraph, kind: this.kinds.kindOf(paragraph.kind) }
    })
    const kept = new Set(pairs.values())
    const deleted = this.own.filter(({ id }) => !kept.has(id))
    const gone = new Set(deleted.flatMap(({ id, alts = [] }) => [id, ...alts]))
    const remaining = Object.entries(this.document.paragraphs).filter(([id]) => !gone.has(id))
    const { customElements } = this.kinds
    const order = this.withMarkedDeleted(merged.map(({ id }) => id))
    const moved = movedWithin(this.document.order, order)
    const document = this.keepPlaces(moved, {
      ...this.document,
      paragraphs: Object.fromEntries([...remaining, ...merged.map((paragraph) => [paragraph.id, paragraph] as const)]),
      order,
      ...(Object.keys(customElements).length > 0 && { customElements }),
    })
    return {
      ops: documentDiffOps(this.document, document),
      added: merged.flatMap(({ id }) => (this.document.paragraphs[id] ? [] : id)),
      deleted: deleted.map(({ id }) => id),
      edited: merged.flatMap((paragraph) => {
        const current = this.document.paragraphs[paragraph.id]
        return current && (current !== paragraph || moved.has(paragraph.id)) ? paragraph.id : []
      }),
      isOlder: paragraphs.some(({ fdxId }) => fdxId === undefined),
      document,
      exported: withNames(document, paragraphs, pairs),
      revisions: this.revisions,
    }
  }

  private merge(current: Paragraph, revised: Paragraph): Paragraph {
    const written = this.written.get(current.id) ?? revised
    const [kindBefore, kindNow] = [this.writtenKinds.kindOf(written.kind), this.kinds.kindOf(revised.kind)]
    const isOther = kindBefore !== kindNow
    const kind = isOther ? kindNow : current.kind
    // Two columns have other fields than one.
    if (isOther && (kindBefore === 'dual') !== (kindNow === 'dual')) {
      const { id, beatId } = current
      return { ...revised, kind, id, ...(beatId !== undefined && { beatId }) }
    }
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

  /** Files know neither locked pages nor beats: both begin where they did, also where what began them is gone. */
  private keepPlaces(moved: ReadonlySet<Id>, document: Document): Document {
    const paragraphs = { ...document.paragraphs }
    const stays = new Set(document.order.filter((id) => !moved.has(id)))
    for (const [id, lockedPage] of pagesInPlace(this.document, stays)) {
      if (!paragraphs[id] || paragraphs[id].lockedPage === lockedPage) continue
      const { lockedPage: _page, ...rest } = paragraphs[id]
      paragraphs[id] = lockedPage === undefined ? rest : { ...rest, lockedPage }
    }
    const beats: ParagraphOp[] = []
    let gone: Paragraph[] = []
    for (const { lockedPage: _page, ...paragraph } of paragraphsOfOrder({ document: this.document })) {
      if (!paragraphs[paragraph.id]) gone.push(paragraph)
      else if (stays.has(paragraph.id)) {
        beats.push(...handOver(gone, paragraphs[paragraph.id], mainOrder))
        gone = []
      }
    }
    return applyOps({ document: { ...document, paragraphs } }, beats).document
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

/** A file that came home and was taken back as a whole never came. */
function lastExported({ previous, ...last }: ExportedScript, document: Document): Document {
  if (!previous) return last
  const said = ({ paragraphs }: Document, id: Id) => paragraphs[id] && wholePlainText(paragraphs[id])
  const changed = [...new Set([...previous.order, ...last.order])].filter((id) => said(previous, id) !== said(last, id))
  const isTakenBack = changed.length > 0 && changed.every((id) => said(document, id) === said(previous, id))
  return isTakenBack ? previous : last
}

/** How often each text stands there. */
function countTexts(paragraphs: readonly Paragraph[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const words of paragraphs.map(wordsOf)) counts.set(words, (counts.get(words) ?? 0) + 1)
  return counts
}

const countMissing = (texts: ReadonlyMap<string, number>, within: ReadonlyMap<string, number>) =>
  [...texts].reduce((sum, [words, count]) => sum + Math.max(0, count - (within.get(words) ?? 0)), 0)

/**
 * The version that a file was made from: the one that has most of its texts. What else a version says was deleted in the
 * file, or written after it left; so of two that have as many, the one that says less is taken, and nothing new is lost.
 */
export function versionOfFile<T extends Document>(text: string, versions: Iterable<T>): T | undefined {
  const file = countTexts(paragraphsOfOrder({ document: readFinalDraft(text, { keepLines: true }).document }))
  let best: { version: T; missing: number; more: number } | undefined
  for (const version of versions) {
    const own = countTexts(paragraphsOfOrder({ document: version }))
    const [missing, more] = [countMissing(file, own), countMissing(own, file)]
    if (!best || missing < best.missing || (missing === best.missing && more < best.more))
      best = { version, missing, more }
  }
  return best?.version
}

/**
 * What a file is compared with: the last one that came home, or the version that left, where somebody else has written in
 * that one. A file that says what left word for word was changed back.
 */
export function baseOfFile(text: string, last?: ExportedScript, left?: Document): ExportedScript | undefined {
  if (!last || !left) return last ?? left
  const file = countTexts(paragraphsOfOrder({ document: readFinalDraft(text, { keepLines: true }).document }))
  const sent = countTexts(paragraphsOfOrder({ document: left }))
  const isChangedBack = last.order.length === left.order.length && equal([...file], [...sent])
  return isChangedBack ? last : versionOfFile(text, [last, left])
}

const distance = (a: string, b: string) =>
  a === b ? 0 : wordDiff(a, b).reduce((sum, [side, text]) => sum + (side === 0 ? 0 : text.length), 0)

/**
 * The script as it was when it left for this file. Somebody else may have written the file later than the last one that
 * is known of: then the file says so itself, by what it has of the newer text.
 */
function withNewerText(exported: Document, document: Document, text: string): Document {
  const file = paragraphsOfOrder({ document: readFinalDraft(text, { keepLines: true }).document })
  const own = paragraphsOfOrder({ document }).map((paragraph) => {
    const fdxId = exported.paragraphs[paragraph.id]?.fdxId ?? paragraph.fdxId
    return fdxId === undefined ? paragraph : { ...paragraph, fdxId }
  })
  const pairs = pairParagraphs(own, file)
  const inFile = new Map(file.map((paragraph) => [pairs.get(paragraph.id), wordsOf(paragraph)]))
  const known = new Set(exported.order)
  const newer = own.filter((now) => {
    const words = inFile.get(now.id)
    const then = known.has(now.id) ? exported.paragraphs[now.id] : undefined
    return words !== undefined && (!then || distance(wordsOf(now), words) < distance(wordsOf(then), words))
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

/** Pages may have been locked, and beats begun, since a version left. */
function withPlacesOf(document: Document, older: Document): Document {
  const paragraphs = older.order.flatMap((id): [Id, Paragraph][] => {
    const { lockedPage: _page, beatId: _beat, ...paragraph } = older.paragraphs[id] ?? { id, kind: '' }
    const { lockedPage, beatId } = document.paragraphs[id] ?? {}
    const places = { ...(lockedPage !== undefined && { lockedPage }), ...(beatId !== undefined && { beatId }) }
    return older.paragraphs[id] ? [[id, { ...paragraph, ...places } as Paragraph]] : []
  })
  return { ...older, paragraphs: { ...older.paragraphs, ...Object.fromEntries(paragraphs) } }
}

/**
 * What an edited file changes in the script. `exported` is the script as it was when it left for that file: what was
 * written here since then stays.
 */
export function reImport(
  document: Document,
  text: string,
  exported?: ExportedScript,
  onProgress: Progress = () => undefined,
): ReImport {
  const base = exported
    ? withPlacesOf(document, withNewerText(lastExported(exported, document), document, text))
    : document
  const compared = new ReImporter(base, text).run(onProgress)
  const result = { ...compared, exported: { ...compared.exported, previous: base } }
  if (base === document) return result
  const ops = followDocument(base, document, result.ops)
  return { ...result, ops, document: applyOps({ document }, ops).document! }
}
