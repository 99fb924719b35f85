import { movedWithin } from '#domain/compare'
import {
  citedSourcesOf,
  type Document,
  documentKind,
  emptyRichText,
  footnoteIdsOf,
  joinRichTexts,
  mainOrder,
  makeAlternate,
  type Paragraph,
  richTextOf,
  richtextKeys,
  sourceAlone,
} from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { isNameList, mergeNameLists } from '#domain/name-lists'
import { applyOps, documentDiffOps, type ParagraphOp, pagesInPlace } from '#domain/operations'
import { actOps, readBoard } from '#domain/outline'
import { keyList, keyText, updateAt } from '#domain/paths'
import { Decisions, type MergeDecision, type MergeResolution } from './decisions'
import { ordersOf, ownerOf, placedLike, placesIn, reachableIn } from './orders'
import { withTagsOf } from './tagged-words'
import { actionOf, type MergeUnit, type MergeVersions, mergeUnits, withoutLeftovers } from './units'

/** Lists are merged as orders; pages are locked in the main draft alone; marks are no part of a document. */
const notMerged = new Set([
  ...['id', 'order', 'beats', 'alts', 'lockedPage', 'splitFrom'],
  ...['ins', 'del', 'insRevision', 'delRevision', 'moved', 'changed', 'deletionFollows', 'movedIn', 'movedOut'],
])

const scriptKey = keyText(mainOrder)

const fresh = ({ lockedPage: _page, splitFrom: _origin, ...paragraph }: Paragraph): Paragraph => paragraph

type Facts = Readonly<Record<string, unknown>>

const isRecord = (value: unknown): value is Facts | undefined =>
  value === undefined || (typeof value === 'object' && value !== null && !Array.isArray(value) && !('text' in value))

/** The parts of a number make sense only together. */
const oneValue = new Set(['sceneNumber'])

/** What a field holds after both drafts: of a record each fact by itself, of a list of names what either put in. */
function mergedValue(field: string, base: unknown, main: unknown, copy: unknown): unknown {
  if (main === undefined || copy === undefined || oneValue.has(field)) return copy
  if (isNameList(base) && isNameList(main) && isNameList(copy)) return mergeNameLists(base, main, copy)
  if (!isRecord(base) || !isRecord(main) || !isRecord(copy)) return copy
  const changed = [...new Set([...Object.keys(base ?? {}), ...Object.keys(copy)])].filter(
    (fact) => !equal(copy[fact], base?.[fact]),
  )
  const facts = changed.map((fact) => [fact, mergedValue(fact, base?.[fact], main[fact], copy[fact])])
  return Object.fromEntries(
    Object.entries({ ...main, ...Object.fromEntries(facts) }).filter(([, fact]) => fact !== undefined),
  )
}

/** The main draft's paragraph with every field that the copy changed, and texts as they are to be taken. */
function withFieldsOf(
  copy: Paragraph,
  base: Paragraph | undefined,
  main: Paragraph,
  taken: 'all texts' | 'changed texts' | 'no texts',
): Paragraph {
  const texts = new Set([...richtextKeys(copy), ...richtextKeys(main)])
  const changed = [...new Set([...Object.keys(copy), ...Object.keys(base ?? {})])].filter(
    (field) =>
      !notMerged.has(field) &&
      (taken !== 'no texts' || !texts.has(field)) &&
      ((taken === 'all texts' && texts.has(field)) || !equal(copy[field], base?.[field])) &&
      !equal(copy[field], main[field]),
  )
  if (changed.length === 0) return main
  const values = changed.map((field) => [
    field,
    texts.has(field) ? copy[field] : mergedValue(field, base?.[field], main[field], copy[field]),
  ])
  const merged = { ...main, ...Object.fromEntries(values) }
  return Object.fromEntries(Object.entries(merged).filter(([, value]) => value !== undefined)) as Paragraph
}

/** Every beat says which act it belongs to: an older document doesn't, and would seem to know it otherwise. */
function withActs(document: Document): Document {
  const state = { document }
  return applyOps(state, actOps(state, readBoard(state).acts)).document
}

/** Builds the merged document as a whole: operations that are found afterwards always fit. */
class Merger {
  private readonly versions: MergeVersions
  private readonly decisions: Decisions
  private readonly paragraphs = new Map<Id, Paragraph>()
  /** Other wordings, by the paragraph that holds them. */
  private readonly alternates = new Map<Id, Paragraph>()
  /** Paragraphs whose text went to others, or came from them. */
  private readonly joined = new Set<Id>()
  /** Paragraphs that stand where the copy has them. */
  private readonly placedByCopy = new Set<Id>()
  private readonly orders: Record<'base' | 'main' | 'copy', ReturnType<typeof ordersOf>>
  private readonly places: Record<'base' | 'main' | 'copy', ReturnType<typeof placesIn>>

  constructor(
    private readonly drafts: MergeVersions,
    decisions: Iterable<Pick<MergeDecision, 'target' | 'kind' | 'action'>>,
    private readonly resolution: MergeResolution,
  ) {
    const { base: before, main: own, copy: other, ...changes } = withoutLeftovers(drafts)
    this.versions = { ...changes, base: withActs(before), main: withActs(own), copy: withActs(other) }
    const { base, main, copy } = this.versions
    this.decisions = new Decisions(decisions)
    this.orders = { base: ordersOf(base), main: ordersOf(main), copy: ordersOf(copy) }
    this.places = {
      base: placesIn(this.orders.base),
      main: placesIn(this.orders.main),
      copy: placesIn(this.orders.copy),
    }
  }

  merge(): Document {
    for (const unit of mergeUnits(this.versions)) this.take(unit)
    this.fetchNotes()
    for (const id of this.movedByCopy()) if (this.decisionOnMove(id) !== 'drop') this.placedByCopy.add(id)
    for (const id of this.paragraphs.keys()) if (!this.versions.main.paragraphs[id]) this.placedByCopy.add(id)
    return this.write(this.soundLists())
  }

  private take(unit: MergeUnit): void {
    const { base, main, copy } = this.versions
    const { ids } = unit
    const ownIds = ids.filter((id) => main.paragraphs[id])
    const copyIds = ids.filter((id) => copy.paragraphs[id])
    const action = actionOf(unit, this.versions, this.decisions, this.resolution)
    // Text goes only where somebody said so: what is removed on one side and rewritten on the other has no other place.
    const takesCopy =
      unit.changedInCopy &&
      (copyIds.length === 0
        ? action === 'keep' && !ownIds.some((id) => this.wentElsewhere(id))
        : ownIds.length === 0
          ? action !== 'drop'
          : action === 'keep' || action === 'alt-master')
    if (ids.length > 1) for (const id of ids) this.joined.add(id)
    const takesFields = action === 'keep' || action === 'alt-master'
    // Where text went from one paragraph to another, what one draft has of it doesn't fit what the other one has.
    const texts = !takesCopy ? 'no texts' : ids.length > 1 ? 'all texts' : 'changed texts'
    for (const id of takesCopy ? copyIds : ownIds) {
      const [own, other] = [main.paragraphs[id], copy.paragraphs[id]]
      if (!own || !other) {
        this.paragraphs.set(id, own ?? fresh(other!))
        continue
      }
      const before = base.paragraphs[id]
      const taken = takesFields ? withFieldsOf(other, before, own, texts) : own
      this.paragraphs.set(id, withTagsOf(taken, before, [own, other]))
    }
    if (!unit.changedInCopy || ownIds.length === 0 || copyIds.length === 0) return
    if (action === 'alt') this.addAlternate(ownIds, main, copyIds, copy)
    if (action === 'alt-master') this.addAlternate(copyIds, copy, ownIds, main)
  }

  /** Footnotes go where their numbers went, whatever was decided on them alone. */
  private fetchNotes(): void {
    const { base, main, copy } = this.versions
    const numbersIn = (paragraphs: Iterable<Paragraph>) => new Set([...paragraphs].flatMap(footnoteIdsOf))
    const cited = numbersIn([...this.paragraphs.values(), ...this.alternates.values()])
    for (const id of cited) {
      const note = main.paragraphs[id] ?? copy.paragraphs[id] ?? base.paragraphs[id]
      if (note && !this.paragraphs.has(id)) this.paragraphs.set(id, fresh(note))
    }
    for (const id of numbersIn([...Object.values(main.paragraphs), ...Object.values(copy.paragraphs)]))
      if (!cited.has(id)) this.paragraphs.delete(id)
  }

  /** Keeps one draft's wording beside the other's, unless they are the same. */
  private addAlternate(ids: readonly Id[], shown: Document, otherIds: readonly Id[], other: Document): void {
    const wording = (document: Document, members: readonly Id[]) =>
      joinRichTexts(
        '',
        members.map((id) => document.paragraphs[id]!.content ?? emptyRichText),
      )
    const texts = (document: Document, members: readonly Id[]) =>
      members.flatMap((id) =>
        richtextKeys(document.paragraphs[id]!).map((field) => richTextOf(document.paragraphs[id]!, field)?.text),
      )
    if (equal(texts(shown, ids), texts(other, otherIds))) return
    const { order: _children, beats: _beats, ...paragraph } = other.paragraphs[otherIds[0]!]!
    this.alternates.set(ids[0]!, makeAlternate(paragraph, wording(other, otherIds)))
  }

  /** The main draft took it to another part of the document, so it is wanted there. */
  private wentElsewhere(id: Id): boolean {
    const { base, main } = this.places
    return base.has(id) && main.has(id) && !equal(base.get(id), main.get(id))
  }

  private movedByCopy(): Set<Id> {
    const { base, copy } = this.orders
    const moved = new Set<Id>()
    for (const [key, ids] of copy)
      for (const id of movedWithin(base.get(key) ?? [], ids, this.versions.copyChanges?.moved)) moved.add(id)
    for (const [id, keys] of this.places.copy)
      if (this.places.base.has(id) && !equal(keys, this.places.base.get(id))) moved.add(id)
    return moved
  }

  private decisionOnMove = (id: Id) =>
    this.decisions.ofAny(id, ['move', 'change', 'insert', 'remove']) ?? this.resolution.other

  /** What one draft wrote in a scene that the other one put elsewhere, each with the paragraph that it goes behind. */
  private writtenInMovedScenes(): Map<Id, Id> {
    const { base, main, copy } = this.versions
    const found = new Map<Id, Id>()
    const find = (writer: Document, mover: Document, isElsewhere: (id: Id) => boolean) => {
      let isMoved = false
      let before: Id | undefined
      for (const id of writer.order) {
        if (writer.paragraphs[id]?.kind === 'scene') isMoved = isElsewhere(id)
        const isNew = !base.paragraphs[id] && !mover.paragraphs[id]
        if (isMoved && isNew && before && (isElsewhere(before) || found.has(before))) found.set(id, before)
        before = id
      }
    }
    find(main, copy, (id) => this.placedByCopy.has(id))
    find(copy, main, (id) => this.wentElsewhere(id) && !this.placedByCopy.has(id))
    return found
  }

  private lists(): Map<string, readonly Id[]> {
    const lists = this.separateLists()
    for (const [id, before] of this.writtenInMovedScenes()) {
      const [key, ids] = [...lists].find(([, ids]) => ids.includes(before)) ?? []
      const script = lists.get(scriptKey) ?? []
      if (!key || !ids || !script.includes(id)) continue
      const left = script.filter((other) => other !== id)
      lists.set(scriptKey, left)
      const target = key === scriptKey ? left : ids
      lists.set(key, target.toSpliced(target.indexOf(before) + 1, 0, id))
    }
    return lists
  }

  private separateLists(): Map<string, readonly Id[]> {
    const { main, copy } = this.orders
    const isHere = (id: Id) => this.paragraphs.has(id)
    const fromCopy = new Map<string, Set<Id>>()
    for (const id of this.placedByCopy)
      for (const key of isHere(id) ? (this.places.copy.get(id) ?? []) : [])
        fromCopy.set(key, (fromCopy.get(key) ?? new Set()).add(id))
    const ownLists = [...copy.keys()].filter((key) => isHere(ownerOf(key) ?? ''))
    const keys = new Set([...main.keys(), ...ownLists, ...fromCopy.keys()])
    return new Map(
      Array.from(keys, (key) => {
        const own = (main.get(key) ?? []).filter((id) => isHere(id) && !this.placedByCopy.has(id))
        const added = fromCopy.get(key)
        return [key, added ? placedLike(own, added, copy.get(key)!) : own]
      }),
    )
  }

  /** A list needs the paragraph that it belongs to, and every paragraph a way that leads to it. */
  private soundLists(): Map<string, readonly Id[]> {
    const { main, copy } = this.versions
    for (;;) {
      const lists = this.lists()
      const lost = [...lists].flatMap(([key, ids]) => {
        const owner = ownerOf(key)
        return ids.length > 0 && owner !== undefined && !this.paragraphs.has(owner) ? [owner] : []
      })
      for (const id of lost) {
        const owner = main.paragraphs[id] ?? fresh(copy.paragraphs[id]!)
        this.paragraphs.set(id, this.joined.has(id) ? { ...owner, content: emptyRichText } : owner)
        if (!main.paragraphs[id]) this.placedByCopy.add(id)
      }
      if (lost.length > 0) continue
      // Two containers that were put into each other, one in each draft, hold each other and nothing holds them.
      const reached = reachableIn(lists)
      const lonely = [...this.paragraphs.keys()].filter((id) => !reached.has(id) && main.paragraphs[id])
      // What is left of a script doesn't move out of it.
      const last = lists.get(scriptKey)?.length ? [] : main.order.filter((id) => this.paragraphs.has(id)).slice(0, 1)
      const back = [...lonely, ...last].filter((id) => this.placedByCopy.delete(id))
      if (back.length === 0) return lists
    }
  }

  private write(lists: Map<string, readonly Id[]>): Document {
    const { main } = this.versions
    for (const [id, alternate] of this.alternates) {
      if (!this.paragraphs.has(id)) continue
      this.paragraphs.set(alternate.id, alternate)
      const key = keyText(['document', 'paragraphs', id, 'alts'])
      lists.set(key, [alternate.id, ...(lists.get(key) ?? [])])
    }
    let document: Document = main
    for (const [key, ids] of lists) {
      const [, ...path] = keyList(key)
      const owner = ownerOf(key)
      if (owner === undefined) {
        if (!equal(this.orders.main.get(key), ids)) document = updateAt(document, path, () => ids)
        continue
      }
      const paragraph = this.paragraphs.get(owner)
      const field = path.at(-1)!
      if (paragraph && !equal(paragraph[field] ?? [], ids)) this.paragraphs.set(owner, { ...paragraph, [field]: ids })
    }
    const first = main.paragraphs[main.order[0] ?? '']
    if (document.order.length === 0 && first && documentKind(document) === 'script') {
      // A script is never empty: the first paragraph that there was stays, without its text.
      this.paragraphs.set(first.id, { ...first, content: emptyRichText })
      document = { ...document, order: [first.id] }
    }
    this.keepPages(document.order)
    this.mendBeatLinks(document.order)
    this.keepSources()
    const { base, copy } = this.versions
    const customElements = { ...copy.customElements, ...main.customElements }
    const renamed = Object.entries(copy.actNames ?? {}).filter(([id, name]) => name !== base.actNames?.[id])
    const actNames = { ...main.actNames, ...Object.fromEntries(renamed) }
    return {
      ...document,
      paragraphs: Object.fromEntries(this.paragraphs),
      ...(Object.keys(customElements).length > 0 && { customElements }),
      ...(Object.keys(actNames).length > 0 && { actNames }),
    }
  }

  private keepPages(order: readonly Id[]): void {
    const stays = new Set(order.filter((id) => !this.placedByCopy.has(id)))
    for (const [id, lockedPage] of pagesInPlace(this.versions.main, stays)) {
      const paragraph = this.paragraphs.get(id)
      if (!paragraph || paragraph.lockedPage === lockedPage) continue
      const { lockedPage: _page, ...rest } = paragraph
      this.paragraphs.set(id, lockedPage === undefined ? rest : { ...rest, lockedPage })
    }
  }

  /** What is known of a source that was taken away stays for the footnotes that cite it. */
  private keepSources(): void {
    const { base, main, copy } = this.drafts
    const known = [main, copy, base]
    for (const id of new Set([...this.paragraphs.values()].flatMap(citedSourcesOf))) {
      const source = known.map(({ paragraphs }) => paragraphs[id]).find((each) => each?.source)
      if (source && !this.paragraphs.has(id)) this.paragraphs.set(id, sourceAlone(source))
    }
  }

  /** A heading opens the section of a beat that is there, and no other heading does. */
  private mendBeatLinks(order: readonly Id[]): void {
    const taken = new Set<Id>()
    const unlink = ({ beatId: _beat, ...paragraph }: Paragraph) => this.paragraphs.set(paragraph.id, paragraph)
    for (const id of order) {
      const paragraph = this.paragraphs.get(id)
      const beatId = paragraph?.beatId
      if (!paragraph || beatId === undefined) continue
      if (taken.has(beatId) || (!this.paragraphs.has(beatId) && this.versions.main.paragraphs[beatId]))
        unlink(paragraph)
      taken.add(beatId)
    }
  }
}

/** The main draft with the copy's changes in it, as far as they were decided for. */
export const mergeDocuments = (
  versions: MergeVersions,
  decisions: Iterable<Pick<MergeDecision, 'target' | 'kind' | 'action'>>,
  resolution: MergeResolution,
): Document => new Merger(versions, decisions, resolution).merge()

/** The same as operations on the main draft. */
export const threeWayMergeOps = (...merge: Parameters<typeof mergeDocuments>): ParagraphOp[] =>
  documentDiffOps(merge[0].main, mergeDocuments(...merge))
