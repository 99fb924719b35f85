import { type Document, documentOrders, mainOrder, type Paragraph, richTextOf, richtextKeys } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyList, keyText, valueAt } from '#domain/paths'
import { movedWithin } from './ordered-ids'

/** Which paragraphs changed, and how. */
export interface ChangeSet {
  added: ReadonlySet<Id>
  removed: ReadonlySet<Id>
  /** Have another place in the script, or came into it, or left it for another part of the document. */
  moved: ReadonlySet<Id>
  contentChanged: ReadonlySet<Id>
  /** Fields beside the content. */
  changedFields: Readonly<Record<Id, ReadonlySet<string>>>
  /** Texts beside the content, where only those are known to have changed. */
  changedFieldTexts: Readonly<Record<Id, ReadonlySet<string>>>
  /** Keys of the orders beside the script's that hold other paragraphs now, or hold them otherwise. */
  changedSections: ReadonlySet<string>
}

/** What differs between two versions of a document. */
export interface DocumentDiff extends ChangeSet {
  /** Have the same letters in another format. */
  formattingChanged: ReadonlySet<Id>
}

export const hasOtherText = (a: Paragraph, b: Paragraph) =>
  richtextKeys(b).some((field) => richTextOf(a, field)?.text !== richTextOf(b, field)?.text)

function otherFields(a: Paragraph, b: Paragraph): ReadonlySet<string> {
  const fields = new Set([...Object.keys(a), ...Object.keys(b)])
  fields.delete('content')
  return new Set([...fields].filter((field) => !equal(a[field], b[field])))
}

function movedParagraphs(older: Document, newer: Document): Set<Id> {
  const [before, now] = [new Set(older.order), new Set(newer.order)]
  const moved = movedWithin(older.order, newer.order)
  for (const id of newer.order) if (!before.has(id) && id in older.paragraphs) moved.add(id)
  for (const id of older.order) if (!now.has(id) && id in newer.paragraphs) moved.add(id)
  return moved
}

const scriptKey = keyText(mainOrder)

function changedSections(older: Document, newer: Document): Set<string> {
  const keys = new Set([...documentOrders(older), ...documentOrders(newer)].map((path) => keyText(path)))
  const idsIn = (document: Document, key: string) => valueAt({ document }, keyList(key)) ?? []
  return new Set([...keys].filter((key) => key !== scriptKey && !equal(idsIn(older, key), idsIn(newer, key))))
}

export function compareDocuments(older: Document, newer: Document): DocumentDiff {
  const [before, now] = [older.paragraphs, newer.paragraphs]
  const common = Object.keys(now).filter((id) => id in before)
  const changed = common.filter((id) => before[id] !== now[id] && !equal(before[id], now[id]))
  const contentChanged = new Set(changed.filter((id) => hasOtherText(before[id]!, now[id]!)))
  return {
    added: new Set(Object.keys(now).filter((id) => !(id in before))),
    removed: new Set(Object.keys(before).filter((id) => !(id in now))),
    moved: movedParagraphs(older, newer),
    contentChanged,
    formattingChanged: new Set(
      changed.filter((id) => !contentChanged.has(id) && !equal(before[id]!.content, now[id]!.content)),
    ),
    changedFields: Object.fromEntries(
      changed.flatMap((id) => {
        const fields = otherFields(before[id]!, now[id]!)
        return fields.size > 0 ? [[id, fields]] : []
      }),
    ),
    changedFieldTexts: {},
    changedSections: changedSections(older, newer),
  }
}
