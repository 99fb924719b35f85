import type { Document } from '#domain/document'
import { keyText, type Path, updateAt, valueAt } from '#domain/paths'
import type { LayoutFormat } from './layout-format'
import { paginate } from './paginate'

/** A measure of the layout that may be changed a little to reach a number of pages. */
export interface LayoutTweak {
  /** In the document's format. */
  path: Path
  label: string
  unit: 'lines' | 'characters'
  /** From the smallest to the largest. */
  values: readonly number[]
  /** A larger value makes the script longer. */
  lengthens?: true
}

const from = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index)

/** In the order in which they are tried: the first ones are noticed least. */
export const layoutTweaks = ({ page }: LayoutFormat): readonly LayoutTweak[] => {
  const lines = page.paperSize === 'a4' ? 58 : 54
  return [
    { path: ['page', 'lines'], label: 'lines per page', unit: 'lines', values: from(lines - 3, lines + 3) },
    {
      path: ['elements', 'scene', 'spaceBefore'],
      label: 'scene spacing',
      unit: 'lines',
      values: [1, 1.5, 2],
      lengthens: true,
    },
    { path: ['elements', 'dialogue', 'width'], label: 'dialogue width', unit: 'characters', values: from(33, 38) },
    { path: ['elements', 'action', 'width'], label: 'action width', unit: 'characters', values: from(57, 63) },
  ]
}

export interface LayoutSuggestions {
  /** Path in the format, as text → value. */
  suggestions: Readonly<Record<string, number>>
  /** Index of the last page with all of them. */
  lastPage: number
}

/**
 * Looks for small changes of the layout that bring a document to so many pages: each measure goes as far as it can, step
 * by step, before the next one is touched. What it finds comes as near as these changes can.
 */
export function findLayoutTweaks(document: Document, format: LayoutFormat, targetPages: number): LayoutSuggestions {
  const target = targetPages - 1
  const suggestions: Record<string, number> = {}
  let changed = format
  let { lastPage } = paginate(document, format)
  const isTooLong = lastPage > target
  const isReached = () => (isTooLong ? lastPage <= target : lastPage >= target)

  for (const { path, values, lengthens } of layoutTweaks(format)) {
    const grows = isTooLong !== !!lengthens
    const current = Number(valueAt(format, path) ?? 0)
    const steps = grows
      ? values.filter((value) => value > current)
      : values.filter((value) => value < current).reverse()
    for (const value of steps) {
      if (isReached()) return { suggestions, lastPage }
      changed = updateAt(changed, path, () => value)
      lastPage = paginate(document, changed).lastPage
      suggestions[keyText(path)] = value
    }
  }
  return { suggestions, lastPage }
}
