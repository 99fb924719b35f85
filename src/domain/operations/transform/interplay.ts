import type { OrderPath } from '#domain/document/types'
import { keyList } from '#domain/paths'
import { containerOf } from '../places'
import type { ParagraphOp } from '../types'
import type { Place } from './orders'
import { shiftOf } from './shift-of'

/** The order's branch of the document; child orders count by the paragraph that they are in. */
const branchOf = (path: OrderPath) => path[1] ?? ''

const placeNames = ({ path, after }: Place): string[] => {
  const container = containerOf(path)
  return [after ?? `front of ${path.join(' ')}`, ...(container ? [container] : [])]
}

/** Names of all that an operation touches: paragraphs, and places by what stands before them. */
function touched(op: ParagraphOp): string[] {
  const [kind, params] = op
  const { ids = [], from, to } = shiftOf(op) ?? {}
  const names = [...ids, ...(from ? placeNames(from) : []), ...(to ? placeNames(to) : [])]
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after':
      return params.mapOnly ? params.paragraphs.map(({ id }) => id) : names
    case 'split':
      return [...names, params.id]
    case 'merge':
      return [...names, params.target]
    case 'change-content':
      return [params.id]
    case 'set-fields':
      return params.id === undefined ? [] : [params.id]
    default:
      return names
  }
}

const branches = (op: ParagraphOp, name: (branch: string) => string): string[] => {
  const { from, to } = shiftOf(op) ?? {}
  return [from, to].flatMap((place) => (place ? [name(branchOf(place.path))] : []))
}

const orderIn = (branch: string) => `order in ${branch}`
const fieldOf = (branch: string) => `field ${branch}`

const documentFields = ([kind, params]: ParagraphOp, name: (branch: string) => string): string[] =>
  kind === 'set-fields' && params.id === undefined ? Object.keys(params.new).map((key) => name(keyList(key)[0]!)) : []

/**
 * Under which names an operation is found by those that it may have to be rewritten with, and which names it asks for
 * itself. Two operations that don't find each other pass each other unchanged. (A field of the document can be a whole
 * order. Operations on orders don't ask for each other by that name: there are far too many of them.)
 */
export const foundUnder = (op: ParagraphOp): string[] => [
  ...touched(op),
  ...branches(op, orderIn),
  ...documentFields(op, fieldOf),
]
export const asksFor = (op: ParagraphOp): string[] => [
  ...touched(op),
  ...branches(op, fieldOf),
  ...documentFields(op, fieldOf),
  ...documentFields(op, orderIn),
]
