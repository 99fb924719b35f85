import type { Document } from '#domain/document'
import { blockOrder, type ParagraphOp } from '#domain/operations'
import { keyList, type Path } from '#domain/paths'
import { list, mapOf, object, optional, type Shape, text } from '../shape'
import { documentFormat, elementFormats, paragraph } from './operations'

/** Ids were checked on their way in; here it only matters that nothing else came among them. */
const ids = list(text)

/** What everything which reads a document relies on; other fields are their features' own. */
const fields = new Map<string, Shape<unknown>>([
  ['paragraphs', object],
  ['order', ids],
  ...['stash', 'notes', 'footnotes'].map((name) => [name, optional(ids)] as const),
  ...['outline', 'production'].map((name) => [name, optional(mapOf(optional(ids)))] as const),
  ['format', documentFormat],
  ['customElements', elementFormats],
  ['pageLock', optional(object)],
])

/** The places that an operation has changed, as paths inside the document. */
function placesOf([kind, params]: ParagraphOp, document: Document): Path[] {
  const inside = (path: Path = ['document', 'order']) => (path[0] === 'document' ? path.slice(1) : [])
  const paragraphs = (...ids: string[]) => ids.map((each) => ['paragraphs', each])
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      const changed = params.paragraphs.filter((each) => document.paragraphs[each.id] !== each)
      return [inside(blockOrder(params)), ...paragraphs(...changed.map((each) => each.id))]
    }
    case 'change-content':
      return paragraphs(params.id)
    case 'set-fields':
      return params.id === undefined ? Object.keys(params.new).map(keyList) : paragraphs(params.id)
    case 'split':
      return [inside(params.parentOrder), ...paragraphs(params.id, params.secondParagraph.id)]
    case 'merge':
      return [inside(params.parentOrder), ...paragraphs(params.target)]
    case 'paragraphs/move':
      return [inside(params.fromPath), inside(params.toPath)]
  }
}

function faultAt(document: Document, [field, paragraphId]: Path): string | undefined {
  if (field === undefined) return ': not a place in the document'
  if (field !== 'paragraphs' || paragraphId === undefined) return fields.get(field)?.fault(document[field])
  const found = document.paragraphs[paragraphId]
  if (found === undefined) return undefined
  return paragraph.fault(found) ?? (found.id === paragraphId ? undefined : ': a paragraph under the id of another')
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
