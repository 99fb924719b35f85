import { view } from '#page/core'
import { cn } from '../class-names'
import { type ShortcutSpec, shortcutGlyphs } from './shortcut'

interface UiShortcutKeysProps {
  shortcut: ShortcutSpec
  /** `plain` has no caps: for menus and tooltips. */
  variant?: 'caps' | 'plain' | 'primary'
  className?: string
}

const caps = {
  caps: 'tw:min-w-5 tw:rounded-sm tw:bg-light-ui-off tw:px-1 tw:text-faint-foreground tw:in-data-highlighted:text-muted-foreground',
  plain: 'tw:min-w-4.5 tw:px-0.5 tw:text-faint-foreground tw:in-data-highlighted:text-muted-foreground',
  primary: 'tw:min-w-5 tw:rounded-sm tw:bg-primary-foreground/20 tw:px-1 tw:text-primary-foreground',
}

/** A combination as key caps, or nothing. */
export const UiShortcutKeys = view<UiShortcutKeysProps>(
  'editor.components.ui.shortcuts/keys',
  ({ shortcut, variant = 'caps', className }, { subscribe }) => {
    const platform = subscribe('platform')
    const glyphs = shortcutGlyphs(platform !== 'mac' && platform !== 'ios', shortcut)
    if (glyphs.length === 0) return null
    return (
      <kbd
        data-slot="kbd-group"
        data-disabled={shortcut.greyed || undefined}
        className={cn('tw:inline-flex tw:gap-0.5', shortcut.greyed && 'tw:opacity-50', className)}
      >
        {glyphs.map((glyph) => (
          <kbd
            key={glyph}
            data-slot="kbd"
            className={cn(
              'tw:inline-flex tw:h-5 tw:items-center tw:justify-center tw:font-ui tw:text-xs tw:leading-none tw:font-medium',
              caps[variant],
            )}
          >
            {glyph}
          </kbd>
        ))}
      </kbd>
    )
  },
)
