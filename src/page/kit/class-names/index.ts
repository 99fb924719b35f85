import { getDefaultCnConfig } from './default-config'
import { plainMerger } from './plain-merge'

export type ClassName = string | false | null | undefined | readonly ClassName[]

const merge = plainMerger({ ...getDefaultCnConfig(), prefix: 'tw' })
const results = new Map<string, string>()

const joined = (classes: readonly ClassName[]): string => {
  let text = ''
  for (const item of classes) {
    const part = typeof item === 'object' && item !== null ? joined(item as readonly ClassName[]) : item
    if (part) text += text ? ` ${part}` : part
  }
  return text
}

/** One class list out of several; a later class takes the place of an earlier one that sets the same. */
export function cn(...classes: readonly ClassName[]): string {
  const text = joined(classes)
  let result = results.get(text)
  if (result === undefined) results.set(text, (result = merge(text)))
  return result
}
