import { tuple } from '#protocol/shape'
import { query } from '../call'
import { articlesFor, languageOf } from '../help/articles'
import { installers } from '../help/installers'

export const helpQueries = [
  query('installers', tuple(), ({ services }) => ({ kinds: [...installers(services.pictures.dataFolder).keys()] })),
  query('help-articles', tuple(), (context) => ({
    articles: articlesFor(context.services.edition, languageOf(context)).map(({ title, url, icon, words, text }) => ({
      title,
      url,
      icon,
      searchText: words,
      text,
    })),
  })),
]
