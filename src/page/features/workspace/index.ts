import { defineFeature } from '#page/core'
import { events, subscriptions } from './sidebars/events'
import { NavBar } from './views/nav-bar'
import { WorkspaceContainer } from './views/workspace-container'

export type { SidebarTab } from './types'

export const workspace = defineFeature({
  name: 'workspace',
  events,
  subscriptions,
  screens: { drafts: WorkspaceContainer },
  overlays: { 'nav-bar': NavBar },
})
