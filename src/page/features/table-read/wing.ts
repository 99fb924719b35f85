/*
 * Registers three features with the page: `reading` plays the script aloud, `voices` casts who is
 * heard with which voice, and `recording` follows the export of a whole script. Their handlers
 * mostly live in the imported modules; here they are tied to subscriptions, overlays, path
 * watchers and document operations. `reading` keeps its state at `ui.tableRead` and `recording` at
 * `ui.tableReadExports`, and the subscriptions below derive from these two places.
 */
import type { ParagraphOp } from '#domain/operations'
import { at, defineFeature, defineSubscriptions, event, stable } from '#page/core'
import { TableReadPanel } from './panel'
import { PlayButton } from './play-button'
import { audioPlayer } from './player'
import { events, stopsOnEdit, tableReadMode } from './reading'
import { ExportDialog } from './recording/dialog'
import * as recordingEvents from './recording/events'
import { jobOf } from './recording/status'
import { VoiceDialog } from './voices/dialog'
import * as voiceEvents from './voices/events'
import { ProviderDialog } from './voices/provider'
import { subscriptions as voiceSubscriptions } from './voices/subscriptions'
import './types'

/** The script as it sounds: `reading` has what follows what, `player` lets it be heard. */
export const reading = defineFeature({
  name: 'reading',
  events,
  effects: { audioPlayer },
  interceptors: { 'table-read': stopsOnEdit },
  subscriptions: defineSubscriptions({
    'table-read': () => at('ui', 'tableRead'),
    'table-read-open?': () => (subscribe) => subscribe('right-sidebar')?.mode === tableReadMode,
    'table-read-paragraph': (paragraphId) => (subscribe) => {
      // Before the first reading there is no state, which counts as stopped. Only the paragraph at
      // `index` in the queue gets a status: with queue [a, b, c] and index 1 that is b, and a and
      // c get undefined.
      const { status, queue, index } = subscribe('table-read') ?? { status: 'stopped' }
      return status !== 'stopped' && queue?.[index] === paragraphId ? status : undefined
    },
  }),
  marginSigns: { 'table-read': { side: 'right', order: 50, view: PlayButton } },
  sidebarModes: {
    [tableReadMode]: { panel: TableReadPanel, exit: (options) => event('toggle-table-read', options) },
  },
  pathWatchers: { 'table-read': { paths: [at('topic')], event: event('stop-table-read', {}) } },
  escapes: {
    'table-read': {
      order: 12,
      // Gives an event only while something is being read or paused, so that a stopped reading has
      // nothing to end on Escape.
      event: (_read, { ui }) =>
        (ui.tableRead?.status ?? 'stopped') === 'stopped' ? undefined : event('stop-table-read', {}),
    },
  },
})

/**
 * True only for field changes that came from elsewhere and touch a field whose name begins with
 * `tableRead`. Local changes do not count.
 */
const changesVoice = ([kind, params]: ParagraphOp): boolean =>
  kind === 'set-fields' && params.remote === true && Object.keys(params.new).some((key) => key.startsWith('tableRead'))

/** Who is heard with which voice: the same for everybody who works on the script. */
export const voices = defineFeature({
  name: 'voices',
  events: voiceEvents.events,
  subscriptions: voiceSubscriptions,
  overlays: { voices: VoiceDialog },
  modals: { 'voice-provider': ProviderDialog },
  onDocOps: ({ dispatch }, ops) => {
    // However many operations of one batch match, the event is dispatched once.
    if (ops.some(changesVoice)) dispatch(event('voices-changed'))
  },
})

/** A whole script as one file: the server makes it, and tells how far it is. */
export const recording = defineFeature({
  name: 'recording',
  events: recordingEvents.events,
  subscriptions: defineSubscriptions({
    'export-job': () =>
      stable((subscribe) => {
        // There is a job only on a draft and once the exports are known; any other topic gives
        // undefined.
        const [kind, draftId] = subscribe('topic')
        const exports = subscribe('table-read-exports')
        return kind === 'drafts' && draftId && exports ? jobOf(exports, draftId) : undefined
      }),
    'export-card?': () => (subscribe) => {
      // Hidden only when the job is no longer active, has a counter and that counter is flagged as
      // done. Without a job there is no counter, so the result is true.
      const { isActive, counter } = subscribe('export-job') ?? {}
      return isActive === true || !counter || !subscribe('done-flag?', ['recording', String(counter)])
    },
    'export-dialog?': () => (subscribe) => subscribe('table-read-exports')?.progressDraft === subscribe('topic')[1],
    'table-read-exports': () => at('ui', 'tableReadExports'),
  }),
  overlays: { recording: ExportDialog },
  pathWatchers: { recording: { paths: [at('ui', 'joined')], event: event('refresh-export-status') } },
})
