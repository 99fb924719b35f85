import { type Document, type DocumentState, mainOrder, type OrderPath, type Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyList, type Path, valueAt } from '#domain/paths'
import { Draft, dissoc, edit, insertAfter, remove, set } from './path-ops'
import { blockOrder, fieldPath, isLostOrder, isRecorded, paragraphPath, samePath, standsBehind } from './places'
import { Ring } from './ring'
import type { OpOf, ParagraphOp, ParagraphOps, PathOp } from './types'

const paragraphs: Path = ['document', 'paragraphs']

/** Compiles one operation for the state in which it is about to be applied. */
type Compiler<P> = (state: DocumentState, params: P) => PathOp[]

const setParagraphs = (added: readonly Paragraph[]) =>
  added.map((paragraph) => set(paragraphPath(paragraph.id), paragraph))

function takeIds(state: DocumentState, path: OrderPath, ids: readonly Id[]): PathOp[] {
  return isLostOrder(state, path) || ids.length === 0 ? [] : [remove(path, ids)]
}

function putIds(state: DocumentState, path: OrderPath, after: Id | undefined, ids: readonly Id[]): PathOp[] {
  return isLostOrder(state, path) || ids.length === 0 ? [] : [insertAfter(path, after, ids)]
}

function mustExist(state: DocumentState, id: Id): void {
  if (!isRecorded(state, id)) throw new Error('Paragraph not found', { cause: { id } })
}

const hasNewline = ({ kind, content }: Paragraph) => kind !== 'dual' && content?.text.includes('\n')

/** Puts a block of paragraphs into an order. A main order takes line feeds in dual dialogue only. */
const compileInsert: Compiler<ParagraphOps['insert-paragraphs-after']> = (state, params) => {
  const orderPath = blockOrder(params)
  const fail = (message: string) => {
    throw new Error(message, { cause: { params, orderPath } })
  }
  const isMain = orderPath.length === 2 && orderPath[1] === mainOrder[1]
  if (isMain && !params.orderOnly && params.paragraphs.some(hasNewline)) fail('Newlines outside of dual')
  if (orderPath.some((key) => !key)) fail('Nil id in operation path')
  if (!params.orderOnly && params.paragraphs.some(({ kind }) => !kind)) fail('Paragraph kind missing')
  const ids = params.paragraphs.map(({ id }) => id)
  return [
    ...(params.orderOnly ? [] : setParagraphs(params.paragraphs)),
    ...(params.mapOnly ? [] : putIds(state, orderPath, params.after, ids)),
  ]
}

const compileRemove: Compiler<ParagraphOps['remove-paragraphs-after']> = (state, params) => {
  const ids = params.paragraphs.map(({ id }) => id)
  return [
    ...(params.mapOnly ? [] : takeIds(state, blockOrder(params), ids)),
    ...(params.orderOnly ? [] : ids.map((id) => dissoc(paragraphs, id))),
  ]
}

type Fields = Record<string, unknown>

const isEmptyRecord = (value: unknown) => {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false
  for (const _key in value) return false
  return true
}

/**
 * A record with the values at these paths inside it changed. No value takes the field away, and with it the records around
 * it that would be left empty: setting a field and taking it away again leaves no trace.
 */
function withFields(record: Fields | undefined, fields: Iterable<readonly [path: Path, value: unknown]>): Fields {
  // A record is copied when it changes for the first time, so that many fields cost no more copies than one.
  const own = new Set<unknown>()
  const changed = (old: Fields | undefined, path: Path, value: unknown, depth = 0): Fields => {
    const key = path[depth]!
    const isLast = depth === path.length - 1
    const next = isLast ? value : changed(old?.[key] as Fields | undefined, path, value, depth + 1)
    const copy = own.has(old) ? old! : { ...old }
    own.add(copy)
    if (next === undefined || (!isLast && isEmptyRecord(next))) delete copy[key]
    else copy[key] = next
    return copy
  }
  let result = record ?? {}
  for (const [path, value] of fields) result = changed(result, path, value)
  return result
}

export const withField = (record: Fields | undefined, path: Path, value: unknown): Fields =>
  withFields(record, [[path, value]])

const compileSetFields: Compiler<ParagraphOps['set-fields']> = (state, { id, new: fields }) => {
  if (id !== undefined) mustExist(state, id)
  const path = id === undefined ? ['document'] : paragraphPath(id)
  const changes = Object.entries(fields).map(([key, value]) => [keyList(key), value] as const)
  const record = withFields(valueAt(state, path) as Fields | undefined, changes)
  const changed = new Set(changes.map(([[key]]) => key!))
  return [...changed].map((key) => (key in record ? set([...path, key], record[key]) : dissoc(path, key)))
}

const compilers: { [K in keyof ParagraphOps]: Compiler<ParagraphOps[K]> } = {
  'insert-paragraphs-after': compileInsert,
  'remove-paragraphs-after': compileRemove,
  'change-content': (state, { id, field, textOps }) => {
    mustExist(state, id)
    return [edit(fieldPath(id, field), textOps)]
  },
  'set-fields': compileSetFields,
  split: (state, { id, parentOrder = mainOrder, cutOps, secondParagraph, newAfter }) => {
    mustExist(state, id)
    return [
      edit(fieldPath(id), cutOps),
      ...setParagraphs([secondParagraph]),
      ...putIds(state, parentOrder, standsBehind(id, newAfter), [secondParagraph.id]),
    ]
  },
  merge: (state, { target, secondParagraph: { id }, parentOrder = mainOrder, joinOps }) => {
    mustExist(state, target)
    mustExist(state, id)
    return [edit(fieldPath(target), joinOps), ...takeIds(state, parentOrder, [id]), dissoc(paragraphs, id)]
  },
  'paragraphs/move': (state, { ids, fromPath = mainOrder, toPath = mainOrder, toAfter }) => [
    ...takeIds(state, fromPath, ids),
    ...putIds(state, toPath, toAfter, ids),
  ],
}

const compileOp = (state: DocumentState, [kind, params]: ParagraphOp): PathOp[] =>
  (compilers[kind] as Compiler<typeof params>)(state, params)

/** Applies one operation to a state on its way; returns the changes that it made. */
export function applyToDraft(draft: Draft<DocumentState>, op: ParagraphOp): PathOp[] {
  const changes = compileOp(draft.value, op)
  for (const change of changes) draft.apply(change)
  return changes
}

/** To carry out a few each for itself is faster than to know all neighbours, or to join them. */
const few = 20

type Move = OpOf<'paragraphs/move'>

/** The moves from one order into one, itself or another, that stand together here, where they are many. */
export function manyMovesAt(ops: readonly ParagraphOp[], start: number): Move[] {
  const moves: Move[] = []
  for (let next = start; ops[next]?.[0] === 'paragraphs/move'; next++) {
    const op = ops[next] as Move
    const [{ fromPath = mainOrder, toPath = mainOrder }, first] = [op[1], (moves[0] ?? op)[1]]
    if (!samePath(fromPath, first.fromPath ?? mainOrder) || !samePath(toPath, first.toPath ?? mainOrder)) break
    moves.push(op)
  }
  return moves.length > few ? moves : []
}

/** The orders of such moves, the same one twice where they stay in it; nothing where one is lost or damaged. */
export function ringsOf(state: DocumentState, moves: readonly Move[]): [from: Ring, to: Ring] | undefined {
  const { fromPath = mainOrder, toPath = mainOrder } = moves[0]![1]
  const [from, to = from] = [fromPath, ...(samePath(fromPath, toPath) ? [] : [toPath])].map((path) => {
    const order = isLostOrder(state, path) ? undefined : (valueAt(state, path) as Id[] | undefined)
    const ring = order && new Ring(order)
    return ring?.size === order?.length ? ring : undefined
  })
  return from && to && [from, to]
}

/** Carries out many moves without looking through the order for each. Does nothing where one of them isn't plain. */
function moveAll(draft: Draft<DocumentState>, moves: readonly Move[]): boolean {
  const { fromPath = mainOrder, toPath = mainOrder } = moves[0]![1]
  const [from, to] = ringsOf(draft.value, moves) ?? []
  if (!from || !to) return false
  for (const [, { ids, toAfter }] of moves) {
    from.take(ids)
    if (!to.has(toAfter) || ids.some(to.has) || new Set(ids).size < ids.length) return false
    to.put(toAfter, ids)
  }
  draft.apply(set(fromPath, from.list()))
  if (to !== from) draft.apply(set(toPath, to.list()))
  return true
}

/** The changes of one text that stand together here, where they are many. */
export function manyChangesAt(ops: readonly ParagraphOp[], start: number): OpOf<'change-content'>[] {
  const changes: OpOf<'change-content'>[] = []
  for (let next = start; ops[next]?.[0] === 'change-content'; next++) {
    const op = ops[next] as OpOf<'change-content'>
    const [{ id, field }, first] = [op[1], (changes[0] ?? op)[1]]
    if (id !== first.id || field !== first.field) break
    changes.push(op)
  }
  return changes.length > few ? changes : []
}

function changeAll(draft: Draft<DocumentState>, changes: readonly OpOf<'change-content'>[]): void {
  const [, { id, field }] = changes[0]!
  mustExist(draft.value, id)
  draft.apply(
    edit(
      fieldPath(id, field),
      changes.flatMap(([, { textOps }]) => textOps),
    ),
  )
}

/** Applies operations to a state on its way, one after the other. */
export function applyAll(draft: Draft<DocumentState>, ops: readonly ParagraphOp[]): void {
  for (let next = 0; next < ops.length; ) {
    const changes = manyChangesAt(ops, next)
    if (changes.length > 0) {
      changeAll(draft, changes)
      next += changes.length
      continue
    }
    const moves = manyMovesAt(ops, next)
    const some = moves.length > 0 ? moves : [ops[next]!]
    if (moves.length === 0 || !moveAll(draft, moves)) for (const op of some) applyToDraft(draft, op)
    next += some.length
  }
}

/** What a page looks at before it makes an edit is asked for again when it does. */
const compiled = new WeakMap<Document, { ops: readonly ParagraphOp[]; changes: readonly PathOp[] }>()

/** The changes of the state that carry out the operations, one after the other. Throws if one can't be. */
export function compileOps(state: DocumentState, ops: readonly ParagraphOp[]): readonly PathOp[] {
  if (ops.length === 1) return compileOp(state, ops[0]!)
  const known = state.document && compiled.get(state.document)
  if (known?.ops === ops) return known.changes
  const draft = new Draft(state)
  const changes = ops.flatMap((op) => applyToDraft(draft, op))
  if (state.document) compiled.set(state.document, { ops, changes })
  return changes
}

/** The state after all operations. Throws if one of them can't be applied; the given state stays as it was. */
export function applyOps<S extends DocumentState>(state: S, ops: readonly ParagraphOp[]): S {
  const draft = new Draft<DocumentState>(state)
  applyAll(draft, ops)
  return draft.value as S
}
