/*
 * Opens the schedule wizard, takes each setting that is chosen in it, and closes it again. The
 * choices gather in `db.ui.production.setup`, whose presence, even as an empty object, means that
 * the wizard is open. Each choice also goes into the document at once, so finishing only decides
 * whether the main board gets them too.
 */
import { withoutUndo } from '#domain/operations'
import {
  completeSettings,
  liveBoards,
  mainBoard,
  type ScheduleSettings,
  setBoardSettings,
  setScheduleSetting,
  type WholeScheduleSettings,
} from '#domain/schedule'
import { defineEvents, event, type FieldChange, type NoParams } from '#page/core'
import { formatDateYmd } from '#page/kit'
import { changeState } from '../address'

declare module '#page/core' {
  interface Events {
    /** On a schedule that nobody has set up yet, somebody is asked how it counts days and hours. */
    'complete-schedule-settings': NoParams
    'set-schedule-setting': FieldChange<WholeScheduleSettings>
    /** `apply`: what was chosen also holds on the main board, which is there from then on. */
    'finish-schedule-wizard': { apply: boolean }
  }
}

export const events = defineEvents({
  'complete-schedule-settings': ({ db, now, read }) => {
    if (db.document?.kind !== 'schedule' || !read('can-edit-topic?')) return undefined
    // No operations mean that no setting has to be filled in, and then the wizard isn't opened
    // either.
    const docOps = completeSettings(db.document, formatDateYmd(now))
    return docOps.length > 0 ? { ...changeState(db, { setup: {} }), docOps: withoutUndo(docOps) } : undefined
  },
  'set-schedule-setting': ({ db }, { field, value }) => {
    // Outside the wizard there is no `setup`, and a change goes to the document alone.
    const { setup } = db.ui.production ?? {}
    return (
      db.document && {
        docOps: setScheduleSetting(db.document, field, value),
        ...(setup && changeState(db, { setup: { ...setup, [field]: value } })),
      }
    )
  },
  'finish-schedule-wizard': ({ db }, { apply }) => {
    // Holds only the fields that were changed while the wizard was open, not every setting that it
    // showed.
    const settings: ScheduleSettings = db.ui.production?.setup ?? {}
    const board = db.document && mainBoard(liveBoards(db.document))
    // With `apply`, an existing main board gets the settings through `docOps`; without one, a main
    // board is created with them. It is one or the other.
    return {
      ...changeState(db, { setup: undefined }),
      ...(apply && board && { docOps: setBoardSettings(board.id, settings) }),
      dispatch: apply && !board ? [event('create-schedule-version', { main: true, settings })] : [],
    }
  },
})
