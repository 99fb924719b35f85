import { flushSync } from 'react-dom'
import { at, defineEffects, defineEvents, defineFeature, defineSubscriptions, event, set } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { commandEvents } from './choose'
import { contexts } from './contexts'
import { everywhere } from './everywhere'
import { listenToKeys } from './key-listener'
import { paletteCommands } from './palette/commands'
import * as palette from './palette/events'
import { scripts } from './palette/items'
import { Palette } from './palette/palette'
import { SearchButton } from './palette/search-button'

export { commandEvents, commandsForContext } from './choose'
export { everywhere } from './everywhere'
export { combinations } from './labels'
export {
  type CommandContexts,
  type CommandEntry,
  type CommandEvents,
  type Condition,
  type PaletteFind,
  pageField,
} from './types'

const ShortcutSheet = lazyPart(async () => (await import('./sheet/sheet')).ShortcutSheet)

const Celebration = lazyPart(async () => (await import('./celebration')).Celebration)

/** Everything that can be done by a key or by its name. Each feature brings its own commands. */
export const commands = defineFeature({
  name: 'commands',
  commands: { palette: everywhere(paletteCommands) },
  commandContexts: contexts,
  paletteFinds: { scripts: { ...scripts, for: 'all' } },
  events: {
    ...palette.events,
    ...defineEvents({
      'run-command': ({ read }, { command, keyEvent }) => ({ dispatch: commandEvents(command, read, keyEvent) }),
      'toggle-shortcut-sheet': ({ read }) => ({
        dispatch: [
          read('modal-open?') && read('modal-entry')?.modalKey === 'shortcuts'
            ? event('close-modal')
            : event('open-modal', { modalKey: 'shortcuts' }),
        ],
      }),
      'shortcuts-read': (_context, { shortcuts }) => ({ dbUpdates: [set(['env', 'shortcuts'], shortcuts)] }),
    }),
  },
  subscriptions: defineSubscriptions({
    palette: () => at('ui', 'palette'),
    'command-shortcut': (commandId) => at('env', 'shortcuts', commandId),
  }),
  effects: defineEffects({ drawNow: () => flushSync(() => undefined) }),
  pathWatchers: {
    palette: { paths: [at('deskData'), at('deskScriptEntries'), at('scripts')], event: event('renew-palette') },
  },
  overlays: { confetti: shownWhen((subscribe) => subscribe('ui-flag-open?', 'confetti') === true, Celebration) },
  modals: { palette: Palette, shortcuts: ShortcutSheet },
  workspaceParts: { search: { place: 'nav-bar-start', order: 10, view: SearchButton, for: 'all' } },
  start: listenToKeys,
})
