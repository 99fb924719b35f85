import { childOrder } from './queries'
import { type Document, mainOrder, type OrderPath, type Paragraph } from './types'

/**
 * The lists of ids that hold paragraphs: whatever stands in one lives there and nowhere else. All other fields with ids
 * only point to paragraphs. A new list belongs into this table: checks, copies, comparing and restoring read it.
 */
export const orderFields = [
  'order',
  'beats',
  'alts',
  'days',
  'inbox',
  'sheetIds',
  'boardViews',
  'doodViews',
  'calendarViews',
  'shotIds',
] as const

const documentFields = ['order', 'stash', 'notes', 'footnotes'] as const
/** Records with nothing but such lists. */
const documentGroups = ['outline', 'production'] as const

const isOrderField = new Set<string>(orderFields)
const isDocumentField = new Set<string>(documentFields)
const isDocumentGroup = new Set<string>(documentGroups)

/** Whether a field of a paragraph holds others. Beats have an `inbox`, too, which is no list. */
export const holdsParagraphs = (field: string, value: unknown): boolean =>
  isOrderField.has(field) && Array.isArray(value)

/** The same for a field of the document, or one inside it. */
export const documentHoldsParagraphs = ([field, inner, ...deeper]: readonly string[]): boolean =>
  inner === undefined ? isDocumentField.has(field!) : deeper.length === 0 && isDocumentGroup.has(field!)

export const ordersOfParagraph = (paragraph: Paragraph): OrderPath[] =>
  orderFields
    .filter((field) => holdsParagraphs(field, paragraph[field]))
    .map((field) => childOrder(paragraph.id, field))

/** The document's own orders, without those inside of its paragraphs. */
export const outerOrders = (document: Document): OrderPath[] => [
  mainOrder,
  ...documentFields.filter((field) => document[field] && field !== 'order').map((field) => ['document', field]),
  ...documentGroups.flatMap((group) => Object.keys(document[group] ?? {}).map((field) => ['document', group, field])),
]

/** Every order that there is in a document, containers before what they hold. */
export const documentOrders = (document: Document): OrderPath[] => [
  ...outerOrders(document),
  ...Object.values(document.paragraphs).flatMap(ordersOfParagraph),
]
