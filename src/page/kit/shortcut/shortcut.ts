/** A combination of keys. */
export interface ShortcutSpec {
  /** As a keyboard event names it: 'f', 'ArrowUp', 'Enter'. */
  key?: string
  /** Cmd on Apple's platforms, Ctrl elsewhere. */
  mod?: boolean
  ctrl?: boolean
  shift?: boolean
  alt?: boolean
  meta?: boolean
  /** Shown in place of the key where that is matched by its code. */
  keyLabel?: string
  /** The command behind it can't run now. */
  greyed?: boolean
}

const namedKeys: Readonly<Record<string, string>> = {
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowRight: '→',
  ArrowLeft: '←',
  Enter: '↵',
  Escape: 'Esc',
  Backspace: '⌫',
  Delete: 'Del',
  Tab: '⇥',
}

/** The texts of the key caps, modifiers first. `words` is for platforms whose keyboards have no signs for them. */
export function shortcutGlyphs(words: boolean, shortcut: ShortcutSpec): string[] {
  const { key, mod, ctrl, shift, alt, meta, keyLabel } = shortcut
  const glyphs: (string | false | undefined)[] = [
    alt && (words ? 'Alt' : '⌥'),
    shift && '⇧',
    ctrl && (words ? !mod && 'Ctrl' : '⌃'),
    (mod || meta) && (words ? 'Ctrl' : '⌘'),
    keyLabel?.toUpperCase(),
    key !== undefined && keyLabel === undefined && (namedKeys[key] ?? key.toUpperCase()),
  ]
  return glyphs.filter((glyph): glyph is string => typeof glyph === 'string' && glyph !== '')
}

const prefixes = [
  ['C-', 'ctrl'],
  ['M-', 'mod'],
  ['S-', 'shift'],
] as const

/** Reads the short form 'C-S-k': the key, and before it C- for Ctrl, M- for the platform's modifier, S- for Shift. */
export function parseShortcut(text: string): ShortcutSpec {
  const shortcut: ShortcutSpec = {}
  let key = text
  for (const [prefix, flag] of prefixes) {
    if (!key.includes(prefix)) continue
    shortcut[flag] = true
    key = key.replaceAll(prefix, '')
  }
  return { ...shortcut, key }
}

export type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>

/** Modifiers that the combination doesn't name are not looked at. */
export const shortcutMatches = ({ key, mod, ctrl, shift, alt, meta }: ShortcutSpec, press: KeyPress): boolean =>
  (key === undefined || key === press.key) &&
  (!mod || press.metaKey || press.ctrlKey) &&
  (!ctrl || press.ctrlKey) &&
  (!shift || press.shiftKey) &&
  (!alt || press.altKey) &&
  (!meta || press.metaKey)
