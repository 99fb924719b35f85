import { type ElementDefinition, elementTables, proseElementTable } from './element-tables'
import { mergeDeep } from './merge-deep'
import type { Document, DocumentFormat, Edition, ElementFormat, PageFormat, Paragraph } from './types'

type ElementFormats = DocumentFormat['elements']

const formatsOf = (table: Readonly<Record<string, ElementDefinition | undefined>>): ElementFormats =>
  Object.fromEntries(Object.entries(table).map(([kind, row]) => [kind, { ...row?.format, label: row?.label }]))

const defaultElement: ElementFormat = { spaceBefore: 1, indent: 0, keep: true, caps: false, width: 60, align: 'left' }

const editionFormats: Readonly<Record<Edition, DocumentFormat>> = {
  velmorapro: {
    page: { lines: 54, width: 60, align: 'left', marginLeft: 15 },
    defaultElement,
    elements: formatsOf(elementTables),
  },
  quorvel: {
    page: { lines: 54, width: 65, align: 'left', marginLeft: 10 },
    defaultElement: { ...defaultElement, width: 65 },
    elements: formatsOf(proseElementTable),
    typeface: 'Inter',
  },
}

export const editionDocumentFormat = (edition: Edition): DocumentFormat => editionFormats[edition]

const inherited = ['width', 'align', 'caps'] as const satisfies readonly (keyof PageFormat & keyof ElementFormat)[]

/** A field that is there without a value counts as absent. */
const laidOver = (over: ElementFormat, under: ElementFormat): ElementFormat => ({
  ...under,
  ...Object.fromEntries(Object.entries(over).filter(([, value]) => value !== undefined && value !== null)),
})

/** The formats with the page's width, alignment and capitals wherever an element says nothing of its own. */
function fillElementDefaults(elements: ElementFormats, page: PageFormat): ElementFormats {
  const defaults: ElementFormat = Object.fromEntries(inherited.map((field) => [field, page[field]]))
  return Object.fromEntries(Object.entries(elements).map(([kind, format]) => [kind, laidOver(format, defaults)]))
}

/** How a document is laid out: the edition's formats, under the writer's own elements, under the document's settings. */
export function buildDocumentFormat(
  edition: Edition,
  document: Pick<Document, 'format' | 'customElements'>,
): DocumentFormat {
  const base = editionDocumentFormat(edition)
  const custom = Object.fromEntries(
    Object.entries(document.customElements ?? {}).map(([kind, own]) => [kind, { ...base.defaultElement, ...own }]),
  )
  const format = mergeDeep({ ...base, elements: mergeDeep(base.elements, custom) }, document.format ?? {})
  return { ...format, elements: fillElementDefaults(format.elements, format.page) }
}

/** The paragraph's own format over that of its kind. */
export const effectiveFormat = (
  { format }: Pick<Paragraph, 'format'>,
  kindFormat: ElementFormat = {},
): ElementFormat => (format ? laidOver(format, kindFormat) : kindFormat)

export const shortestLine = 10

/** An item deep in a list stands in further. */
export function formatAtLevel(format: ElementFormat, level = 0): ElementFormat {
  const { indent = 0, width = 0 } = format
  return level === 0
    ? format
    : { ...format, indent: indent * (1 + level), width: Math.max(shortestLine, width - indent * level) }
}

const proseKinds: ReadonlySet<string> = new Set(Object.keys(proseElementTable).filter((kind) => kind !== 'image'))

/** The edition that a document was written in, for programs that serve both. */
export const documentEdition = ({ order, paragraphs }: Pick<Document, 'order' | 'paragraphs'>): Edition =>
  order.some((id) => proseKinds.has(paragraphs[id]?.kind ?? '')) ? 'quorvel' : 'velmorapro'
