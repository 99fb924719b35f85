import { orderIds, paragraphById } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { followPlace, isRecorded, opParagraphIds, type ParagraphOp, type PlaceInText } from '#domain/operations'
import { type AppDb, type AppEvent, defineEffects, defineEvents, dissoc, event, type System, set } from '#page/core'
import { mayHoldBack } from '#page/sync'
import type { SelectionRequest } from '../fields/content'
import type { FieldPlace } from '../fields/registry'
import { fieldOfPlace, type TextPlace } from './block-selection'
import { focusPlace, placeOfCaret } from './focus'
import { noteTaken } from './taken-text'

declare module '#page/core' {
  interface Events {
    'composing-changed': { paragraphId?: Id }
    /** Others moved the text that the writer is in: this is where both ends of what is selected stand now. */
    'follow-moved-text': {
      anchor?: PlaceInText
      head?: PlaceInText
      /** Where the caret stood in a paragraph that is gone. */
      left?: PlaceInText
    }
  }
  interface UiState {
    /** A paragraph that comes back gets its caret back, if that still waits where it went. */
    leftPlace?: { place: PlaceInText; waitsAt: TextPlace }
  }
  interface Effects {
    carryCaret: { from: FieldPlace; to: FieldPlace; selection: SelectionRequest }
  }
}

const bringsOthersEdits: ReadonlySet<AppEvent[0]> = new Set(['ops-ack', 'topic-joined', 'remote-ops-message'])

/** What others did may take the writer's paragraph away: what was typed there must be in the document before. */
export function bringTyped(system: System, [name]: AppEvent): void {
  if (!bringsOthersEdits.has(name)) return
  const { fields } = system.components
  if (mayHoldBack(system.db, Date.now())) fields.flush()
  else fields.bringAll()
  system.bringForward(fields.typedEdits)
}

/** Both ends of what the writer has selected, whether in one text or over several. */
function selectionEnds(db: AppDb): [anchor: PlaceInText, head: PlaceInText] | undefined {
  const { focusState, blockSelection } = db.ui
  const caret = placeOfCaret(db)
  if (!focusState || !caret) return undefined
  const inField = (place: TextPlace): PlaceInText => ({
    ...place,
    field: fieldOfPlace(paragraphById(db, place.paragraphId), place),
  })
  return blockSelection?.active
    ? [inField(blockSelection.anchor), inField(blockSelection.head)]
    : [inField(caret), inField({ ...caret, offset: caret.offset + focusState.length })]
}

const removesParagraph = (op: ParagraphOp, id: Id) =>
  op[0] === 'remove-paragraphs-after' && !op[1].orderOnly && op[1].paragraphs.some((paragraph) => paragraph.id === id)

/** Where a place was just before its paragraph was removed for good. */
function placeLeft(ops: readonly ParagraphOp[], place: PlaceInText, now: AppDb): PlaceInText | undefined {
  if (isRecorded(now, place.paragraphId)) return undefined
  const removal = ops.findIndex((op) => removesParagraph(op, place.paragraphId))
  return removal < 0 ? undefined : followPlace(ops.slice(0, removal), place)
}

/** Where the caret stood in a paragraph that has just come back. */
function placeBack(before: AppDb, now: AppDb): PlaceInText | undefined {
  const { leftPlace, blockSelection } = before.ui
  if (!leftPlace || blockSelection || !equal(leftPlace.waitsAt, placeOfCaret(before))) return undefined
  const { place } = leftPlace
  return !isRecorded(before, place.paragraphId) && isRecorded(now, place.paragraphId) ? place : undefined
}

const editsText = ([kind]: ParagraphOp) => kind === 'change-content' || kind === 'set-fields'

/** Caret and selection stay with their text, whatever others make of its paragraph. */
export function follow(system: System, ops: readonly ParagraphOp[], before: AppDb): void {
  const taken = new Set(noteTaken(system, ops, before).map(({ paragraph }) => paragraph.id))
  if (!ops.some(([, { remote }]) => remote)) return
  const back = placeBack(before, system.db)
  if (back) {
    system.process(event('follow-moved-text', { anchor: back, head: back }))
    return
  }
  const ends = selectionEnds(before)
  if (!ends || ends.some(({ paragraphId }) => taken.has(paragraphId))) return
  // Within its text a field moves its own caret.
  const touched = opParagraphIds(before.ui.blockSelection ? ops : ops.filter((op) => !editsText(op)))
  if (!ends.some(({ paragraphId }) => touched.has(paragraphId))) return
  const [anchor, head] = ends.map((end) => followPlace(ops, end))
  system.process(event('follow-moved-text', { anchor, head, left: placeLeft(ops, ends[1], system.db) }))
}

export const events = defineEvents({
  'composing-changed': (_context, { paragraphId }) => ({
    dbUpdates: [paragraphId ? set(['ui', 'composingIn'], paragraphId) : dissoc(['ui'], 'composingIn')],
  }),
  'follow-moved-text': ({ db }, places) => {
    const { focusState } = db.ui
    if (!focusState) return undefined
    const { orderPath } = focusState
    const first = orderIds(db, orderPath)[0]
    if (!first) return undefined
    const front: PlaceInText = { paragraphId: first, field: 'content', offset: 0 }
    const resolve = (place = front) => {
      const { paragraphId, field } = place
      const end = db.document?.paragraphs[paragraphId]?.[field] as { text: string } | undefined
      return { paragraphId, field, offset: place.offset === 'end' ? (end?.text.length ?? 0) : place.offset }
    }
    const [anchor, head] = [resolve(places.anchor), resolve(places.head)]
    const isBlock = anchor.paragraphId !== head.paragraphId
    const { paragraphId, field, offset } = anchor
    const caret = isBlock ? offset : head.offset
    const focus = {
      ...focusState,
      paragraphId,
      field,
      offset: Math.min(offset, caret),
      length: Math.abs(caret - offset),
      place: focusPlace(db, orderPath),
    }
    return {
      dbUpdates: [
        set(['ui', 'focusState'], focus),
        isBlock
          ? set(['ui', 'blockSelection'], { active: true, orderPath, anchor, head })
          : dissoc(['ui'], 'blockSelection'),
        set(['ui', 'leftPlace'], places.left && { place: places.left, waitsAt: { paragraphId, field, offset: caret } }),
      ],
      carryCaret: { from: focusState, to: { paragraphId, field }, selection: { anchor: offset, head: caret } },
    }
  },
})

export const effects = defineEffects({
  carryCaret: ({ components }, { from, to, selection }) => components.fields.carry(from, to, selection),
})
