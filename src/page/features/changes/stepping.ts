/*
 * Lists the changes in what is open and steps through them, round both ends. The list is kept in
 * ui.changeList together with the document it was made from and serves again as long as that very
 * document is open. A step moves the index and then scrolls to a paragraph where the change can be
 * seen.
 */
import { changeGroups, markDocumentChanges, markedKind } from '#domain/compare'
import { type Document, type Paragraph, textsOf } from '#domain/document'
import { type AppDb, defineEvents, type EventContext, event, set } from '#page/core'
import type { ListedChange } from './types'

/** What somebody called revised is a change, too. */
const changedKind = (paragraph: Paragraph) =>
  markedKind(paragraph) ??
  (textsOf(paragraph).some(({ ranges }) => ranges?.some(({ attrs }) => attrs['revised-mark'])) ? 'change' : undefined)

/** The changes of a marked document, each with a paragraph that is on the sheet. */
function listedChanges(marked: Document, shown: Document): ListedChange[] {
  const places = new Map(marked.order.map((id, index) => [id, index]))
  const isShown = new Set(shown.order)
  return changeGroups(marked, { kindOf: changedKind }).flatMap((group) => {
    if (group.kind === 'move') return []
    const [first] = group.paragraphIds
    // A deleted paragraph isn't on the sheet, so the nearest shown one before it stands in. With
    // A, B, C marked and B gone, B's change is at A; were A gone, its change would be at B, the
    // first one shown. With nothing shown the change is left out.
    const at = isShown.has(first)
      ? first
      : (marked.order.slice(0, places.get(first)).findLast((id) => isShown.has(id)) ?? shown.order[0])
    return at === undefined ? [] : [{ ...group, at }]
  })
}

/** The changes of what is open, in its order. Those of a draft are counted when somebody asks. */
function changesOf({ db, read }: EventContext): readonly ListedChange[] {
  const { document, ui } = db
  if (!document) return []
  if (ui.changeList?.document === document) return ui.changeList.changes
  // A version view holds a document that is marked already, so it serves as both; a draft has to
  // be marked against its base first.
  if (ui.versionView) return listedChanges(document, document)
  const baseId = read('tracking-base-id')
  const base = baseId === undefined ? undefined : db.snapshots?.[baseId]?.document
  return base ? listedChanges(markDocumentChanges(base, document), document) : []
}

const list = ({ document }: AppDb, changes: readonly ListedChange[], index: number) =>
  set(['ui', 'changeList'], { document, changes, index })

export const events = defineEvents({
  'count-changes': (context) => {
    const { db } = context
    const changes = changesOf(context)
    // Counting keeps the place but not beyond the end: index 5 in a list that has shrunk to 3
    // becomes 2. Without a list it's -1, meaning none was gone to.
    return { dbUpdates: [list(db, changes, Math.min(db.ui.changeList?.index ?? -1, changes.length - 1))] }
  },
  'step-change': (context, { backwards = false }) => {
    const { db } = context
    const changes = changesOf(context)
    if (changes.length === 0) return { dbUpdates: [list(db, changes, -1)] }
    const index = Math.min(db.ui.changeList?.index ?? -1, changes.length - 1)
    // With 3 changes, forwards from 2 gives 0 and backwards from 0 gives 2. From -1, forwards
    // starts at 0 and backwards at 2.
    const next = backwards ? (index <= 0 ? changes.length : index) - 1 : (index + 1) % changes.length
    return {
      dbUpdates: [list(db, changes, next)],
      dispatchAfter: [event('scroll-to-paragraph', { paragraphId: changes[next]!.at, block: 'nearest' })],
    }
  },
})
