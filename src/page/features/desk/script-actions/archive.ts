import type { Id } from '#domain/ids'
import { defineEvents, type EventContext } from '#page/core'
import { changeScript } from './change-script'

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
  'archive-script': (context, { scriptId }) => setArchived(context, scriptId, true),
  'unarchive-script': (context, { scriptId }) => setArchived(context, scriptId, false),
})
