import type { Document } from '#domain/document'
import { blockOrder, type ParagraphOp } from '#domain/operations'
import { keyList, type Path } from '#domain/paths'
import type { Shape } from '../shape'
import { entitiesFault, entityFault } from './entity-fields'
import { documentFields, document as documentShape, fieldFault, paragraph } from './operations'

/** Where the paragraphs are; each comes and goes by itself. */
const map = 'paragraphs'

/** The places that an operation has changed, as paths inside the document. */
function placesOf([kind, params]: ParagraphOp, document: Document): Path[] {
  const inside = (path: Path = ['document', 'order']) => (path[0] === 'document' ? path.slice(1, 4) : [])
  const inParagraph = (id: string, field = 'content') => [map, id, keyList(field)[0]!]
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      const changed = params.paragraphs.filter((each) => document.paragraphs[each.id] !== each)
      return [inside(blockOrder(params)), ...changed.map((each) => [map, each.id])]
    }
    case 'change-content':
      return [inParagraph(params.id, params.field)]
    case 'set-fields': {
      const { id } = params
      const changed = Object.keys(params.new)
      return changed.map((field) => (id === undefined ? keyList(field).slice(0, 1) : inParagraph(id, field)))
    }
    case 'split':
      return [inside(params.parentOrder), inParagraph(params.id), [map, params.secondParagraph.id]]
    case 'merge':
      return [inside(params.parentOrder), inParagraph(params.target)]
    case 'paragraphs/move':
      return [inside(params.fromPath), inside(params.toPath)]
  }
}

/** Documents hold what earlier versions of us took, so of a paragraph that stands there only the changed field counts. */
function faultAt(document: Document, [place, id, field]: Path): string | undefined {
  if (place === undefined) return ': not a place in the document'
  if (place !== map)
    return Object.hasOwn(documentFields, place) ? documentFields[place]!.fault(document[place]) : undefined
  if (id === undefined) return ': paragraphs come and go one by one'
  const found = document.paragraphs[id]
  if (found === undefined) return undefined
  if (found.id !== id) return ': a paragraph under the id of another'
  if (field === undefined) return paragraph.fault(found) ?? entitiesFault(found)
  return field === 'kind' && found.kind === undefined
    ? ': a kind expected'
    : (fieldFault(field, found[field]) ?? entityFault(field, found[field]))
}

/**
 * What is wrong with a document after these operations were carried out on it. Each of them may have its shape and still
 * put a text where a list was; a document like that could never be opened again. Only what they touched is looked at, and
 * paragraphs that stand there as they came have been looked at.
 */
export function faultAfter(document: Document, ops: readonly ParagraphOp[]): string | undefined {
  const places = new Map(ops.flatMap((op) => placesOf(op, document)).map((path) => [path.join(), path]))
  for (const path of places.values()) {
    const fault = faultAt(document, path)
    if (fault) return `.${path.join('.')}${fault}`
  }
}

/** A document that came from outside as a whole. */
export const foreignDocument: Shape<Document> = {
  fault(value) {
    const fault = documentShape.fault(value)
    if (fault) return fault
    for (const each of Object.values((value as Document).paragraphs)) {
      const inner = entitiesFault(each)
      if (inner) return `.paragraphs.${each.id}${inner}`
    }
  },
}
