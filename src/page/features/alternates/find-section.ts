import { paragraphPlainText, paragraphsOfOrder } from '#domain/document'
import { event } from '#page/core'
import type { FindSection } from '../find'
import { alternatesOrder } from './subscriptions'

const longestName = 64

export const findSection: FindSection = {
  label: 'Alternates',
  icon: 'phosphor/cards',
  order: 40,
  onPages: true,
  parts: (db, translate) =>
    paragraphsOfOrder(db)
      .filter(({ alts }) => alts?.length)
      .map((paragraph) => ({
        id: paragraph.id,
        title: translate('find.alternates', 'Alternates'),
        name: paragraphPlainText(paragraph).slice(0, longestName),
        ownerId: paragraph.id,
        orderPath: alternatesOrder(paragraph.id),
      })),
  show: (_match, { ownerId: paragraphId = '' }, { read }) => [
    event('scroll-to-paragraph', { paragraphId }),
    // On a phone the panel would cover the text and the search.
    ...(read('narrow-screen?') ? [] : [event('show-paragraph-history', { paragraphId, tab: 'alts', keepOpen: true })]),
  ],
}
