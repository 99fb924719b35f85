import { mergeProps } from '@base-ui/react/merge-props'
import { signal } from '@preact/signals-core'
import { cloneElement, type ReactElement, useEffect, useRef } from 'react'
import { event, useViewContext, whenQuiet } from '#page/core'
import { awaitText } from './keyboard'

type Parts = typeof import('./floating-parts')

/** All that menus and popovers consist of. It comes when the page is quiet; their buttons are there from the start. */
const parts = signal<Parts | undefined>(undefined)

const load = async (): Promise<void> => {
  parts.value ??= await import('./floating-parts')
}

whenQuiet(() => void load().catch(() => undefined))

/** Once they are there. Whoever opens something earlier doesn't wait for the page to be quiet. */
export function useFloating(isWanted: boolean): Parts | undefined {
  const { dispatch, translate } = useViewContext()
  const isAwaited = isWanted && !parts.value
  useEffect(() => {
    if (!isAwaited) return
    const text = translate('wing.missing', 'This could not be loaded. Your work is not affected.')
    load().catch(() => dispatch(event('add-toast', { kind: 'warn', text, duration: 4000 })))
  }, [isAwaited])
  return parts.value
}

/** How long a field may take to have the keyboard in what has just come. */
const untilFocused = 300

interface Opener {
  button: ReactElement
  isOpen: boolean
  /** What a press does before the button's menu or popover is there. */
  open: (() => void) | undefined
}

/** A button that opens something: pressed early, it opens that as soon as it comes, with what was typed meanwhile. */
export function useOpener({ button, isOpen, open }: Opener): { floating: Parts | undefined; opener: ReactElement } {
  const floating = useFloating(isOpen)
  const hasFocus = useRef(false)
  const isEarly = isOpen && !floating
  useEffect(() => {
    if (!isEarly) return
    const stopAwaiting = awaitText()
    return () => void setTimeout(stopAwaiting, untilFocused)
  }, [isEarly])
  useEffect(() => {
    if (floating) hasFocus.current = false
  }, [floating])
  // The button is drawn anew with its menu, and keeps the keyboard.
  if (floating)
    return { floating, opener: hasFocus.current ? cloneElement(button, { autoFocus: true } as object) : button }
  const early = {
    onFocus: () => void (hasFocus.current = true),
    onBlur: () => void (hasFocus.current = false),
    ...(open && { onClick: open }),
  }
  return { floating, opener: cloneElement(button, mergeProps<'button'>(button.props as object, early)) }
}
