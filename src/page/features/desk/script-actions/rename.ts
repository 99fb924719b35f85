/*
 * Asks for a new title and subtitle, then compares the answers with the script's present names.
 * Only a difference goes on, as 'update-script-record', which does the saving. The two steps are
 * joined by the value keys 'script-title' and 'script-subtitle', which must be the same in both.
 */
import { answeredName, defineEvents, event } from '#page/core'
import { scriptOf } from './change-script'

export const events = defineEvents({
  'rename-script': ({ db, translate }, { scriptId }) => {
    const { title, subtitle } = scriptOf(db, scriptId) ?? {}
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('desk.rename', 'Rename script'),
          inputs: [
            {
              label: translate('script.title', 'Title'),
              valueKey: 'script-title',
              default: title,
              placeholder: translate('script.untitled', 'Untitled Document'),
            },
            {
              label: translate('script.subtitle', 'Subtitle'),
              valueKey: 'script-subtitle',
              default: subtitle,
              placeholder: subtitle,
            },
          ],
          okLabel: translate('desk.rename-ok', 'Rename'),
          okEvent: event('save-script-title', { scriptId }),
        }),
      ],
    }
  },
  'save-script-title': ({ db }, { scriptId }) => {
    const { title: oldTitle, subtitle: oldSubtitle } = scriptOf(db, scriptId) ?? {}
    const title = answeredName(db, 'script-title', oldTitle)
    // An emptied subtitle becomes undefined, so a script that had none counts as unchanged.
    const subtitle = answeredName(db, 'script-subtitle', oldSubtitle) || undefined
    if (title === oldTitle && subtitle === oldSubtitle) return undefined
    // Both fields are sent even if just one of them changed.
    return { dispatch: [event('update-script-record', { scriptId, changes: { title, subtitle } })] }
  },
})
