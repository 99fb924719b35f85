import { type DocumentState, mainOrder, type OrderPath, type Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyList, type Path, valueAt } from '#domain/paths'
import { Draft, dissoc, edit, insertAfter, remove, set } from './path-ops'
import { blockOrder, fieldPath, isLostOrder, isRecorded, paragraphPath, standsBehind } from './places'
import type { ParagraphOp, ParagraphOps, PathOp } from './types'

const paragraphs: Path = ['document', 'paragraphs']

/** Compiles one operation for the state in which it is about to be applied. */
type Compiler<P> = (state: DocumentState, params: P) => PathOp[]

const setParagraphs = (added: readonly Paragraph[]) =>
  added.map((paragraph) => set(paragraphPath(paragraph.id), paragraph))

function takeIds(state: DocumentState, path: OrderPath, ids: readonly Id[]): PathOp[] {
  return isLostOrder(state, path) ? [] : ids.map((id) => remove(path, id))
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

const isEmptyRecord = (value: unknown) =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && Object.keys(value).length === 0

/**
 * A record with the value at a path inside it changed. No value takes the field away, and with it the records around
 * it that would be left empty: setting a field and taking it away again leaves no trace.
 */
export function withField(record: Fields | undefined, [key, ...deeper]: Path, value: unknown): Fields {
  const old = record?.[key!]
  const next = deeper.length === 0 ? value : withField(old as Fields | undefined, deeper, value)
  if (next === undefined || (deeper.length > 0 && isEmptyRecord(next))) {
    const { [key!]: _gone, ...rest } = record ?? {}
    return rest
  }
  return { ...record, [key!]: next }
}

const withFields = (record: Fields | undefined, fields: Fields): Fields =>
  Object.entries(fields).reduce((result, [key, value]) => withField(result, keyList(key), value), record ?? {})

const compileSetFields: Compiler<ParagraphOps['set-fields']> = (state, { id, new: fields }) => {
  if (id !== undefined) mustExist(state, id)
  const path = id === undefined ? ['document'] : paragraphPath(id)
  const record = withFields(valueAt(state, path) as Fields | undefined, fields)
  const changed = new Set(Object.keys(fields).map((key) => keyList(key)[0]!))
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

/** The changes of the state that carry out the operations, one after the other. Throws if one can't be. */
export function compileOps(state: DocumentState, ops: readonly ParagraphOp[]): PathOp[] {
  if (ops.length === 1) return compileOp(state, ops[0]!)
  const draft = new Draft(state)
  return ops.flatMap((op) => applyToDraft(draft, op))
}

/** The state after all operations. Throws if one of them can't be applied; the given state stays as it was. */
export function applyOps<S extends DocumentState>(state: S, ops: readonly ParagraphOp[]): S {
  const draft = new Draft<DocumentState>(state)
  for (const op of ops) applyToDraft(draft, op)
  return draft.value as S
}
