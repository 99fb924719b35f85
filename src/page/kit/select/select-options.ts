import type { ReactNode } from 'react'
import type { Action } from '../action'
import type { IconId } from '../icon/icon-id'

export type SelectValue = string | number | boolean

export interface SelectOption<V extends SelectValue = SelectValue> extends Action {
  value?: V
  /** Identity, where values repeat or are missing. */
  key?: string
  label?: ReactNode
  /** Somebody's own words: a title, a name. */
  written?: boolean
  description?: string
  /** What typing finds it by, where the label is more than words. */
  text?: string
  icon?: IconId
  color?: string
  disabled?: boolean
  selected?: boolean
  separator?: boolean
}

export interface SelectItem<V extends SelectValue = SelectValue> {
  /** One text for each option, whatever it is known by. */
  itemKey: string
  option: SelectOption<V>
  /** What typing finds it by. */
  text: string | undefined
}

export type SelectOptions<V extends SelectValue = SelectValue> = readonly (SelectOption<V> | false | null | undefined)[]

export interface SelectionSource<V extends SelectValue = SelectValue> {
  value?: V
  /** Chosen while there is no value. */
  defaultValue?: V
  /** A first entry for no choice. */
  blank?: SelectOption<V>
}

const itemKey = ({ key, value }: SelectOption, index: number): string => {
  if (key !== undefined) return `key:${key}`
  return value === undefined ? `index:${index}` : `value:${typeof value}:${value}`
}

const isText = (label: ReactNode): label is string | number => typeof label === 'string' || typeof label === 'number'

/** The options as items with keys of their own, and the one that is selected. */
export function selectItems<V extends SelectValue>(options: SelectOptions<V>, source: SelectionSource<V>) {
  const items: SelectItem<V>[] = options
    .filter((option): option is SelectOption<V> => Boolean(option))
    .map((option, index) => ({
      itemKey: itemKey(option, index),
      option,
      text: option.text ?? (isText(option.label) ? String(option.label) : undefined),
    }))
  if (source.blank) {
    const text = isText(source.blank.label) ? String(source.blank.label) : undefined
    items.unshift({ itemKey: 'blank', option: source.blank, text })
  }
  const choosable = items.filter(({ option }) => !option.separator)
  const value = source.value ?? source.defaultValue
  const selected =
    (value !== undefined && choosable.find(({ option }) => option.value === value)) ||
    choosable.find(({ option }) => option.selected) ||
    (value === undefined ? choosable.find((item) => item.itemKey === 'blank') : undefined)
  return { items, choosable, selected }
}
