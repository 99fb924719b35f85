/*
 * Takes the page to the main draft once its copy has been merged. A caret in the document is
 * stored as an event in 'afterLoadEvents', which puts the focus back at the same paragraph, field
 * and offset.
 */
import { defineEvents, event, set } from '#page/core'

const noticeTime = 3_000

export const events = defineEvents({
  /** Everybody who has the copy open goes home with it, and writes on in the same line there. */
  'merge-done': ({ db, translate }, { draftId, mainDraftId }) => {
    const [kind, id] = db.topic
    // Both the review of the copy and the copy itself count as having it open; a page on any other
    // draft stays where it is.
    if ((kind !== 'merge' && kind !== 'drafts') || id !== draftId) return undefined
    const text = translate('merge.done', 'Merge done')
    const { focusState: caret } = db.ui
    // The merge status exists for the review only, so it is left alone on a 'drafts' topic.
    return {
      dbUpdates: [
        ...(kind === 'merge' ? [set(['ui', 'merge', 'status'], 'merge-done')] : []),
        ...(caret?.place === 'document'
          ? [
              set(
                ['ui', 'afterLoadEvents'],
                [
                  event('write-on-after-merge', {
                    paragraphId: caret.paragraphId,
                    field: caret.field,
                    offset: caret.offset,
                  }),
                ],
              ),
            ]
          : []),
      ],
      dispatch: [
        event('switch-topic', { topic: ['drafts', mainDraftId] }),
        event('add-toast', { kind: 'success', text, duration: noticeTime }),
      ],
    }
  },
  'write-on-after-merge': (_context, caret) => ({ dispatch: [event('focus-paragraph', caret)] }),
})
