/*
 * Archives a script and brings it back, both through changeScript, which shows the change at once
 * and restores the old value on refusal. Archiving also offers an undo, which is simply the
 * opposite event.
 */
import type { Id } from '#domain/ids'
import { defineEvents, type EventContext, event, undoToast } from '#page/core'
import { changeScript, scriptOf } from './change-script'

/**
 * Locally false becomes undefined, so the mark is unset, while the request carries the plain
 * boolean.
 */
const setArchived = ({ db, translate }: EventContext, scriptId: Id, archived: boolean) =>
  changeScript(
    db,
    scriptId,
    { archived: archived || undefined },
    ['set-script-archived', { scriptId, archived }],
    archived
      ? translate('desk.archive-failed', 'The script could not be archived. Please try again.')
      : translate('desk.unarchive-failed', 'The script could not be brought back. Please try again.'),
  )

export const events = defineEvents({
  'archive-script': (context, { scriptId }) => {
    // An empty title falls back to 'Untitled' too, hence || and not ??.
    const { db, translate } = context
    const title = scriptOf(db, scriptId)?.title || translate('desk.untitled', 'Untitled')
    return {
      ...setArchived(context, scriptId, true),
      dispatch: [
        undoToast(
          translate,
          translate('desk.archived-one', '%1 archived', [title]),
          event('unarchive-script', { scriptId }),
        ),
      ],
    }
  },
  'unarchive-script': (context, { scriptId }) => setArchived(context, scriptId, false),
})
