import type { ReactNode } from 'react'
import { view } from '#page/core'
import type { ShortcutSpec } from './shortcut'

interface ShortcutHintProps extends Pick<ShortcutSpec, 'shift' | 'alt'> {
  /** The key, or a place for one. */
  children: ReactNode
  /** Without the platform's own modifier. */
  noMod?: boolean
  /** Keeps its room without being seen. */
  hidden?: boolean
}

/** A key with its modifiers in front, in one line: for rows of settings. */
export const ShortcutHint = view<ShortcutHintProps>('kit/shortcut-hint', (props, { subscribe }) => {
  const { children, shift, alt, noMod, hidden } = props
  const platform = subscribe('platform')
  const apple = platform === 'mac' || platform === 'ios'
  const modifiers = apple
    ? [!noMod && '⌘', shift && '⇧', alt && '⌥']
    : [!noMod && 'Ctrl + ', shift && 'Shift + ', alt && 'Alt + ']
  return (
    <span className={hidden ? 'tw:invisible' : undefined}>
      <span className="tw:text-faint-foreground">{modifiers}</span>
      <span className="tw:inline-block tw:min-w-3 tw:pl-0.5">{children}</span>
    </span>
  )
})
