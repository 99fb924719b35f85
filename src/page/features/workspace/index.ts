import { at, defineFeature, event } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { draftHistoryTopicKinds } from '../drafts'
import { areaEffects, areaEvents } from './areas'
import { blockSelectionCommands } from './commands/block-selection'
import { editingCommands } from './commands/editing'
import { viewCommands } from './commands/view'
import { ContentsPanel } from './contents/contents-panel'
import * as contents from './contents/state'
import * as covers from './covers/state'
import * as paragraphFormat from './format/paragraph-format'
import * as format from './format/state'
import { documentMenu } from './nav-bar/document-menu'
import { NavBar } from './nav-bar/nav-bar'
import * as navBar from './nav-bar/state'
import { PageDropArea } from './page-drop'
import * as pageNumber from './page-tools/page-number'
import { followScreenKeyboard } from './phone/screen-keyboard'
import * as phone from './phone/state'
import * as productionMode from './production-mode'
import { SidePanelSheet } from './side-panel/side-panel'
import * as sidePanel from './side-panel/state'
import * as sidebars from './sidebars/events'
import { isWriting, MoreMenu, ProductionMenu, productionMenu } from './tool-menus'
import { WorkspaceContainer } from './workspace-container'
import * as writingPlace from './writing-place'

export { SceneRow } from './contents/contents-panel'
export { PageLength } from './contents/length'
export { pageLength } from './contents/page-length'
export { sceneArea } from './contents/scene-drag'
export { BesideSelection } from './format/beside-selection'
export { FormattingToolbar } from './format/formatting-toolbar'
export { useReturnToText } from './format/use-return-to-text'
export { HomeButton } from './nav-bar/home-button'
export type { DropPlace, PageDrop } from './page-drop'
export { scriptWords } from './page-tools/word-count'
export { Parts } from './parts'
export { ScriptText } from './side-panel/script-text'
export { PanelFrame, panelTextWidth } from './side-panel/side-panel'
export type { SidePanel } from './side-panel/types'
export { sidebarsBesidePage } from './sidebars/state'
export type { Side, SidebarMode, SidebarTab } from './sidebars/types'
export { isWriting } from './tool-menus'
export type { WorkspacePart, WorkspacePlace } from './types'
export { WorkspaceContainer } from './workspace-container'

const SpokenNews = lazyPart(
  async () => (await import('./nav-bar/spoken-news')).SpokenNews,
  () => false,
)

/** The document screen around the sheet. What else stands there, other features put into its places. */
export const workspace = defineFeature({
  name: 'workspace',
  events: {
    ...paragraphFormat.events,
    ...contents.events,
    ...covers.events,
    ...format.events,
    ...writingPlace.events,
    ...areaEvents,
    ...phone.events,
    ...productionMode.events,
    ...sidePanel.events,
    ...sidebars.events,
  },
  subscriptions: {
    ...contents.subscriptions,
    ...covers.subscriptions,
    ...format.subscriptions,
    ...navBar.subscriptions,
    ...pageNumber.subscriptions,
    ...phone.subscriptions,
    ...sidePanel.subscriptions,
    ...sidebars.subscriptions,
  },
  effects: areaEffects,
  start: (system) => {
    followScreenKeyboard(system)
    writingPlace.followPlaces(system)
  },
  draftLoaded: {
    // Before the page asks for it: without a typeface it would be painted once without its text.
    typeface: { event: event('script-font-change') },
    'side-panel': { for: 'all', event: event('reset-side-panel') },
    'sidebar-mode': { for: 'all', event: event('leave-foreign-mode') },
    // Whatever leads to a place in the script finds it laid out.
    layout: { event: event('request-analysis', {}) },
    'writing-place': { event: event('begin-at-writing-place') },
  },
  screens: Object.fromEntries([...draftHistoryTopicKinds].map((kind) => [kind, WorkspaceContainer])),
  bars: { 'nav-bar': NavBar },
  overlays: {
    'side-panel': SidePanelSheet,
    'spoken-news': shownWhen((subscribe) => subscribe('topic')[0] === 'drafts', SpokenNews),
  },
  pathWatchers: {
    'production-mode': { paths: [at('ui', 'rightSidebar', 'mode')], event: event('remember-production-mode') },
    'window-size': { paths: [at('env', 'window')], event: event('window-size-changed') },
    'writing-place': { paths: [at('ui', 'focusState', 'paragraphId')], event: event('remember-writing-place') },
    'reading-place': { paths: [at('ui', 'viewportState', 'topParagraphId')], event: event('remember-reading-place') },
    'left-writing-place': { paths: [at('topic')], event: event('save-writing-place') },
  },
  documentMenu,
  productionMenu,
  commands: { editing: editingCommands, 'block-selection': blockSelectionCommands, view: viewCommands },
  sidebarTabs: {
    nav: {
      side: 'left',
      label: 'Contents',
      order: 20,
      panel: ContentsPanel,
      usual: true,
      phone: { icon: 'phosphor/list-bullets', order: 10 },
    },
  },
  workspaceParts: {
    production: {
      place: 'tool-row-end',
      order: 10,
      view: ProductionMenu,
      when: (subscribe) => !subscribe('prose-edition?') && isWriting(subscribe),
    },
    more: { place: 'tool-row-end', order: 20, view: MoreMenu, when: isWriting },
    'page-drops': { place: 'page-tools', order: 90, view: PageDropArea },
  },
})
