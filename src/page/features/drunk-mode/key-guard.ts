import { type AppEvent, event } from '#page/core'

/** Keys that choose or compose a character, and the one that begins the next paragraph. */
const passing = new Set([
  'Alt',
  'AltGraph',
  'CapsLock',
  'Control',
  'Dead',
  'Enter',
  'Meta',
  'Process',
  'Shift',
  'Unidentified',
])
const isDeleting = (key: string) => key === 'Backspace' || key === 'Delete'

type Press = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'getModifierState'>

/** What a key does that isn't let through; nothing for those that write. */
export function refusal(press: Press): AppEvent | undefined {
  const { key } = press
  // AltGr, which chooses a character, comes as Ctrl and Alt on some machines.
  const command = (press.ctrlKey || press.metaKey) && !press.getModifierState('AltGraph')
  const writes = key.length === 1 ? !command : passing.has(key) && (!command || key === 'Control' || key === 'Meta')
  if (writes) return undefined
  if (key === 'Escape' || (command && key.toLowerCase() === 'c')) return event('exit-drunk-mode', {})
  const kind = isDeleting(key) ? 'deleted' : key.startsWith('Arrow') ? 'moved' : undefined
  return event('drunk-mode-key-refused', { kind })
}
