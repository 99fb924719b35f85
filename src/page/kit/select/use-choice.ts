import { useState } from 'react'
import { event, type ParamsOf, type UiKey, useViewContext } from '#page/core'
import { dispatchAll, type Events, run } from '../action'
import {
  type SelectItem,
  type SelectionSource,
  type SelectOption,
  type SelectOptions,
  type SelectValue,
  selectItems,
} from './select-options'

export interface ChoiceProps<V extends SelectValue = SelectValue> extends SelectionSource<V> {
  options: SelectOptions<V>
  /** The UI value that a choice is written to; also what is selected when no `value` is given. */
  valueKey?: UiKey
  onChange?: (value: V | undefined, option: SelectOption<V>) => void
  changeEvent?: Events
  disabled?: boolean
}

/** What can be chosen, what is, and how to choose: an option's own action goes before everything else. */
export function useChoice(props: ChoiceProps) {
  const { options, valueKey, onChange, changeEvent, disabled, defaultValue, blank } = props
  const { dispatch, subscribe } = useViewContext()
  // Without anybody who keeps the choice, the widget does.
  const [own, setOwn] = useState<SelectValue>()
  const stored =
    valueKey === undefined ? undefined : (subscribe('ui-value', valueKey as never) as SelectValue | undefined)
  const value = 'value' in props ? props.value : valueKey === undefined ? own : stored

  const choose = ({ option }: SelectItem) => {
    if (disabled || option.disabled) return
    if (option.event || option.onClick) return run(dispatch, option, undefined)
    if (valueKey !== undefined)
      dispatch(event('set-ui-value', { key: valueKey, value: option.value } as ParamsOf<'set-ui-value'>))
    setOwn(option.value)
    onChange?.(option.value, option)
    dispatchAll(dispatch, changeEvent)
  }
  return { ...selectItems(options, { value, defaultValue, blank }), choose }
}
