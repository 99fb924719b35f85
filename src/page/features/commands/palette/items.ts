import { documentTitle } from '#domain/document'
import type { EventContext } from '#page/core'
import { fuzzySearch, type ShortcutSpec, shortcutGlyphs } from '#page/kit'
import type { Script } from '#protocol'
import { commandEvents, commandsForContext, type ListedCommand } from '../choose'
import type { PaletteItem, PaletteLevel } from '../types'

/** With nothing typed, only the nearest commands are shown. */
const shortList = 10

const keysOf = (shortcut: ShortcutSpec) => shortcutGlyphs(true, shortcut).join('+')

/** The commands that apply now. Of two on one key only the first is what the key does. */
function commands(context: EventContext): ListedCommand[] {
  const entries = Object.values(context.registry('commands')).flat()
  const taken = new Set<string>()
  return commandsForContext(context, entries)
    .filter(({ labels, hidden }) => labels?.length && !hidden)
    .map((command) => {
      const { shortcut, greyed } = command
      if (!shortcut) return command
      const keys = keysOf(shortcut)
      const isSecond = taken.has(keys)
      taken.add(keys)
      return { ...command, shortcut: { ...shortcut, greyed: greyed || isSecond } }
    })
}

function commandItem(context: EventContext, command: ListedCommand, matched?: string): PaletteItem {
  const [label = ''] = command.labels ?? []
  const { icon, shortcut } = command
  return { label, icon, shortcut, events: commandEvents(command, context.read), ...(matched !== label && { matched }) }
}

/** Each command once, by the name that fits best; another name than the first is told only where that doesn't fit. */
function matchingCommands(context: EventContext, query: string): PaletteItem[] {
  const names = commands(context).flatMap((command) => command.labels!.map((label) => ({ command, label })))
  const matches = fuzzySearch(query, ['label'], names).map(({ item }) => item)
  const fitting = new Set(matches.map(({ label }) => label))
  const seen = new Set<ListedCommand>()
  return matches.flatMap(({ command, label }) => {
    if (seen.has(command)) return []
    seen.add(command)
    const name = command.labels![0]!
    return [commandItem(context, command, fitting.has(name) ? name : label)]
  })
}

export const openScript = ({ mainDraftId }: Script): PaletteItem['events'] => [
  ['switch-topic', { topic: ['drafts', mainDraftId] }],
]

const titled = ({ read, translate }: EventContext) =>
  read('desk-scripts').map((script) => ({ script, title: documentTitle(script, { translate }) }))

/** The script whose title fits best. */
export function bestScript(context: EventContext, query: string): { script: Script; title: string } | undefined {
  return query ? fuzzySearch(query, ['title'], titled(context), { limit: 1 })[0]?.item : undefined
}

/** Every script of the desk, the last edited first. */
export const scriptItems = (context: EventContext): PaletteItem[] =>
  titled(context)
    .sort((a, b) => b.script.lastUpdated - a.script.lastUpdated)
    .map(({ script, title }) => ({
      label: title,
      written: true,
      icon: 'phosphor/file-text',
      events: openScript(script),
    }))

export const projectItems = ({ read }: EventContext): PaletteItem[] =>
  read('open-projects').map(({ id, name }) => ({
    label: name,
    written: true,
    icon: 'phosphor/folder',
    events: [['switch-topic', { topic: ['desk', 'projects', id] }]],
  }))

/** What the palette lists for a query. */
export function paletteItems(
  context: EventContext,
  typed: string,
  level: PaletteLevel | undefined,
): readonly PaletteItem[] {
  const query = typed.trim()
  if (level) return query ? fuzzySearch(query, ['label'], level.items).map(({ item }) => item) : level.items
  if (!query)
    return commands(context)
      .slice(0, shortList)
      .map((command) => commandItem(context, command))
  const found = bestScript(context, query)
  return [
    ...matchingCommands(context, query),
    ...(found
      ? [
          {
            label: context.translate('palette.open-script', "Open script '%1'", [found.title]),
            icon: 'phosphor/file-text',
            shortcut: { mod: true, key: 'o' },
            events: openScript(found.script),
          } as const,
        ]
      : []),
  ]
}
