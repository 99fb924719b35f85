import { type Document, type DocumentKind, orderFields, type Paragraph } from '#domain/document'
import type { Batches, OpKind, ParagraphOp, ParagraphOps, TextOp } from '#domain/operations'
import {
  path as anyPath,
  anything,
  both,
  id,
  key,
  list,
  mapOf,
  number,
  object,
  on,
  oneOf,
  optional,
  position,
  record,
  type Shape,
  text,
  tuple,
  upTo,
  wholeNumber,
} from '../shape'
import { attributes, richText } from './rich-text'

/** A setting that is there without a value counts as absent. */
const measure: Shape<number | undefined> = {
  fault: (value) => (value === undefined || value === null ? undefined : number.fault(value)),
}

/** Pages are filled by these until they are full: with a text among them that would never be. */
const measures = (...names: string[]) => record(Object.fromEntries(names.map((name) => [name, measure])))

/** So many signs are written for it: with a billion of them nobody could open the script. */
const signs: Shape<number> = {
  fault: (value) =>
    wholeNumber.fault(value) ?? (Math.abs(value as number) > 1000 ? ': a small number expected' : undefined),
}
const numbers = record({ prefix: optional(text), digits: optional(signs) })

const sceneNumber = both(
  numbers,
  record({
    number: optional(number),
    suffix: optional(upTo(100, list(signs))),
    omittedCount: optional(number),
    unreadable: optional(text),
  }),
)

const elementFormat = both(
  measures(
    'spaceBefore',
    'spaceAfter',
    'indent',
    'width',
    'firstIndent',
    'lineHeight',
    'fontScale',
    'headingLevel',
    'paddingTop',
    'paddingBottom',
  ),
  record({ numbers: optional(numbers) }),
)

const isLength = (value: unknown) => typeof value === 'number' && value > 0
const size: Shape<readonly [width: number, height: number]> = {
  fault: (value) =>
    Array.isArray(value) && value.length === 2 && value.every(isLength) ? undefined : ': a width and a height expected',
}

/** Beyond, nobody would see a letter of the whole script. */
const within = (least: number, most: number): Shape<number | undefined> => ({
  fault: (value) =>
    measure.fault(value) ??
    (typeof value === 'number' && !(value >= least && value <= most)
      ? `: a number from ${least} to ${most} expected`
      : undefined),
})
const seen = record({ width: within(1, 1000), lineHeight: within(0.1, 100), fontScale: within(0.1, 100) })

const elementFormats = optional(mapOf(optional(both(elementFormat, seen))))

export const documentFormat = optional(
  record({
    page: optional(record({ lines: within(1, 1000), width: within(1, 1000), marginLeft: within(0, 1000) })),
    elements: elementFormats,
  }),
)

/** The ids that it names, as keys. */
const references: Shape<object> = {
  fault: (value) => object.fault(value) ?? list(id).fault(Object.keys(value as object)),
}

/** Fields that everything which reads a document relies on; the others are their features' own. */
const fields = new Map<string, Shape<unknown>>([
  ...['content', 'title', 'character', 'rightCharacter', 'rightContent'].map((name) => [name, richText] as const),
  ...[...orderFields, 'beatIds'].map((name) => [name, list(id)] as const),
  ['inbox', { fault: (value) => (typeof value === 'boolean' ? undefined : list(id).fault(value)) }],
  ['assignees', upTo(1000, list(id))],
  ['sceneNumber', sceneNumber],
  ['lockedPage', text],
  // Lists are counted on each level.
  ['listLevel', both(position, signs)],
  ['imageKey', text],
  ['filmKey', text],
  ['imageSize', size],
  ['kind', key] as const,
  ['references', references],
  [
    'source',
    record({ authors: optional(list(text)), year: optional(text), publisher: optional(text), url: optional(text) }),
  ],
  ['sourceId', text],
  ['locator', text],
  ['actId', text],
  ['format', elementFormat],
])

/** No paragraph has nearly as many. */
const mostFields = 5000

/** What is wrong with this value in this field of a paragraph. */
export const fieldFault = (name: string, value: unknown): string | undefined =>
  value === undefined ? undefined : fields.get(name)?.fault(value)

const fieldValues: Shape<Record<string, unknown>> = {
  fault(value) {
    const fault = object.fault(value)
    if (fault) return fault
    let count = 0
    for (const name in value as Record<string, unknown>) {
      if (++count > mostFields) return `: up to ${mostFields} fields expected`
      const inner = key.fault(name) ?? fieldFault(name, (value as Record<string, unknown>)[name])
      if (inner) return `.${name}${inner}`
    }
  },
}

const named = record({ id, kind: key })

export const paragraph = {
  fault: (value) => named.fault(value) ?? fieldValues.fault(value),
} as Shape<Paragraph>

const textOp: Shape<TextOp> = {
  fault(value) {
    const fault = record({ pos: position, attrs: optional(attributes) }).fault(value)
    if (fault) return fault
    const { insert, delete: removed, retain } = value as Record<string, unknown>
    if (typeof insert === 'string' || typeof removed === 'string') return undefined
    return position.fault(retain) ?? attributes.fault((value as { attrs?: unknown }).attrs)
  },
}

/**
 * What a paragraph becomes. Writers make kinds of their own, and delete them while others are just using them: so it is any
 * word. Paragraphs that come and go may have what they always had.
 */
const newKind: Shape<string> = {
  fault: (value) => key.fault(value) ?? (/\s/.test(value as string) ? ': one word expected' : undefined),
}

const path = optional(anyPath)
const place = optional(id)

const textMove = record({
  id,
  field: key,
  start: optional(position),
  length: optional(position),
  toId: id,
  toField: key,
  toPos: position,
})

const block = record({
  after: place,
  orderPath: path,
  paragraphs: list(paragraph),
  orderOnly: optional(on),
  id: place,
  field: optional(key),
  mapOnly: optional(on),
  goesOn: optional(list(textMove)),
}) as Shape<ParagraphOps['insert-paragraphs-after']>

const params: { [K in OpKind]: Shape<ParagraphOps[K]> } = {
  'insert-paragraphs-after': block,
  'remove-paragraphs-after': block,
  'change-content': record({ id, field: optional(key), textOps: list(textOp), parentOrder: path }),
  'set-fields': record({
    id: place,
    parentOrder: path,
    old: mapOf(anything),
    new: both(fieldValues, record({ kind: optional(newKind) })),
  }),
  split: record({ id, parentOrder: path, cutOps: list(textOp), secondParagraph: paragraph, newAfter: place }),
  merge: record({
    target: id,
    secondParagraph: paragraph,
    parentOrder: path,
    joinOps: list(textOp),
    secondAfter: place,
    joinPos: optional(position),
  }),
  'paragraphs/move': record({ ids: list(id), fromPath: path, fromAfter: place, toPath: path, toAfter: place }),
}

/** One operation of a known kind, with everything that its kind needs. */
export const paragraphOp: Shape<ParagraphOp> = {
  fault(value) {
    const fault = tuple(text, object).fault(value)
    if (fault) return fault
    const [kind, given] = value as [string, unknown]
    return Object.hasOwn(params, kind) ? params[kind as OpKind].fault(given) : `: unknown kind "${kind}"`
  },
}

/** Changes that one message may make to one text. Pages bring less at once, however much was written. */
const mostChanges = 16_000
/** A marked one has all marks of the text to look at, and one that marks much has it all to write: both are more work. */
const weightOf = (op: TextOp) => (op.attrs ? 8 : 1) + ('retain' in op ? op.retain / 1000 : 0)

/** Paragraphs that come, go or move each for itself: the whole order is looked through for each. */
const mostSteps = 2000
const mostOperations = 20_000

function tooManyChanges(ops: readonly ParagraphOp[]): string | undefined {
  if (ops.length > mostOperations) return ': fewer operations expected'
  const changes = new Map<string, number>()
  let steps = 0
  for (const [kind, params] of ops) {
    if (kind !== 'change-content' && kind !== 'set-fields' && ++steps > mostSteps) return ': fewer steps expected'
    if (kind !== 'change-content') continue
    const { id, textOps } = params
    const sum = textOps.reduce((weight, op) => weight + weightOf(op), changes.get(id) ?? 0)
    if (sum > mostChanges) return ': fewer changes of one text expected'
    changes.set(id, sum)
  }
}

const operations = list(paragraphOp)

/** What one message does to a document. */
export const paragraphOps: Shape<ParagraphOp[]> = {
  fault: (value) => operations.fault(value) ?? tooManyChanges(value as ParagraphOp[]),
}

const lists = list(operations)

export const batches = {
  fault: (value) => lists.fault(value) ?? tooManyChanges((value as ParagraphOp[][]).flat()),
} as Shape<Batches>

/** Ids are checked on their way in; where they stand it only matters that nothing else came among them. */
const ids = list(text)

/** What everything which reads a document relies on beside its paragraphs; other fields are their features' own. */
export const documentFields: Readonly<Record<string, Shape<unknown>>> = {
  kind: optional(oneOf<DocumentKind>('script', 'schedule')),
  order: ids,
  ...Object.fromEntries(['stash', 'notes', 'footnotes'].map((name) => [name, optional(ids)])),
  ...Object.fromEntries(['outline', 'production'].map((name) => [name, optional(mapOf(optional(ids)))])),
  format: documentFormat,
  customElements: elementFormats,
  actNames: optional(mapOf(optional(text))),
  pageLock: optional(record({ pages: optional(upTo(20_000, list(text))) })),
}

const wholeDocument = record({ ...documentFields, paragraphs: mapOf(paragraph), order: list(id) })

/** A document that came from outside: every listed id is one of its paragraphs. */
export const document: Shape<Document> = {
  fault(value) {
    const fault = wholeDocument.fault(value)
    if (fault) return fault
    const { paragraphs, order } = value as Document
    const lost = order.find((item) => !Object.hasOwn(paragraphs, item))
    const wrong = Object.keys(paragraphs).find((key) => paragraphs[key]?.id !== key)
    return lost || wrong ? `: paragraph ${lost ?? wrong} is not where it belongs` : undefined
  },
}
