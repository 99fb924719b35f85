import { useState } from 'react'
import { newId } from '#domain/ids'
import { event, view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { goAlong } from '../navigation/arrow-keys'
import { UiPopoverToggle } from '../popover/popover'
import { colorLabel, defaultPalette } from './colors'
import { ColorSwatch } from './dot'

export interface UiColorPaletteProps {
  color: string | undefined
  /** With nothing for no colour. */
  onChange: (color: string | undefined) => void
  colors?: readonly string[]
  /** Offers no colour, last. */
  showNone?: boolean
  className?: string
}

export const swatch =
  'tw:grid tw:size-6 tw:place-items-center tw:rounded-full tw:transition-shadow tw:hover:ring-3 tw:hover:ring-light-ui-off tw:touch:size-11'

/** Colours to choose from; the current one has a ring. */
export const UiColorPalette = view<UiColorPaletteProps>('kit/ui-color-palette', (props, { translate }) => {
  const { color, onChange, colors = defaultPalette, showNone = true, className } = props
  const choices = [...colors, ...(showNone ? [undefined] : [])]
  const stop = choices.includes(color) ? color : choices[0]
  return (
    <div
      role="radiogroup"
      aria-label={translate('color.label', 'Color')}
      className={cn('tw:flex tw:flex-wrap tw:gap-1', className)}
      onKeyDown={goAlong('[role=radio]')}
    >
      {choices.map((choice) => {
        const name = choice ? translate(`color.${choice}`, colorLabel(choice)) : translate('color.none', 'None')
        return (
          <button
            key={choice ?? ''}
            type="button"
            role="radio"
            aria-checked={choice === color}
            aria-label={name}
            title={name}
            tabIndex={choice === stop ? 0 : -1}
            className={cn(swatch, 'tw:text-icon', choice === color && 'tw:inset-ring-2 tw:inset-ring-foreground')}
            onClick={() => onChange(choice)}
          >
            {choice ? <ColorSwatch color={choice} size={16} /> : <UiIcon icon="phosphor/prohibit" />}
          </button>
        )
      })}
    </div>
  )
})

interface UiColorDotProps extends UiColorPaletteProps {
  disabled?: boolean
  /** As small as the dots in lists, where no colour is a gray one. */
  small?: boolean
  'aria-label'?: string
}

/** The current colour as a dot that opens the palette. */
export const UiColorDot = view<UiColorDotProps>('kit/ui-color-dot', (props, { translate, dispatch }) => {
  const { disabled, small = false, 'aria-label': label, onChange, ...palette } = props
  const [flagKey] = useState(() => ['color-popover', newId()])
  const name = palette.color
    ? translate(`color.${palette.color}`, colorLabel(palette.color))
    : translate('color.none', 'None')
  return (
    <UiPopoverToggle
      flagKey={flagKey}
      disabled={disabled ?? false}
      className="tw:w-59 tw:p-2"
      trigger={
        <button
          type="button"
          disabled={disabled}
          aria-label={`${label ?? translate('color.label', 'Color')}: ${name}`}
          className="tw:finger tw:grid tw:size-6 tw:shrink-0 tw:place-items-center tw:rounded-full tw:text-icon tw:hover:bg-light-ui-off tw:disabled:opacity-50"
        >
          {palette.color || small ? (
            <ColorSwatch color={palette.color ?? 'gray'} size={small ? 8 : 16} />
          ) : (
            <UiIcon icon="phosphor/circle-dashed" />
          )}
        </button>
      }
    >
      <UiColorPalette
        {...palette}
        onChange={(color) => {
          dispatch(event('close-ui-flag', { key: flagKey }))
          onChange(color)
        }}
      />
    </UiPopoverToggle>
  )
})
