/*
 * Opens the palette with the guides, fetching them first where they are missing.
 */
import { defineEvents, event } from '#page/core'
import { remoteQuery } from '#protocol'
import { findArticles } from './find-articles'

export const events = defineEvents({
  'open-knowledge-base': ({ read, translate }, { query = '', asked }) => {
    // Missing guides are fetched once. Success and failure both come back here with `asked`, which
    // ends the round: if there is still no list, the help dialog takes over.
    const articles = read('help-articles')?.articles
    if (!articles) {
      const again = event('open-knowledge-base', { query, asked: true })
      // The dialog says what is wrong, and tries again.
      return asked
        ? { dispatch: [event('help/toggle', { subject: query })] }
        : { remoteFetches: [{ ...remoteQuery('help-articles'), onSuccess: again, onFailure: again }] }
    }
    const found = query ? findArticles(query, articles) : []
    const isInTitles = found.some(({ indexes }) => indexes.length > 0)
    // With a hit in a title, the palette gets all guides and the query to filter them. With hits
    // only elsewhere, it gets just those and no query, which would match none of their labels.
    const shown = isInTitles || found.length === 0 ? articles : found.map(({ item }) => item)
    const level = {
      title: translate('palette.knowledge-base', 'Search in knowledge base'),
      placeholder: translate('palette.trying', 'What you are trying to do?'),
      items: shown.map(({ title, url }) => ({
        label: title,
        icon: 'phosphor/question' as const,
        events: [event('open-url', { url })],
      })),
    }
    // A whole sentence stands in no title; what was found for it stands there by itself.
    return { dispatch: [event('open-palette', { level, query: isInTitles ? query : '' })] }
  },
})
