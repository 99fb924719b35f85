/*
 * Works out what is marked as changed, whose change it is and in which colour. `shownBase` yields
 * the version a draft is compared with; from there `paragraph-mark` judges the paragraph as a
 * whole, and `marked-text` and `text-changes` find the parts of its text. Without a base, marks
 * come from attributes in the text or from flags that an older version carries. Owners combine
 * recent edits in the ui state with the stored change record. Everything is derived by
 * subscriptions, and two of them remember their last result so that typing doesn't repeat costly
 * comparisons.
 */
import {
  changeGroups,
  cutAlike,
  followerOf,
  goneBefore,
  markedText,
  missesNext,
  movedWithin,
  type ShownChange,
  shownChanges,
  standsIn,
} from '#domain/compare'
import {
  type Document,
  isRevisionColor,
  type Paragraph,
  type RichText,
  richTextOf,
  richtextKeys,
  textsOf,
} from '#domain/document'
import { equal } from '#domain/equal'
import { revisionInWork } from '#domain/history'
import type { Id } from '#domain/ids'
import { at, defineSubscriptions, type Subscribe, setting } from '#page/core'
import type { TextDecoration } from '#page/editor'
import type { MarkSettings, ParagraphMark } from './types'

const usual: MarkSettings = {}
const noChanges: readonly TextDecoration[] = []
/**
 * A shared empty set keeps its identity between reads. `moved-ids` compares its sources by
 * identity, so a fresh set each time would defeat its memory.
 */
const noIds: ReadonlySet<Id> = new Set()

/**
 * The value is a revision colour, an account id or the word `owner`, so callers have to tell these
 * apart. Only the first such range of a text counts.
 */
const revisedBy = (text: RichText | undefined): unknown =>
  text?.ranges?.find(({ attrs }) => attrs['revised-mark'])?.attrs['revised-mark']

/**
 * A text marked as revised counts as different even when its wording is the same as before.
 */
const hasOtherText = (before: Paragraph, now: Paragraph) =>
  richtextKeys(now).some((field) => {
    const text = richTextOf(now, field)
    return richTextOf(before, field)?.text !== text?.text || revisedBy(text) !== undefined
  })

interface OwnedChange extends Pick<ShownChange, 'start' | 'end' | 'kind' | 'filed'> {
  owner: Id | undefined
}

/** Who wrote which part of a text while changes were marked. */
const writersIn = ({ ranges = [] }: RichText): OwnedChange[] =>
  ranges.flatMap(({ start, end, attrs }) =>
    attrs['by'] ? [{ start, end, kind: 'ins', owner: attrs['by'] as Id }] : [],
  )

/** What changed in a text, and by whom; of a new paragraph all that is known to be somebody's. */
export function ownedChanges(text: RichText, { ins, del, owner }: ParagraphMark): OwnedChange[] {
  // A deleted paragraph is one change over its whole length. A new one isn't compared at all and
  // gives just the ranges with a known writer. Elsewhere the placeholder `owner` is replaced by
  // the paragraph's owner, so with a mark owned by `samuel` it becomes `samuel`.
  if (del) return [{ start: 0, end: text.text.length, kind: 'del', owner }]
  if (ins) return writersIn(text)
  return shownChanges(text).flatMap((change) =>
    change.kind ? [{ ...change, owner: change.owner === 'owner' ? owner : change.owner }] : [],
  )
}

/** Whose change it is, and of which revision. */
function sourceOf(subscribe: Subscribe, id: Id): Pick<ParagraphMark, 'owner' | 'revision'> {
  const record = subscribe('change-record')?.paragraphChanges[id]
  const lately = subscribe('change-author', id)
  // Whoever marks a text as revised hasn't written in it.
  const paragraph = subscribe('paragraph-by-id', id)
  // The same attribute may hold a colour, which names nobody, so colours are dropped before it is
  // taken for an account. The word `owner` stands for the owner of the script.
  const reviser = paragraph && textsOf(paragraph).map(revisedBy).find(Boolean)
  const account = isRevisionColor(reviser) ? undefined : (reviser as Id | undefined)
  const owner = account === 'owner' ? subscribe('current-script')?.ownerId : account
  // A recent edit outranks the record, and the record outranks the reviser. The recorded revision
  // is skipped when there is a recent author, because that edit belongs to the revision now in
  // work.
  return {
    owner: lately ?? record?.owner ?? owner,
    revision: (lately === undefined ? record?.revision : undefined) ?? subscribe('current-revision-color'),
  }
}

/** A new paragraph is whoever's who began it; others have their own words in it. */
function begunBy(paragraph: Paragraph): Pick<ParagraphMark, 'owner'> | undefined {
  // The first range with a writer decides. If there is none, the result is undefined and the owner
  // found by `sourceOf` stays.
  const [words] = textsOf(paragraph).flatMap(writersIn)
  return words && { owner: words.owner }
}

/** A paragraph of the open draft, against the version since which changes are marked. */
function draftMark(subscribe: Subscribe, id: Id, base: Document): ParagraphMark | undefined {
  const before = base.paragraphs[id]
  const now = subscribe('paragraph-by-id', id)
  if (!now) return undefined
  const order = subscribe('order-ids') ?? []
  // A scene that was omitted was there all the while, in the stash.
  const isNew = (other: Id) => !base.paragraphs[other] || (standsIn(order, other) && !standsIn(base.order, other))
  const ins = isNew(id)
  // What is missing at the top of a locked page is marked there.
  const opensPage = !ins && now.lockedPage !== undefined
  // The same object needs no comparison of texts. The second half applies to a paragraph that
  // opens a locked page: it counts as changed if one of the paragraphs gone before it had a locked
  // page too.
  const changed =
    (before !== undefined && before !== now && hasOtherText(before, now)) ||
    (opensPage && goneBefore(base, id, (other) => standsIn(order, other)).some(({ lockedPage }) => lockedPage))
  const moved = !ins && subscribe('moved-ids').has(id)
  // Compares who follows the paragraph in the base and who follows it now. With a, b, c, d in the
  // base and a, b, d now, `b` had `c` and has `d`, so `c` may be missing here. A next paragraph
  // that is new or moved is passed on as such, because it may stand in the place of what is gone.
  const [gone, next] = [followerOf(base, id), followerOf({ order }, id)]
  const deletionFollows =
    gone !== next &&
    !moved &&
    missesNext(
      base.paragraphs[gone ?? ''],
      subscribe('paragraph-by-id', next ?? ''),
      next !== undefined && (isNew(next) || subscribe('moved-ids').has(next)),
    )
  // `begunBy` is spread last so that the writer of a new paragraph's first words wins over the
  // owner from `sourceOf`.
  return ins || changed || moved || deletionFollows
    ? { ins, changed, moved, deletionFollows, ...sourceOf(subscribe, id), ...(ins && begunBy(now)) }
    : undefined
}

/** Text that came from another program with the revision in which it was written. */
function filedMark(subscribe: Subscribe, id: Id): ParagraphMark | undefined {
  // Colouring `none` also reaches this point, because `shownBase` gives no base then, so it has to
  // be ruled out again.
  if (subscribe('topic')[0] !== 'drafts' || subscribe('mark-coloring') === 'none') return undefined
  const paragraph = subscribe('paragraph-by-id', id)
  const filed = paragraph && richtextKeys(paragraph).map((field) => revisedBy(richTextOf(paragraph, field)))
  const color = filed?.find(isRevisionColor)
  return color && { changed: true, filed: color }
}

/** A paragraph of an older version brings its marks. */
function versionMark(subscribe: Subscribe, id: Id): ParagraphMark | undefined {
  // The flags lie on the paragraph itself. Moved in and moved out fold into one `moved`, and a
  // paragraph that isn't found gives no mark.
  const { ins, del, moved, movedIn, movedOut, changed, deletionFollows } = (subscribe('paragraph-by-id', id) ??
    {}) as Partial<Paragraph>
  const hasMoved = !!(moved || movedIn || movedOut)
  return ins || del || hasMoved || changed || deletionFollows
    ? {
        ins: !!ins,
        del: !!del,
        moved: hasMoved,
        changed: !!changed,
        deletionFollows: !!deletionFollows,
        ...sourceOf(subscribe, id),
      }
    : undefined
}

/** The version since which the open draft shows its changes to this writer. */
const shownBase = (subscribe: Subscribe): Document | undefined => {
  // Undefined stands both for a draft without a base and for marks switched off; callers treat the
  // two alike and compare nothing.
  const id = subscribe('tracking-base-id')
  return id === undefined || subscribe('mark-coloring') === 'none' ? undefined : subscribe('base-document', id)
}

/**
 * In each entry the outer function takes the parameters and the inner one reads the state. What an
 * entry remembers is held in the outer function, so results for different parameters don't mix. In
 * `can-revert?`, a draft without information counts as not merged.
 */
export const subscriptions = defineSubscriptions({
  'can-revert?': () => (subscribe) =>
    subscribe('script-editor-role?') &&
    subscribe('online?') &&
    subscribe('draft-info', subscribe('current-draft-id') ?? '')?.mergedAt === undefined,
  'revert-mode?': () => (subscribe) =>
    subscribe('topic')[0] === 'snapshots/compare-current' && subscribe('draft-ready?') && subscribe('can-revert?'),
  'revert-asked': () => at('ui', 'revertAsked', 'first'),
  'tracking-base-id': () => (subscribe) =>
    subscribe('topic')[0] === 'drafts' ? subscribe('current-draft')?.trackingBaseId : undefined,
  'snapshot-document': (snapshotId) => at('snapshots', snapshotId, 'document'),
  'base-document': (snapshotId) => {
    let known: { stored: Document; order: readonly Id[]; pieces: readonly Id[]; base: Document } | undefined
    return (subscribe) => {
      const stored = subscribe('snapshot-document', snapshotId)
      const document = subscribe('document')
      if (!stored || !document) return stored
      const { order } = document
      // Editing text leaves `order` the same object, so the base isn't cut again with each
      // keystroke.
      if (known?.stored === stored && known.order === order) return known.base
      // Where it was cut doesn't depend on what is written there later.
      const pieces = order.filter((id) => document.paragraphs[id]?.splitFrom && !stored.paragraphs[id])
      // A new order with the same cut pieces keeps the old base object. That matters because
      // `moved-ids` compares the base by identity. For example, a paragraph `half` split from `b`
      // and absent from the stored version makes the pieces `['half']`, and moving others around
      // doesn't change that.
      const isSame = known?.stored === stored && equal(known.pieces, pieces)
      known = { stored, order, pieces, base: isSame ? known!.base : cutAlike(stored, document) }
      return known.base
    }
  },
  'change-author': (paragraphId) => at('ui', 'changeAuthors', paragraphId),
  'placed-lately': () => at('ui', 'placedLately'),
  'moved-ids': () => {
    let known: { sources: readonly unknown[]; moved: ReadonlySet<Id> } | undefined
    return (subscribe) => {
      const recorded = subscribe('change-record')?.moved ?? noIds
      const lately = subscribe('placed-lately') ?? noIds
      const base = shownBase(subscribe)
      const order = subscribe('order-ids')
      // Moves are never guessed from the order alone: unless something was recorded or placed
      // lately, nothing has moved.
      if (recorded.size + lately.size === 0 || !base || !order) return noIds
      const sources = [recorded, lately, base, order]
      if (!known || sources.some((source, index) => source !== known!.sources[index])) {
        // What was cut and came back to its place is where it was.
        const placed = new Set([...recorded, ...lately])
        const moved = movedWithin(base.order, order, placed)
        // Kept to the placed ids, so a neighbour that was merely passed over isn't reported as
        // moved.
        known = { sources, moved: new Set([...moved].filter((id) => placed.has(id))) }
      }
      return known.moved
    }
  },
  'change-record': () => (subscribe) =>
    subscribe('topic')[0] === 'drafts' ? subscribe('current-draft')?.changeRecord : subscribe('version-view')?.changes,
  'mark-settings': () => (subscribe) => {
    const draftId = subscribe('current-draft-id') ?? ''
    return subscribe('user-setting', setting('drafts', draftId, 'changeMarks')) ?? usual
  },
  'mark-coloring': () => (subscribe) => {
    // Without a stored setting, drafts are coloured by author and older versions by type.
    const { colorMode = 'by-author', versionColorMode = 'by-type' } = subscribe('mark-settings')
    return subscribe('topic')[0] === 'drafts' ? colorMode : versionColorMode
  },
  'current-revision-color': () => (subscribe) => {
    const draftId = subscribe('current-draft-id')
    const snapshots = draftId === undefined ? [] : subscribe('draft-snapshots', draftId)
    return revisionInWork(subscribe('revision-order'), snapshots)?.color
  },
  'paragraph-mark': (paragraphId) => (subscribe) => {
    // A base wins over the rest. Otherwise a version view with an older side uses the flags it
    // carries, and what remains can only have marks that came with the text.
    const base = shownBase(subscribe)
    if (base) return draftMark(subscribe, paragraphId, base)
    return subscribe('version-view')?.olderId === undefined
      ? filedMark(subscribe, paragraphId)
      : versionMark(subscribe, paragraphId)
  },
  'marked-text':
    (paragraphId, field = 'content') =>
    (subscribe) => {
      const text = subscribe('paragraph-text', paragraphId, field)
      const base = shownBase(subscribe)
      if (!text || !base) return text
      const before = base.paragraphs[paragraphId]
      const old = before && richTextOf(before, field)
      // Unchanged text is returned as it is, with any ranges it brought along. Deletions are left
      // out of the comparison so that offsets fit the text on the page: `The old tide turns.`
      // against `The tide turns.` marks just the added word.
      return old && old.text !== text.text ? markedText(old, text, { noDeletions: true }) : text
    },
  'text-changes':
    (paragraphId, field = 'content') =>
    (subscribe) => {
      const text = subscribe('marked-text', paragraphId, field)
      const mark = text && subscribe('paragraph-mark', paragraphId)
      if (!mark) return noChanges
      const here = subscribe('current-change?', paragraphId) ? ' current-change' : ''
      // In a new paragraph the words of its own writer get no highlight; only what others wrote
      // into it stands out.
      const changes = ownedChanges(text, mark).filter(({ owner }) => !mark.ins || owner !== mark.owner)
      return changes.map(({ start, end, kind, owner, filed }) => ({
        start,
        end,
        className: `changemark-${kind} ${subscribe('change-color', { ...mark, owner, filed })}${here}`,
        ...((kind === 'ins' || kind === 'del') && { tag: kind }),
        grows: true,
      }))
    },
  'deletions-base': () => (subscribe) =>
    subscribe('mark-settings').showDeletions && subscribe('topic')[0] === 'drafts' && !subscribe('narrow-screen?')
      ? shownBase(subscribe)
      : undefined,
  'deletion-class': (paragraphId) => (subscribe) => {
    // Without a mark, owner and revision are undefined, and `change-color` falls back to `by-kind`
    // unless all marks are blue.
    const { owner, revision } = subscribe('paragraph-mark', paragraphId) ?? {}
    return `changemark-del ${subscribe('change-color', { owner, revision })}`
  },
  'change-list': () => at('ui', 'changeList'),
  'shown-changes': () => (subscribe) => {
    const document = subscribe('document')
    const isMarked = subscribe('version-view')?.olderId !== undefined
    // Moves are left out, so no change begins at a paragraph that was merely moved.
    return document && isMarked ? changeGroups(document).filter(({ kind }) => kind !== 'move') : []
  },
  'begins-change?': (paragraphId) => (subscribe) =>
    subscribe('shown-changes').some(({ paragraphIds }) => paragraphIds[0] === paragraphId),
  'stars-shown?': () => (subscribe) => {
    const [kind] = subscribe('topic')
    const isMarked = kind === 'drafts' || kind === 'revisions'
    const areWanted = subscribe('mark-coloring') !== 'none' && subscribe('mark-settings').hideStars !== true
    return isMarked && areWanted && !subscribe('prose-edition?')
  },
  'names-writer?': (paragraphId) => (subscribe) => {
    const ids = subscribe('order-ids') ?? []
    // For the first paragraph the index is -1, and for one not in the order -2. Both give
    // undefined, so the writer is named if there is one.
    const before = ids[ids.indexOf(paragraphId) - 1]
    const owner = subscribe('paragraph-mark', paragraphId)?.owner
    return owner !== undefined && (before === undefined || subscribe('paragraph-mark', before)?.owner !== owner)
  },
  'current-change?': (paragraphId) => (subscribe) => {
    const { changes, index } = subscribe('change-list') ?? {}
    // Without a list or an index the lookup at -1 finds nothing, and the answer is false.
    return changes?.[index ?? -1]?.paragraphIds.includes(paragraphId) === true
  },
  'change-color':
    ({ owner, revision, filed }) =>
    (subscribe) => {
      // The order of these tests is the precedence. Blue overrides everything, then a colour that
      // came with the text, whatever the colouring. Revision and author count only when known: by
      // author with no owner ends in `by-kind`.
      const coloring = subscribe('mark-coloring')
      if (coloring === 'by-blue') return 'by-who collab-blue'
      if (filed) return `by-hue hue-${filed}`
      if (coloring === 'by-revision' && revision) return `by-hue hue-${revision}`
      return coloring === 'by-author' && owner !== undefined
        ? `by-who collab-${subscribe('collaborator-color', owner)}`
        : 'by-kind'
    },
})
