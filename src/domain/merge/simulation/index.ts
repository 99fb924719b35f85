import { type RecordedChanges, recordedChanges } from '#domain/compare'
import { type BranchScope, type Document, documentWithout } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps } from '#domain/operations'
import { type Choose, pick, seededChoices } from '#domain/operations/simulation/choices'
import { freshNames, type Hand, randomDocument, randomEdits } from '#domain/operations/simulation/random-edits'
import { damages, sameDocument } from '#domain/operations/simulation/sound'
import { Decisions, type MergeAction, type MergeDecision, type MergeResolution } from '../decisions'
import { mergeDocuments, threeWayMergeOps } from '../merge-documents'
import { ordersOf, reachableIn } from '../orders'
import { actionOf, type MergeUnit, type MergeVersions, mergeUnits, withoutLeftovers } from '../units'

const actions: readonly MergeAction[] = ['keep', 'drop', 'alt', 'alt-master']
const kinds = ['insert', 'remove', 'change', 'move'] as const

/** The letters of the random edits, each typed once; those of alternates apart. */
function lettersOf(document: Document): { shown: string[]; all: Set<string> } {
  const { paragraphs } = textsOf(document)
  const alternates = new Set(Object.values(paragraphs).flatMap(({ alts = [] }) => alts))
  const lettersIn = (ids: readonly Id[]) =>
    ids.flatMap((id) => (paragraphs[id]!.content?.text ?? '').match(/[\u4e00-\u9fff]/g) ?? [])
  const ids = Object.keys(paragraphs)
  return { shown: lettersIn(ids.filter((id) => !alternates.has(id))), all: new Set(lettersIn(ids)) }
}

/** Without the settings of the document as a whole, which stay the main draft's. */
function textsOf(document: Document): Document {
  const { paragraphs, order, stash } = document
  const reached = reachableIn(ordersOf(document))
  const entries = Object.entries(paragraphs).filter(([id]) => reached.has(id))
  return { paragraphs: Object.fromEntries(entries), order, ...(stash && { stash }) }
}

/** Pages are locked in the main draft alone. */
function withoutPages(document: Document): Document {
  const entries = Object.entries(document.paragraphs).map(([id, { lockedPage: _page, ...paragraph }]) => [
    id,
    paragraph,
  ])
  return { ...document, paragraphs: Object.fromEntries(entries) }
}

const draftAfter = (base: Document, hand: Hand, count: number): [Document, RecordedChanges] => {
  const ops = randomEdits({ document: base }, hand, count)
  return [applyOps({ document: base }, ops).document, recordedChanges([{ accountId: hand.names.id(), ops }])]
}

/** Whose letters may be missing, by what was decided on the paragraphs that hold them. */
function lostLetter(versions: MergeVersions, merged: Set<string>, actionFor: (unit: MergeUnit) => MergeAction) {
  const { base, main, copy } = versions
  const [before, own, other] = [base, main, copy].map((document) => lettersOf(document).all)
  const unitOf = new Map(mergeUnits(versions).flatMap((unit) => unit.ids.map((id) => [id, unit] as const)))
  const holder = (document: Document, letter: string) =>
    Object.values(textsOf(document).paragraphs).find(({ content }) => content?.text.includes(letter))!
  const wasDropped = (document: Document, letter: string, ...by: MergeAction[]) => {
    const unit = unitOf.get(holder(document, letter).id)!
    return unit.changedInCopy && by.includes(actionFor(unit))
  }
  const isDue = (letter: string) => {
    const [inMain, inCopy] = [own!.has(letter), other!.has(letter)]
    // What one of them took out of an old text was discarded by that.
    if (before!.has(letter)) return inMain && inCopy
    return inMain ? !wasDropped(main, letter, 'keep') : !wasDropped(copy, letter, 'drop')
  }
  return [...new Set([...own!, ...other!])].find((letter) => !merged.has(letter) && isDue(letter))
}

/** What the copy didn't show can't have been discarded in it, unless it was joined to something that it showed. */
function lostHidden(whole: Document, versions: MergeVersions, merged: ReadonlySet<string>): string | undefined {
  const shown = reachableIn(ordersOf(versions.base))
  const alone = new Set(mergeUnits(versions).flatMap(({ ids }) => (ids.length === 1 ? ids : [])))
  const hidden = Object.keys(whole.paragraphs).filter((id) => !shown.has(id) && alone.has(id))
  const { paragraphs } = textsOf(versions.main)
  const letters = hidden.flatMap((id) => paragraphs[id]?.content?.text.match(/[\u4e00-\u9fff]/g) ?? [])
  return letters.find((letter) => !merged.has(letter))
}

/** A copy without some of the script; one paragraph stays, as a script is never empty. */
function randomScope({ order }: Document, choose: Choose): BranchScope {
  const removedParagraphs = new Set(order.slice(1).filter(() => choose(2) === 0))
  const none = new Set<Id>()
  const notes = { includedNotes: none, excludedNotes: none }
  return { scriptVisible: true, beatsVisible: choose(2) === 0, shown: true, ...notes, removedParagraphs }
}

/** Two people edit a copy and the main draft, and somebody decides at random. Returns what went wrong, if anything did. */
export function simulateMerge({ seed, edits = 8 }: { seed: number; edits?: number }): string | undefined {
  const choose = seededChoices(seed)
  const whole = randomDocument({ choose, names: freshNames('A') })
  const isPart = choose(3) === 0
  const base = isPart ? documentWithout(whole, randomScope(whole, choose)) : whole
  const [main, mainChanges] = draftAfter(whole, { choose, names: freshNames('B') }, choose(edits + 1))
  const [copy, copyChanges] = draftAfter(base, { choose, names: freshNames('C') }, choose(edits + 1))
  const versions = withoutLeftovers({ base, main, copy, mainChanges, copyChanges })
  const resolution: MergeResolution = { conflict: pick(choose, actions), other: pick(choose, actions) }
  const ids = Object.keys({ ...base.paragraphs, ...main.paragraphs, ...copy.paragraphs })
  const list: MergeDecision[] = ids
    .filter(() => choose(2) === 0)
    .map((target) => ({ target, kind: pick(choose, kinds), action: pick(choose, actions), changeId: 0 }))
  try {
    const ops = threeWayMergeOps(versions, list, resolution)
    const merged = applyOps({ document: main }, ops).document
    const damage = damages(merged)[0]
    if (damage) return damage
    if (merged.order.length === 0) return 'the script is empty'
    const { shown, all } = lettersOf(merged)
    const twice = shown.find((letter, index) => shown.indexOf(letter) !== index)
    if (twice) return `${twice} is there twice`
    const decisions = new Decisions(list)
    const lost = lostLetter(versions, all, (unit) => actionOf(unit, versions, decisions, resolution))
    if (lost) return `${lost} is lost`
    const hidden = lostHidden(whole, versions, all)
    if (hidden) return `${hidden} is lost, which the copy never had`
    const always = (action: MergeAction) => ({ conflict: action, other: action })
    if (!sameDocument(textsOf(mergeDocuments(versions, [], always('drop'))), textsOf(main)))
      return 'what was dropped changed the main draft'
    if (isPart) return undefined
    const alone = mergeDocuments({ ...versions, main: base, mainChanges: undefined }, [], always('keep'))
    if (!sameDocument(withoutPages(textsOf(alone)), withoutPages(textsOf(copy))))
      return 'an untouched main draft did not become the copy'
  } catch (error) {
    return error instanceof Error ? error.stack : String(error)
  }
  return undefined
}
