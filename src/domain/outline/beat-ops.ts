import {
  childOrder,
  type DocumentState,
  emptyRichText,
  mainOrder,
  newParagraph,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  paragraphsOfOrder,
  previousInList,
  richtextKeys,
} from '#domain/document'
import { stashOrder, stashParagraphsOps } from '#domain/edits'
import type { Id } from '#domain/ids'
import { arriveOnPages, handOver, leavePagesOps, type ParagraphOp } from '#domain/operations'
import { actOps } from './acts'
import { type BeatPlace, putBeat, takeBeat } from './beat-place'
import { beatOrder, beatSection, beatStarts } from './beat-starts'
import { allBeats, type Board, placedBeats, readBoard } from './board'

/*
 * What is done to a beat happens on the board and in the script at once, in one list of operations. A beat that comes
 * into the story brings a heading, one that moves takes its scenes along, and one that leaves puts them into the stash,
 * where they wait for it.
 */

export const newBeat = (fields: Partial<Paragraph> & { withId?: Id } = {}): Paragraph =>
  newParagraph('outline/beat', { title: emptyRichText, ...fields })

const setBeat = ({ id }: Pick<Paragraph, 'id'>, old: string | undefined, beatId: string | undefined): ParagraphOp => [
  'set-fields',
  { id, old: { beatId: old }, new: { beatId } },
]

/** Puts a beat into the list of all where the board has it, or moves it there. */
function listOps(state: DocumentState, beat: Paragraph, board: Board): ParagraphOp[] {
  const ids = orderIds(state, beatOrder)
  const all = allBeats(board)
  // A copy of a part names beats that it doesn't hold.
  const after = all.slice(0, all.indexOf(beat.id)).findLast((id) => ids.includes(id))
  if (!paragraphById(state, beat.id)) {
    const actId = board.acts.find(({ beats }) => beats.includes(beat.id))?.id
    const paragraphs = [{ ...beat, ...(actId && { actId }) }]
    return [['insert-paragraphs-after', { orderPath: beatOrder, ...(after && { after }), paragraphs }]]
  }
  if (previousInList(ids, beat.id) === after) return []
  const place = { fromPath: beatOrder, toPath: beatOrder, ...(after && { toAfter: after }) }
  return [['paragraphs/move', { ids: [beat.id], ...place }]]
}

const isBlank = (paragraph: Paragraph) =>
  !paragraph.imageKey &&
  !paragraph.imageSource &&
  !paragraph.omitted &&
  richtextKeys(paragraph).every((field) => !paragraphPlainText(paragraph, field).trim())

/** Nothing is written there yet, so that nobody misses it. */
const isUnwritten = (section: readonly Paragraph[]) => section.every(isBlank)

/** What in the stash waits for a beat: the scenes that it had when it left the script. */
const waitingScenes = (state: DocumentState, beatId: Id): Paragraph | undefined =>
  paragraphsOfOrder(state, stashOrder).find(
    (item) => !item.omitted && paragraphsOfOrder(state, childOrder(item.id))[0]?.beatId === beatId,
  )

/** The paragraph behind which the script goes on with a beat; nothing at the front. */
function placeInScript(state: DocumentState, beatId: Id, board: Board): Id | undefined {
  const story = placedBeats(board)
  const before = previousInList(story, beatId)
  if (before) return beatSection(state, before).ids.at(-1)
  const next = story[story.indexOf(beatId) + 1]
  const order = orderIds(state)
  return next ? previousInList(order, beatStarts(state).get(next)!) : order.at(-1)
}

/** What follows a section takes over the locked pages that began in it. */
function handPagesOver(state: DocumentState, section: readonly Paragraph[]): ParagraphOp[] {
  const order = orderIds(state)
  const next = paragraphById(state, order[order.indexOf(section.at(-1)!.id) + 1])
  const left = section.map(({ beatId: _beat, ...paragraph }) => paragraph)
  return handOver(left, next, mainOrder)
}

const removeOps = (state: DocumentState, section: readonly Paragraph[]): ParagraphOp[] => [
  ...handPagesOver(state, section),
  ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: section }],
]

function leaveScript(state: DocumentState, beat: Paragraph): ParagraphOp[] {
  const { ids } = beatSection(state, beat.id)
  const section = paragraphsOfOrder(state, mainOrder, ids)
  const [first] = section
  if (!first) return []
  const isAll = ids.length === orderIds(state).length
  if (isUnwritten(section)) return isAll ? [setBeat(first, beat.id, undefined)] : removeOps(state, section)
  const name = paragraphPlainText(beat, 'title').trim()
  const [, ops] = stashParagraphsOps(state, { beatIds: [beat.id], ...(name && { name }) }, { ids })
  const blank = newParagraph(first.kind)
  return isAll
    ? [...ops, ['insert-paragraphs-after', { orderPath: mainOrder, paragraphs: [blank] }]]
    : [...handPagesOver(state, section), ...ops]
}

/** In prose a new heading stands on the level of the one before it. */
function headingKind(state: DocumentState, before: Id | undefined): string {
  if (state.document?.format?.defaultKind !== 'general') return 'scene'
  const kind = before && paragraphById(state, beatStarts(state).get(before))?.kind
  return kind?.startsWith('heading-') ? kind : 'heading-1'
}

const beginsScene = (paragraph: Paragraph) =>
  (paragraph.kind === 'scene' || paragraph.kind.startsWith('heading-')) && !isBlank(paragraph)

function enterScript(state: DocumentState, beat: Paragraph, board: Board): ParagraphOp[] {
  const after = placeInScript(state, beat.id, board)
  const waiting = waitingScenes(state, beat.id)
  if (waiting) {
    const fromPath = childOrder(waiting.id)
    const ids = orderIds(state, fromPath)
    return [
      ...arriveOnPages(paragraphsOfOrder(state, fromPath), paragraphsOfOrder(state), after),
      ['paragraphs/move', { ids, fromPath, toPath: mainOrder, ...(after && { toAfter: after }) }],
      ['remove-paragraphs-after', { orderPath: stashOrder, paragraphs: [waiting] }],
    ]
  }
  // The line that a new script waits with is the first beat's; that of a book is its title.
  const [first, second] = paragraphsOfOrder(state)
  if (first && !second && isBlank(first) && !first.beatId && first.kind !== 'title')
    return [setBeat(first, undefined, beat.id)]
  // In a script that was written without a plan the story begins where its first scene does.
  const scene = placedBeats(readBoard(state)).length === 0 && paragraphsOfOrder(state).find(beginsScene)
  if (scene) return [setBeat(scene, undefined, beat.id)]
  const heading = newParagraph(headingKind(state, previousInList(placedBeats(board), beat.id)), {
    beatId: beat.id,
    beatHeading: true,
  })
  return [['insert-paragraphs-after', { orderPath: mainOrder, ...(after && { after }), paragraphs: [heading] }]]
}

function moveInScript(state: DocumentState, beatId: Id, board: Board): ParagraphOp[] {
  const before = placedBeats(readBoard(state))
  const now = placedBeats(board)
  if (before.every((id, index) => now[index] === id)) return []
  const { ids } = beatSection(state, beatId)
  const toAfter = placeInScript(state, beatId, board)
  return [
    ...leavePagesOps(state, ids),
    ['paragraphs/move', { ids, fromPath: mainOrder, toPath: mainOrder, ...(toAfter && { toAfter }) }],
  ]
}

/** Brings a beat to a place on the board and in the script; one that doesn't exist yet is made there. */
export function placeBeatOps(state: DocumentState, beat: Paragraph, place: BeatPlace): ParagraphOp[] {
  const before = readBoard(state)
  const board = putBeat(before, beat.id, place)
  const wasPlaced = placedBeats(before).includes(beat.id)
  const isPlaced = placedBeats(board).includes(beat.id)
  return [
    ...listOps(state, beat, board),
    ...actOps(state, board.acts),
    ...(wasPlaced && isPlaced ? moveInScript(state, beat.id, board) : []),
    ...(wasPlaced && !isPlaced ? leaveScript(state, beat) : []),
    ...(!wasPlaced && isPlaced ? enterScript(state, beat, board) : []),
  ]
}

/** Beats that go beside a scene with their paragraphs belong to the act of that scene. */
export function joinActOps(
  state: DocumentState,
  ids: readonly Id[],
  sceneId: Id,
  side: 'before' | 'after',
): ParagraphOp[] {
  const order = orderIds(state)
  const place = order.indexOf(sceneId)
  const starts = [...beatStarts(state)]
  const [neighbour, start] = starts.findLast(([, id]) => order.indexOf(id) <= place) ?? []
  const moved = starts.flatMap(([beatId, id]) => (ids.includes(id) ? beatId : []))
  const beside = neighbour ?? starts[0]?.[0]
  if (!beside || moved.length === 0 || moved.includes(beside)) return []
  const isBefore = !neighbour || (side === 'before' && start === sceneId)
  const board = moved.reduce(
    (before, id, index) =>
      putBeat(
        before,
        id,
        index > 0 ? { afterId: moved[index - 1]! } : isBefore ? { beforeId: beside } : { afterId: beside },
      ),
    readBoard(state),
  )
  return actOps(state, board.acts)
}

/** A beat begins at this paragraph from now on; the text stays where it is. The one that began there has no place then. */
export function connectBeatOps(state: DocumentState, beat: Paragraph, paragraphId: Id): ParagraphOp[] {
  const paragraph = paragraphById(state, paragraphId)
  const order = orderIds(state)
  if (!paragraph || !order.includes(paragraphId) || paragraph.beatId === beat.id) return []
  const starts = beatStarts(state)
  const board = readBoard(state)
  const place = order.indexOf(paragraphId)
  const others = [...starts].filter(([id]) => id !== beat.id)
  const earlier = others.findLast(([, start]) => order.indexOf(start) < place)
  const later = others.find(([, start]) => order.indexOf(start) >= place)
  const beside = earlier ? { afterId: earlier[0] } : later ? { beforeId: later[0] } : ({ end: true } as const)
  const displaced = paragraph.beatId && starts.get(paragraph.beatId) === paragraphId ? paragraph.beatId : undefined
  const put = putBeat(board, beat.id, displaced ? { beforeId: displaced } : beside)
  const next = displaced ? putBeat(put, displaced, { inbox: true }) : put
  const old = paragraphsOfOrder(state, mainOrder, beatSection(state, beat.id).ids)
  const isLeft = old.length > 0 && (old.includes(paragraph) || !isUnwritten(old))
  return [
    ...listOps(state, beat, next),
    ...actOps(state, next.acts),
    ...(isLeft ? [setBeat(old[0]!, beat.id, undefined)] : []),
    ...(old.length > 0 && !isLeft ? removeOps(state, old) : []),
    setBeat(paragraph, paragraph.beatId, beat.id),
  ]
}

/** The beat goes to the inbox, its scenes stay in the script. */
export function disconnectBeatOps(state: DocumentState, beatId: Id): ParagraphOp[] {
  const start = paragraphById(state, beatStarts(state).get(beatId))
  return start
    ? [...actOps(state, putBeat(readBoard(state), beatId, { inbox: true }).acts), setBeat(start, beatId, undefined)]
    : []
}

/** The beat goes for good, and with it a heading that nobody has written in. Scenes stay in the script. */
export function deleteBeatOps(state: DocumentState, beatId: Id): ParagraphOp[] {
  const beat = paragraphById(state, beatId)
  if (!beat) return []
  const { document } = state
  const section = paragraphsOfOrder(state, mainOrder, beatSection(state, beatId).ids)
  const isRemoved = section.length > 0 && section.length < orderIds(state).length && isUnwritten(section)
  const others = Object.values(document?.paragraphs ?? {}).filter(
    (paragraph) => paragraph.beatId === beatId && !(isRemoved && section.includes(paragraph)),
  )
  return [
    ...actOps(state, takeBeat(readBoard(state), beatId).acts),
    ...(isRemoved ? removeOps(state, section) : []),
    ...others.map((paragraph) => setBeat(paragraph, beatId, undefined)),
    ['remove-paragraphs-after', { orderPath: beatOrder, paragraphs: [beat] }],
  ]
}
