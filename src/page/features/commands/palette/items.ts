import { documentTitle } from '#domain/document'
import { equal } from '#domain/equal'
import { event, isForDocument } from '#page/core'
import {
  asTyped,
  fuzzySearch,
  type Match,
  namesakeHints,
  type SearchOptions,
  type ShortcutSpec,
  shortcutGlyphs,
} from '#page/kit'
import type { Script } from '#protocol'
import { commandEvents, commandsForContext, type ListedCommand } from '../choose'
import type { CommandState, PaletteFind, PaletteItem, PaletteLevel } from '../types'

/** With nothing typed, only the nearest commands are shown. */
const shortList = 10

const keysOf = (shortcut: ShortcutSpec) => shortcutGlyphs(true, shortcut).join('+')

const hasLetters = (text: string) => /[\p{L}\p{N}]/u.test(text)

/**
 * How typed letters lie in a text: at its beginning, at that of a word, within one, at the beginnings of several, or
 * strewn. The least is the best.
 */
function fitOf(text: string, indexes: readonly number[]): number {
  const starts = indexes.filter((at, index) => index === 0 || hasLetters(text.slice(indexes[index - 1]! + 1, at)))
  const isWithin = starts.some((at) => at > 0 && hasLetters(text[at - 1]!))
  if (starts.length > 1) return isWithin ? 4 : 3
  return isWithin ? 2 : starts[0] === 0 ? 0 : 1
}

/** What somebody has begun to write counts far more than letters from here and there, and a first name more than others. */
const byFit = <T extends { label: string; isAlias?: boolean }>(matches: readonly Match<T>[]): Match<T>[] => {
  const rank = ({ item, indexes }: Match<T>) => 2 * fitOf(item.label, indexes) + (item.isAlias ? 1 : 0)
  return matches.toSorted((one, other) => rank(one) - rank(other))
}

/** The commands that apply now. Of two on one key only the first is what the key does. */
function commands(context: CommandState): ListedCommand[] {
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

const commandItem = (context: CommandState, command: ListedCommand): PaletteItem => {
  const { labels, icon, shortcut } = command
  return { label: labels![0]!, icon, shortcut, events: commandEvents(command, context.read) }
}

/** Each command once, by the name that fits best; another name than the first is told only where that doesn't fit. */
function matchingCommands(context: CommandState, query: string, how?: SearchOptions): PaletteItem[] {
  const names = commands(context).flatMap((command) =>
    command.labels!.map((label, index) => ({ command, label, isAlias: index > 0 })),
  )
  const matches = byFit(fuzzySearch(query, ['label'], names, how))
  const fitting = new Map(matches.map(({ item, indexes }) => [item.label, indexes]))
  const seen = new Set<ListedCommand>()
  return matches.flatMap(({ item: { command, label: matched }, indexes }) => {
    if (seen.has(command)) return []
    seen.add(command)
    const item = commandItem(context, command)
    const inName = fitting.get(item.label)
    return [inName ? { ...item, indexes: inName } : { ...item, matched, indexes }]
  })
}

export const openScript = ({ mainDraftId }: Script): PaletteItem['events'] => [
  event('switch-topic', { topic: ['drafts', mainDraftId] }),
]

const titled = ({ read, translate }: CommandState) => {
  const scripts = read('desk-scripts').filter(({ archived }) => !archived)
  const hints = namesakeHints(scripts, translate)
  return scripts
    .map((script) => ({ script, title: documentTitle(script, { translate }), hint: hints[script.id] }))
    .sort((a, b) => b.script.lastUpdated - a.script.lastUpdated)
}

/** The script whose title fits best, the one edited last first, and all that have the same one. */
export function bestScripts(context: CommandState, query: string, how?: SearchOptions) {
  const found = query ? fuzzySearch(query, ['title'], titled(context), how) : []
  return found.filter(({ item }) => item.title === found[0]?.item.title)
}

export const scripts: PaletteFind = {
  kind: 'thing',
  order: 10,
  items: (context, query, how) =>
    bestScripts(context, query, how).map(({ item: { script, title, hint }, indexes }, index) => ({
      label: context.translate('palette.open-script', "Open script '%1'"),
      name: title,
      hint,
      indexes,
      icon: 'phosphor/file-text',
      shortcut: index === 0 ? { mod: true, key: 'o' } : undefined,
      events: openScript(script),
    })),
}

/** Every script of the desk, the last edited first. */
export const scriptItems = (context: CommandState): PaletteItem[] =>
  titled(context).map(({ script, title, hint }) => ({
    label: title,
    written: true,
    hint,
    icon: 'phosphor/file-text',
    events: openScript(script),
  }))

export const projectItems = ({ read }: CommandState): PaletteItem[] =>
  read('open-projects').map(({ id, name }) => ({
    label: name,
    written: true,
    icon: 'phosphor/folder',
    events: [event('switch-topic', { topic: ['desk', 'projects', id] })],
  }))

const founds = (context: CommandState, query: string, kind: PaletteFind['kind'], how?: SearchOptions): PaletteItem[] =>
  Object.values(context.registry('paletteFinds'))
    .filter((find) => isForDocument(find, context.read) && find.kind === kind)
    .flatMap(({ items }) => items(context, query, how).map((item) => ({ ...item, kind })))

const fitOfItem = ({ name, matched, label, indexes = [] }: PaletteItem) => fitOf(name ?? matched ?? label, indexes)

/** Commands or the entries of a second list, and things that have such a name. */
function named(context: CommandState, query: string, level?: PaletteLevel, how?: SearchOptions): PaletteItem[] {
  const things = founds(context, query, 'thing', how)
  if (!level) {
    const commands = matchingCommands(context, query, how)
    const isBetter = commands[0] && things[0] && fitOfItem(things[0]) < fitOfItem(commands[0])
    return isBetter ? [...things, ...commands] : [...commands, ...things]
  }
  const matches = byFit(fuzzySearch(query, ['label'], level.items, how))
  const inLevel = matches.map(({ item, indexes }) => ({ ...item, indexes }))
  return [...inLevel, ...things.filter(({ events }) => !inLevel.some((item) => equal(item.events, events)))]
}

/** What the palette lists for a query. */
export function paletteItems(
  context: CommandState,
  typed: string,
  level: PaletteLevel | undefined,
): readonly PaletteItem[] {
  const query = typed.trim()
  if (!query) {
    if (level) return level.items
    return commands(context)
      .slice(0, shortList)
      .map((command) => commandItem(context, command))
  }
  const found = named(context, query, level, asTyped)
  const items = found.length > 0 ? found : named(context, query, level)
  return level ? items : [...items, ...founds(context, query, 'words')]
}
