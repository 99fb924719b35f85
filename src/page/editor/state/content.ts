import { type Attributes, emptyRichText, mainOrder, type OrderPath, type RichText, richTextOf } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { contentDiffOps, type ParagraphOps, type TextOp, transformTextOps } from '#domain/operations'
import { type AppDb, defineEffects, defineEvents, event, set } from '#page/core'

declare module '#page/core' {
  interface UiState {
    /** The draft in which somebody has begun to mark changes while it was open here. */
    markedDraft?: Id
  }
  interface Effects {
    /** An edit that left a field has just changed the document. */
    fieldEditTaken: { paragraphId: Id; field: string; textOps: readonly TextOp[] }
    fieldEditArrived: { paragraphId: Id; field: string }
  }
  interface Events {
    /** An edit that left a field. `before` is the text that its operations were made on. */
    'change-content': {
      id: Id
      field?: string
      orderPath?: OrderPath
      textOps: readonly TextOp[]
      before?: RichText
      selection?: { offset: number; length: number; marks: Attributes }
    }
    /** The operation of that name. */
    'set-fields': ParagraphOps['set-fields']
    /** Follows every edit of a field through the queue. */
    'field-edit-arrived': { paragraphId: Id; field: string }
    /** A field had to take an edit back. What it said then isn't lost as long as the writer can have it. */
    'field-edit-lost': { kind: string; error: unknown; text: string }
  }
}

/** The caret as the field has it after the edit. */
function movedFocus(
  db: AppDb,
  id: Id,
  field: string,
  selection: { offset: number; length: number; marks: Attributes },
) {
  const { focusState } = db.ui
  if (focusState?.paragraphId !== id || focusState.field !== field) return []
  const marks = equal(selection.marks, focusState.marks) ? focusState.marks : selection.marks
  return [set(['ui', 'focusState'], { ...focusState, ...selection, marks, isWriting: true })]
}

/** What is written while changes are marked says whose it is. */
export function signature({ ui, topic, currentAccount }: AppDb): Attributes | undefined {
  const isMarked = ui.draft?.trackingBaseId !== undefined || (topic[1] !== undefined && ui.markedDraft === topic[1])
  return isMarked && currentAccount ? { by: currentAccount.id } : undefined
}

/** Someone else's edit reached the document first: what was typed meanwhile goes on top of it. */
const over = (textOps: readonly TextOp[], theirs: readonly TextOp[]) => transformTextOps(textOps, theirs)[0]

export const events = defineEvents({
  'change-content': ({ db }, { id, field = 'content', orderPath = mainOrder, textOps, before, selection }) => {
    const paragraph = db.document?.paragraphs[id]
    if (!paragraph) return undefined
    const content = richTextOf(paragraph, field) ?? emptyRichText
    const ops = before && !equal(content, before) ? over(textOps, contentDiffOps(before, content)) : textOps
    return {
      docOps: [['change-content', { id, ...(field !== 'content' && { field }), parentOrder: orderPath, textOps: ops }]],
      dbUpdates: selection ? movedFocus(db, id, field, selection) : [],
      ...(before && { fieldEditTaken: { paragraphId: id, field, textOps } }),
    }
  },
  'set-fields': (_context, params) => ({ docOps: [['set-fields', params]] }),
  'field-edit-arrived': (_context, place) => ({ fieldEditArrived: place }),
  'field-edit-lost': ({ translate }, { kind, error, text }) => ({
    reportError: { kind, error },
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: translate('editor.edit-lost', "Your last change couldn't be kept: the text is as it was before."),
        action: { label: translate('editor.copy-edit', 'Copy the changed text'), event: event('copy-text', { text }) },
      }),
    ],
  }),
})

export const effects = defineEffects({
  fieldEditTaken: ({ components }, { paragraphId, field, textOps }) =>
    components.fields.editTaken(paragraphId, field, textOps),
  fieldEditArrived: ({ components }, { paragraphId, field }) => components.fields.editArrived(paragraphId, field),
})
