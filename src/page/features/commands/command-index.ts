import type { Environment } from '#page/core'
import type { KeyEvent } from '#page/editor'
import type { ShortcutSpec } from '#page/kit'
import type { CommandEntry } from './types'

const onApple = (platform: Environment['platform']) => platform === 'mac' || platform === 'ios'

const indexKey = (key: string | number, meta = false, ctrl = false, shift = false, alt = false) =>
  [typeof key === 'string' && key.length === 1 ? key.toLowerCase() : key, meta, ctrl, shift, alt].join(' ')

export type CommandIndex = ReadonlyMap<string, readonly CommandEntry[]>

/** Commands by the exact combination of keys that runs them, letters without regard to case. */
export function buildCommandIndex(entries: readonly CommandEntry[], platform: Environment['platform']): CommandIndex {
  const apple = onApple(platform)
  const index = new Map<string, CommandEntry[]>()
  for (const entry of entries) {
    const { key, keyCode, mod, meta, ctrl, shift, alt } = entry.shortcut ?? {}
    const found = key ?? keyCode
    if (found === undefined) continue
    const place = indexKey(found, meta || (mod && apple), ctrl || (mod && !apple), shift, alt)
    index.set(place, [...(index.get(place) ?? []), entry])
  }
  return index
}

/** What to press for each command that has a name. */
export const shortcutsOf = (
  entries: readonly CommandEntry[],
  platform: Environment['platform'],
): Record<string, ShortcutSpec> =>
  Object.fromEntries(
    entries
      .toReversed()
      .flatMap(({ id, shortcut, platforms }) =>
        id !== undefined && shortcut && (platforms?.includes(platform) ?? true) ? [[id, shortcut]] : [],
      ),
  )

/** Candidates for a key press: those of its character, or those of its place on the keyboard. */
export function entriesForKey(index: CommandIndex, event: KeyEvent): readonly CommandEntry[] {
  const modifiers = [event.meta, event.ctrl, event.shift, event.alt] as const
  return index.get(indexKey(event.key, ...modifiers)) ?? index.get(indexKey(event.keyCode, ...modifiers)) ?? []
}
