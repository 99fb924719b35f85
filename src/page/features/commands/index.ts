import { set } from '#domain/operations'
import { defineEvents, defineFeature, defineSubscriptions } from '#page/core'
import { commandEvents } from './choose'
import { contexts } from './contexts'
import { listenToKeys } from './key-listener'
import * as palette from './palette/events'
import { Palette } from './palette/palette'
import { SearchButton } from './palette/search-button'
import { blockSelectionCommands } from './table/block-selection'
import { deskCommands } from './table/desk'
import { documentCommands } from './table/document'
import { editingCommands } from './table/editing'
import { paletteCommands } from './table/palette'
import { settingsCommands } from './table/settings'
import { viewCommands } from './table/view'

export type { CommandContexts, CommandEntry, Condition } from './types'

/** Everything that can be done by a key or by its name; other features add to the table. */
export const commands = defineFeature({
  name: 'commands',
  commands: {
    palette: paletteCommands,
    document: documentCommands,
    settings: settingsCommands,
    desk: deskCommands,
    editing: editingCommands,
    blockSelection: blockSelectionCommands,
    view: viewCommands,
  },
  commandContexts: contexts,
  events: {
    ...palette.events,
    ...defineEvents({
      'run-command': ({ read }, { command, keyEvent }) => ({ dispatch: commandEvents(command, read, keyEvent) }),
      'shortcuts-read': (_context, { shortcuts }) => ({ dbUpdates: [set(['env', 'shortcuts'], shortcuts)] }),
      'say-saved-by-itself': ({ db, translate }) => {
        const text =
          db.appId === 'quorvel'
            ? translate('command.saved-document', 'We save your document automatically')
            : translate('command.saved-script', 'We save your script automatically')
        return { dispatch: [['add-toast', { bubble: true, emoji: '😎', duration: 2000, text }]] }
      },
    }),
  },
  subscriptions: defineSubscriptions({
    palette: () => ['ui', 'palette'],
    'command-shortcut': (commandId) => ['env', 'shortcuts', commandId],
  }),
  modals: { palette: Palette },
  workspaceParts: { search: { place: 'nav-bar-start', order: 10, view: SearchButton } },
  start: listenToKeys,
})
