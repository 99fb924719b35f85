import type { Id } from '#domain/ids'
import { citedSourcesOf, sourceAlone } from './footnotes'
import { ordersOfParagraph, outerOrders } from './order-fields'
import { orderIds, paragraphsOfOrder } from './queries'
import { emptyRichText } from './rich-text'
import type { Document, OrderPath, Paragraph } from './types'

/** What of a document a branch copy holds; none for a copy that holds everything. */
export interface BranchScope {
  scriptVisible: boolean
  beatsVisible: boolean
  shown: boolean
  includedNotes: ReadonlySet<Id>
  excludedNotes: ReadonlySet<Id>
  removedParagraphs: ReadonlySet<Id>
  focusedBeat?: Id
  /** First paragraph of the focused beat's section of the script. */
  anchorParagraph?: Id
}

/** Whether somebody in a copy only knows that there is a beat. */
export const hidesBeat = (scope: BranchScope | undefined, beatId: Id): boolean =>
  scope?.beatsVisible === false && scope.focusedBeat !== beatId

/** All that some list leads to, from the document's own ones inwards. */
function reached(document: Document): Set<Id> {
  const found = new Set<Id>()
  const reach = (orders: readonly OrderPath[]) => {
    for (const order of orders) for (const id of orderIds({ document }, order)) found.add(id)
  }
  reach(outerOrders(document))
  // What is added while this runs gets its turn, too.
  for (const id of found) {
    const paragraph = document.paragraphs[id]
    if (paragraph) reach(ordersOfParagraph(paragraph))
  }
  return found
}

/** What was said to the assistant, and what it said, quotes all parts of the text and is for its writers alone. */
export function withoutTalk(document: Document): Document {
  const { aiTasks: _talk, aiRuns: _runs, outlineAssist: _advice, liveEdits: _edits, ...rest } = document
  return rest
}

/** What a paragraph of a hidden script still says: where it belongs. */
const placeFields = ['beatId', 'beatHeading', 'sceneNumber', 'lockedPage'] as const

/**
 * Where the script is hidden, its paragraphs stand there without a word, so that scenes go with their beats, and the copy
 * fits into the whole again.
 */
function withoutScript(document: Document): Document {
  const { footnotes: _below, production: _tagged, ...rest } = document
  const empty = document.order.flatMap((id): [Id, Paragraph][] => {
    const paragraph = document.paragraphs[id]
    if (!paragraph) return []
    const places = placeFields.flatMap((field) => (paragraph[field] ? [[field, paragraph[field]]] : []))
    return [[id, { id, kind: paragraph.kind, content: emptyRichText, ...Object.fromEntries(places) }]]
  })
  return { ...rest, paragraphs: { ...document.paragraphs, ...Object.fromEntries(empty) } }
}

/** The document cut down to a branch copy's scope: what it leaves out can't be read in it by anybody. */
export function documentWithout(whole: Document, scope: BranchScope): Document {
  const { scriptVisible, beatsVisible, excludedNotes, removedParagraphs } = scope
  const document = scriptVisible ? whole : withoutScript(whole)
  const removes = excludedNotes.size > 0 || removedParagraphs.size > 0
  const { stash, outline, actNames, ...rest } = withoutTalk(document)
  const left = (ids: readonly Id[] = []) => ids.filter((id) => !removedParagraphs.has(id))
  const lists = (record: object) =>
    Object.fromEntries(Object.entries(record).map(([list, ids]) => [list, left(ids as readonly Id[])]))
  const cut: Document = {
    ...rest,
    ...(stash && scriptVisible && beatsVisible && !removes && { stash }),
    order: left(document.order),
    ...(document.notes && { notes: left(document.notes).filter((id) => !excludedNotes.has(id)) }),
    ...(document.footnotes && { footnotes: left(document.footnotes) }),
    ...(document.production && { production: lists(document.production) }),
    ...(actNames !== undefined && beatsVisible && { actNames }),
    ...(outline && { outline: { ...lists(outline), ...(!beatsVisible && { beats: [] }) } }),
  }
  const held = reached(cut)
  const cited = new Set(paragraphsOfOrder({ document: cut }, ['document', 'footnotes']).flatMap(citedSourcesOf))
  // Scenes go on naming a hidden beat, and footnotes a hidden source; what is written on them stays behind.
  const shown = (paragraph: Paragraph): Paragraph[] => {
    const { id, kind } = paragraph
    if (cited.has(id) && !held.has(id)) return [sourceAlone(paragraph)]
    if (removedParagraphs.has(id)) return []
    if (held.has(id) || id === scope.focusedBeat) return [paragraph]
    return kind === 'outline/beat' ? [{ id, kind }] : []
  }
  const paragraphs = Object.values(document.paragraphs).flatMap(shown)
  return { ...cut, paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])) }
}
