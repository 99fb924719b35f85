/*
 * Registers the stash with the page: its sidebar tab, side panel, drop target, toolbar tool,
 * search section and command. The event handlers and the two panels are imported on demand, while
 * the interceptor, menu and subscriptions are there from the start. Most parts meet in the events:
 * closing the panel, dropping an item and picking a search match all lead to handlers in the later
 * events.
 */
import { isUuid } from '#domain/ids'
import { defineFeature, event } from '#page/core'
import { dragType, lazyPart } from '#page/kit'
import { pageField } from '../commands'
import { findSection } from './find-section'
import { paragraphMenu } from './omitted-menu'
import { subscriptions } from './subscriptions'
import { beginScenes } from './typed-over'
import { canStash, StashTool } from './views/stash-tool'
import './types'

const StashEditor = lazyPart(async () => (await import('./views/stash-editor')).StashEditor)
const StashPanel = lazyPart(async () => (await import('./views/stash-panel')).StashPanel)

/** What was cut from the script and kept. */
export const stash = defineFeature({
  name: 'stash',
  // Interceptors cannot wait for this import, which is why beginScenes comes in directly.
  laterEvents: async () => (await import('./later-events')).events,
  interceptors: { 'omitted-scenes': beginScenes },
  paragraphMenu,
  subscriptions,
  sidebarTabs: {
    stash: {
      side: 'right',
      label: 'Stash',
      order: 20,
      panel: StashPanel,
      // Without pages there is nothing to put aside.
      hidden: (subscribe) => subscribe('series-bible?'),
      // Undefined, not 0, as long as the document has no stash order.
      count: (subscribe) => subscribe('stash-order')?.length,
      phone: { icon: 'phosphor/stack', order: 30 },
    },
  },
  sidePanels: { stash: { view: StashEditor, closed: event('stash-item-open', { close: true }), inTab: true } },
  pageDrops: {
    stash: {
      type: dragType('stash'),
      event: (transfer, place) => {
        // The drag data is plain text from outside the page's state, so a drop without a
        // well-formed id gives no event.
        const stashId = transfer.getData(dragType('stash'))
        return isUuid(stashId) ? event('stash-unstash', { stashId, ...place }) : undefined
      },
    },
  },
  workspaceParts: { stash: { place: 'text-tools', order: 20, view: StashTool, when: canStash } },
  findSections: { stash: findSection },
  commands: {
    stash: [
      {
        id: 'show-stash',
        labels: ['Show Stash sidebar', 'Open Stash sidebar'],
        group: 'go',
        shortcut: { mod: true, alt: true, keyCode: 53, keyLabel: '5' },
        events: [event('go-to-sidebar-tab', { tab: 'stash' })],
        whenAny: ['document-page'],
        inFocus: [pageField],
      },
    ],
  },
})
