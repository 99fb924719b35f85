import { tuple } from '#protocol/shape'
import { query } from '../call'
import { articlesFor } from '../help/articles'
import { installers } from '../installers'

export const helpQueries = [
  query('installers', tuple(), ({ services }) => ({ kinds: [...installers(services.pictures.dataFolder).keys()] })),
  query('help-articles', tuple(), ({ services }) => ({
    articles: articlesFor(services.edition).map(({ name, title, icon, words, text }) => ({
      title,
      url: `/help/${name}`,
      icon,
      searchText: `${words} ${text.replace(/\*/g, '')}`,
    })),
  })),
]
