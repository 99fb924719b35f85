import { at, dissoc, set } from '../places'
import { defineEffects, defineEvents, defineSubscriptions } from '../registries'
import type { AppEvent } from '../types'

export interface ContextMenuItem {
  label?: string
  /** Somebody's own words. */
  written?: boolean
  icon?: string
  event?: AppEvent
  disabled?: boolean
  checked?: boolean
  shortcut?: unknown
  separator?: boolean
  items?: readonly ContextMenuItem[]
}

/** What a windowed list lets others do with it. */
export interface ListHandle {
  scrollToIndex: (location: {
    index: number
    align?: 'start' | 'center' | 'end'
    /** Pixels that it goes on from there. */
    offset?: number
    behavior?: 'auto' | 'smooth'
  }) => void
}

declare module '../types' {
  interface UiState {
    lists?: Readonly<Record<string, { handle?: ListHandle; atBottom?: boolean }>>
    contextMenu?: { position: readonly [x: number, y: number]; items: readonly ContextMenuItem[]; upward?: boolean }
    loader?: { title: string; items?: readonly string[] }
  }
  interface Subscriptions {
    'context-menu': () => UiState['contextMenu']
    'loader-state': () => UiState['loader']
    'list-state': (listId: string) => { handle?: ListHandle; atBottom?: boolean } | undefined
  }
  interface Effects {
    /** The element that gets the keyboard, or that is scrolled to, once it is drawn and can be used. */
    pageElement: { id: string; focus?: boolean; scrollIn?: string | true; offset?: number }
  }
  interface Events {
    /** Once: what comes back to the screen later asks for nothing. */
    'focus-element': { id: string }
    'scroll-to-element': { id: string; containerId?: string; offset?: number }
    'register-list-handle': { listId: string; handle: ListHandle | undefined }
    'list-at-bottom': { listId: string; atBottom: boolean }
    /** Without items it closes. */
    'open-context-menu': {
      position?: readonly [x: number, y: number]
      items?: readonly ContextMenuItem[]
      upward?: boolean
    }
  }
}

export const events = defineEvents({
  'focus-element': (_context, { id }) => ({ pageElement: { id, focus: true } }),
  'scroll-to-element': (_context, { id, containerId, offset }) => ({
    pageElement: { id, scrollIn: containerId ?? true, offset },
  }),
  'register-list-handle': (_context, { listId, handle }) => ({
    dbUpdates: [set(['ui', 'lists', listId, 'handle'], handle)],
  }),
  'list-at-bottom': (_context, { listId, atBottom }) => ({
    dbUpdates: [set(['ui', 'lists', listId, 'atBottom'], atBottom)],
  }),
  'open-context-menu': (_context, { position, items, upward }) => ({
    dbUpdates: [
      items && position ? set(['ui', 'contextMenu'], { position, items, upward }) : dissoc(['ui'], 'contextMenu'),
    ],
  }),
})

export const subscriptions = defineSubscriptions({
  'context-menu': () => at('ui', 'contextMenu'),
  'loader-state': () => at('ui', 'loader'),
  'list-state': (listId) => at('ui', 'lists', listId),
})

/** One wish at a time: the next takes its place, and so does whatever somebody does by themselves. */
let stopWaiting: (() => void) | undefined

/** What one does with an element that may be yet to come, or can't be used yet. */
function whenDrawn(id: string, act: (element: HTMLElement) => void): void {
  stopWaiting?.()
  const ended = new AbortController()
  const since = performance.now()
  const look = () => {
    const element = document.getElementById(id)
    if (!element || element.matches(':disabled')) return
    stopWaiting?.()
    act(element)
  }
  const changes = new MutationObserver(look)
  stopWaiting = () => {
    ended.abort()
    changes.disconnect()
    stopWaiting = undefined
  }
  // The key that asked for it may still be on its way.
  const leave = ({ timeStamp }: Event) => timeStamp > since && stopWaiting?.()
  for (const kind of ['keydown', 'pointerdown', 'wheel'])
    document.addEventListener(kind, leave, { capture: true, passive: true, signal: ended.signal })
  changes.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] })
  // What this event has changed is drawn first.
  queueMicrotask(look)
}

/** What is typed next takes the place of a line, and goes on behind a text. */
function giveKeyboard(element: HTMLElement): void {
  element.focus()
  if (element instanceof HTMLInputElement) element.select()
  if (!element.isContentEditable) return
  getSelection()?.selectAllChildren(element)
  getSelection()?.collapseToEnd()
}

export const effects = defineEffects({
  pageElement: (_system, { id, focus, scrollIn, offset = 0 }) =>
    whenDrawn(id, (element) => {
      if (focus) giveKeyboard(element)
      if (scrollIn === undefined) return
      const container = scrollIn === true ? null : document.getElementById(scrollIn)
      if (!container) element.scrollIntoView({ block: 'center' })
      else {
        const top = element.getBoundingClientRect().top - container.getBoundingClientRect().top + container.scrollTop
        container.scrollTo({ top: top - offset })
      }
    }),
})
