import { orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  applyOps,
  type Batches,
  completeOps,
  defaultField,
  endOfTextOps,
  insertsText,
  joinTextOps,
  type OpOf,
  opFocus,
  opParagraphIds,
  type ParagraphOp,
  type PathOp,
  takeBack,
  withoutUndo,
} from '#domain/operations'
import { TransitWriter } from '#protocol'
import { set } from './places'
import { defineEvents } from './registries'
import { stepsContinuedBy } from './text-steps'
import { type AppDb, type AppEvent, type EffectsMap, type EventContext, event, type Interceptor } from './types'

/** One step that can be taken back. */
export interface UndoEntry {
  ops: readonly ParagraphOp[]
  /** What others did to the document since. */
  remoteOps: Batches
  /** When the writer last added to it. */
  at?: number
  /** Only half of what the writer does: the next edit is the other half. */
  isHalf?: boolean
  /** A rule made it of what was typed. */
  isByRule?: boolean
  beside?: Beside
}

/** What a step also does that isn't in the document: this takes it back, and does it again. */
interface Beside {
  back: AppEvent
  again: AppEvent
}

type Stack = 'undo' | 'redo'

declare module './types' {
  interface UiState {
    /** The top of each stack is its last entry. */
    undoRedo?: Readonly<Partial<Record<Stack, readonly UndoEntry[]>>>
  }
  interface Events {
    /** The caret goes to what came back, unless somebody goes on elsewhere. */
    undo: { keepKeyboard?: boolean }
    redo: { keepKeyboard?: boolean }
    /** The last edit and the next one are taken back together; with a paragraph, all that was just written in it. */
    'join-next-edit': { paragraphId?: Id }
    /** The last edit has another half, outside of the document. */
    'edited-beside': Beside
    /** The last edit was a rule's, not the writer's: right after it, Backspace takes it back. */
    'edited-by-rule': NoParams
  }
}

const entriesOf = (db: AppDb, stack: Stack): readonly UndoEntry[] => db.ui.undoRedo?.[stack] ?? []
const setEntries = (stack: Stack, entries: readonly UndoEntry[]) => set(['ui', 'undoRedo', stack], entries)

function withRemoteOps(entries: readonly UndoEntry[], ops: readonly ParagraphOp[]): readonly UndoEntry[] {
  const top = entries.at(-1)
  return top && ops.length > 0 ? [...entries.slice(0, -1), { ...top, remoteOps: [...top.remoteOps, ops] }] : entries
}

/** Notes what others did, so that undo and redo can still find their places in the changed document. */
export const rememberRemoteOps = (db: AppDb, ops: readonly ParagraphOp[]): PathOp[] =>
  (['undo', 'redo'] as const).flatMap((stack) => {
    const entries = entriesOf(db, stack)
    const next = withRemoteOps(entries, ops)
    return next === entries ? [] : [setEntries(stack, next)]
  })

/** Whether others only worked on other paragraphs: then it makes no difference who was first. */
function apart(others: Batches, ops: readonly ParagraphOp[]): boolean {
  const own = new Set(ops.map(([kind, params]) => (kind === 'change-content' ? params.id : undefined)))
  if (own.has(undefined)) return others.length === 0
  return others.every((batch) => [...opParagraphIds(batch)].every((id) => !own.has(id)))
}

const isOf = ({ ops }: UndoEntry, paragraphId: Id) => [...opParagraphIds(ops)].every((id) => id === paragraphId)

/** Whether it was this paragraph that the writer changed last. */
export function wroteLast(db: AppDb, paragraphId: Id): boolean {
  const top = entriesOf(db, 'undo').at(-1)
  return top !== undefined && isOf(top, paragraphId)
}

export const editedByRule = (db: AppDb, paragraphId: Id): boolean =>
  wroteLast(db, paragraphId) && entriesOf(db, 'undo').at(-1)?.isByRule === true

/** One step in place of the last ones, as far as the writer only wrote in one paragraph. */
function joinEditsOf(entries: readonly UndoEntry[], paragraphId: Id): readonly UndoEntry[] {
  const [before, top] = entries.slice(-2)
  const isWriting = (entry: UndoEntry | undefined) =>
    entry !== undefined && isOf(entry, paragraphId) && entry.ops.every(([kind]) => kind === 'change-content')
  if (!before || !top || !isWriting(before) || !isWriting(top) || !apart(before.remoteOps, top.ops)) return entries
  return joinEditsOf([...entries.slice(0, -2), joinEntries(before, top)], paragraphId)
}

type TextEdit = OpOf<'change-content'>

const isSameText = ([, a]: TextEdit, [, b]: TextEdit) =>
  a.id === b.id && (a.field ?? defaultField) === (b.field ?? defaultField)

const isTextEdit = (op: ParagraphOp | undefined): op is TextEdit => op?.[0] === 'change-content'

function joinOps(ops: readonly ParagraphOp[], next: readonly ParagraphOp[]): readonly ParagraphOp[] {
  const [last, first] = [ops.at(-1), next[0]]
  if (!isTextEdit(last) || !isTextEdit(first) || !isSameText(last, first)) return [...ops, ...next]
  const textOps = joinTextOps(last[1].textOps, first[1].textOps)
  const joined: ParagraphOp[] = textOps.length > 0 ? [['change-content', { ...last[1], textOps }]] : []
  return [...ops.slice(0, -1), ...joined, ...next.slice(1)]
}

const joinEntries = (entry: UndoEntry, next: UndoEntry): UndoEntry => ({
  ...next,
  ops: joinOps(entry.ops, next.ops),
  remoteOps: [...entry.remoteOps, ...next.remoteOps],
})

/** How many of the last steps an edit belongs to. */
function continuedBy(edit: UndoEntry, entries: readonly UndoEntry[]): number {
  const [op, ...others] = edit.ops
  const last = entries.at(-1)
  if (last?.isHalf && apart(last.remoteOps, edit.ops)) return 1
  if (!isTextEdit(op) || others.length > 0) return 0
  const inText = (entry: UndoEntry | undefined) => {
    const end = entry?.ops.at(-1)
    if (!entry || !isTextEdit(end) || !isSameText(end, op) || !apart(entry.remoteOps, edit.ops)) return undefined
    // What is deleted next is no part of a change that only ended with a deletion.
    if (entry.ops.length > 1 && !insertsText(end)) return undefined
    return { textOps: end[1].textOps, at: entry.at }
  }
  return stepsContinuedBy({ textOps: op[1].textOps, at: edit.at }, inText(last), inText(entries.at(-2)))
}

function recorded(db: AppDb, ops: readonly ParagraphOp[], at: number): PathOp[] {
  const entries = entriesOf(db, 'undo')
  const edit: UndoEntry = { ops, remoteOps: [], at }
  const count = entries.length - continuedBy(edit, entries)
  const below = entries.slice(0, count)
  const step = [...entries.slice(count), edit].reduce(joinEntries)
  // A letter and its deletion leave nothing to take back. What others did meanwhile lies on the step before.
  const next = step.ops.length > 0 ? [...below, step] : withRemoteOps(below, step.remoteOps.flat())
  return [setEntries('redo', []), setEntries('undo', next)]
}

const isLocal = ([, { remote }]: ParagraphOp) => !remote

/** What this page does to the document, and nobody else did. */
export const localOps = ({ docOps = [] }: EffectsMap): readonly ParagraphOp[] => docOps.filter(isLocal)

/**
 * Lets local operations carry what they replace. What can't be written down for the server and the disk is refused here,
 * before it is in the document.
 */
export const completeEdits: Interceptor = ({ db }, effects) => {
  const { docOps = [] } = effects
  if (!docOps.some(isLocal)) return effects
  const complete = completeOps(db, docOps)
  new TransitWriter().write(complete)
  return { ...effects, docOps: complete }
}

/**
 * Keeps what is done here to be taken back. What is no step of the writer's counts as done by others: the steps before it
 * still find their places. Undo and redo put the stacks in order themselves.
 */
export const recordEdits: Interceptor = ({ db, now }, effects) => {
  const { dbUpdates = [] } = effects
  const ops = localOps(effects)
  const edits = ops.filter(([, { noUndo }]) => !noUndo)
  if (ops.length === 0 || dbUpdates.some(({ path }) => path[1] === 'undoRedo')) return effects
  return {
    ...effects,
    dbUpdates: [...dbUpdates, ...(edits.length > 0 ? recorded(db, edits, now) : rememberRemoteOps(db, ops))],
  }
}

/** A selection over several paragraphs stays, as long as there is something at both of its ends and under the keyboard. */
const staysSelected = ({ blockSelection, focusState }: AppDb['ui'], { document }: AppDb) =>
  blockSelection?.active === true &&
  [blockSelection.anchor, blockSelection.head, focusState].every(
    (place) => !place || document?.paragraphs[place.paragraphId],
  )

/**
 * The caret goes to what came, and only where nothing did to the place of what went. Where that is nowhere either, it
 * stays as near as it can: a caret without a text would take the keyboard with it.
 */
function focusAfter(db: AppDb, ops: readonly ParagraphOp[], after: AppDb): AppEvent | undefined {
  const { focusState, blockSelection } = db.ui
  if (staysSelected(db.ui, after)) return undefined
  const op = ops.findLast(([kind]) => kind !== 'remove-paragraphs-after') ?? ops.at(-1)
  const target = op && opFocus(op)
  const isThere = (id: Id) => after.document?.paragraphs[id] !== undefined
  const kindOf = ({ document }: AppDb, id: Id | undefined) => document?.paragraphs[id ?? '']?.kind ?? ''
  const kind = kindOf(after, target?.paragraphId)
  // What a film needs stands on no page, but in panels: the caret is there only as long as somebody writes there.
  if (/^(production|schedule)\//.test(kind) && kind !== kindOf(db, focusState?.paragraphId)) return undefined
  if (target && isThere(target.paragraphId)) {
    const text = ops.findLast((op): op is TextEdit => isTextEdit(op) && op[1].id === target.paragraphId)
    const stays = focusState?.paragraphId === target.paragraphId ? focusState.offset : 'end'
    const offset = target.offset ?? endOfTextOps(text?.[1].textOps ?? []) ?? stays
    return event('focus-paragraph', { ...target, offset, scroll: true })
  }
  if (!focusState) return undefined
  const { orderPath, paragraphId, field, offset } = focusState
  // One end of a selection is gone, and the caret stays where it was.
  if (isThere(paragraphId)) return blockSelection && event('focus-paragraph', { orderPath, paragraphId, field, offset })
  const ids = orderIds(db, orderPath)
  const before = ids.slice(0, ids.indexOf(paragraphId)).findLast(isThere)
  const near = before ?? orderIds(after, orderPath)[0]
  return event('focus-paragraph', { paragraphId: near, orderPath, offset: before ? 'end' : 0, scroll: true })
}

/** Takes the top step of a stack back, as far as what others did since leaves it. */
function takeTopBack({ db, translate }: EventContext, stack: Stack, keepKeyboard = false): EffectsMap | undefined {
  const entries = entriesOf(db, stack)
  const entry = entries.at(-1)
  if (!entry) return undefined
  const below = entries.slice(0, -1)
  try {
    const { ops, since } = takeBack(db, entry.ops, entry.remoteOps)
    const after = applyOps(db, ops)
    const other = stack === 'undo' ? 'redo' : 'undo'
    const focus = keepKeyboard ? undefined : focusAfter(db, ops, after)
    const { back, again } = entry.beside ?? {}
    const done: UndoEntry = { ops, remoteOps: [], ...(back && again && { beside: { back: again, again: back } }) }
    return {
      // One event does it all: a rule that refuses the operations leaves the stacks as they are.
      docOps: withoutUndo(ops),
      dbUpdates: [
        setEntries(stack, withRemoteOps(below, since.flat())),
        setEntries(other, [...entriesOf(db, other), ...(ops.length > 0 || back ? [done] : [])]),
      ],
      dispatch: back && [back],
      // The next letter belongs there, however soon it comes.
      dispatchAfter: focus && [focus],
    }
  } catch (error) {
    const text = translate('undo.conflict', 'Undo conflict with collaborative edits')
    return {
      dbUpdates: [setEntries(stack, below)],
      reportError: { kind: 'undo-error', error, data: { ops: entry.ops, remoteOps: entry.remoteOps } },
      dispatch: [event('add-toast', { kind: 'error', text })],
    }
  }
}

function markLast(
  { db }: EventContext,
  mark: Pick<UndoEntry, 'isHalf' | 'isByRule' | 'beside'>,
  entries = entriesOf(db, 'undo'),
) {
  const top = entries.at(-1)
  return top && { dbUpdates: [setEntries('undo', [...entries.slice(0, -1), { ...top, ...mark }])] }
}

export const events = defineEvents({
  undo: (context, { keepKeyboard }) => takeTopBack(context, 'undo', keepKeyboard),
  redo: (context, { keepKeyboard }) => takeTopBack(context, 'redo', keepKeyboard),
  'join-next-edit': (context, { paragraphId }) => {
    const entries = entriesOf(context.db, 'undo')
    return markLast(context, { isHalf: true }, paragraphId === undefined ? entries : joinEditsOf(entries, paragraphId))
  },
  'edited-beside': (context, beside) => markLast(context, { beside }),
  'edited-by-rule': (context) => markLast(context, { isByRule: true }),
})
