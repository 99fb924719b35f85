/*
 * Declares what the settings add to the app: events, subscriptions, dialogs, menu items and the
 * pages of the settings dialog. Subscriptions and the events for opening are imported directly;
 * the views of the pages and the remaining events come by dynamic import. An entry of
 * `settingsPages` gives a page its place by `section` and `order`, and `when` decides whether it
 * applies. The keys of that table are the names that 'open-settings' takes and that stand in the
 * address, so renaming one breaks links that hold it.
 */
import { defineFeature, event, type Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'
import * as autoAdjust from './auto-adjust/subscriptions'
import { settingsCommands } from './commands'
import * as draftSettings from './document/draft-settings'
import * as elements from './elements/subscriptions'
import * as pages from './events'
import * as numbered from './numbers/numbered'
import * as sluglineColors from './slugline-colors/state'

export type { SettingsPage, SettingsPlace, SettingsSection } from './types'

/**
 * Each `import()` stands inside a function, so its module is fetched only once that function runs.
 * A static import of the same module here would load it together with the feature. The function
 * picks one export, which lets a module such as './preferences/preferences-page' serve two parts.
 */
const SettingsDialog = lazyPart(async () => (await import('./dialog')).SettingsDialog)
const PreferencesPage = lazyPart(async () => (await import('./preferences/preferences-page')).PreferencesPage)
const ViewMenu = lazyPart(async () => (await import('./preferences/preferences-page')).ViewMenu)
const ProseLayoutPage = lazyPart(async () => (await import('./document/prose-layout-page')).ProseLayoutPage)
const PageLayoutPage = lazyPart(async () => (await import('./document/page-layout-page')).PageLayoutPage)
const InfoPage = lazyPart(async () => (await import('./document/info-page')).InfoPage)
const TitlePage = lazyPart(async () => (await import('./document/title-page')).TitlePage)
const HeadersFootersPage = lazyPart(async () => (await import('./document/headers-footers-page')).HeadersFootersPage)
/**
 * The whole notes page is a single row borrowed from the prose layout module.
 */
const NotesPage = lazyPart(async () => (await import('./document/prose-layout-page')).CitationStyleRow)
const NumbersPage = lazyPart(async () => (await import('./numbers/numbers-page')).NumbersPage)

const LayoutTools = lazyPart(async () => (await import('./document/layout-tools')).LayoutTools)
/**
 * `ElementPage` and `ElementTools` are given no element: both ask 'settings-element', and so agree
 * on which one they show.
 */
const ElementPage = lazyPart(async () => (await import('./elements/page')).ElementPage)
const ElementTools = lazyPart(async () => (await import('./elements/tools')).ElementTools)
const ElementTitle = lazyPart(async () => (await import('./elements/entries')).ElementTitle)
const ElementEntries = lazyPart(async () => (await import('./elements/entries')).ElementEntries)
const SluglineColorsPage = lazyPart(async () => (await import('./slugline-colors/page')).SluglineColorsPage)
const AboutPage = lazyPart(async () => (await import('./about-page')).AboutPage)
const AutoAdjustDialog = lazyPart(async () => (await import('./auto-adjust/dialog')).AutoAdjustDialog)

/**
 * Prose has a layout page of its own, so the script pages need both conditions. 'document/layout'
 * asks for the opposite edition with the same `canSetUp`, and a document never gets both kinds of
 * page.
 */
const canSetUpScript = (subscribe: Subscribe) => !subscribe('prose-edition?') && draftSettings.canSetUp(subscribe)

/** One dialog for everything that can be set; features add their pages to it. */
export const settings = defineFeature({
  name: 'settings',
  events: {
    ...draftSettings.events,
    ...pages.events,
  },
  // Handlers for changes made on the pages can arrive later. Those that open the dialog stay in
  // `events` above, where 'open-linked-settings' is at hand when `draftLoaded` sends it.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: {
    ...autoAdjust.subscriptions,
    ...draftSettings.subscriptions,
    ...elements.subscriptions,
    ...numbered.subscriptions,
    ...pages.subscriptions,
    ...sluglineColors.subscriptions,
  },
  modals: {
    'settings-dialog': () => <SettingsDialog />,
    'auto-adjust-layout': () => <AutoAdjustDialog />,
  },
  commands: { settings: settingsCommands },
  // Only a phone opens it, by a button of its own.
  sidebarTabs: { 'view-menu': { side: 'right', label: 'View', order: 90, panel: ViewMenu, hidden: () => true } },
  documentMenu: {
    settings: {
      order: 110,
      for: 'all',
      // A wide screen gets no item here. The event names no page, so the dialog returns to the one
      // shown last.
      item: ({ subscribe, translate }) =>
        subscribe('narrow-screen?')
          ? {
              label: translate('nav-bar.settings', 'Settings'),
              icon: 'phosphor/gear-six',
              event: event('open-settings', {}),
            }
          : undefined,
    },
  },
  paragraphMenu: numbered.paragraphMenu,
  draftLoaded: { 'linked-settings': { for: 'all', event: event('open-linked-settings') } },
  settingsPages: {
    'display-preferences': {
      section: 'account',
      for: 'all',
      // A function, because the name depends on the open document: a schedule has its own,
      // everything else shares the other.
      label: (subscribe) =>
        subscribe('document-kind') === 'schedule' ? 'Schedule preferences' : 'Writing Preferences',
      order: 10,
      view: PreferencesPage,
    },
    'account/about': { section: 'account', for: 'all', label: 'About', order: 80, view: AboutPage },
    'document/layout': {
      section: 'document',
      label: 'General Layout',
      order: 10,
      view: ProseLayoutPage,
      // This page has the same `order` as 'info', 10, without a clash: one needs a prose edition,
      // the other excludes it.
      when: (subscribe) => subscribe('prose-edition?') && draftSettings.canSetUp(subscribe),
    },
    page: {
      section: 'document',
      label: 'Page Layout',
      order: 25,
      view: PageLayoutPage,
      tools: LayoutTools,
      when: canSetUpScript,
    },
    info: { section: 'document', label: 'Document Info', order: 10, view: InfoPage, when: canSetUpScript },
    'title-page': {
      section: 'document',
      label: 'Title Page',
      order: 20,
      view: TitlePage,
      when: canSetUpScript,
    },
    'headers-footers': {
      section: 'document',
      label: 'Headers and Footers',
      order: 30,
      view: HeadersFootersPage,
      when: canSetUpScript,
    },
    notes: {
      section: 'document',
      label: 'Notes',
      order: 40,
      view: NotesPage,
      // The edition isn't asked about, so prose and scripts both have this page. Guests don't;
      // while there is no account, `guest` is undefined and doesn't hide it.
      when: (subscribe) => draftSettings.canSetUp(subscribe) && !subscribe('current-account')?.guest,
    },
    'kind-format': {
      section: 'elements',
      label: 'Elements',
      order: 10,
      view: ElementPage,
      title: ElementTitle,
      tools: ElementTools,
      entries: ElementEntries,
      when: canSetUpScript,
    },
    'production/slugline-colors': {
      section: 'production',
      label: 'Slugline Colors',
      order: 70,
      view: SluglineColorsPage,
      when: canSetUpScript,
    },
    'production/scene-numbers': {
      section: 'production',
      label: 'Scene / Dialog numbers',
      order: 10,
      view: NumbersPage,
      when: canSetUpScript,
    },
  },
})
