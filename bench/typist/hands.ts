/*
 * Types, clicks and pastes into a page and reads back what it shows. Keys go straight to the
 * browser over a DevTools session and are collected in `sent` without being awaited, so they can
 * overtake the page's own work. `done` waits for what was collected; `click`, `paste` and `look`
 * call it first, so they act after the keys before them. `click` and `look` count letters alike,
 * leaving out text inside `.no-sel`, so an offset from one fits the other.
 */
import type { CDPSession, Page } from '@playwright/test'
import type { Line } from './plain-text'
import type { Stroke } from './strokes'

/** What the page shows of the document, and where its caret is. Nothing has the caret: the focus is elsewhere. */
export interface Shown {
  lines: Line[]
  /**
   * Offsets count letters from the start of the line. In a selection made backwards, `head` is
   * smaller than `anchor`.
   */
  caret?: { line: number; anchor: number; head: number }
  /** The menu of an empty line is open. */
  asks?: boolean
  /** Several lines are selected. */
  isBlock?: boolean
}

/**
 * Windows key codes for keys with names. Letters need no entry: the code of their capital is the
 * same, 65 for "a".
 */
const codes: Readonly<Record<string, number>> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
}
/**
 * Bits as the DevTools protocol defines them, so they can be combined: Control with Shift is 10.
 */
const modifiers: Readonly<Record<string, number>> = { Control: 2, Shift: 8 }
const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Hands on a real keyboard: they don't wait until the page has done what the last key asked of it. */
export class Hands {
  private sent: Promise<unknown>[] = []

  /**
   * The session has to be awaited, which a constructor can't do; `on` opens it first.
   */
  private constructor(
    readonly page: Page,
    private readonly keyboard: CDPSession,
  ) {}

  static on = async (page: Page) => new Hands(page, await page.context().newCDPSession(page))

  private send(...[method, params]: Parameters<CDPSession['send']>): void {
    this.sent.push(this.keyboard.send(method, params))
  }

  /**
   * "Control+Shift+ArrowLeft" becomes the key ArrowLeft with modifiers 10, code 37 and no text.
   */
  private key(name: string): void {
    // Splitting a lone "+" would give two empty strings instead of the key.
    const parts = name === '+' ? ['+'] : name.split('+')
    const key = parts.pop()!
    const held = parts.reduce((sum, part) => sum | (modifiers[part] ?? 0), 0)
    // With Control held there is no text, or a shortcut would also type its letter. Enter needs a
    // carriage return to act as a line break.
    const text = held & 2 ? undefined : key === 'Enter' ? '\r' : key.length === 1 ? key : undefined
    const code = codes[key] ?? key.toUpperCase().charCodeAt(0)
    // The character codes of these signs belong to other keys: "." is 46, which is Delete, and "("
    // is 40, which is ArrowDown. They are sent with 0 and are known by their text.
    const press = { key, modifiers: held, windowsVirtualKeyCode: /[().?,]/.test(key) ? 0 : code }
    this.send('Input.dispatchKeyEvent', { type: text ? 'keyDown' : 'rawKeyDown', ...press, ...(text && { text }) })
    this.send('Input.dispatchKeyEvent', { type: 'keyUp', ...press })
  }

  async do(stroke: Stroke): Promise<void> {
    if ('key' in stroke) this.key(stroke.key)
    else if ('compose' in stroke) {
      // Each step replaces the composed text before it, as an input method does, with the caret at
      // its end. `insertText` then puts the final text in its place.
      for (const text of stroke.compose)
        this.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
      this.send('Input.insertText', { text: stroke.commit })
    }
    // Without a rest the next stroke follows at once, even if the page is still busy with this
    // one.
    if (!stroke.rest) return
    await this.done()
    await rest(stroke.rest)
  }

  /** Presses behind so many letters of a line, if nothing lies over it. The next key doesn't wait for it. */
  async click(line: number, offset: number): Promise<boolean> {
    await this.done()
    const point = await this.page.evaluate(
      ([line, offset]) => {
        const text = document.querySelectorAll('#page-text-area .paragraph')[line!]?.querySelector('.field-text')
        if (!text) return undefined
        const box = text.getBoundingClientRect()
        // Offset 0 keeps this point, just inside the left edge. Otherwise the loop moves it to the
        // right edge of the letter before the caret.
        let [x, y, left] = [box.left + 1, box.top + box.height / 2, offset!]
        const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
        // Formatting splits a line into several text nodes. For offset 7 in nodes of 5 and 4
        // letters, `left` falls to 2, and the second letter of the second node gives the point.
        for (let node = nodes.nextNode(); node && left > 0; node = nodes.nextNode()) {
          if (node.parentElement?.closest('.no-sel')) continue
          const { length } = node as Text
          if (left <= length) {
            const range = document.createRange()
            range.setStart(node, left - 1)
            range.setEnd(node, left)
            const letter = range.getBoundingClientRect()
            ;[x, y] = [letter.right, letter.top + letter.height / 2]
          }
          left -= length
        }
        // One pixel to the left lies on the letter itself. If a menu covers it or it is outside
        // the window, another element or none is found, and `click` returns false without
        // pressing.
        const isFree = document
          .elementFromPoint(x - 1, y)
          ?.closest('.paragraph')
          ?.contains(text)
        return isFree ? { x, y } : undefined
      },
      [line, offset],
    )
    if (!point) return false
    const press = { ...point, button: 'left', clickCount: 1 } as const
    this.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...press })
    this.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...press })
    return true
  }

  async paste(text: string): Promise<void> {
    await this.done()
    // The event carries its own clipboard data, so the system clipboard stays untouched. The
    // browser inserts nothing for such an event by itself: the page's handler has to.
    await this.page.evaluate((text) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/plain', text)
      const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
      document.activeElement?.dispatchEvent(event)
    }, text)
  }

  /** The browser has taken all keys. */
  async done(): Promise<void> {
    const sent = this.sent
    // The list is exchanged before the wait, so keys sent meanwhile are kept for the next call.
    this.sent = []
    await Promise.all(sent)
  }

  async look(): Promise<Shown> {
    await this.done()
    return this.page.evaluate(() => {
      const paragraphs = [...document.querySelectorAll('#page-text-area .paragraph')]
      const textOf = (root: Node): string =>
        root instanceof Text
          ? root.data
          : root instanceof Element && root.matches('.no-sel')
            ? ''
            : [...root.childNodes].map(textOf).join('')
      const fieldOf = (paragraph: Element) => paragraph.querySelector('.field-text')
      const lines = paragraphs.map((paragraph) => ({
        kind: /kind-(\S+)/.exec(paragraph.className)?.[1] ?? '',
        text: textOf(fieldOf(paragraph) ?? paragraph),
      }))
      const field = document.activeElement?.closest('#page-text-area .field-text')
      const selection = getSelection()
      const line = paragraphs.findIndex((paragraph) => field && paragraph.contains(field))
      const asks = document.querySelector('[role="listbox"][aria-label="Choose element"]') !== null
      if (!field || !selection?.anchorNode || !selection.focusNode || line < 0) return { lines, asks }
      // Copies everything from the start of the field to the place and measures its text. A place
      // before the field pulls the start of the range along, which gives 0.
      const offsetOf = (node: Node, place: number) => {
        const range = document.createRange()
        range.setStart(field, 0)
        range.setEnd(node, place)
        return textOf(range.cloneContents()).length
      }
      const anchor = offsetOf(selection.anchorNode, selection.anchorOffset)
      const head = offsetOf(selection.focusNode, selection.focusOffset)
      const isBlock = document.querySelector('.page-block-selected') !== null
      return { lines, caret: { line, anchor, head }, asks, isBlock }
    })
  }
}
