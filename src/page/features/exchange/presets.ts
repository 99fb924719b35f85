/*
 * Saves export options under a name and brings them back. The name is asked for in a prompt,
 * passes through the UI values and is read again when saving; both saving and cancelling lead back
 * to the export dialog.
 */
import { type AppEvent, defineEvents, event, set, uiValue } from '#page/core'
import { exportOptions } from './request'
import type { ExportOptions } from './types'

const note = (kind: 'warn' | 'success', text: string): AppEvent => event('add-toast', { kind, text, duration: 2000 })

/** Options under a name, kept with the script for everybody who works on it. */
export const events = defineEvents({
  'name-export-preset': ({ translate }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('export.name-preset', 'Name this preset'),
        valueKey: 'export-preset-name',
        input: {
          default: '',
          // A name of spaces alone counts as empty, just as it does when saving.
          faultOf: (name) => (name.trim() ? undefined : translate('export.name-required', 'Name is required!')),
        },
        okLabel: translate('export.save-preset', 'Save preset'),
        okEvent: event('save-export-preset'),
        cancelEvent: event('open-modal', { modalKey: 'export' }),
      }),
    ],
  }),
  'save-export-preset': ({ db, read, translate }) => {
    const name = uiValue(db, 'export-preset-name')?.trim()
    const scriptId = read('current-script-id')
    const back: AppEvent = event('open-modal', { modalKey: 'export' })
    if (!name) return { dispatch: [back] }
    // How long the script is now, and which revisions it has, says nothing about its next version.
    const { toPage: _end, revisionIds: _revisions, ...options } = exportOptions(db)
    // The dialog opens again at once; success or failure is told later by a toast. Without a
    // script id nothing is sent.
    return {
      dispatch: [back],
      backendRequests: scriptId
        ? [
            {
              request: ['save-export-preset', { scriptId, name, options }],
              onSuccess: note('success', translate('export.preset-saved', 'Preset saved')),
              errorNotice: { text: translate('export.preset-failed', 'Error saving preset') },
            },
          ]
        : [],
    }
  },
  'choose-export-preset': ({ db, read }, { presetId }) => {
    const preset = read('current-script')?.settings.exportPresets?.find(({ id }) => id === presetId)
    if (!preset) return undefined
    // The present end page and format stay unless the preset has its own. Saved presets leave out
    // the end page, so this one normally remains.
    const { toPage, format } = uiValue(db, 'export-options') ?? {}
    const chosen = { toPage, format, ...(preset.options as ExportOptions) }
    // The old options are emptied before the chosen ones are applied, or those that the preset
    // doesn't mention would linger.
    return {
      dbUpdates: [set(['ui', 'values', 'export-options'], {})],
      dispatchAfter: [event('change-export-options', chosen)],
    }
  },
})
