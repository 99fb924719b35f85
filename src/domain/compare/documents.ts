import { type Document, type Paragraph, richTextOf, richtextKeys } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'

/** What differs between two versions of a document, by paragraph. */
export interface DocumentDiff {
  added: ReadonlySet<Id>
  removed: ReadonlySet<Id>
  /** Whose place in the main order is another one; whatever stands below something new is among them. */
  moved: ReadonlySet<Id>
  contentChanged: ReadonlySet<Id>
  formattingChanged: ReadonlySet<Id>
  /** Fields beside the content. */
  changedFields: Readonly<Record<Id, ReadonlySet<string>>>
  /** Texts beside the content, where only those are known to have changed. */
  changedFieldTexts: Readonly<Record<Id, ReadonlySet<string>>>
}

const hasOtherText = (a: Paragraph, b: Paragraph) =>
  richtextKeys(b).some((field) => richTextOf(a, field)?.text !== richTextOf(b, field)?.text)

function otherFields(a: Paragraph, b: Paragraph): ReadonlySet<string> {
  const fields = new Set([...Object.keys(a), ...Object.keys(b)])
  fields.delete('content')
  return new Set([...fields].filter((field) => !equal(a[field], b[field])))
}

export function compareDocuments(older: Document, newer: Document): DocumentDiff {
  const [before, now] = [older.paragraphs, newer.paragraphs]
  const placesIn = ({ order }: Document) => new Map(order.map((id, index) => [id, index]))
  const [places, newPlaces] = [placesIn(older), placesIn(newer)]
  const common = Object.keys(now).filter((id) => id in before)
  const changed = common.filter((id) => before[id] !== now[id] && !equal(before[id], now[id]))
  const contentChanged = new Set(changed.filter((id) => hasOtherText(before[id]!, now[id]!)))
  return {
    added: new Set(Object.keys(now).filter((id) => !(id in before))),
    removed: new Set(Object.keys(before).filter((id) => !(id in now))),
    moved: new Set(common.filter((id) => places.get(id) !== newPlaces.get(id))),
    contentChanged,
    formattingChanged: new Set(
      changed.filter((id) => !contentChanged.has(id) && !equal(before[id]!.content, now[id]!.content)),
    ),
    changedFields: Object.fromEntries(changed.map((id) => [id, otherFields(before[id]!, now[id]!)])),
    changedFieldTexts: {},
  }
}
