/*
 * Turns the wish for a video into a request to the assistant, or into a warning if the picture or
 * the note won't do. Nothing is sent until `faultIn` finds no fault.
 */
import { filmRun } from '#domain/assistant'
import { paragraphById } from '#domain/document'
import type { Events } from '#page/core'
import { defineEvents, type EventContext, event } from '#page/core'

/** A video takes longer than words. */
const patience = 10 * 60_000

/** Why there can't be a video of something. */
function faultIn(
  { db, translate }: EventContext,
  { paragraphId, noteId }: Events['generate-video'],
): string | undefined {
  // Both are looked up before the ids are checked, but the results are used only after that. The
  // first fault found is the one reported, so a missing id comes before a paragraph that is gone
  // or of the wrong kind.
  const picture = paragraphById(db, paragraphId)
  const note = paragraphById(db, noteId)
  if (!paragraphId) return translate('video.no-image', 'No image paragraph selected')
  if (!noteId) return translate('video.no-note', 'No note selected')
  if (!picture) return translate('video.image-gone', 'Selected paragraph not found')
  if (picture.kind !== 'image') return translate('video.other-kind', 'Selected paragraph must be an image')
  if (!note) return translate('video.note-gone', 'Selected note not found')
  if (note.kind !== 'document/note') return translate('video.other-target', 'Target must be a note paragraph')
  return picture.imageKey ? undefined : translate('video.empty', 'Image has no content to generate video from')
}

export const videoEvents = defineEvents({
  'generate-video': (context, wanted) => {
    const text = faultIn(context, wanted)
    if (text) return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    // The empty defaults only satisfy the types: `faultIn` has already turned away a wish without
    // either id.
    const { paragraphId = '', noteId = '' } = wanted
    return {
      dispatch: [
        event('ask-assistant', {
          key: filmRun(paragraphId),
          wish: ['video-request', { paragraphId, noteId }],
          longest: patience,
        }),
      ],
    }
  },
})
