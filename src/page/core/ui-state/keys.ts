import { keyText } from '#domain/paths'

/** What a flag is kept under: a text, or a list of texts such as ['gutter-hover', id]. Equal lists are one key. */
export type UiKey = string | readonly string[]

export const flagPath = (key: UiKey) => ['ui', 'flags', keyText(key)] as const
export const valuePath = (key: UiKey) => ['ui', 'values', keyText(key)] as const
