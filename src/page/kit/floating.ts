import { mergeProps } from '@base-ui/react/merge-props'
import { signal } from '@preact/signals-core'
import { cloneElement, type KeyboardEvent, type ReactElement, useEffect, useRef, useState } from 'react'
import { event, useViewContext, whenQuiet } from '#page/core'
import { type HeldKeys, holdKeys } from './held-keys'
import { awaitText } from './keyboard'

type Parts = typeof import('./floating-parts')

/** All that menus and popovers consist of. It comes when the page is quiet; their buttons are there from the start. */
const parts = signal<Parts | undefined>(undefined)

const load = async (): Promise<void> => {
  parts.value ??= await import('./floating-parts')
}

whenQuiet(() => void load().catch(() => undefined))

/** Once they are there. Whoever opens something earlier doesn't wait for the page to be quiet. */
export function useFloating(isWanted: boolean, onMissing?: () => void): Parts | undefined {
  const { dispatch, translate } = useViewContext()
  const isAwaited = isWanted && !parts.value
  useEffect(() => {
    if (!isAwaited) return
    const text = translate('wing.missing', 'This could not be loaded. Your work is not affected.')
    load().catch(() => {
      dispatch(event('add-toast', { kind: 'warn', text, duration: 4000 }))
      onMissing?.()
    })
  }, [isAwaited])
  return parts.value
}

/** How long a field may take to have the keyboard in what has just come. */
const untilFocused = 300

interface Opener {
  button: ReactElement
  isOpen: boolean
  /** Whether a press of the button opens it. */
  opensByPress: boolean
}

/**
 * A button that opens something. Pressed early, it is pressed once more when that is there, so that all is as if it had
 * been, keys included that were pressed meanwhile.
 */
export function useOpener(props: Opener): { floating: Parts | undefined; opener: ReactElement } {
  const { button, isOpen, opensByPress } = props
  const [keys, setKeys] = useState<HeldKeys>()
  const floating = useFloating(isOpen || keys !== undefined, () => setKeys(undefined))
  const hasFocus = useRef(false)
  const isEarly = isOpen && !floating
  useEffect(() => {
    if (!isEarly) return
    const stopAwaiting = awaitText()
    return () => void setTimeout(stopAwaiting, untilFocused)
  }, [isEarly])
  // Nobody's keys wait for what won't come.
  useEffect(() => () => void (parts.value || keys?.drop()), [keys])
  useEffect(() => {
    if (!floating) return
    hasFocus.current = false
    const focused = document.activeElement
    if (keys && focused instanceof HTMLElement) void keys.release(focused)
    setKeys(undefined)
  }, [floating])
  // The button is drawn anew with its menu, and keeps the keyboard.
  if (floating)
    return { floating, opener: hasFocus.current || keys ? cloneElement(button, { autoFocus: true } as object) : button }
  const press = () => setKeys((held) => held ?? holdKeys(() => setKeys(undefined)))
  const early = {
    onFocus: () => void (hasFocus.current = true),
    onBlur: () => void (hasFocus.current = false),
    ...(opensByPress && {
      onClick: press,
      onKeyDown: ({ key }: KeyboardEvent) => (key === 'ArrowDown' || key === 'ArrowUp') && press(),
    }),
  }
  return { floating, opener: cloneElement(button, mergeProps<'button'>(button.props as object, early)) }
}
