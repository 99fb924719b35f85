/*
 * Answers the events that insert, split, join, convert and delete paragraphs. The handlers leave
 * the state untouched and return effects: operations on the document, updates of the ui state, and
 * further events, often one that puts the caret where writing goes on. Enter passes through a
 * chain: the following kind is chosen, a paragraph of it is built, then it is inserted and
 * focused. Deleting and joining may first answer with a question, whose OK sends the same event
 * again with force set. A handler returns undefined where there is nothing to do. Text operations
 * in a list apply one after the other, so each position counts on the text that the earlier ones
 * have left.
 */
import {
  type ElementFormat,
  type ElementKind,
  emptyRichText,
  hasColumns,
  hasSelectedText,
  isTitled,
  listKinds,
  mainOrder,
  newParagraph,
  nextElement,
  nextId,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  previousId,
  spansLockedPages,
  subRichText,
} from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { deleteOps, handOver, insertOps, type ParagraphOp, type TextOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
  setting,
  userSetting,
} from '#page/core'
import { blanksAt } from '../caret/words'
import { askForNumbers } from './ask-for-numbers'
import { selectedParts, type TextPlace } from './block-selection'

/**
 * Merges these events and their parameters into the types of the page core. An orderPath that is
 * left out means the main order, for which the handlers fill in the default.
 */
declare module '#page/core' {
  interface Events {
    /** A new paragraph of the kind that follows this one. */
    'enter-next-element': {
      afterId: Id
      orderPath?: OrderPath
      newPage?: boolean
    }
    'insert-new-paragraph': {
      /** Absent: in front of everything. */
      afterId?: Id
      orderPath?: OrderPath
      kind: ElementKind
      fields?: Partial<Paragraph>
      newPage?: boolean
    }
    'insert-paragraphs-after': {
      afterId?: Id
      orderPath?: OrderPath
      paragraphs: readonly Paragraph[]
      field?: string
      offset?: number | 'end'
      noFocus?: boolean
    }
    /** An empty paragraph in front of one, whose text keeps the caret. */
    'insert-paragraph-before': { paragraphId: Id; orderPath?: OrderPath }
    /** Cuts a paragraph in two at the caret, which goes to the second half. */
    'split-paragraph': {
      paragraphId: Id
      orderPath?: OrderPath
      offset: number
      fields?: Partial<Paragraph>
    }
    'change-element': {
      paragraphId: Id
      kind: ElementKind
      orderPath?: OrderPath
      offset?: number | 'end'
      /** How the text begins only to ask for the change. */
      prefix?: string
    }
    /** All that is selected, or the paragraph with the caret. */
    'change-selected-elements': { kind: ElementKind }
    'join-paragraphs': { paragraphId: Id; orderPath?: OrderPath; backwards?: boolean; force?: boolean }
    'delete-paragraph': {
      paragraphId: Id
      orderPath?: OrderPath
      backwards?: boolean
      force?: boolean
    }
    /** Action becomes a cue, everything else action. */
    'toggle-action-character': { paragraphId: Id; orderPath?: OrderPath; fromTab?: boolean }
  }
}

/**
 * A path whose second entry is 'paragraphs' leads into a paragraph, and the third entry is the id
 * of that owner. The main order and orders with other owners give false.
 */
export const isNoteOrder = (db: AppDb, orderPath: OrderPath): boolean =>
  orderPath[1] === 'paragraphs' && paragraphById(db, orderPath[2])?.kind === 'document/note'

/** What a text begins with that has nothing in it any more. */
export const firstKind = (db: AppDb, orderPath: OrderPath): ElementKind => {
  if (isNoteOrder(db, orderPath)) return 'general'
  // In quorvel the main order starts with a title and the other orders with general text;
  // elsewhere it is action throughout.
  return db.appId !== 'quorvel' ? 'action' : equal(orderPath, mainOrder) ? 'title' : 'general'
}

/** The writer's own choices of what follows what: for all scripts, and over it for the open one. */
function scriptFlow(db: AppDb): Record<string, ElementKind> {
  const { scriptId } = db.ui.draft ?? {}
  const own = scriptId === undefined ? undefined : userSetting(db, setting('scripts', scriptId, 'scriptFlow'))
  // The script's own choices are spread last and win kind by kind; a kind they don't mention keeps
  // the general choice. Without an open script, own is undefined and adds nothing.
  return { ...userSetting(db, setting('scriptFlow')), ...own }
}

/** The kind that Enter starts behind a paragraph. */
function followingKind(db: AppDb, kind: ElementKind, orderPath: OrderPath): ElementKind {
  // Inside a note a list goes on with its own kind and everything else leads to general text. The
  // writer's script flow is not asked there.
  if (isNoteOrder(db, orderPath)) return listKinds.has(kind) ? kind : 'general'
  return nextElement(kind, db.appId, scriptFlow(db))
}

/**
 * The operation carries the present values beside the new ones, so old has to name the same keys
 * as next. A field is removed by giving it undefined.
 */
const setFields = (
  { id }: Paragraph,
  orderPath: OrderPath,
  old: Record<string, unknown>,
  next: Record<string, unknown>,
): ParagraphOp => ['set-fields', { id, parentOrder: orderPath, old, new: next }]

/** Brackets belong to a parenthetical: they come and go with it. Counted on the text that is left. */
function bracketOps(text: string, from: ElementKind, to: ElementKind): TextOp[] {
  // One bracket that is already there is enough to leave the text alone: '(low' neither gets a
  // second one nor loses its own. The operation at the end comes first, because one at position 0
  // would shift it: for 'low', ')' goes in at 3 and then '(' at 0. The other way round, ')' would
  // have to go to 4.
  const opened = text.startsWith('(')
  const closed = text.endsWith(')')
  if (to === 'parens' && from !== 'parens' && !opened && !closed)
    return [
      { pos: text.length, insert: ')' },
      { pos: 0, insert: '(' },
    ]
  if (from === 'parens' && to !== 'parens' && opened && closed && text.length > 1)
    return [
      { pos: text.length - 1, delete: ')' },
      { pos: 0, delete: '(' },
    ]
  return []
}

/** An element with one column has what stood in two, the right one behind the left. */
function joinColumns(paragraph: Paragraph, orderPath: OrderPath, end: number): ParagraphOp[] {
  const { id, rightContent } = paragraph
  if (!rightContent) return []
  // The blank parts the two texts only if there is a left one. 'See' and 'Hear' give a blank at 3
  // and the right text at 4; with an empty left column the right text starts at 0. An empty right
  // column adds no text, not even the blank, but its field is still removed.
  const textOps = [
    ...(end > 0 ? insertOps(end, { text: ' ' }) : []),
    ...insertOps(end + (end > 0 ? 1 : 0), rightContent),
  ]
  return [
    ...(rightContent.text ? [['change-content', { id, parentOrder: orderPath, textOps }] satisfies ParagraphOp] : []),
    setFields(paragraph, orderPath, { rightContent }, { rightContent: undefined }),
  ]
}

/** A new page begins with one paragraph, not with each that comes out of it. */
export const withoutPageBreak = ({ newPage: _newPage, ...format }: ElementFormat = {}): ElementFormat => format

/**
 * The key names the single entry inside format, so old and new carry just the page break, not
 * alignment and the rest.
 */
const pageBreakField = keyText(['format', 'newPage'])

/**
 * Only builds the event; the caller has to dispatch it. Switching off writes undefined instead of
 * false, so the entry is gone as if it had never been set.
 */
export const togglePageBreak = ({ id, format }: Paragraph, orderPath = mainOrder): AppEvent =>
  event('set-fields', {
    id,
    parentOrder: orderPath,
    old: { [pageBreakField]: format?.newPage },
    new: { [pageBreakField]: format?.newPage ? undefined : true },
  })

const focusAt = (paragraphId: Id, orderPath: OrderPath, offset: number | 'end'): AppEvent =>
  event('focus-paragraph', { paragraphId, orderPath, offset })

interface ElementChange {
  docOps: readonly ParagraphOp[]
  /** How far its text moves on: a bracket comes or goes in front of it. */
  moved: -1 | 0 | 1
}

/** Nothing where the paragraph stays what it is. */
function elementChange(
  { read }: Pick<EventContext, 'read'>,
  paragraph: Paragraph,
  { kind, orderPath, prefix = '' }: { kind: ElementKind; orderPath: OrderPath; prefix?: string },
): ElementChange | undefined {
  const { id, rightContent, content = emptyRichText } = paragraph
  // These paragraphs refuse any change. The same kind is no reason to refuse: the prefix is still
  // cleared and the columns are still fitted to the format.
  if (paragraph.del || paragraph.kind === 'dual' || isTitled(paragraph)) return undefined
  // Only the length of the prefix counts, it is not compared with the text. The caller must pass
  // what the text really begins with.
  const cleared = prefix ? deleteOps(0, subRichText(content, 0, prefix.length)) : []
  const text = content.text.slice(prefix.length)
  const brackets = bracketOps(text, paragraph.kind, kind)
  const textOps = [...cleared, ...brackets]
  // Brackets come or go as a pair, so a single insert among the operations tells the direction.
  // The number stands for the front bracket alone; the whole text grows or shrinks by twice as
  // much.
  const moved = brackets.length === 0 ? 0 : brackets.some((op) => 'insert' in op) ? 1 : -1
  // A kind the format doesn't know counts as one with a single column, so a right column would be
  // joined to the left.
  const keepsColumns = read('document-format').elements[kind]?.twoColumn === true
  const secondColumn = rightContent
    ? []
    : [setFields(paragraph, orderPath, { rightContent }, { rightContent: emptyRichText })]
  // The text operations must stand before the joining of the columns, which counts on their
  // result. A parenthetical '(low)' that turns into dialogue has 5 + 2 * -1 = 3 characters by
  // then, and a right column would follow from there.
  return {
    moved,
    docOps: [
      ...(kind === paragraph.kind ? [] : [setFields(paragraph, orderPath, { kind: paragraph.kind }, { kind })]),
      ...(textOps.length ? [['change-content', { id, parentOrder: orderPath, textOps }] satisfies ParagraphOp] : []),
      ...(keepsColumns ? secondColumn : joinColumns(paragraph, orderPath, text.length + 2 * moved)),
    ],
  }
}

/**
 * Deletes at once or returns a question instead. The question repeats the event with force, which
 * skips both checks, and cancelling puts the caret back at the end of the paragraph.
 */
function deleteParagraph(
  { db, translate }: EventContext,
  {
    paragraphId,
    orderPath = mainOrder,
    backwards = false,
    force,
  }: { paragraphId: Id; orderPath?: OrderPath; backwards?: boolean; force?: boolean },
): EffectsMap | undefined {
  const paragraph = paragraphById(db, paragraphId)
  // The last paragraph of an order stays, so that there is always a place for the caret.
  if (!paragraph || orderIds(db, orderPath).length < 2) return undefined
  const before = previousId(db, orderPath, paragraphId)
  const after = nextId(db, orderPath, paragraphId)
  const next = paragraphById(db, after)
  // A following paragraph without a beat needs no question, since handOver below receives it as
  // the successor. At the end of the order, or in front of a paragraph with its own beat, the
  // writer is asked.
  if (paragraph.beatId && (!next || next.beatId) && !force)
    return {
      dispatchAfter: [
        event('open-prompt', {
          message: translate('editor.delete-beat', 'Delete paragraph and send beat to inbox?'),
          okLabel: translate('editor.delete', 'Delete'),
          okEvent: event('delete-paragraph', { paragraphId, orderPath, backwards, force: true }),
          cancelEvent: focusAt(paragraphId, orderPath, 'end'),
        }),
      ],
    }
  const again = event('delete-paragraph', { paragraphId, orderPath, backwards, force: true })
  const cancelEvent = focusAt(paragraphId, orderPath, 'end')
  const asked = !force && askForNumbers({ db, translate }, [paragraph], { okEvent: again, cancelEvent })
  if (asked) return asked
  // The caret goes in the direction of the deletion, and the other way at the edge of the order.
  // In A, B, C, deleting B backwards leads to the end of A, forwards to the start of C; deleting A
  // backwards leads to the start of B. One neighbour exists, because the order has at least two
  // paragraphs.
  const target = backwards ? (before ?? after) : (after ?? before)
  return {
    docOps: [
      ...handOver([paragraph], next, orderPath),
      ['remove-paragraphs-after', { after: before, orderPath, paragraphs: [paragraph] }],
    ],
    dispatchAfter: [focusAt(target!, orderPath, target === before ? 'end' : 0)],
  }
}

/** The first title that is written gives a document that has none its name. */
function nameFromTitle({ db, read }: EventContext, { id, kind, content }: Paragraph): AppEvent[] {
  // Only a title that stands first in the main order counts; otherwise the script isn't even read.
  // A name that consists of blanks is treated as none, on either side.
  const script = kind === 'title' && orderIds(db)[0] === id ? read('current-script') : undefined
  const title = content?.text.trim()
  if (!script || !title || script.title?.trim()) return []
  return [event('update-script-record', { scriptId: script.id, changes: { title } })]
}

export const events = defineEvents({
  'enter-next-element': (context, { afterId, orderPath = mainOrder, newPage }) => {
    const { db } = context
    const paragraph = paragraphById(db, afterId)
    if (!paragraph) return undefined
    const kind = followingKind(db, paragraph.kind, orderPath)
    // The indentation is carried on only from one list item to another. When the list ends, the
    // new paragraph starts without a level.
    const listLevel = listKinds.has(paragraph.kind) && listKinds.has(kind) ? paragraph.listLevel : undefined
    return {
      dispatch: [
        ...nameFromTitle(context, paragraph),
        ...(paragraph.kind === 'character' ? [event('ask-contd', { cueId: afterId })] : []),
      ],
      dispatchAfter: [
        event('insert-new-paragraph', {
          afterId,
          orderPath,
          kind,
          ...(listLevel && { fields: { listLevel } }),
          ...(newPage && { newPage }),
        }),
      ],
    }
  },
  'insert-new-paragraph': ({ db, newId }, { afterId, orderPath = mainOrder, kind, fields, newPage }) => {
    // General text has no place in a screenplay's own orders, so action replaces it there. In
    // notes and in quorvel it stays.
    const screenplay = db.appId !== 'quorvel' && !isNoteOrder(db, orderPath)
    // The page break is added to a format that came with fields; setting format to the break alone
    // would drop the alignment, for instance.
    const paragraph = newParagraph(screenplay && kind === 'general' ? 'action' : kind, {
      withId: newId(),
      ...fields,
      ...(newPage && { format: { ...fields?.format, newPage } }),
    })
    return { dispatchAfter: [event('insert-paragraphs-after', { afterId, orderPath, paragraphs: [paragraph] })] }
  },
  'insert-paragraphs-after': (
    _context,
    { afterId, orderPath = mainOrder, paragraphs, field, offset = 'end', noFocus },
  ) => {
    // With several paragraphs the caret goes into the last one, and an empty list does nothing. If
    // that last one has no text, the focus counts as writing.
    const last = paragraphs.at(-1)
    if (!last) return undefined
    return {
      docOps: [['insert-paragraphs-after', { ...(afterId && { after: afterId }), orderPath, paragraphs }]],
      dispatchAfter: noFocus
        ? []
        : [
            event('focus-paragraph', {
              paragraphId: last.id,
              orderPath,
              offset,
              field,
              isWriting: !last.content?.text,
            }),
          ],
    }
  },
  'insert-paragraph-before': ({ db, newId }, { paragraphId, orderPath = mainOrder }) => {
    const kind = paragraphById(db, paragraphId)?.kind ?? ''
    const empty = db.appId === 'quorvel' || isNoteOrder(db, orderPath) ? 'general' : 'action'
    // In front of the first paragraph there is no previous one; afterId is then undefined, which
    // inserts at the very beginning.
    const afterId = previousId(db, orderPath, paragraphId)
    const paragraph = newParagraph(listKinds.has(kind) ? kind : empty, { withId: newId() })
    return {
      dispatchAfter: [event('insert-paragraphs-after', { afterId, orderPath, paragraphs: [paragraph], noFocus: true })],
    }
  },
  'split-paragraph': ({ db, newId }, { paragraphId, orderPath = mainOrder, offset: caret, fields }) => {
    const paragraph = paragraphById(db, paragraphId)
    const content = paragraph?.content
    if (!paragraph || !content) return undefined
    // The new one begins with a word. The blank stays where it was, and parts the words again when both are joined.
    const offset = caret + blanksAt(content.text, caret)
    const format = withoutPageBreak(paragraph.format)
    // The second half copies kind, format, list level and source; other fields, such as a scene
    // number, are not doubled. What comes in fields overrides the copies, but content stands last,
    // so it is the cut text in every case.
    const second = newParagraph(paragraph.kind, {
      withId: newId(),
      ...(Object.keys(format).length > 0 && { format }),
      ...(paragraph.listLevel && { listLevel: paragraph.listLevel }),
      ...(paragraph.sourceId && { sourceId: paragraph.sourceId, locator: paragraph.locator }),
      ...fields,
      content: subRichText(content, offset),
    })
    // The first half loses exactly what the second one received. Both must use the same offset,
    // the one behind the blanks, or letters would be doubled or lost.
    return {
      docOps: [
        [
          'split',
          {
            id: paragraphId,
            parentOrder: orderPath,
            cutOps: deleteOps(offset, subRichText(content, offset)),
            secondParagraph: second,
          },
        ],
      ],
      dispatchAfter: [focusAt(second.id, orderPath, 0)],
    }
  },
  'change-element': (context, { paragraphId, kind, orderPath = mainOrder, offset, prefix = '' }) => {
    const paragraph = paragraphById(context.db, paragraphId)
    const change = paragraph && elementChange(context, paragraph, { kind, orderPath, prefix })
    if (!change) return undefined
    // A given offset is used as it is and must already be counted without the prefix. If none is
    // given, the caret goes by the end of the text: for 'low' that becomes a parenthetical, 3 + 1
    // = 4, in front of the closing bracket.
    const caret = offset ?? paragraphPlainText(paragraph).length - prefix.length
    // A caret at 0 whose front bracket goes would come to -1, and focus-paragraph ignores negative
    // offsets, so it is held at 0.
    return {
      docOps: change.docOps,
      dispatchAfter: [
        event('focus-paragraph', {
          paragraphId,
          orderPath,
          offset: caret === 'end' ? 'end' : Math.max(0, caret + change.moved),
          isWriting: true,
        }),
      ],
    }
  },
  'change-selected-elements': (context, { kind }) => {
    const { focusState, blockSelection } = context.db.ui
    if (!blockSelection?.active)
      return focusState ? { dispatchAfter: [event('change-element', { ...focusState, kind })] } : undefined
    const { orderPath } = blockSelection
    // A paragraph that the selection merely touches with one end, without any of its text, keeps
    // its element.
    const meant = selectedParts(context.db).filter((part) => part.isWhole || hasSelectedText(part))
    // The changes are all worked out on the state before any of them is applied. A paragraph that
    // refuses has undefined here and is passed over below.
    const changes = new Map(
      meant.map(({ paragraph }) => [paragraph.id, elementChange(context, paragraph, { kind, orderPath })]),
    )
    // Keeps an end of the selection at the same letters while brackets come or go. Offset 0 stays,
    // so a new front bracket is selected too; the end of the text moves by both brackets, a place
    // between by the front one. In '(low)' that loses them, 5 becomes 3 and 2 becomes 1.
    const follow = (place: TextPlace): TextPlace => {
      const { moved = 0 } = changes.get(place.paragraphId) ?? {}
      const { length } = paragraphPlainText(paragraphById(context.db, place.paragraphId)!, place.field)
      const by = place.offset === 0 ? 0 : place.offset === length ? 2 * moved : moved
      return { ...place, offset: place.offset + by }
    }
    const { anchor, head } = blockSelection
    // The selection is written directly instead of through focus-paragraph, which would remove it.
    return {
      docOps: [...changes.values()].flatMap((change) => change?.docOps ?? []),
      dbUpdates: [set(['ui', 'blockSelection'], { ...blockSelection, anchor: follow(anchor), head: follow(head) })],
    }
  },
  'toggle-action-character': ({ db, read }, { paragraphId, orderPath, fromTab }) => {
    const paragraph = paragraphById(db, paragraphId)
    if (!paragraph) return undefined
    const kind = paragraph.kind === 'action' ? 'character' : 'action'
    // Goes through change-element, so a parenthetical that becomes action also loses its brackets.
    return {
      dispatchAfter: [event('change-element', { paragraphId, orderPath, kind })],
      // The key is known now; its hint has done its work.
      dispatch:
        fromTab && !read('done-flag?', ['tab', paragraph.kind])
          ? [event('set-done-flag', { key: ['tab', paragraph.kind] })]
          : [],
    }
  },
  'join-paragraphs': ({ db, translate }, { paragraphId, orderPath = mainOrder, backwards = false, force }) => {
    const neighbor = backwards ? previousId(db, orderPath, paragraphId) : nextId(db, orderPath, paragraphId)
    // Sorted by their order in the text, whichever of the two the event named: the upper one
    // stays, the lower one is merged into it.
    const [upper, lower] = (backwards ? [neighbor, paragraphId] : [paragraphId, neighbor]).map((id) =>
      paragraphById(db, id),
    )
    if (!upper || !lower || hasColumns(upper) || hasColumns(lower)) return undefined
    // Comes before any look at force, so a confirmed question doesn't get past locked pages.
    if (spansLockedPages(db, [upper.id, lower.id], orderPath))
      return {
        dispatch: [
          event('add-toast', {
            kind: 'error',
            text: translate('editor.locked-join', 'Cannot delete across page breaks when pages are locked.'),
            duration: 3000,
          }),
        ],
      }
    const again = event('join-paragraphs', { paragraphId, orderPath, backwards, force: true })
    const cancelEvent = focusAt(lower.id, orderPath, 0)
    // Only the lower paragraph is asked about, since the upper one survives with its fields.
    const asked = !force && askForNumbers({ db, translate }, [lower], { okEvent: again, cancelEvent })
    if (asked) return asked
    // The length of the upper text is both where the lower one is put in and where the caret goes.
    // No blank is added: 'She waits. ' and 'He comes.' meet at 11 with the blank that the split
    // had left.
    const joinPos = paragraphPlainText(upper).length
    return {
      docOps: [
        [
          'merge',
          {
            target: upper.id,
            secondParagraph: lower,
            parentOrder: orderPath,
            joinOps: insertOps(joinPos, lower.content ?? emptyRichText),
            joinPos,
          },
        ],
      ],
      dispatchAfter: [focusAt(upper.id, orderPath, joinPos)],
    }
  },
  'delete-paragraph': deleteParagraph,
})
