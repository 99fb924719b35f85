/*
 * Registers footnotes with the application: their events, subscriptions, sidebar tab, text tool,
 * search section and command. The subscriptions build on each other, from footnote labels to cited
 * footnotes to the sources those cite. The panel is loaded lazily, while the press handler is
 * handed over as `start`.
 */
import { citedSourcesOf } from '#domain/document'
import { defineFeature, defineSubscriptions, event, stable } from '#page/core'
import { lazyPart } from '#page/kit'
import { events } from './events'
import { findSection } from './find-section'
import { openOnPress } from './open-on-press'
import { FootnoteTool, offersFootnotes } from './views/footnote-tool'
import './types'

const FootnotesPanel = lazyPart(async () => (await import('./views/footnotes-panel')).FootnotesPanel)

/** Notes to the text, whose numbers stand in it and whose words stand beside it. */
export const footnotes = defineFeature({
  name: 'footnotes',
  events,
  subscriptions: defineSubscriptions({
    'cited-footnotes': () => (subscribe) => Object.keys(subscribe('footnote-labels')),
    'cited-sources': () =>
      stable((subscribe) => {
        // A number may be left in the text without its note; such an id gives an empty list here
        // and drops out.
        const footnotes = subscribe('cited-footnotes').flatMap((id) => subscribe('paragraph-by-id', id) ?? [])
        // The set keeps the first mention of each source, so notes citing A, B and A again give A,
        // B.
        return [...new Set(footnotes.flatMap(citedSourcesOf))].flatMap((id) => subscribe('paragraph-by-id', id) ?? [])
      }),
  }),
  start: openOnPress,
  sidebarTabs: {
    footnotes: {
      side: 'right',
      label: 'Footnotes',
      order: 15,
      panel: FootnotesPanel,
      // The tab is hidden outside the prose edition, whatever the count.
      hidden: (subscribe) => !subscribe('prose-edition?'),
      count: (subscribe) => subscribe('cited-footnotes').length,
      phone: { icon: 'phosphor/asterisk', order: 20 },
    },
  },
  workspaceParts: { footnote: { place: 'text-tools', order: 15, view: FootnoteTool, when: offersFootnotes } },
  findSections: { footnotes: findSection },
  commands: {
    footnotes: [
      {
        labels: ['Insert footnote', 'Add footnote'],
        events: [event('insert-footnote')],
        whenAll: ['document-view', 'editable-document', 'paragraph-focused'],
        editions: ['quorvel'],
      },
    ],
  },
})
