/*
 * Draws random edits of a script and replays how printed revisions replace pages. An edit only
 * returns operations, worked out from the document it is given, so they go through `applied`
 * before the next edit is drawn. Every random decision is taken from the `Choose` that is passed
 * in. `settle` prepares a script for locked pages, and `Binder` keeps a set of pages from one
 * revision to the next.
 */
import { type Choose, pick } from '#domain/choices'
import {
  assignSceneNumbers,
  buildDocumentFormat,
  compareSceneNumbers,
  type Document,
  mainOrder,
  newParagraph,
  type Paragraph,
  paragraphsOfOrder,
  parseSceneNumber,
} from '#domain/document'
import { omitSceneOps, unomitSceneOps } from '#domain/edits'
import { reImport, writeFinalDraft } from '#domain/exchange/final-draft'
import { newId } from '#domain/ids'
import { lockPages, paginate } from '#domain/layout'
import { applyOps, handOver, leavePagesOps, type ParagraphOp } from '#domain/operations'

// What happens to a script between two colours, by chance, and whoever lays the revised pages into the one before.

export type Edit = (document: Document, choose: Choose) => readonly ParagraphOp[]

const words = ['Rain.', 'A bell, far out.', 'Nobody moves.', 'The lamp goes out, and for a while that is all there is.']
const some = (choose: Choose, count: number) =>
  Array.from({ length: count }, () => newParagraph('action', { content: { text: pick(choose, words) } }))

/** A place in the script, with so many paragraphs of it. */
function piece({ document, choose, most }: { document: Document; choose: Choose; most: number }) {
  // Needs a script of more than `most` + 2 paragraphs. With 60 of them, `most` 5 and a `choose(n)`
  // that stays below n, `index` runs from 1 to 53 and the piece ends at 57 at the latest. So the
  // first paragraph is never part of it, and one always follows, which `cut` relies on.
  const script = paragraphsOfOrder({ document })
  const index = 1 + choose(script.length - most - 2)
  return { script, index, paragraphs: script.slice(index, index + 1 + choose(most)) }
}

/**
 * From a heading to the next one in `starts`; an omitted scene between the two is carried along.
 * With starts at 4, 9 and 15 the result is 4 to 8 or 9 to 14, as the last start only serves as an
 * end. Empty if no heading qualifies, which callers answer with no operations.
 */
function sceneAt({ document, choose }: { document: Document; choose: Choose }): Paragraph[] {
  const script = paragraphsOfOrder({ document })
  const starts = script.flatMap(({ kind, omitted }, index) => (kind === 'scene' && !omitted && index > 0 ? index : []))
  const start = choose(starts.length - 1)
  return starts.length > 0 ? script.slice(starts[start], starts[start + 1]) : []
}

export const type: Edit = (document, choose) => {
  const { content, id } = piece({ document, choose, most: 1 }).paragraphs[0]!
  // One more than the length, so that text can also be added at the very end.
  const pos = choose(content!.text.length + 1)
  return [['change-content', { id, textOps: [{ pos, insert: ` ${pick(choose, words)} ` }] }]]
}

const write: Edit = (document, choose) => {
  const { script, index } = piece({ document, choose, most: 1 })
  const heading = newParagraph('scene', { content: { text: 'INT. NEW ROOM - DAY' } })
  // Now and then more than a page.
  const lines = some(choose, choose(4) === 0 ? 30 : 1 + choose(4))
  const paragraphs = choose(2) === 0 ? [heading, ...lines] : lines
  return [['insert-paragraphs-after', { after: script[index]!.id, paragraphs }]]
}

const cut: Edit = (document, choose) => {
  // `anyEdit` keeps to `write` until the order holds more than 50 paragraphs, so that a cut of up
  // to 40 finds enough to take from.
  const { script, index, paragraphs } = piece({ document, choose, most: choose(5) === 0 ? 40 : 5 })
  return [
    ...handOver(paragraphs, script[index + paragraphs.length], mainOrder),
    ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs }],
  ]
}

const move: Edit = (document, choose) => {
  const ids = sceneAt({ document, choose }).map(({ id }) => id)
  if (ids.length === 0) return []
  // The scene's own paragraphs can't be the target, or it would have to stand after itself. Any
  // other will do, even one in the middle of another scene.
  const others = document.order.filter((id) => !ids.includes(id))
  const toAfter = pick(choose, others)
  return [...leavePagesOps({ document }, ids), ['paragraphs/move', { ids, toPath: mainOrder, toAfter }]]
}

const omit: Edit = (document, choose) => {
  const [heading] = sceneAt({ document, choose })
  return heading ? omitSceneOps({ document }, heading.id, { itemId: newId(), placeholderId: newId() })! : []
}

const bringBack: Edit = (document, choose) => {
  // Paragraphs without an `omittedItemId` drop out; the id that is picked leads to the item
  // itself, which `unomitSceneOps` is given.
  const items = paragraphsOfOrder({ document }).flatMap(({ omittedItemId }) => omittedItemId ?? [])
  return items.length > 0 ? unomitSceneOps({ document }, document.paragraphs[pick(choose, items)]!) : []
}

/**
 * Listed twice, `type` and `write` hold two of the eight places each.
 */
const all: readonly Edit[] = [type, type, write, write, cut, move, omit, bringBack]

/** Anything that people do to a script, as long as something is left of it. */
export const anyEdit: Edit = (document, choose) =>
  (document.order.length > 50 ? pick(choose, all) : write)(document, choose)

export const applied = (document: Document, ops: readonly ParagraphOp[]): Document =>
  applyOps({ document }, ops).document

/** Somebody changes the script in another program. */
export const fromElsewhere: Edit = (document, choose) => {
  // Each of the four edits builds on the one before. Their operations are dropped: what is
  // returned is what `reImport` makes of the written file, to be applied to `document`, not to
  // `there`.
  let there = document
  for (let edit = 0; edit < 4; edit++) there = applied(there, anyEdit(there, choose))
  return reImport(document, writeFinalDraft({ document: there })).ops
}

export const markByHand: Edit = (document, choose) => {
  const { id, content } = piece({ document, choose, most: 1 }).paragraphs[0]!
  const attrs = { 'revised-mark': 'owner' }
  // Retaining the whole length sets the mark on all of the text and leaves its letters alone.
  return [['change-content', { id, textOps: [{ pos: 0, retain: content!.text.length, attrs }] }]]
}

/** What is settled before a colour goes out. */
export const settle: Edit = (document) => {
  const scenes = paragraphsOfOrder({ document }).filter(({ kind }) => kind === 'scene')
  const numbers = Object.entries(assignSceneNumbers(scenes)).map(
    ([id, sceneNumber]): ParagraphOp => ['set-fields', { id, old: {}, new: { sceneNumber } }],
  )
  // Pages are laid out with the numbers already in place, so the operations that lock them have to
  // follow those that set the numbers.
  const numbered = applied(document, numbers)
  return [...numbers, ...lockPages(numbered, paginate(numbered, buildDocumentFormat('velmorapro', numbered)))!.ops]
}

export interface Page {
  /** What is printed as its number. */
  label: string
  text: string
}

const places = (label: string) => {
  // "12-14" gives 12 and 14; a single "12" is both its own start and end.
  const [from = '', to = from] = label.split('-')
  return [from, to].map(parseSceneNumber) as [ReturnType<typeof parseSceneNumber>, ReturnType<typeof parseSceneNumber>]
}

/** Two labels name a page that is the same. */
function overlap(a: string, b: string): boolean {
  // Each range must begin no later than the other ends: "3-5" and "5" overlap, "5" and "6" don't.
  const [[from, to], [first, last]] = [places(a), places(b)]
  return compareSceneNumbers(from, last) <= 0 && compareSceneNumbers(first, to) <= 0
}

/** The script as somebody has it who puts every revised page into its place. */
export class Binder {
  constructor(private pages: readonly Page[]) {}

  /** `script`: the new one as a whole, for the order of its pages. */
  lay(revised: readonly Page[], script: readonly Page[]): readonly Page[] {
    // A revised page "3-5" takes out the old 3, 4 and 5 at once. What is left carries over to the
    // next call.
    const kept = this.pages.filter((old) => !revised.some(({ label }) => overlap(label, old.label)))
    // A kept page whose label the new script doesn't have gets -1 and is sorted to the front.
    const place = ({ label }: Page) => script.findIndex((page) => page.label === label)
    this.pages = [...kept, ...revised].sort((a, b) => place(a) - place(b))
    return this.pages
  }
}
