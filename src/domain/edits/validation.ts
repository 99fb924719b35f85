/*
 * Finds damage in a document's orders and paragraphs and builds the operations that undo it.
 * Validation changes nothing; it returns problems that carry the ids or paragraphs their repair
 * needs. A problem is turned into operations against a given state, and the loop at the end
 * applies these to a working state before it goes on. Problems of an order are looked for afresh
 * after a repair, while those of its paragraphs are found in one go, so their repair reads the
 * paragraph again. The result is the list of operations; the state that was passed in stays as it
 * is.
 */
import {
  type DocumentState,
  documentKind,
  documentOrders,
  emptyRichText,
  mainOrder,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  previousId,
  type RichText,
  richText,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import { type Id, idMadeOf, isUuid } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'

interface ParagraphProblem {
  problem: 'nested-title' | 'nil-beat' | 'invalid-ranges' | 'nil-content'
  orderPath: OrderPath
  paragraph: Paragraph
}

/** A damage of a document, with what its repair needs to know. */
export type Problem =
  | ParagraphProblem
  | { problem: 'nil-p-in-map'; paragraph: Paragraph }
  | { problem: 'nil-pids' | 'order-uuids' | 'duplicate-uuids'; orderPath: OrderPath; ids: readonly Id[] }
  | { problem: 'duplicate-beat-ids'; orderPath: OrderPath; beatGroups: readonly (readonly Paragraph[])[] }
  | { problem: 'empty-main-order'; orderPath: OrderPath }

/** As many kinds of damage an order can have. */
const orderProblems = 6

/**
 * A kind that isn't listed requires nothing, so a paragraph of an unknown kind is never reported
 * for missing content.
 */
const requiredFields: Readonly<Record<string, readonly string[] | undefined>> = {
  'outline/beat': ['content'],
  scene: ['content'],
  character: ['content'],
  dual: ['content', 'rightContent', 'character', 'rightCharacter'],
}

/** A title that once was put, whole, into the text of another. */
const nestedTitle = ({ title }: Paragraph): RichText | undefined => {
  // Widened to unknown so that an object can be found where a string is expected: a title of {
  // text: { text: 'Rain' } } gives { text: 'Rain' }, and a plain title gives undefined.
  const text: unknown = title?.text
  return typeof text === 'object' && text !== null ? (text as RichText) : undefined
}

/**
 * An empty string is a text and passes; a field counts as empty when it is missing or its text is
 * undefined.
 */
const emptyFields = (paragraph: Paragraph) =>
  (requiredFields[paragraph.kind] ?? []).filter((field) => richTextOf(paragraph, field)?.text === undefined)

const fieldsWithInvalidRanges = (paragraph: Paragraph) =>
  richtextKeys(paragraph).filter((field) => {
    // A missing text has length 0. On 'No.' the range 0 to 3 holds and 0 to 4 does not; an empty
    // range is allowed. Because the whole condition is negated, a bound that is missing or NaN is
    // caught too, as comparisons with it are false.
    const { text = '', ranges = [] } = richTextOf(paragraph, field) ?? {}
    return ranges.some(({ start, end }) => !(start >= 0 && start <= end && end <= text.length))
  })

const isMainOrder = (orderPath: OrderPath) => orderPath.join() === mainOrder.join()

const groupBy = <T>(items: readonly T[], key: (item: T) => Id | undefined): T[][] => {
  const groups = new Map<Id, T[]>()
  for (const item of items) {
    const id = key(item)
    // Items without a key are left out. The map keeps the order in which keys were first seen, and
    // so do the groups.
    if (id !== undefined) groups.set(id, [...(groups.get(id) ?? []), item])
  }
  return [...groups.values()]
}

/** What is wrong with the paragraphs of an order. */
export function validateParagraphs(state: DocumentState, orderPath: OrderPath): ParagraphProblem[] {
  const paragraphs = paragraphsOfOrder(state, orderPath)
  const found = (problem: ParagraphProblem['problem'], isDamaged: (paragraph: Paragraph) => boolean) =>
    paragraphs.filter(isDamaged).map((paragraph) => ({ problem, orderPath, paragraph }))
  // A paragraph can appear under several problems, and repairOps works through them in this order.
  return [
    ...found('nested-title', (paragraph) => nestedTitle(paragraph) !== undefined),
    ...found('nil-beat', ({ beatId }) => !!beatId && !paragraphById(state, beatId)?.id),
    ...found('invalid-ranges', (paragraph) => fieldsWithInvalidRanges(paragraph).length > 0),
    ...found('nil-content', (paragraph) => emptyFields(paragraph).length > 0),
  ]
}

/** What is wrong with an order itself. */
export function validateOrder(state: DocumentState, orderPath: OrderPath): Problem[] {
  const ids = orderIds(state, orderPath)
  const problems: Problem[] = []
  // This entry is looked up by its key in the map and not through an order, so it is reported with
  // the main order alone.
  const nameless = isMainOrder(orderPath) ? state.document?.paragraphs[''] : undefined
  if (nameless) problems.push({ problem: 'nil-p-in-map', paragraph: nameless })
  const among = (problem: 'nil-pids' | 'order-uuids' | 'duplicate-uuids', found: readonly Id[]) => {
    if (found.length) problems.push({ problem, orderPath, ids: found })
  }
  // Keeps the order of first places, so an id that stands twice is reported once by the checks
  // below.
  const distinct = [...new Set(ids)]
  among(
    'nil-pids',
    distinct.filter((id) => !paragraphById(state, id)?.id),
  )
  among(
    'order-uuids',
    distinct.filter((id) => !isUuid(id)),
  )
  // Works on the distinct ids, since a paragraph that is listed twice would otherwise share its
  // beat with itself and look like a duplicate.
  const beatGroups = groupBy(paragraphsOfOrder(state, orderPath, distinct), ({ beatId }) => beatId)
  if (beatGroups.some(({ length }) => length > 1))
    problems.push({
      problem: 'duplicate-beat-ids',
      orderPath,
      beatGroups: beatGroups.filter(({ length }) => length > 1),
    })
  if (isMainOrder(orderPath) && ids.length === 0 && documentKind(state.document) === 'script')
    problems.push({ problem: 'empty-main-order', orderPath })
  // For the ids a, b, a the distinct ones are a and b; a has its first place at 0 and its last at
  // 2, so a is reported. The comparison of lengths spares the search when nothing is repeated.
  among(
    'duplicate-uuids',
    distinct.length < ids.length ? distinct.filter((id) => ids.indexOf(id) < ids.lastIndexOf(id)) : [],
  )
  return problems
}

/** A damaged paragraph may hold line breaks, which an order takes in dual dialogue only. */
const onOneLine = (paragraph: Paragraph): Paragraph =>
  paragraph.kind !== 'dual' && paragraph.content?.text?.includes('\n')
    ? { ...paragraph, content: { ...paragraph.content, text: paragraph.content.text.replaceAll('\n', ' ') } }
    : paragraph

/** The operations that repair one problem; no paragraph with a text of its own is lost by them. */
export function repairProblem(state: DocumentState, problem: Problem): ParagraphOp[] {
  // The operations carry the name of their problem, by which repairOps later tells whether ids
  // were replaced.
  const repair = problem.problem
  const setFields = (id: Id, old: Record<string, unknown>, fields: Record<string, unknown>): ParagraphOp => [
    'set-fields',
    { id, old, new: fields, repair },
  ]
  switch (problem.problem) {
    case 'empty-main-order': {
      const kind = state.document?.format?.defaultKind === 'general' ? 'general' : 'action'
      return [['insert-paragraphs-after', { orderPath: problem.orderPath, paragraphs: [newParagraph(kind)], repair }]]
    }
    case 'nil-p-in-map':
      // The id is set to the key that the entry was found under, since the one it holds may be
      // another or none.
      return [['remove-paragraphs-after', { paragraphs: [{ ...problem.paragraph, id: '' }], mapOnly: true, repair }]]
    case 'nil-pids':
      return problem.ids.map((id) => {
        // Either the paragraph exists and merely lacks its id, which is written back from the key,
        // or there is none and the id leaves the order. The operation takes paragraphs, so a bare
        // one is made to carry that id.
        const paragraph = paragraphById(state, id)
        if (paragraph) return setFields(id, { id: undefined }, { id })
        const { orderPath } = problem
        const gone = { id, kind: 'action' }
        return ['remove-paragraphs-after', { orderPath, paragraphs: [gone], orderOnly: true, repair }]
      })
    case 'order-uuids': {
      const { orderPath } = problem
      // Two who open the document at once make the same ones, and no line stands there twice.
      const copies = new Map(problem.ids.map((id) => [id, idMadeOf(id)]))
      return paragraphsOfOrder(state, orderPath, problem.ids).flatMap((paragraph): ParagraphOp[] => {
        const before = previousId(state, orderPath, paragraph.id)
        // The state still shows the old ids, but when this pair is applied the line before may
        // already have its new one. With x and y both replaced, y is put after the copy of x, not
        // after x.
        const after = copies.get(before ?? '') ?? before
        const copy = onOneLine({ ...paragraph, id: copies.get(paragraph.id)! })
        return [
          ['remove-paragraphs-after', { orderPath, after, paragraphs: [paragraph], repair }],
          ['insert-paragraphs-after', { orderPath, after, paragraphs: [copy], repair }],
        ]
      })
    }
    case 'duplicate-uuids': {
      const { orderPath, ids } = problem
      // In the order of their first places, so that each finds what stands before it already in place.
      const distinct = [...new Set(orderIds(state, orderPath))]
      // Sound ids yield no operation but still count for the index, so each repeated id goes
      // behind the one before its first place: in a, b, c, b the id b is put back after a.
      return distinct.flatMap((id, index): ParagraphOp[] => {
        if (!ids.includes(id)) return []
        const paragraphs = [paragraphById(state, id) ?? { id, kind: 'action' }]
        const block = { orderPath, after: distinct[index - 1], paragraphs, orderOnly: true, repair }
        return [
          ['remove-paragraphs-after', block],
          ['insert-paragraphs-after', block],
        ]
      })
    }
    case 'duplicate-beat-ids':
      // The first paragraph of a group keeps the beat, and the others lose their link to it.
      return problem.beatGroups.flatMap(([, ...others]) =>
        others.map(({ id, beatId }) => setFields(id, { beatId }, { beatId: undefined })),
      )
  }
  const { id } = problem.paragraph
  // The problem may have been found before another repair changed this paragraph, so its present
  // state goes first and the one in the problem is the fallback.
  const paragraph = paragraphById(state, id) ?? problem.paragraph
  switch (problem.problem) {
    case 'nil-beat':
      return [setFields(id, { beatId: paragraph.beatId }, { beatId: undefined })]
    case 'nested-title':
      return [setFields(id, { title: paragraph.title }, { title: nestedTitle(paragraph) })]
    case 'nil-content': {
      const fields = emptyFields(paragraph)
      const all = (value: (field: string) => unknown) =>
        Object.fromEntries(fields.map((field) => [field, value(field)]))
      return [
        setFields(
          id,
          all((field) => paragraph[field]),
          all(() => emptyRichText),
        ),
      ]
    }
    case 'invalid-ranges': {
      const { orderPath } = problem
      const sound = Object.fromEntries(
        fieldsWithInvalidRanges(paragraph).map((field) => {
          // A field is listed here because one of its ranges is bad, so its rich text is sure to
          // exist.
          const { text, ranges = [] } = richTextOf(paragraph, field)!
          return [field, richText(text, ranges)]
        }),
      )
      const after = previousId(state, orderPath, id)
      return [
        ['remove-paragraphs-after', { orderPath, after, paragraphs: [paragraph], repair }],
        ['insert-paragraphs-after', { orderPath, after, paragraphs: [onOneLine({ ...paragraph, ...sound })], repair }],
      ]
    }
  }
}

/**
 * All operations that make a document sound again; none when it is. To be sent like any edit, by somebody who may
 * write, before the document takes new edits.
 */
export function repairOps(state: DocumentState): ParagraphOp[] {
  const ops: ParagraphOp[] = []
  let repaired = state
  const repair = (problem: Problem) => {
    const repairs = repairProblem(repaired, problem)
    repaired = applyOps(repaired, repairs)
    ops.push(...repairs)
  }
  const orders = state.document ? documentOrders(state.document) : []
  for (const orderPath of orders) {
    // One repair can end another problem or bring one up: an order of missing paragraphs alone is empty without them.
    for (let round = 0; round < orderProblems; round++) {
      // Takes the first problem alone and validates again, as its repair may have made the rest of
      // the list outdated. The limit on rounds ends the loop even when a repair doesn't remove its
      // problem.
      const [problem] = validateOrder(repaired, orderPath)
      if (!problem) break
      repair(problem)
    }
    for (const problem of validateParagraphs(repaired, orderPath)) repair(problem)
  }
  // A container that got a new id has its children under it now.
  return ops.some(([, { repair }]) => repair === 'order-uuids') ? [...ops, ...repairOps(repaired)] : ops
}
