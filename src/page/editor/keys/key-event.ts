/** A key press as the application reads it: the same for fields and for the page's own shortcuts. */
export interface KeyEvent {
  key: string
  keyCode: number
  meta: boolean
  alt: boolean
  ctrl: boolean
  shift: boolean
  mac: boolean
  /** Nothing that takes text has the keyboard. */
  bodyTarget: boolean
}

const isMac = () => /Mac|iPhone|iPad/.test(navigator.platform)

/** Characters that many keyboards have only with Alt: whoever presses it wants to write them. */
const writtenWithAlt = new Set(['[', ']', '@'])

/** With Alt held a layout writes another character; the letter on the key is meant all the same. */
function namedKey(event: KeyboardEvent): string {
  if (writtenWithAlt.has(event.key)) return event.key
  const letter = event.altKey && event.keyCode && !event.charCode && /^Key([A-Z])$/.exec(event.code)
  return letter ? letter[1]!.toLowerCase() : event.key
}

const scrollingKeys = /^( |Arrow.*|Page.*|Home|End)$/

/**
 * Whoever reads a sheet or has pressed a button of the page goes on with the page's own keys. Those that a sheet, a button
 * or the way from one to the next needs stay there.
 */
function isForPage({ target, view, key }: KeyboardEvent): boolean {
  if (target === view?.document.body) return true
  if (!(target instanceof Element) || target.closest('dialog, [role=dialog]')) return false
  if (target.matches('main')) return !scrollingKeys.test(key)
  return target.matches('a, button:not([role]), [role=tab]') && key.length === 1 && key !== ' '
}

export function readKeyEvent(event: KeyboardEvent, mac = isMac()): KeyEvent {
  // Windows reports AltGr as Ctrl and Alt. It only chooses a character: "@", "€" and "ł" are typed with it.
  const altGraph = event.getModifierState?.('AltGraph') === true
  return {
    key: altGraph ? event.key : namedKey(event),
    keyCode: event.keyCode,
    meta: event.metaKey,
    alt: event.altKey && !altGraph,
    ctrl: event.ctrlKey && !altGraph,
    shift: event.shiftKey,
    mac,
    bodyTarget: isForPage(event),
  }
}

const modifierKeys = new Set(['Alt', 'AltGraph', 'Control', 'Meta', 'Shift'])
/** Characters that some layouts write with Shift and others without; their names say nothing of it. */
const withoutShift = new Set([...'])!(?:<.,[#@>'])

const keyPart = (key: string) => {
  if (/^\d$/.test(key)) return 'Num'
  if (key === ' ') return 'Space'
  return key.length === 1 ? key.toUpperCase() : key
}

/** What shortcuts are looked up by, such as "Mod-S-Z". A modifier alone has no name. */
export function keyName({ key, meta, alt, ctrl, shift, mac }: KeyEvent): string | undefined {
  if (modifierKeys.has(key)) return undefined
  const mod = mac ? meta : ctrl
  return [
    mod && 'Mod-',
    ctrl && !mod && 'C-',
    alt && !writtenWithAlt.has(key) && 'A-',
    shift && !withoutShift.has(key) && 'S-',
    keyPart(key),
  ]
    .filter(Boolean)
    .join('')
}
