import { castOf } from '#domain/table-read'
import { defineFeature, defineSubscriptions, event } from '#page/core'
import { TableReadPanel } from './panel'
import { PlayButton } from './play-button'
import { audioPlayer } from './player'
import { events, linesOf, stopsOnEdit, tableReadMode } from './reading'
import './types'

/** The script as it sounds: `reading` has what follows what, `player` lets it be heard. */
export const reading = defineFeature({
  name: 'reading',
  events,
  effects: { audioPlayer },
  interceptors: { 'table-read': stopsOnEdit },
  subscriptions: defineSubscriptions({
    'table-read': () => ['ui', 'tableRead'],
    'table-read-open?': () => (subscribe) => subscribe('right-sidebar')?.mode === tableReadMode,
    'voice-library': () => ['ui', 'voiceLibrary'],
    'table-read-cast': () => (subscribe) => {
      const [document, voices] = [subscribe('document'), subscribe('voice-library')]
      const narrator = subscribe('current-script')?.settings.tableRead?.narratorVoiceElevenLabs
      return document && voices && castOf(document, linesOf(document), voices, narrator)
    },
    'table-read-paragraph': (paragraphId) => (subscribe) => {
      const { status, queue, index } = subscribe('table-read') ?? { status: 'stopped' }
      return status !== 'stopped' && queue?.[index] === paragraphId ? status : undefined
    },
  }),
  paragraphMargins: { 'table-read': { side: 'right', order: 50, view: PlayButton } },
  sidebarModes: {
    [tableReadMode]: { panel: TableReadPanel, exit: (options) => event('toggle-table-read', options) },
  },
  pathWatchers: { 'table-read': { paths: [['topic']], event: event('stop-table-read', {}) } },
  escapes: {
    'table-read': {
      order: 12,
      event: (_read, { ui }) =>
        (ui.tableRead?.status ?? 'stopped') === 'stopped' ? undefined : event('stop-table-read', {}),
    },
  },
})
