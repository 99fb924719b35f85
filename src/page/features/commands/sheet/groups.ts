import type { Edition, ElementEntry } from '#domain/document'
import { type AppDb, type Environment, isForDocument, type Subscribe, type System, type Translate } from '#page/core'
import { elementName } from '#page/editor'
import type { ShortcutSpec } from '#page/kit'
import { conditionTest, rankOf } from '../contexts'
import type { CommandEntry, CommandGroup, Condition } from '../types'

export interface ShortcutRow {
  label: string
  shortcut: ShortcutSpec
}

export interface ShortcutGroup {
  title: string
  rows: readonly ShortcutRow[]
}

/** In the order in which they are read. */
const titles: Readonly<Record<CommandGroup | 'elements', string>> = {
  go: 'Go',
  write: 'Write',
  elements: 'Elements',
  talk: 'Comments and notes',
  document: 'Document',
  find: 'Find and replace',
  board: 'Board',
  versions: 'Versions',
  view: 'View',
  help: 'Help',
}

/** Where their commands belong that don't say it themselves; all others are about the document. */
const groupOfFeature: Readonly<Record<string, CommandGroup>> = {
  changes: 'versions',
  desk: 'go',
  goals: 'view',
  help: 'help',
  history: 'versions',
  outline: 'view',
  'paragraph-margins': 'write',
  'table-read': 'view',
  view: 'versions',
}

/** From this rank on a condition speaks of a moment: an open dialog, a selection. */
const momentary = 50

/** Such a moment has a group of its own. */
const moments: Readonly<Partial<Record<CommandGroup, Condition>>> = { find: 'search-open', board: 'board-open' }

const isForWriting = ({ group, whenAll = [], whenAny }: CommandEntry) => {
  const isLasting = (condition: Condition) =>
    condition !== 'desk-page' && (rankOf(condition) < momentary || condition === moments[group ?? 'document'])
  return whenAll.every(isLasting) && (whenAny?.some(isLasting) ?? true)
}

/** What somebody has switched off, or their server doesn't have, has no keys. */
const offers: ReadonlySet<Condition> = new Set(['ai-enabled', 'table-read-enabled'])

interface Reader {
  db: AppDb
  subscribe: Subscribe
  registry: System['registry']
  translate: Translate
  edition: Edition
  platform: Environment['platform']
  elements: readonly ElementEntry[]
}

/** Every key that a writer can press in a document, as the table of commands has it. */
export function shortcutGroups({
  db,
  registry,
  subscribe,
  translate,
  edition,
  platform,
  elements,
}: Reader): readonly ShortcutGroup[] {
  const rows: Partial<Record<keyof typeof titles, ShortcutRow[]>> = {
    elements: elements.flatMap((element) =>
      element.digit === undefined
        ? []
        : [{ label: elementName(element, translate), shortcut: { mod: true, key: String(element.digit) } }],
    ),
  }
  const entries = Object.entries(registry('commands')).flatMap(([feature, those]) =>
    those.map((entry) => ({ group: groupOfFeature[feature] ?? 'document', ...entry })),
  )
  const holds = conditionTest(registry('commandContexts'), subscribe, db)
  for (const entry of entries) {
    const { whenAll = [], labels: [label] = [], shortcut, hidden, editions, platforms, group } = entry
    const isHere =
      (editions?.includes(edition) ?? true) &&
      (platforms?.includes(platform) ?? true) &&
      whenAll.every((condition) => !offers.has(condition) || holds(condition)) &&
      !(subscribe('desktop-app?') ? entry.webOnly : entry.desktopOnly)
    if (!label || !shortcut || hidden || !isHere || !isForDocument(entry, subscribe) || !isForWriting(entry)) continue
    ;(rows[group] ??= []).push({ label: translate(`command.${label}`, label), shortcut })
  }
  return (Object.keys(titles) as (keyof typeof titles)[]).flatMap((group) =>
    rows[group]?.length ? [{ title: translate(`shortcuts.${group}`, titles[group]), rows: rows[group] }] : [],
  )
}
