/*
 * Works out the operations that turn one document into another, by carrying the change out on a
 * draft and recording each step. Orders are arranged first, from the outer lists inwards; then
 * paragraphs without a place in the target are taken out, those that stand in no order are removed
 * or added, and last come texts and other fields. Each operation is completed against the draft
 * and applied to it before the next is worked out, so the sequence of steps matters.
 */
import { documentHoldsParagraphs, holdsParagraphs, ordersOfParagraph, outerOrders } from '#domain/document/order-fields'
import type { Document, DocumentState, OrderPath, Paragraph, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyText, type Path, valueAt } from '#domain/paths'
import { applyToDraft } from './compile'
import { completeOps } from './complete'
import { longestGrowth } from './longest-growth'
import { Draft } from './path-ops'
import { contentDiffOps, knownText } from './text-diff'
import type { ParagraphOp } from './types'

type Fields = Readonly<Record<string, unknown>>
interface Difference {
  path: Path
  from: unknown
  to: unknown
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Set)

const isRichText = (value: unknown): value is RichText => isRecord(value) && typeof value.text === 'string'

/**
 * A missing list and an empty one count as the same, so `undefined` against `[]` gives no
 * difference.
 */
const isEmpty = (value: unknown) => value === undefined || (Array.isArray(value) && value.length === 0)

const idsAt = (document: Document, path: OrderPath) => (valueAt({ document }, path) as readonly Id[] | undefined) ?? []

/** Where two records differ, orders excepted; records inside them are compared field by field. */
function differencesBetween(
  from: Fields,
  to: Fields,
  isOrder: (value: unknown, path: Path) => boolean,
  outside: Path = [],
): Difference[] {
  // Keys of both sides are needed: a field that just one of them has is a difference with
  // `undefined` on the other side, and setting `undefined` takes the field away.
  return [...new Set([...Object.keys(from), ...Object.keys(to)])].flatMap((key) => {
    const [a, b] = [from[key], to[key]]
    const path = [...outside, key]
    if ((isEmpty(a) && isEmpty(b)) || isOrder(a, path) || isOrder(b, path) || equal(a, b)) return []
    // From `{ car: true, van: true }` to `{ van: true }` under `resourceIds` the one difference is
    // the path `resourceIds`, `car`, from `true` to `undefined`; `van` isn't touched. A rich text
    // is kept whole, since its changes become text operations.
    if (isRecord(a) && isRecord(b) && !isRichText(a) && !isRichText(b)) return differencesBetween(a, b, isOrder, path)
    return [{ path, from: a, to: b }]
  })
}

/** One document on its way to another. Every operation is complete for what the earlier ones made of it. */
class Conversion {
  readonly ops: ParagraphOp[] = []
  private readonly draft: Draft<DocumentState>
  /** The order that each paragraph stands in. */
  private readonly places = new Map<Id, OrderPath>()

  constructor(
    from: Document,
    private readonly to: Document,
  ) {
    this.draft = new Draft<DocumentState>({ document: from })
    this.eachOrder(from, (path, ids) => {
      for (const id of ids) this.places.set(id, path)
    })
  }

  private get document(): Document {
    return this.draft.value.document!
  }

  private add(op: ParagraphOp): void {
    // Completing can yield several operations or none. It doesn't change the draft, so each result
    // has to be applied here, or the next call would start from an outdated document.
    for (const exact of completeOps(this.draft.value, [op])) {
      applyToDraft(this.draft, exact)
      this.ops.push(exact)
    }
  }

  /** Goes through all orders from the outside in, so that a container comes before what it holds. */
  private eachOrder(document: Document, visit: (path: OrderPath, ids: readonly Id[]) => void): void {
    const seen = new Set<Id>()
    const paths = outerOrders(document)
    // The list grows while it is gone through: orders inside a paragraph are added at the end and
    // get their turn later. `seen` keeps a paragraph met again in a later order from being opened
    // again, so containers that hold each other can't make this endless.
    for (const path of paths) {
      const ids = idsAt(document, path)
      visit(path, ids)
      for (const id of ids.filter((inner) => !seen.has(inner))) {
        seen.add(id)
        const paragraph = document.paragraphs[id]
        if (paragraph) paths.push(...ordersOfParagraph(paragraph))
      }
    }
  }

  convert(): ParagraphOp[] {
    const arrived = new Set<Id>()
    this.eachOrder(this.to, (path, ids) => {
      this.arrange(path, ids)
      for (const id of ids) arrived.add(id)
    })
    // This has to wait until all orders are arranged: a scene that leaves a stash item for the
    // script must be moved out before the item itself goes.
    this.takeOut([...this.places].filter(([id]) => !arrived.has(id)))
    const unordered = (document: Document, other: Document) =>
      Object.values(document.paragraphs).filter(({ id }) => !other.paragraphs[id])
    this.add(['remove-paragraphs-after', { paragraphs: unordered(this.document, this.to), mapOnly: true }])
    this.add(['insert-paragraphs-after', { paragraphs: unordered(this.to, this.document), mapOnly: true }])
    // By now the draft records every paragraph of the target, which `fields` relies on.
    for (const paragraph of Object.values(this.to.paragraphs)) this.fields(paragraph)
    const { paragraphs: _now, ...fields } = this.document
    const { paragraphs: _then, ...wanted } = this.to
    const isOrder = (_value: unknown, path: Path) => documentHoldsParagraphs(path)
    this.setFields(differencesBetween(fields, wanted, isOrder))
    return this.ops
  }

  /** Brings an order into its sequence; as much as possible stays where it is. */
  private arrange(path: OrderPath, wanted: readonly Id[]): void {
    // Ids without a paragraph in the target are passed over. Ids that stand here but aren't wanted
    // are left alone; another order's `bring` or `takeOut` deals with them.
    const ids = wanted.filter((id) => this.to.paragraphs[id])
    const now = new Map(idsAt(this.document, path).map((id, place) => [id, place]))
    const both = ids.filter((id) => now.has(id))
    // From a, b, c, d to d, a, b, c the present places read 3, 0, 1, 2. Those of a, b and c
    // already grow, so they stay and a single move of d is enough.
    const row = longestGrowth(both.map((id) => now.get(id)!))
    const stays = new Set(both.filter((_id, place) => row.has(place)))
    let after: Id | undefined
    let created: Paragraph[] = []
    // New neighbours are gathered and inserted as one block. It must go in before the next
    // existing paragraph is placed, because `after` then has to name the block's last id.
    const create = () => {
      if (created.length > 0) this.add(['insert-paragraphs-after', { orderPath: path, after, paragraphs: created }])
      after = created.at(-1)?.id ?? after
      created = []
    }
    for (const id of ids) {
      const paragraph = this.document.paragraphs[id]
      if (!paragraph) {
        created.push(this.emptied(this.to.paragraphs[id]!))
        continue
      }
      create()
      if (!stays.has(id)) this.bring(paragraph, path, after)
      after = id
    }
    create()
  }

  private bring(paragraph: Paragraph, toPath: OrderPath, toAfter: Id | undefined): void {
    const { id } = paragraph
    const fromPath = this.places.get(id)
    this.places.set(id, toPath)
    // Without a known place there is no order to move it from. The paragraph is already recorded,
    // so just its id is put into the order.
    if (fromPath) this.add(['paragraphs/move', { ids: [id], fromPath, toPath, toAfter }])
    else
      this.add([
        'insert-paragraphs-after',
        { orderPath: toPath, after: toAfter, paragraphs: [paragraph], orderOnly: true },
      ])
  }

  /** A new container comes with empty lists: what they hold follows. */
  private emptied(paragraph: Paragraph): Paragraph {
    const entries = Object.entries(paragraph)
    // Were the lists kept, `arrange` would take their ids for paragraphs that already stand there.
    return Object.fromEntries(
      entries.map(([field, value]) => [field, holdsParagraphs(field, value) ? [] : value]),
    ) as Paragraph
  }

  private takeOut(left: readonly [Id, OrderPath][]): void {
    const byOrder = new Map<string, { orderPath: OrderPath; ids: Id[] }>()
    for (const [id, orderPath] of left) {
      const key = keyText(orderPath)
      // `push` returns the new length, which is at least 1, so the group is created only when
      // there is none yet.
      if (!byOrder.get(key)?.ids.push(id)) byOrder.set(key, { orderPath, ids: [id] })
    }
    // Groups were formed from the outside in; reversed, inner orders are emptied while their
    // container is still recorded.
    for (const { orderPath, ids } of [...byOrder.values()].reverse()) {
      const paragraphs = ids.flatMap((id) => this.document.paragraphs[id] ?? [])
      // A paragraph that the target still records, though in no order, loses its place only; the
      // others leave the record too.
      const [kept, gone] = [true, false].map((keep) => paragraphs.filter(({ id }) => id in this.to.paragraphs === keep))
      if (kept!.length > 0) this.add(['remove-paragraphs-after', { orderPath, paragraphs: kept!, orderOnly: true }])
      if (gone!.length > 0) this.add(['remove-paragraphs-after', { orderPath, paragraphs: gone! }])
    }
  }

  private setFields(differences: readonly Difference[], id?: Id): void {
    if (differences.length === 0) return
    const pick = (side: 'from' | 'to') =>
      Object.fromEntries(differences.map((difference) => [keyText(difference.path), difference[side]]))
    // Without an `id` the fields are those of the document itself.
    this.add(['set-fields', { ...(id !== undefined && { id }), old: pick('from'), new: pick('to') }])
  }

  private fields(wanted: Paragraph): void {
    const { id } = wanted
    const now = this.document.paragraphs[id]!
    if (now === wanted) return
    // Only a paragraph's own fields can be orders here; a list deeper inside is compared as a
    // plain value.
    const isOrder = (value: unknown, [field, ...inside]: Path) => inside.length === 0 && holdsParagraphs(field!, value)
    const differences = differencesBetween(now, wanted, isOrder)
    // A text that appears or disappears has no counterpart to compare with, so it is set as a
    // whole field.
    const isText = ({ from, to }: Difference) => isRichText(from) && isRichText(to)
    for (const { path, from, to } of differences.filter(isText))
      this.add([
        'change-content',
        { id, field: keyText(path), textOps: contentDiffOps(from as RichText, to as RichText), repair: knownText },
      ])
    this.setFields(
      differences.filter((difference) => !isText(difference)),
      id,
    )
  }
}

/** The operations that turn one document into another: what both have stays, with whatever points to it. */
export const documentDiffOps = (from: Document, to: Document): ParagraphOp[] => new Conversion(from, to).convert()
