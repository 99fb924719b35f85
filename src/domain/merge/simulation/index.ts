import { type Choose, pick, seededChoices } from '#domain/choices'
import { recordedChanges } from '#domain/compare'
import { type BranchScope, type Document, documentWithout, type Paragraph } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'
import {
  freshNames,
  type Hand,
  looseKind,
  randomDocument,
  randomEdits,
} from '#domain/operations/simulation/random-edits'
import { damages, sameDocument } from '#domain/operations/simulation/sound'
import type { MergeAction, MergeDecision, MergeResolution } from '../decisions'
import { mergeDocuments, threeWayMergeOps } from '../merge-documents'

const actions: readonly MergeAction[] = ['keep', 'drop', 'alt', 'alt-master']
const kinds = ['insert', 'remove', 'change', 'move'] as const

/** What a reader comes upon, with all that stands in it. */
function shownIn({ paragraphs, order, stash = [] }: Document, lists: readonly ('order' | 'alts')[]): Paragraph[] {
  const read = (ids: readonly Id[]): Paragraph[] =>
    ids.flatMap((id) => [paragraphs[id]!, ...lists.flatMap((list) => read(paragraphs[id]![list] ?? []))])
  return read([...order, ...stash])
}
const allIn = (document: Document) => [
  ...shownIn(document, ['order', 'alts']),
  ...Object.values(document.paragraphs).filter(({ kind }) => kind === looseKind),
]

/** The letters of the random edits, each typed once. */
const lettersIn = ({ content }: Paragraph): string[] => content?.text.match(/[\u4e00-\u9fff]/g) ?? []

/** Without the settings of the document as a whole, which stay the main draft's. */
const textsOf = (document: Document): Document => ({
  paragraphs: Object.fromEntries(allIn(document).map((paragraph) => [paragraph.id, paragraph])),
  order: document.order,
  ...(document.stash && { stash: document.stash }),
})

/** Pages are locked in the main draft alone. */
function withoutPages(document: Document): Document {
  const entries = Object.entries(document.paragraphs).map(([id, { lockedPage: _page, ...paragraph }]) => [
    id,
    paragraph,
  ])
  return { ...document, paragraphs: Object.fromEntries(entries) }
}

/** Paragraphs between which text went over: one was cut off the other, or joined to it. */
const jointsIn = (ops: readonly ParagraphOp[]): (readonly [Id, Id])[] =>
  ops.flatMap(([kind, params]) => {
    if (kind === 'split') return [[params.id, params.secondParagraph.id] as const]
    return kind === 'merge' ? [[params.target, params.secondParagraph.id] as const] : []
  })

interface Meeting {
  base: Document
  main: Document
  copy: Document
  /** What was done in both drafts. */
  done: readonly ParagraphOp[]
  decisions: readonly MergeDecision[]
  resolution: MergeResolution
}

/**
 * A letter that nobody discarded and that is gone all the same. "keep" discards what the main draft has where the copy
 * says something else, "drop" what was written in the copy; where text went over, what was said of either side counts.
 */
function lostLetter({ base, main, copy, done, decisions, resolution }: Meeting, merged: Document): string | undefined {
  const joints = jointsIn(done)
  const together = (id: Id): Id[] => {
    const ids = new Set([id])
    for (const each of ids)
      for (const joint of joints) if (joint.includes(each)) for (const other of joint) ids.add(other)
    return [...ids]
  }
  const saysOther = (draft: Document) => (id: Id) => {
    const [before, now] = [base.paragraphs[id], draft.paragraphs[id]]
    return before?.kind !== now?.kind || !equal(before?.content, now?.content)
  }
  const wasSaid = (action: MergeAction, ids: readonly Id[]) => {
    const decided = decisions.filter(({ target }) => ids.includes(target))
    if (decided.length > 0) return decided.some((decision) => decision.action === action)
    const isConflict = ids.some(saysOther(main)) && ids.some(saysOther(copy))
    return action === (isConflict ? resolution.conflict : resolution.other)
  }
  const present = new Set(allIn(merged).flatMap(lettersIn))
  const missingOf = (draft: Document, isDiscarded: (ids: Id[]) => boolean) =>
    allIn(draft).flatMap((paragraph) => {
      const missing = lettersIn(paragraph).filter((letter) => !present.has(letter))
      return missing.length > 0 && !isDiscarded(together(paragraph.id)) ? missing : []
    })
  const old = new Set(Object.values(base.paragraphs).flatMap(lettersIn))
  return [
    ...missingOf(main, (ids) => wasSaid('keep', ids) && ids.some(saysOther(copy))),
    ...missingOf(copy, (ids) => wasSaid('drop', ids)).filter((letter) => !old.has(letter)),
  ][0]
}

/** A copy without some of the script; one paragraph stays, as a script is never empty. */
function randomScope({ order }: Document, choose: Choose): BranchScope {
  const removedParagraphs = new Set(order.slice(1).filter(() => choose(2) === 0))
  const none = new Set<Id>()
  const notes = { includedNotes: none, excludedNotes: none }
  return { scriptVisible: choose(3) > 0, beatsVisible: choose(2) === 0, shown: true, ...notes, removedParagraphs }
}

/** Two people edit a copy and the main draft, and somebody decides at random. Returns what went wrong, if anything did. */
export function simulateMerge({ seed, edits = 8 }: { seed: number; edits?: number }): string | undefined {
  const choose = seededChoices(seed)
  const whole = randomDocument({ choose, names: freshNames('A') })
  const isPart = choose(3) === 0
  const base = isPart ? documentWithout(whole, randomScope(whole, choose)) : whole
  const draftAfter = (start: Document, hand: Hand) => {
    const ops = randomEdits({ document: start }, hand, choose(edits + 1))
    const changes = recordedChanges([{ accountId: hand.names.id(), ops }])
    return { ops, changes, document: applyOps({ document: start }, ops).document }
  }
  const main = draftAfter(whole, { choose, names: freshNames('B') })
  const copy = draftAfter(base, { choose, names: freshNames('C') })
  const drafts = { base, main: main.document, copy: copy.document }
  const versions = { ...drafts, mainChanges: main.changes, copyChanges: copy.changes }
  const resolution: MergeResolution = { conflict: pick(choose, actions), other: pick(choose, actions) }
  const ids = Object.keys({ ...base.paragraphs, ...main.document.paragraphs, ...copy.document.paragraphs })
  const decisions: MergeDecision[] = ids
    .filter(() => choose(2) === 0)
    .map((target) => ({ target, kind: pick(choose, kinds), action: pick(choose, actions), changeId: 0 }))
  try {
    const ops = threeWayMergeOps(versions, decisions, resolution)
    const merged = applyOps({ document: main.document }, ops).document
    const damage = damages(merged)[0]
    if (damage) return damage
    if (merged.order.length === 0) return 'the script is empty'
    const shown = shownIn(merged, ['order']).flatMap(lettersIn)
    const twice = shown.find((letter, index) => shown.indexOf(letter) !== index)
    if (twice) return `${twice} is there twice`
    const lost = lostLetter({ ...drafts, done: [...main.ops, ...copy.ops], decisions, resolution }, merged)
    if (lost) return `${lost} is lost`
    const always = (action: MergeAction) => ({ conflict: action, other: action })
    if (!sameDocument(textsOf(mergeDocuments(versions, [], always('drop'))), textsOf(main.document)))
      return 'what was dropped changed the main draft'
    if (isPart) return undefined
    const alone = mergeDocuments({ ...versions, main: base, mainChanges: undefined }, [], always('keep'))
    if (!sameDocument(withoutPages(textsOf(alone)), withoutPages(textsOf(copy.document))))
      return 'an untouched main draft did not become the copy'
  } catch (error) {
    return error instanceof Error ? error.stack : String(error)
  }
  return undefined
}
