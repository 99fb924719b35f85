import type { Translate } from '#page/core'
import type { SelectOption } from '../select/select-options'
import { colorLabel } from './colors'

/** Named colours as the options of a select. */
export const colorOptions = (colors: readonly string[], translate: Translate): SelectOption<string>[] =>
  colors.map((color) => ({ value: color, label: translate(`color.${color}`, colorLabel(color)), color }))
