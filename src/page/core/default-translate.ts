import type { Translate } from './types'

/** The texts as the code has them, with their arguments filled in. */
export const defaultTranslate: Translate = (_key, text, args = []) =>
  args.reduce<string>((filled, arg, index) => filled.replaceAll(`%${index + 1}`, String(arg)), text)
