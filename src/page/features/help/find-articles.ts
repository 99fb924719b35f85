import { asTyped, fuzzySearch } from '#page/kit'
import type { HelpArticle } from '#protocol'

export interface ArticleHit {
  item: HelpArticle
  /** The letters of its title that were typed. */
  indexes: readonly number[]
}

const mostHits = 10
const texts = ['title', 'searchText', 'text'] as const

/** People ask whole sentences. The fewer guides have one of their words, the more it says. */
function findByWords(question: string, articles: readonly HelpArticle[]): HelpArticle[] {
  const scores = new Map<HelpArticle, number>()
  for (const word of question.split(/[\s'’]+/).filter(({ length }) => length > 2)) {
    const hits = fuzzySearch(word, texts, articles, asTyped)
    for (const { item, score } of hits) scores.set(item, (scores.get(item) ?? 0) + score / hits.length)
  }
  const best = Math.max(...scores.values())
  return [...scores]
    .filter(([, score]) => score > best / 2)
    .sort(([, one], [, other]) => other - one)
    .map(([item]) => item)
}

/** Best first: by their titles, by other words for them, by what is in them, by single words; and where nothing has them, by most of the letters. */
export function findArticles(query: string, articles: readonly HelpArticle[]): ArticleHit[] {
  const titles = fuzzySearch(query, ['title'], articles, asTyped)
  const others = [
    ...fuzzySearch(query, ['searchText'], articles, asTyped).map(({ item }) => item),
    ...fuzzySearch(query, ['text'], articles, asTyped).map(({ item }) => item),
    ...findByWords(query, articles),
  ]
  const known = new Set(titles.map(({ item }) => item))
  const hits = [
    ...titles,
    ...[...new Set(others)].filter((item) => !known.has(item)).map((item) => ({ item, indexes: [] })),
  ]
  if (hits.length > 0) return hits.slice(0, mostHits)
  return fuzzySearch(query, texts, articles, { minScore: 0.25, limit: 3 }).map(({ item }) => ({ item, indexes: [] }))
}
