/** "Teh" is "the" with two letters in each other's place. */
function isSwapped(typed: string, meant: string): boolean {
  const at = [...typed].findIndex((letter, index) => letter !== meant[index])
  const swapped = typed.slice(0, at) + typed.charAt(at + 1) + typed.charAt(at) + typed.slice(at + 2)
  return at >= 0 && swapped === meant
}

/** What a misspelled word may have meant: first where only letters changed places, then what is written most. */
export function suggestionsInOrder(
  word: string,
  suggestions: readonly string[],
  countOf: (word: string) => number,
): string[] {
  const typed = word.toLowerCase()
  const rankOf = (suggestion: string) => {
    const meant = suggestion.toLowerCase()
    return isSwapped(typed, meant) ? Number.POSITIVE_INFINITY : countOf(meant)
  }
  const ranked = suggestions.map((suggestion) => ({ suggestion, rank: rankOf(suggestion) }))
  return ranked.toSorted((a, b) => (a.rank === b.rank ? 0 : b.rank - a.rank)).map(({ suggestion }) => suggestion)
}
