import { defineEvents, event, saveSetting, set, setting, userSetting } from '#page/core'

const change = (on: boolean) => ({
  dbUpdates: [set(['ui', 'focusMode'], on)],
  dispatchAfter: [event('restore-sidebars')],
})

/** Nothing but the page. Each window has its own; the account remembers how it was for the next one. */
export const events = defineEvents({
  'set-focus-mode': ({ db }, { on, off }) => {
    const next = !off && (on === true || !db.ui.focusMode)
    return next === (db.ui.focusMode === true)
      ? undefined
      : {
          ...change(next),
          analytics: next ? [['target-mode-focus-mode-started', {}]] : [],
          dispatch: [saveSetting(setting('focusMode'), next)],
        }
  },
  'resume-focus-mode': ({ db }) =>
    db.ui.focusMode === undefined && userSetting(db, setting('focusMode')) === true ? change(true) : undefined,
})
