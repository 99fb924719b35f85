import type { Paragraph, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { blockOrder } from '../places'
import { contentDiffOps } from '../text-diff'
import type { OpOf, ParagraphOp } from '../types'
import { removes } from './carried'

type Removal = OpOf<'remove-paragraphs-after'>

/*
 * Whoever removes a paragraph means the words that they see there. If somebody else writes in it at the same time, it
 * stays, with all of its words: it takes a moment to remove it again, and nobody would find what is missing.
 */

/** A footnote is nothing without its mark in the text; a repair puts the text elsewhere. */
const isFinal = ([, params]: Removal) =>
  params.mapOnly === true || params.repair !== undefined || blockOrder(params)[1] === 'footnotes'

/** What stands inside a paragraph. */
export const innerIds = ({ order = [], alts = [] }: Paragraph): readonly Id[] => [...order, ...alts]

/** The paragraph that a text is in and that is removed: itself, or what it stands in. */
export const removedWith = ([, { orderOnly, paragraphs }]: Removal, id: Id): Id | undefined =>
  orderOnly ? undefined : paragraphs.find((removed) => removed.id === id || innerIds(removed).includes(id))?.id

export const mayStay = (remove: ParagraphOp, id: Id | undefined): remove is Removal =>
  remove[0] === 'remove-paragraphs-after' && removes(remove, id) && !isFinal(remove)

const isText = (value: unknown): value is RichText => typeof (value as RichText | undefined)?.text === 'string'

/** The repair that gives a paragraph the text with which somebody else brings it back. */
const broughtBack = 'brought-back'

const fieldsApart = (from: Paragraph, to: Paragraph): string[] =>
  [...new Set([...Object.keys(from), ...Object.keys(to)])].filter((key) => !equal(from[key], to[key]))

/** What makes the texts of one state of a paragraph into those of another, where both have them. */
const textChanges = (from: Paragraph, to: Paragraph) =>
  fieldsApart(from, to).flatMap((field): OpOf<'change-content'>[] => {
    const [old, text] = [from[field], to[field]]
    if (!isText(old) || !isText(text)) return []
    return [['change-content', { id: to.id, field, textOps: contentDiffOps(old, text), repair: broughtBack }]]
  })

/** What makes one state of a paragraph into another. Its texts change by edits: who writes in them goes on there. */
export function fieldChanges(from: Paragraph, to: Paragraph): ParagraphOp[] {
  const texts = textChanges(from, to)
  const fields = fieldsApart(from, to).filter((key) => texts.every(([, { field }]) => field !== key))
  const pick = (record: Paragraph) => Object.fromEntries(fields.map((key) => [key, record[key]]))
  const set: ParagraphOp = ['set-fields', { id: to.id, old: pick(from), new: pick(to) }]
  return fields.length > 0 ? [...texts, set] : texts
}

/**
 * Brings a paragraph back with its old texts, and then takes away from these what somebody had taken away: others who
 * bring it back, too, begin with the same.
 */
function insertAgain([, remove]: Removal, paragraph: Paragraph): ParagraphOp[] {
  const old = remove.were?.find(({ id }) => id === paragraph.id) ?? paragraph
  const edits = textChanges(old, paragraph)
  const before = { ...paragraph, ...Object.fromEntries(edits.map(([, { field }]) => [field, old[field!]])) }
  return [
    ['insert-paragraphs-after', { orderPath: blockOrder(remove), after: remove.after, paragraphs: [before] }],
    ...edits,
  ]
}

/** What brings a paragraph back where it was removed, and what the removal does where the paragraph stays. */
export function staying(removal: Removal, id: Id): { back: ParagraphOp[]; rest: ParagraphOp[] } {
  const [kind, remove] = removal
  const { paragraphs } = remove
  const index = paragraphs.findIndex((paragraph) => paragraph.id === id)
  const { beatId, lockedPage, ...alone } = paragraphs[index]!
  const old = { ...(beatId !== undefined && { beatId }), ...(lockedPage !== undefined && { lockedPage }) }
  const gone = Object.fromEntries(Object.keys(old).map((field) => [field, undefined]))
  const parts = [
    { ...remove, paragraphs: paragraphs.slice(0, index) },
    { ...remove, after: id, paragraphs: paragraphs.slice(index + 1) },
  ]
  return {
    back: insertAgain(removal, alone),
    rest: [
      ...parts.flatMap((part): ParagraphOp[] => (part.paragraphs.length > 0 ? [[kind, part]] : [])),
      // The beat and the page that began here have gone to the next paragraph.
      ...(Object.keys(old).length > 0 ? [['set-fields', { id, old, new: gone }] satisfies ParagraphOp] : []),
    ],
  }
}
