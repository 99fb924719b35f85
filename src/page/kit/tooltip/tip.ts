import { signal } from '@preact/signals-core'
import type { FocusEvent, PointerEvent, ReactNode, SyntheticEvent } from 'react'
import { useEffect, useRef } from 'react'
import { showsFocus } from '../keyboard'
import type { ShortcutSpec } from '../shortcut/shortcut'

export type Side = 'top' | 'bottom' | 'left' | 'right'

export interface TooltipOptions {
  label: ReactNode
  shortcut?: ShortcutSpec
  side?: Side
  /** Pixels away from the anchor, beyond the usual gap. */
  offset?: number
  /** At once instead of after a moment. */
  immediate?: boolean
  /** In the page's theme instead of the dark one. */
  light?: boolean
  /** Longer texts wrap at this width. */
  maxWidth?: number
}

export type Tooltip = string | TooltipOptions

export interface ShownTip extends TooltipOptions {
  anchor: Element
}

/** The page has one tooltip; this is what it shows. */
export const shownTip = signal<ShownTip | undefined>(undefined)

const delay = 500
/** Going along a row of buttons, the next tip comes at once. */
const warmTime = 400

let timer: ReturnType<typeof setTimeout> | undefined
let hiddenAt = 0

export const tooltipOptions = (tooltip: Tooltip): TooltipOptions =>
  typeof tooltip === 'string' ? { label: tooltip } : tooltip

/** What it says, for those who can't see it: the name of a button without words. */
export const tooltipText = (tooltip: Tooltip | undefined): string | undefined => {
  const label = tooltip === undefined ? undefined : tooltipOptions(tooltip).label
  return typeof label === 'string' ? label : undefined
}

export function showTip(anchor: Element, options: TooltipOptions): void {
  clearTimeout(timer)
  const show = () => {
    if (anchor.isConnected) shownTip.value = { ...options, anchor }
  }
  if (options.immediate || Date.now() - hiddenAt < warmTime) show()
  else timer = setTimeout(show, delay)
}

export function hideTip(): void {
  clearTimeout(timer)
  if (!shownTip.value) return
  hiddenAt = Date.now()
  shownTip.value = undefined
}

/** The element that is seen: a wrapper without a box of its own stands for its child. */
const anchorOf = (element: Element): Element =>
  getComputedStyle(element).display === 'contents' ? (element.firstElementChild ?? element) : element

/** Handlers that give an element a tooltip; spread them onto it. */
export function useTooltip(tooltip: Tooltip | undefined) {
  const anchor = useRef<Element>(undefined)
  const saysNothing = tooltip === undefined || tooltip === ''
  useEffect(
    () => () => {
      if (anchor.current) hideTip()
      anchor.current = undefined
    },
    [saysNothing],
  )
  if (saysNothing) return {}

  const show = ({ currentTarget }: SyntheticEvent) => {
    anchor.current = anchorOf(currentTarget)
    showTip(anchor.current, tooltipOptions(tooltip))
  }
  const hide = () => {
    if (!anchor.current) return
    anchor.current = undefined
    hideTip()
  }
  return {
    onPointerEnter: (event: PointerEvent) => {
      if (event.pointerType !== 'touch') show(event)
    },
    onPointerLeave: hide,
    onPointerDown: hide,
    onContextMenu: hide,
    onFocus: (event: FocusEvent) => {
      if (showsFocus(event.target)) show(event)
    },
    onBlur: hide,
  }
}
