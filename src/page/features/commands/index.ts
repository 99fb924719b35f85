import { defineEvents, defineFeature, defineSubscriptions } from '#page/core'
import { contexts } from './contexts'
import { listenToKeys } from './key-listener'
import { deskCommands } from './table/desk'
import { documentCommands } from './table/document'
import { editingCommands } from './table/editing'
import { viewCommands } from './table/view'

export { commandForKey, commandsForContext, type ListedCommand } from './choose'
export { buildCommandIndex } from './command-index'
export type { CommandContexts, CommandEntry, Condition } from './types'

const table = { editing: editingCommands, document: documentCommands, desk: deskCommands, view: viewCommands }

export const commands = defineFeature({
  name: 'commands',
  commands: table,
  commandContexts: contexts,
  events: defineEvents({
    'run-command': (_context, { command }) => ({ dispatch: command.events }),
    'modifier-released': () => undefined,
  }),
  subscriptions: defineSubscriptions({
    'command-shortcut': (commandId) => (subscribe) => {
      const platform = subscribe('platform')
      return Object.values(table)
        .flat()
        .find(({ id, platforms }) => id === commandId && (platforms?.includes(platform) ?? true))?.shortcut
    },
  }),
  start: listenToKeys,
})
