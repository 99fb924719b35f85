import { followKeyboard } from './lost-keyboard'

/*
 * Nothing takes the keyboard from somebody who writes. Whatever opens by itself, a question, a notice, a popover, a
 * suggestion, asks here first and leaves focus and keys where they are. What the writer opened may have both.
 */

/** How long what was asked for may take to open: by a key that also writes, and by any other. */
const soon = 600
const later = 3_000

/** Until when something that opens is what the writer asked for. */
let askedUntil = Number.POSITIVE_INFINITY

const textUnder = (place: EventTarget | null): Element | null =>
  place instanceof Element
    ? place.closest('[contenteditable="true"], .paragraph-text, textarea, input:not([type=checkbox], [type=radio])')
    : null

const isLine = (text: Element) => text instanceof HTMLInputElement

/** A letter writes. Enter and Backspace do so, too, but may ask for something as well; shortcuts only ask. */
function askedBy({ key, ctrlKey, metaKey, isComposing, target }: KeyboardEvent): number {
  const text = textUnder(target)
  if (!text || (key === 'Enter' && isLine(text))) return Number.POSITIVE_INFINITY
  if ((ctrlKey || metaKey) && key.length === 1) return performance.now() + later
  const writes = isComposing || key.length === 1 || key === 'Process' || key === 'Dead' || key === 'Unidentified'
  return writes ? 0 : performance.now() + soon
}

/** What was typed while no text had the keyboard. */
let typedAhead = ''

/** A shortcut that was pressed after letters whose text isn't there yet: it comes after them. */
interface HeldPress {
  letters: string
  press: KeyboardEvent
}

let heldPresses: readonly HeldPress[] = []

function forgetTyped(): void {
  typedAhead = ''
  heldPresses = []
}

function holdsPress(press: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, target } = press
  const isShortcut = (ctrlKey || metaKey) && (key.length === 1 || key === 'Enter')
  if (!isShortcut || !awaited || textUnder(target) || (!typedAhead && heldPresses.length === 0)) return false
  heldPresses = [...heldPresses, { letters: typedAhead, press }]
  typedAhead = ''
  return true
}

/** A text that was asked for and isn't there yet. */
interface Awaited {
  /** The one that the writer has left for it. */
  left: HTMLElement | undefined
  /** Every key is for it. Else only letters are, and buttons can be pressed meanwhile. */
  takesAll?: boolean
  /** Whether a text that gets the keyboard is the one; without it, any is. */
  isIt?: () => boolean
  /** A handler has said that it comes, so nobody's wait for something else ends this one. */
  isPromised?: boolean
}

let awaited: Awaited | undefined

/** Keys that say nothing by themselves. */
const modifiers: ReadonlySet<string> = new Set(['Shift', 'CapsLock', 'AltGraph', 'Control', 'Alt', 'Meta'])

/** Keys that write and are no letters, by what they put into a text. */
const writingKeys: Readonly<Record<string, string>> = { Enter: '\n', Tab: '\t' }

const isForAwaited = ({ key, ctrlKey, metaKey, target }: KeyboardEvent): boolean =>
  awaited?.takesAll === true && !textUnder(target) && !ctrlKey && !metaKey && key !== 'Escape'

function lettersAhead(press: KeyboardEvent): string {
  const { key, ctrlKey, metaKey, target } = press
  if (modifiers.has(key)) return typedAhead
  if (isForAwaited(press) && writingKeys[key]) return typedAhead + writingKeys[key]
  // Enter ends what was typed, unless a button has the keyboard.
  const isFree = target instanceof Element && target.matches('body, main, dialog')
  if (awaited && typedAhead && key === 'Enter' && isFree) return `${typedAhead}\n`
  if (textUnder(target) || ctrlKey || metaKey || key === 'Tab' || key === 'Escape') return ''
  if (key === 'Backspace') return typedAhead.slice(0, -1)
  // It presses the button, and isn't meant for a field that comes of it.
  const presses = key === ' ' && target instanceof Element && target.matches('button, a, input, select, summary')
  if (presses && !isForAwaited(press)) return ''
  return key.length === 1 ? typedAhead + key : typedAhead
}

/** What was typed for a field before it was there. Whoever opened it by a shortcut doesn't wait for it. */
export function takeTypedAhead(): string {
  const letters = typedAhead
  typedAhead = ''
  return letters
}

/**
 * Something to write in was asked for, and has yet to be made, loaded or drawn. What is typed until then is meant for it:
 * it gets the letters together with the keyboard. Returns how to stop waiting.
 */
export function awaitText(how: Omit<Awaited, 'left'> = {}): () => void {
  if (!awaited) forgetTyped()
  const place = document.activeElement
  const left = place instanceof HTMLElement && textUnder(place) ? place : awaited?.left
  const mine = { left, ...how }
  awaited = mine
  return () => awaited === mine && stopAwaiting()
}

/** Nothing came, so one is back where one was, with what one has typed. */
function stopAwaiting(): void {
  const left = awaited?.left
  awaited = undefined
  if (!left?.isConnected || document.activeElement !== document.body) return
  left.focus()
  handOver(left)
}

/** What was asked for won't come, or isn't wanted any more. */
export function forgetAwaited(): void {
  if (!awaited?.takesAll) return
  forgetTyped()
  stopAwaiting()
}

/** The same for what takes the keyboard only when it is there: until then no key may change another text or press a button. */
export function leaveForText(how: Pick<Awaited, 'isIt' | 'isPromised'> = {}): () => void {
  const stop = awaitText({ takesAll: true, ...how })
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  return stop
}

export const isTextPromised = (): boolean => awaited?.isPromised === true

/**
 * As if it was typed now. Returns what came after an Enter in a field of one line: that ends it, and leads to whatever has
 * the keyboard next.
 */
function typeInto(field: Element, typed: string): string {
  const [letters = ''] = typed.split(/[\n\t]/)
  if (letters) document.execCommand('insertText', false, letters)
  const rest = typed.slice(letters.length)
  if (!rest || (isLine(field) && rest[0] !== '\n')) return ''
  const [key, keyCode] = rest[0] === '\n' ? ['Enter', 13] : ['Tab', 9]
  const press = new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true })
  const isLeft = document.activeElement?.dispatchEvent(press)
  if (isLine(field)) {
    if (isLeft) field.form?.requestSubmit()
    return rest.slice(1)
  }
  return document.activeElement ? typeInto(document.activeElement, rest.slice(1)) : ''
}

function handOver(field: Element): void {
  awaited = undefined
  const [typed, presses] = [takeTypedAhead(), heldPresses]
  heldPresses = []
  if (typed || presses.length > 0) queueMicrotask(() => playBack(field, typed, presses))
}

/** `typed` came after all of the shortcuts. Each of these, and Enter, may lead to another text that is still to come. */
function playBack(field: Element, typed: string, presses: readonly HeldPress[]): void {
  const [next, ...others] = presses
  const rest = typeInto(field, next ? next.letters : typed)
  if (!rest && !next) return
  if (!rest) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', next!.press))
  const after: [string, readonly HeldPress[]] = !next
    ? [rest, []]
    : [typed, rest ? [{ ...next, letters: rest }, ...others] : others]
  // By then its handler has said what it brings.
  setTimeout(() => {
    if (awaited) putBack(...after)
    else playBack(document.activeElement ?? document.body, ...after)
  })
}

/** In front of all that was typed since. */
function putBack(typed: string, presses: readonly HeldPress[]): void {
  const [next, ...others] = heldPresses
  if (!next) typedAhead = typed + typedAhead
  heldPresses = [...presses, ...(next ? [{ ...next, letters: typed + next.letters }, ...others] : [])]
}

function noteFocus({ target }: FocusEvent): void {
  if (wasPress) markPressed(target)
  if (isTabbing) passesByTab = true
  if (!awaited || !(target instanceof HTMLElement) || !textUnder(target)) return
  if (awaited.isIt?.() === false) target.blur()
  else handOver(target)
}

/** The text that was left for a button of the same form or section. */
let textBeside: HTMLElement | undefined
/** What is awaited while a menu goes away, if that is all. */
let afterChoice: Awaited | undefined

function noteLeftText(pressed: EventTarget | null): void {
  // What is chosen in a menu still belongs to its button.
  if (!(pressed instanceof Element) || pressed.closest('[role=menu], [role=listbox]')) return
  const text = textUnder(document.activeElement)
  const isBeside = text instanceof HTMLElement && pressed.closest('form, section')?.contains(text)
  textBeside = isBeside ? text : undefined
}

/**
 * Where the keyboard goes when a menu closes. Whoever chose something about what they are writing goes on writing; whoever
 * has pressed elsewhere is there already, and what was chosen may bring up a text of its own.
 */
export function afterMenu(): HTMLElement | boolean {
  if (awaited?.takesAll && awaited !== afterChoice) return false
  const isFree = document.activeElement?.matches('body, [role=menu], [role=menu] *, [role=listbox], [role=listbox] *')
  return isFree !== false && (textBeside?.isConnected ? textBeside : true)
}

/** Letters that come while such a menu goes away are for that text already. */
export function leaveMenu(): void {
  if (!textBeside?.isConnected) return
  leaveForText()
  afterChoice = awaited
}

/** After such a rest, a letter is a new thought. */
const pause = 1_000

let lastLetterAt = Number.NEGATIVE_INFINITY
let hasLostText = false

/** A text may go away by itself while somebody types on. Whoever leaves it does so by another key or a press. */
function noteLetter({ key, ctrlKey, metaKey, target }: KeyboardEvent): void {
  if (modifiers.has(key)) return
  const now = performance.now()
  const isLetter = key.length === 1 && !ctrlKey && !metaKey
  hasLostText = isLetter && !textUnder(target) && now - lastLetterAt < pause
  lastLetterAt = isLetter && (hasLostText || textUnder(target)) ? now : Number.NEGATIVE_INFINITY
}

/** Whether the key that was just pressed was meant for a text that is gone. It does nothing else. */
export const wasForLostText = (): boolean => hasLostText

/** Whether the last thing done was a press. What it opened has the keyboard and needs no ring to say so. */
let wasPress = false
export const showsFocus = (element: Element): boolean => element.matches(':focus-visible') && !wasPress

/** What has the keyboard by a press. A mark on the whole page would have the browser style all of it anew. */
let pressed: Element | undefined

function markPressed(element: EventTarget | null): void {
  if (element === pressed) return
  pressed?.removeAttribute('data-by-press')
  pressed = element instanceof Element && element !== document.body ? element : undefined
  pressed?.setAttribute('data-by-press', '')
}

/** The browser goes on to the next stop: nothing on the page has used this press of Tab. */
let isTabbing = false
export const comesByTab = (): boolean => isTabbing
/** Whoever came into a text by Tab only passes through it, until they write. */
let passesByTab = false
export const isPassingByTab = (): boolean => passesByTab

const passingKeys = /^(Tab|Shift|Arrow.*|Home|End|Page.*)$/

if (typeof window !== 'undefined') {
  followKeyboard(() => awaited !== undefined)
  window.addEventListener('keydown', ({ key, defaultPrevented }) => {
    isTabbing = key === 'Tab' && !defaultPrevented
  })
  window.addEventListener(
    'keydown',
    (event) => {
      isTabbing = false
      if (holdsPress(event)) {
        event.preventDefault()
        event.stopImmediatePropagation()
        return
      }
      if (!passingKeys.test(event.key)) passesByTab = false
      askedUntil = askedBy(event)
      typedAhead = lettersAhead(event)
      noteLetter(event)
      if (event.key === 'Tab') textBeside = undefined
      if (event.key === 'Escape') {
        forgetTyped()
        forgetAwaited()
      }
      if (isForAwaited(event)) {
        event.preventDefault()
        event.stopPropagation()
      }
      wasPress = false
      markPressed(null)
    },
    { capture: true },
  )
  window.addEventListener('focusin', noteFocus, { capture: true })
  window.addEventListener(
    'pointerdown',
    ({ target, button }) => {
      const text = textUnder(target)
      askedUntil = button === 0 && text ? performance.now() + soon : Number.POSITIVE_INFINITY
      forgetTyped()
      if (text || awaited?.takesAll) awaited = undefined
      noteLeftText(target)
      lastLetterAt = Number.NEGATIVE_INFINITY
      isTabbing = passesByTab = false
      wasPress = true
      markPressed(document.activeElement)
    },
    { capture: true },
  )
}

/** What somebody chose outside of the page, as in the menu of the window, is asked for like what a shortcut brings. */
export function noteChoice(): void {
  askedUntil = performance.now() + later
}

/** Whether the keyboard is with somebody who writes and has asked for nothing. */
export const isWriting = (): boolean => performance.now() > askedUntil && textUnder(document.activeElement) !== null

/** Whether somebody goes from match to match: what that brings into sight is shown, and no more. */
export const isSearching = (): boolean => document.activeElement?.closest('[role=search]') != null
