/*
 * Tells the page which references to notes the open document holds. It is throttled, and silent
 * while there is no whole copy.
 */
import { noteReferences } from '#domain/notes'
import type { OpenDocument } from './document-copy'
import { throttle } from './throttle'
import type { Jobs, Tell } from './worker'

/** What in the document points to its notes. */
export const notes = (current: () => OpenDocument | undefined, tell: Tell): Jobs<'analyzer.notes/refs'> => ({
  'analyzer.notes/refs': throttle(() => {
    const open = current()
    if (open) tell(['notes-refs', { topic: open.topic, refs: noteReferences(open.document) }])
  }),
})
