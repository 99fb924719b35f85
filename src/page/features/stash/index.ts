import { isUuid } from '#domain/ids'
import { defineFeature } from '#page/core'
import { stashDragType } from './drag-type'
import { events } from './events'
import { findSection } from './find-section'
import * as omittedScenes from './omitted-scenes'
import { PageDropArea } from './page-drop/page-drop'
import { SidePanelColumn, SidePanelSheet } from './side-panel/side-panel'
import * as sidePanel from './side-panel/state'
import { subscriptions } from './subscriptions'
import { StashEditor } from './views/stash-editor'
import { StashPanel } from './views/stash-panel'
import { canStash, StashTool } from './views/stash-tool'
import './types'

export type { DropPlace, PageDrop } from './page-drop/page-drop'
export { ScriptText } from './side-panel/script-text'
export { PanelFrame, panelTextWidth } from './side-panel/side-panel'
export type { SidePanel } from './side-panel/types'

/** What was cut from the script and kept, and the column beside the page in which it is worked on. */
export const stash = defineFeature({
  name: 'stash',
  events: { ...events, ...omittedScenes.events, ...sidePanel.events },
  paragraphMenu: omittedScenes.paragraphMenu,
  subscriptions: { ...subscriptions, ...sidePanel.subscriptions },
  sidebarTabs: {
    stash: {
      side: 'right',
      label: 'Stash',
      order: 20,
      panel: StashPanel,
      count: (subscribe) => subscribe('stash-order')?.length,
      phone: { icon: 'phosphor/stack', order: 30 },
    },
  },
  sidePanels: { stash: { view: StashEditor, closed: ['stash-item-open', { close: true }], inTab: true } },
  overlays: { 'side-panel': SidePanelSheet },
  pageDrops: {
    stash: {
      type: stashDragType,
      event: (transfer, place) => {
        const stashId = transfer.getData(stashDragType)
        return isUuid(stashId) ? ['stash-unstash', { stashId, ...place }] : undefined
      },
    },
  },
  draftLoaded: { 'side-panel': ['reset-side-panel'] },
  workspaceParts: {
    'side-panel': {
      place: 'side-panel',
      order: 10,
      view: SidePanelColumn,
      when: (subscribe) => subscribe('side-panel') !== undefined,
    },
    'page-drops': { place: 'page-tools', order: 90, view: PageDropArea },
    stash: { place: 'text-tools', order: 20, view: StashTool, when: canStash },
  },
  findSections: { stash: findSection },
  commands: {
    stash: [
      {
        id: 'show-stash',
        labels: ['Show Stash sidebar', 'Open Stash sidebar'],
        shortcut: { mod: true, alt: true, keyCode: 53, keyLabel: '5' },
        events: [['show-right-sidebar-tab', { tab: 'stash' }]],
        whenAny: ['document-page'],
      },
    ],
  },
})
