import { emptyRichText, joinRichTexts } from '#domain/document/rich-text'
import type { RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { isNameList, mergeNameLists } from '#domain/name-lists'
import { keyList, type Path, valueAt } from '#domain/paths'
import { withField } from '../compile'
import { normaliseSplit } from '../invert'
import { defaultField, paragraphPath } from '../places'
import { applyTextOps, deleteOps, insertOps } from '../text-ops'
import { nameTogether, textTogether } from '../text-together'
import type { OpOf, ParagraphOp, ParagraphOps } from '../types'
import { removes, withCarried, withChanges } from './carried'
import { changeContent, isContent, joinAt, mergeAt, textOf } from './joints'
import { transformLists } from './lists'
import { decidesLast, type Rewritten, type Rule } from './rule'
import { shiftOf } from './shift-of'
import { mayStay, staying } from './staying'

type SetParams = ParagraphOps['set-fields']

const recordPath = ({ id }: SetParams): Path => (id === undefined ? ['document'] : paragraphPath(id))

const startsWith = (path: Path, start: Path) => start.every((key, index) => path[index] === key)

const without = (fields: Record<string, unknown>, keys: readonly string[]) =>
  Object.fromEntries(Object.entries(fields).filter(([key]) => !keys.includes(key)))

const setFields = (op: OpOf<'set-fields'>, { old, new: fields }: Pick<SetParams, 'old' | 'new'>): ParagraphOp[] =>
  Object.keys(fields).length === 0 ? [] : [['set-fields', { ...op[1], old, new: fields }]]

const keysOver = (set: SetParams, path: Path) =>
  Object.keys(set.new).filter((key) => startsWith(path, [...recordPath(set), ...keyList(key)]))

/** A value with another one put in at a path inside it. */
const putInto = (value: unknown, path: Path, inner: unknown) =>
  path.length === 0 ? inner : withField(value as Record<string, unknown> | undefined, path, inner)

/**
 * Plain texts that people write, by the names of their fields or of records of them. In any other, letters of two would
 * make no sense.
 */
const writtenTexts: Readonly<Record<string, typeof textTogether>> = {
  alias: nameTogether,
  conditions: textTogether,
  departmentNotes: textTogether,
  description: textTogether,
  label: nameTogether,
  name: nameTogether,
  note: textTogether,
  scriptName: nameTogether,
  synopsis: textTogether,
}

/** An empty text may be none. */
const isPlainText = (value: unknown): value is string | undefined => value === undefined || typeof value === 'string'

/**
 * What both sides did, where each sets a list of names such as pictures or people, or a written text, as a whole. Nothing
 * where the field holds anything else.
 */
function ofBoth(key: string, op: SetParams, done: SetParams, wins: boolean): { value: unknown } | undefined {
  const old = op.old[key]
  const [first, second] = wins ? [done.new[key], op.new[key]] : [op.new[key], done.new[key]]
  if (isNameList(old) && isNameList(first) && isNameList(second)) return { value: mergeNameLists(old, first, second) }
  const [together] = keyList(key).flatMap((name) => writtenTexts[name] ?? [])
  if (!together || !isPlainText(old) || !isPlainText(first) || !isPlainText(second)) return undefined
  const text = together(old ?? '', first ?? '', second ?? '')
  return { value: text === '' && (first === undefined || second === undefined) ? undefined : text }
}

/** One side's new values after the other side's; `wins` where both set the same field, or one a part of the other. */
function setOver(op: OpOf<'set-fields'>, done: SetParams, wins: boolean): ParagraphOp[] {
  const old = { ...op[1].old }
  const fields = { ...op[1].new }
  const giveUp = (key: string) => {
    delete old[key]
    delete fields[key]
  }
  for (const [doneKey, value] of Object.entries(done.new))
    for (const key of Object.keys(fields)) {
      const path = keyList(key)
      const donePath = keyList(doneKey)
      const inside = donePath.slice(path.length)
      const both = key === doneKey ? ofBoth(key, op[1], done, wins) : undefined
      if (both) {
        old[key] = value
        fields[key] = both.value
      } else if (startsWith(path, donePath)) {
        if (wins) old[key] = valueAt(value, path.slice(donePath.length))
        else giveUp(key)
      } else if (startsWith(donePath, path)) {
        old[key] = putInto(old[key], inside, value)
        if (!wins) fields[key] = putInto(fields[key], inside, value)
      }
    }
  return setFields(op, { old, new: fields })
}

export const setAndSet: Rule<'set-fields', 'set-fields'> = (x, y, xFirst) => {
  const xWins = decidesLast(x, y, xFirst)
  return x[1].id === y[1].id ? [setOver(x, y[1], xWins), setOver(y, x[1], !xWins)] : [[x], [y]]
}

const isBlank = (value: unknown) => value === undefined || (value as RichText).text === ''

/** A whole new text replaces what is typed into the old one. Where a text only begins or ends there is none to replace. */
export const changeAndSet: Rule<'change-content', 'set-fields'> = (x, y) => {
  const [, { id, field, textOps }] = x
  const path = [...paragraphPath(id), ...keyList(field ?? defaultField)]
  const [key] = keysOver(y[1], path)
  if (key === undefined) return [[x], [y]]
  const old = y[1].old[key] as RichText | undefined
  const isText = keyList(key).length === path.length - 3
  if (isText && isBlank(old) && isBlank(y[1].new[key]))
    return [[x], setFields(y, { old: without(y[1].old, [key]), new: without(y[1].new, [key]) })]
  const typed = isText ? { ...y[1].old, [key]: applyTextOps(old ?? emptyRichText, textOps) } : y[1].old
  return [[], [['set-fields', { ...y[1], old: typed }]]]
}

/** Lists of paragraphs change by the operations made for them; setting one as a whole gives way to these. */
export function setAndShift(x: OpOf<'set-fields'>, y: ParagraphOp): Rewritten {
  const { from, to } = shiftOf(y) ?? {}
  const keys = [from, to].flatMap((place) => (place ? keysOver(x[1], place.path) : []))
  if (keys.length === 0) return [[x], [withCarried(y, x)]]
  const set = (op: Pick<SetParams, 'old' | 'new'>) => setFields(x, op)
  const lists = {
    old: Object.fromEntries(keys.map((key) => [key, x[1].new[key]])),
    new: Object.fromEntries(keys.map((key) => [key, x[1].old[key]])),
  }
  return [set({ old: without(x[1].old, keys), new: without(x[1].new, keys) }), [...set(lists), y]]
}

const setsContent = (set: SetParams, id: Id) => set.id === id && Object.keys(set.new).some(isContent)

export const setAndSplit: Rule<'set-fields', 'split'> = (x, y) => {
  const [kind, set] = x
  const [, split] = y
  if (!setsContent(set, split.id)) return setAndShift(x, y)
  // The text that was cut off stays in its new paragraph.
  const content = applyTextOps((set.old.content as RichText | undefined) ?? emptyRichText, split.cutOps)
  return [[[kind, { ...set, old: { ...set.old, content } }]], [normaliseSplit(['split', { ...split, cutOps: [] }])]]
}

export const setAndMerge: Rule<'set-fields', 'merge'> = (x, y) => {
  const [, set] = x
  const [, merge] = y
  const { target, secondParagraph } = merge
  const text = textOf(secondParagraph)
  const joined = joinAt(merge)
  if (set.id === secondParagraph.id) {
    const [, changed] = withChanges(y, x) as OpOf<'merge'>
    const newText = textOf(changed.secondParagraph)
    const replaced = setsContent(set, set.id) ? [...deleteOps(joined, text), ...insertOps(joined, newText)] : []
    return [changeContent(target, replaced), [mergeAt(changed, joined)]]
  }
  if (!setsContent(set, target)) return setAndShift(x, y)
  const longer = (value: unknown) => joinRichTexts('', [value as RichText | undefined, text])
  const { content, ...fields } = set.new
  const { length } = (content as RichText | undefined)?.text ?? ''
  return [
    [
      [
        'set-fields',
        { ...set, old: { ...set.old, content: longer(set.old.content) }, new: { ...fields, content: longer(content) } },
      ],
    ],
    [mergeAt(merge, length)],
  ]
}

/** Whoever merges others into a paragraph puts all that was theirs there, and nowhere else is it any more. */
const takesOthersIn = ({ new: fields }: SetParams) =>
  Object.entries(fields).some(([key, value]) => keyList(key)[0] === 'mergedIds' && value !== undefined)

/** A detail of a resource is written as words in a text are: whoever takes the resource away hasn't seen it. */
const writesDetail = ({ id, new: fields }: SetParams, [, { paragraphs }]: OpOf<'remove-paragraphs-after'>) =>
  paragraphs.find((removed) => removed.id === id)?.kind === 'production/resource' &&
  Object.values(fields).some((value) => (typeof value === 'string' && value !== '') || typeof value === 'number')

export const setAndRemove: Rule<'set-fields', 'remove-paragraphs-after'> = (x, y, xFirst) => {
  const [, set] = x
  if (!removes(y, set.id)) return setAndShift(x, y)
  if (!(takesOthersIn(set) || writesDetail(set, y)) || !mayStay(y, set.id)) return [[], [withChanges(y, x)]]
  const { back, rest } = staying(y, set.id!)
  const [forX, forRest] = transformLists<ParagraphOp>([x], rest, (a, b) =>
    a[0] === 'set-fields' && b[0] === 'set-fields' ? setAndSet(a, b, xFirst) : [[a], [b]],
  )
  return [[...back, ...forX], forRest]
}
