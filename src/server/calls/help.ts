import { tuple } from '#protocol/shape'
import { query } from '../call'
import { articles } from '../help/articles'

export const helpQueries = [
  query('help-articles', tuple(), () => ({
    articles: articles.map(({ name, title, icon, words, text }) => ({
      title,
      url: `/help/${name}`,
      icon,
      searchText: `${words} ${text.replace(/\*/g, '')}`,
    })),
  })),
]
