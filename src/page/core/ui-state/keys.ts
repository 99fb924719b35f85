import { keyText } from '#domain/paths'
import { at } from '../places'

/** What a flag is kept under: a text, or a list of texts such as ['gutter-hover', id]. Equal lists are one key. */
export type UiKey = string | readonly string[]

export const flagPath = (key: UiKey) => at('ui', 'flags', keyText(key))
export const valuePath = (key: UiKey) => at('ui', 'values', keyText(key))
