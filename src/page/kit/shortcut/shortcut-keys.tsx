/*
 * Draws a shortcut as a row of key caps. The platform it subscribes to decides whether modifiers
 * appear as words or as signs, shortcutGlyphs turns the combination into texts, and each text
 * becomes one Kbd.
 */
import { view } from '#page/core'
import { cn } from '../class-names'
import { Kbd, KbdGroup } from '../parts/kbd'
import { type ShortcutSpec, shortcutGlyphs } from './shortcut'

interface UiShortcutKeysProps {
  shortcut: ShortcutSpec
  /** `plain` has no caps: for menus and tooltips. */
  variant?: 'caps' | 'plain' | 'primary'
  className?: string
}

const looks = {
  caps: undefined,
  plain: 'tw:min-w-4.5 tw:bg-transparent! tw:px-0.5',
  primary: 'tw:bg-primary-foreground/20 tw:text-primary-foreground',
}

/** A combination as key caps, or nothing. */
export const UiShortcutKeys = view<UiShortcutKeysProps>(
  'kit/ui-shortcut-keys',
  ({ shortcut, variant = 'caps', className }, { subscribe }) => {
    const platform = subscribe('platform')
    // On mac and ios { mod: true, key: 'k' } gives '⌘' and 'K', elsewhere 'Ctrl' and 'K'.
    const glyphs = shortcutGlyphs(platform !== 'mac' && platform !== 'ios', shortcut)
    // A combination with neither key nor modifiers has no texts, and would leave an empty group
    // behind.
    if (glyphs.length === 0) return null
    return (
      <KbdGroup
        data-disabled={shortcut.greyed || undefined}
        className={cn(shortcut.greyed && 'tw:opacity-50', className)}
      >
        {glyphs.map((glyph) => (
          <Kbd key={glyph} className={looks[variant]}>
            {glyph}
          </Kbd>
        ))}
      </KbdGroup>
    )
  },
)
