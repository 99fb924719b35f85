import { type Translate, view } from '#page/core'
import { UiSelect } from '../select/select'
import type { SelectOption } from '../select/select-options'
import { colorLabel, defaultPalette } from './colors'

/** Named colours as the options of a select; `none` is the label of an entry without one. */
export const colorOptions = (
  colors: readonly string[],
  { none, noneFirst = false, translate }: { none?: string; noneFirst?: boolean; translate?: Translate } = {},
): SelectOption<string>[] => {
  const named = (color: string) => translate?.(`color.${color}`, colorLabel(color)) ?? colorLabel(color)
  const options = colors.map((color) => ({ value: color, label: named(color), color }))
  if (none === undefined) return options
  const blank: SelectOption<string> = { value: '', label: none, icon: 'phosphor/prohibit' }
  return noneFirst ? [blank, ...options] : [...options, blank]
}

interface UiColorSelectProps {
  color: string | undefined
  onChange: (color: string | undefined) => void
  colors?: readonly string[]
  none?: string
  'aria-label'?: string
  disabled?: boolean
}

/** A colour by its name. */
export const UiColorSelect = view<UiColorSelectProps>('kit/ui-color-select', (props, { translate }) => {
  const { color, onChange, colors = defaultPalette, none, ...rest } = props
  return (
    <UiSelect
      value={color ?? (none === undefined ? undefined : '')}
      options={colorOptions(colors, none === undefined ? { translate } : { none, translate })}
      onChange={(value) => onChange(value || undefined)}
      {...rest}
    />
  )
})
