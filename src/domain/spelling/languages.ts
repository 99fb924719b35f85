/** The languages that there are dictionaries for. */
export const spellingLanguages = ['en-US', 'en-GB', 'fr'] as const

export type SpellingLanguage = (typeof spellingLanguages)[number]

const baseOf = (language: string) => language.split('-')[0]

/** The dictionary for a language: its own, else one of a neighbouring country, else American English. */
export function spellingLanguage(wanted = ''): SpellingLanguage {
  const language = wanted.replaceAll('_', '-').toLowerCase()
  const find = (fits: (each: string) => boolean) => spellingLanguages.find((each) => fits(each.toLowerCase()))
  // English outside America is closer to that of Britain.
  const british = language !== 'en' && !language.startsWith('en-us') && baseOf(language) === 'en' ? 'en-GB' : undefined
  return find((each) => each === language) ?? british ?? find((each) => baseOf(each) === baseOf(language)) ?? 'en-US'
}
