import type { Document, DocumentState } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { completeOps } from '../complete'
import { shiftOf } from '../transform/shift-of'
import type { ParagraphOp } from '../types'

const isBare = (value: unknown) =>
  value === undefined ||
  (Array.isArray(value) && value.length === 0) ||
  (typeof value === 'object' && value !== null && !Array.isArray(value) && Object.keys(value).length === 0)

/** A document in which what is absent and what is empty look the same, as they read the same. */
export function normalForm(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(normalForm)
  if (typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).map(([key, inner]) => [key, normalForm(inner)] as const)
  const full = Object.fromEntries(entries.filter(([, inner]) => !isBare(inner)))
  return 'text' in full && full.text === '' ? undefined : full
}

export const sameDocument = (a: Document | undefined, b: Document | undefined) => equal(normalForm(a), normalForm(b))

/** What is wrong with a document that only went through operations. */
export function damages(document: Document): string[] {
  const orders: [string, readonly Id[]][] = [
    ['order', document.order],
    ['stash', document.stash ?? []],
    ...Object.values(document.paragraphs).map(({ id, order }): [string, readonly Id[]] => [id, order ?? []]),
  ]
  const seen = new Map<Id, string>()
  const found: string[] = []
  for (const [name, ids] of orders)
    for (const id of ids) {
      if (!document.paragraphs[id]) found.push(`${id} in ${name} has no paragraph`)
      if (seen.has(id)) found.push(`${id} is in ${name} and in ${seen.get(id)}`)
      seen.set(id, name)
    }
  const headings = document.order.map((id) => document.paragraphs[id])
  for (const { id, beatId } of headings.flatMap((heading) => heading ?? []))
    if (beatId && headings.some((other) => other?.beatId === beatId && other.id !== id))
      found.push(`${beatId} begins at ${id} and elsewhere`)
  for (const [id, paragraph] of Object.entries(document.paragraphs))
    if (paragraph.id !== id || !paragraph.kind) found.push(`${id} is no paragraph`)
  return found
}

/** Whether an operation names its places in the orders as they are in the state before it. */
export function isExact(state: DocumentState, op: ParagraphOp): boolean {
  const complete = completeOps(state, [op])
  return shiftOf(op) === undefined || (complete.length === 1 && equal(shiftOf(complete[0]!), shiftOf(op)))
}
