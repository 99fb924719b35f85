import type { Voice } from '#protocol'

/** What voices are told apart by first; whatever else they have can be added. */
export const usualFilters = ['language', 'gender', 'age', 'accent'] as const

export interface VoiceFilter {
  query: string
  /** By the key of a label. */
  labels: Readonly<Record<string, string | undefined>>
}

export const noFilter: VoiceFilter = { query: '', labels: {} }

const spaced = (text: string) => text.replace(/[-_]/g, ' ')
const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1).toLowerCase()

export const filterName = (key: string): string => capitalised(spaced(key))

/** Languages by their names, all else as it is written. */
export function valueLabel(key: string, value: string): string {
  if (key !== 'language') return capitalised(spaced(value))
  try {
    const named = new Intl.DisplayNames(undefined, { type: 'language' }).of(value.replace(/[_ ]/g, '-'))
    return named ?? capitalised(value)
  } catch {
    return capitalised(value)
  }
}

/** Every key that voices have, with its values in their order. */
export function filterOptions(voices: readonly Voice[]): ReadonlyMap<string, readonly string[]> {
  const options = new Map<string, Set<string>>()
  for (const { labels } of voices)
    for (const [key, value] of Object.entries(labels)) options.set(key, (options.get(key) ?? new Set()).add(value))
  return new Map(
    [...options].map(([key, values]) => [
      key,
      [...values].sort((one, other) => valueLabel(key, one).localeCompare(valueLabel(key, other))),
    ]),
  )
}

/** What a voice is like, in words. */
export const aboutVoice = ({ description, labels }: Voice): string =>
  description ||
  Object.entries(labels)
    .filter(([key]) => key !== 'language')
    .map(([, value]) => spaced(value))
    .join(', ')

export function filteredVoices(voices: readonly Voice[], { query, labels }: VoiceFilter): Voice[] {
  const words = query.trim().toLowerCase()
  const wanted = Object.entries(labels).filter(([, value]) => value)
  return voices.filter((voice) => {
    const text = `${voice.name} ${aboutVoice(voice)}`.toLowerCase()
    return text.includes(words) && wanted.every(([key, value]) => voice.labels[key] === value)
  })
}
