import { paragraphPlainText, richtextKeys } from '#domain/document/paragraph'
import { mainOrder, type Paragraph, type RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder, defaultField, endOfTextOps, samePath } from './places'
import { contentDiffOps } from './text-diff'
import { isDelete, isInsert } from './text-ops'
import type { ParagraphOp, ParagraphOps, TextMove, TextOp } from './types'

/** A place in the text of a paragraph. */
export interface PlaceInText {
  paragraphId: Id
  field: string
  offset: number | 'end'
}

/** Where an offset is after edits of the text. What others write exactly there comes behind it. */
export const offsetAfter = (textOps: readonly TextOp[], offset: number): number =>
  textOps.reduce((place, op) => {
    if (op.pos >= place) return place
    if (isInsert(op)) return place + op.insert.length
    return isDelete(op) ? Math.max(op.pos, place - op.delete.length) : place
  }, offset)

/** All texts of a block in reading order, and what each begins with. */
function textsOf(paragraphs: readonly Paragraph[]) {
  let start = 0
  return paragraphs.flatMap((paragraph) =>
    richtextKeys(paragraph).map((field) => {
      const found = { paragraphId: paragraph.id, field, start, text: paragraphPlainText(paragraph, field) }
      start += found.text.length + 1
      return found
    }),
  )
}

/** Which texts of one block stand where in another that says the same: as a part of one text, or line by line in several. */
export function textMoves(from: readonly Paragraph[], to: readonly Paragraph[]): TextMove[] {
  const [before, after] = [textsOf(from), textsOf(to)]
  if (joined(after).text.trimEnd() !== joined(before).text.trimEnd()) return []
  return before.flatMap(({ paragraphId: id, field, start, text }) => {
    const end = start + text.length
    const endOf = (other: (typeof after)[number]) => other.start + other.text.length
    const target = after.findLast((other) => other.start <= start)
    // An empty text may have no place of its own there: what somebody is just writing into it goes behind the last.
    if (target && (end <= endOf(target) || (text === '' && target === after.at(-1))))
      return [
        {
          ...{ id, field, toId: target.paragraphId, toField: target.field },
          toPos: Math.min(start - target.start, target.text.length),
        },
      ]
    return after
      .filter((other) => other.start >= start && endOf(other) <= end)
      .map(
        (other): TextMove => ({
          ...{ id, field, start: other.start - start, length: other.text.length },
          ...{ toId: other.paragraphId, toField: other.field, toPos: 0 },
        }),
      )
  })
}

const joined = (texts: ReturnType<typeof textsOf>): RichText => ({ text: texts.map(({ text }) => text).join('\n') })

/** Speeches that became dual dialogue, or the other way round: the same text stands in other paragraphs. */
function placeInReplacement(
  place: PlaceInText & { offset: number },
  removed: readonly Paragraph[],
  inserted: readonly Paragraph[],
): PlaceInText | undefined {
  const before = textsOf(removed)
  const after = textsOf(inserted)
  const own = before.find(({ paragraphId, field }) => paragraphId === place.paragraphId && field === place.field)
  if (!own) return undefined
  const offset = offsetAfter(contentDiffOps(joined(before), joined(after)), own.start + place.offset)
  const found = after.findLast(({ start }) => start <= offset)
  return found && { paragraphId: found.paragraphId, field: found.field, offset: offset - found.start }
}

const holds = ({ paragraphs }: ParagraphOps['insert-paragraphs-after'], id: Id) =>
  paragraphs.some((paragraph) => paragraph.id === id)

/** Where text that is gone leaves the place; nothing stands for the front of the order. */
const endOf = (id: Id | undefined): PlaceInText | undefined =>
  id === undefined ? undefined : { paragraphId: id, field: defaultField, offset: 'end' }

const shifted = (offset: PlaceInText['offset'], by: number) => (offset === 'end' ? offset : offset + by)

/** Where a place in removed text is: with what the same edit puts there instead, or behind what stood before. */
function placeAfterRemoval(
  place: PlaceInText,
  removal: ParagraphOps['remove-paragraphs-after'],
  later: readonly ParagraphOp[],
): PlaceInText | undefined {
  const added = later.flatMap(([kind, params]) =>
    kind === 'insert-paragraphs-after' && !params.orderOnly ? [params] : [],
  )
  if (added.some((insert) => holds(insert, place.paragraphId))) return place
  const replacement = added.find((insert) => samePath(blockOrder(insert), blockOrder(removal)))
  const known = { ...place, offset: place.offset === 'end' ? 0 : place.offset }
  const found = replacement && placeInReplacement(known, removal.paragraphs, replacement.paragraphs)
  return found ?? endOf(removal.after)
}

const bringsBack = ([kind, params]: ParagraphOp, id: Id) =>
  kind === 'paragraphs/move' && params.ids.includes(id) && samePath(params.toPath ?? mainOrder, mainOrder)

function placeAfter(place: PlaceInText, ops: readonly ParagraphOp[], index: number): PlaceInText | undefined {
  const [kind, params] = ops[index]!
  const { paragraphId: id, field, offset } = place
  const inContent = field === defaultField
  if (kind === 'change-content') {
    const isSame = params.id === id && (params.field ?? defaultField) === field
    return isSame && offset !== 'end' ? { ...place, offset: offsetAfter(params.textOps, offset) } : place
  }
  if (kind === 'split') {
    const cut = params.cutOps[0]?.pos
    const isCutOff = params.id === id && inContent && cut !== undefined && (offset === 'end' || offset > cut)
    return isCutOff ? { ...place, paragraphId: params.secondParagraph.id, offset: shifted(offset, -cut) } : place
  }
  if (kind === 'merge') {
    if (params.secondParagraph.id !== id) return place
    const joinPos = params.joinPos ?? params.joinOps[0]?.pos ?? 0
    return { paragraphId: params.target, field: defaultField, offset: inContent ? shifted(offset, joinPos) : joinPos }
  }
  if (kind === 'paragraphs/move') {
    const { ids, fromPath = mainOrder, toPath = mainOrder, fromAfter } = params
    const leaves = ids.includes(id) && !samePath(fromPath, toPath) && !samePath(toPath, mainOrder)
    return leaves && !ops.slice(index + 1).some((op) => bringsBack(op, id)) ? endOf(fromAfter) : place
  }
  const isRemoved = kind === 'remove-paragraphs-after' && !params.orderOnly && holds(params, id)
  return isRemoved ? placeAfterRemoval(place, params, ops.slice(index + 1)) : place
}

/**
 * Where a place in a text is after what others did: text that was cut off, joined or put into other paragraphs takes it
 * along. Where the text is gone the place is behind what stood before it, or nothing at the front.
 */
export const followPlace = (ops: readonly ParagraphOp[], start: PlaceInText): PlaceInText | undefined =>
  ops.reduce<PlaceInText | undefined>((place, _op, index) => place && placeAfter(place, ops, index), start)

/** What somebody has selected in a text, or their caret where nothing is. */
interface SelectedText {
  paragraphId: Id
  field?: string
  offset: number
  length: number
}

/** The same for both ends of what somebody has selected. Where the text is gone it stays as it was. */
export function followSelection<S extends SelectedText>(ops: readonly ParagraphOp[], selection: S): S {
  const { paragraphId, field = defaultField, offset, length } = selection
  const follow = (end: number) => followPlace(ops, { paragraphId, field, offset: end })
  const [start, end] = [follow(offset), follow(offset + length)]
  if (typeof start?.offset !== 'number' || typeof end?.offset !== 'number') return selection
  const isOne = start.paragraphId === end.paragraphId && start.field === end.field
  return {
    ...selection,
    paragraphId: end.paragraphId,
    field: end.field,
    offset: isOne ? start.offset : end.offset,
    length: isOne ? end.offset - start.offset : 0,
  }
}

/** Where whoever made these changes is now: at the end of the last text that they wrote or took out. */
export function caretAfter(ops: readonly ParagraphOp[]): SelectedText | undefined {
  for (const [kind, params] of ops.toReversed()) {
    if (kind === 'split') return { paragraphId: params.secondParagraph.id, field: defaultField, offset: 0, length: 0 }
    const last = kind === 'change-content' ? params.textOps.findLast((op) => !('retain' in op)) : undefined
    const offset = last && endOfTextOps([last])
    if (kind === 'change-content' && offset !== undefined)
      return { paragraphId: params.id, field: params.field ?? defaultField, offset, length: 0 }
  }
  return undefined
}
