export interface ParsedClass {
  modifiers: string[]
  important: boolean
  /** The class without modifiers and mark. */
  base: string
  /** The same without what follows its last slash, where it has one. */
  baseWithoutPostfix: string | undefined
}

const opening = /[[(]/
const closing = /[\])]/

/** Splits at colons and slashes that stand in no bracket. */
export function parseClass(text: string): ParsedClass {
  const modifiers: string[] = []
  let depth = 0
  let start = 0
  let slash = -1
  for (let index = 0; index < text.length; index++) {
    const character = text[index]!
    if (opening.test(character)) depth++
    else if (closing.test(character)) depth--
    else if (depth !== 0) continue
    else if (character === ':') {
      modifiers.push(text.slice(start, index))
      start = index + 1
    } else if (character === '/') slash = index
  }
  const whole = text.slice(start)
  const atEnd = whole.endsWith('!')
  const important = atEnd || whole.startsWith('!')
  const base = atEnd ? whole.slice(0, -1) : important ? whole.slice(1) : whole
  const end = slash - start - (important && !atEnd ? 1 : 0)
  return { modifiers, important, base, baseWithoutPostfix: slash > start ? base.slice(0, end) : undefined }
}

/**
 * The modifiers as one text: their order counts only around arbitrary ones and those that the configuration names.
 */
export function modifierKey(modifiers: readonly string[], important: boolean, sensitive: ReadonlySet<string>): string {
  if (modifiers.length === 0) return important ? '!' : ''
  const sorted: string[] = []
  let run: string[] = []
  for (const modifier of modifiers) {
    if (modifier.startsWith('[') || sensitive.has(modifier)) {
      sorted.push(...run.sort(), modifier)
      run = []
    } else run.push(modifier)
  }
  sorted.push(...run.sort())
  return sorted.join(':') + (important ? ':!' : ':')
}
