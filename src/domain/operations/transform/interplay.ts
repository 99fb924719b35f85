import type { OrderPath } from '#domain/document/types'
import { keyList } from '#domain/paths'
import { containerOf } from '../places'
import type { ParagraphOp } from '../types'
import { beatStartsOf } from './beats'
import type { Place } from './orders'
import { shiftOf } from './shift-of'
import { innerIds } from './staying'

/** The order's branch of the document; child orders count by the paragraph that they are in. */
const branchOf = (path: OrderPath) => path[1] ?? ''

const placeNames = ({ path, after }: Place): string[] => {
  const container = containerOf(path)
  return [after ?? `front of ${path.join(' ')}`, ...(container ? [container] : [])]
}

/** The paragraph that an operation edits in its place, as most of them do. */
const editedIn = ([kind, params]: ParagraphOp): string | undefined =>
  kind === 'change-content' || kind === 'set-fields' ? params.id : undefined

/** Names of all that an operation on orders touches: paragraphs, and places by what stands before them. */
function touched(op: ParagraphOp): string[] {
  const [kind, params] = op
  const { ids = [], from, to } = shiftOf(op) ?? {}
  const names = [...ids, ...(from ? placeNames(from) : []), ...(to ? placeNames(to) : [])]
  if (kind === 'split') return [...names, params.id]
  if (kind === 'merge') return [...names, params.target]
  if ('paragraphs' in params && params.mapOnly) return params.paragraphs.map(({ id }) => id)
  const inner = kind === 'remove-paragraphs-after' ? params.paragraphs.flatMap(innerIds) : []
  return [...names, ...inner, ...('goesOn' in params ? (params.goesOn ?? []).map(({ toId }) => toId) : [])]
}

const branches = (op: ParagraphOp, name: (branch: string) => string): string[] => {
  const { from, to } = shiftOf(op) ?? {}
  return [from, to].flatMap((place) => (place ? [name(branchOf(place.path))] : []))
}

const orderIn = (branch: string) => `order in ${branch}`
const fieldOf = (branch: string) => `field ${branch}`

const documentFields = ([kind, params]: ParagraphOp): string[] =>
  kind === 'set-fields' ? Object.keys(params.new).map((key) => keyList(key)[0]!) : []

const startedBeats = (op: ParagraphOp): string[] => beatStartsOf(op).map(({ beatId }) => `beat ${beatId}`)

/**
 * Under which names an operation is found by those that it may have to be rewritten with, and which names it asks for
 * itself. Two operations that don't find each other pass each other unchanged. (A field of the document can be a whole
 * order. Operations on orders don't ask for each other by that name: there are far too many of them.)
 */
export function foundUnder(op: ParagraphOp): string[] {
  const id = editedIn(op)
  const names = id === undefined ? [...touched(op), ...branches(op, orderIn), ...documentFields(op).map(fieldOf)] : [id]
  return [...names, ...startedBeats(op)]
}

export function asksFor(op: ParagraphOp): string[] {
  const id = editedIn(op)
  if (id !== undefined) return [id, ...startedBeats(op)]
  const fields = documentFields(op)
  return [...touched(op), ...startedBeats(op), ...branches(op, fieldOf), ...fields.map(fieldOf), ...fields.map(orderIn)]
}
