import { classMerger } from './engine'
import tables from './kit-tables'

export type ClassName = string | false | null | undefined | readonly ClassName[]

const merge = classMerger(tables)

const joined = (classes: readonly ClassName[]): string => {
  let text = ''
  for (const item of classes) {
    const part = typeof item === 'object' && item !== null ? joined(item) : item
    if (part) text += text ? ` ${part}` : part
  }
  return text
}

/** One class list out of several; a later class takes the place of an earlier one that sets the same. */
export const cn = (...classes: readonly ClassName[]): string => merge(joined(classes))
