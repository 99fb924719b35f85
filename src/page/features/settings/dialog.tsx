/*
 * Draws the settings window from the pages that are offered at the moment. The stored settings
 * state names what to show, pageFor turns it into one offered entry, and that entry decides the
 * active tab, the list beside it and the content. Tabs and list entries hold no state of their
 * own: they send 'show-settings-page', and the window follows 'settings-state'.
 */
import { Suspense } from 'react'
import { event, type ViewContext, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiKitButton, UiTabs } from '#page/kit'
import { ListEntry } from './list-entry'
import { type Entry, offeredPages, pageFor, sections } from './pages'
import type { SettingsPage, SettingsPageKey, SettingsSection } from './types'

/**
 * The Record type demands a text for each section, so a new section doesn't compile until it has
 * one here. These texts are fallbacks for the translation.
 */
const sectionLabels: Record<SettingsSection, string> = {
  account: 'Account',
  document: 'Document',
  elements: 'Elements',
  project: 'Project',
  production: 'Production',
}

/**
 * A section without an offered page gets no tab, and the tabs keep the order of `sections`. A tab
 * sends the name of its section where a list entry sends the key of a page, so the `page` of this
 * event can be either.
 */
const SectionTabs = ({ context, offered, current }: { context: ViewContext; offered: Entry[]; current: string }) => (
  <UiTabs
    aria-label={context.translate('settings.sections', 'Settings')}
    className="tw:-ml-3 tw:h-12"
    value={current}
    items={sections
      .filter((section) => offered.some(([, page]) => page.section === section))
      .map((section) => ({
        value: section,
        label: context.translate(`settings.${section}`, sectionLabels[section]),
        event: event('show-settings-page', { page: section }),
      }))}
  />
)

/**
 * A label may be a function of subscribe and so follow data. Either way it is the fallback for the
 * translation under the page's key.
 */
const labelOf = (context: ViewContext, key: SettingsPageKey, { label }: SettingsPage) =>
  context.translate(`settings.page.${key}`, typeof label === 'string' ? label : label(context.subscribe))

/**
 * A page with `entries` draws its own part of the list in place of the single entry. Its separate
 * Suspense keeps the rest of the list visible while that part loads.
 */
const PageList = ({ context, pages, current }: { context: ViewContext; pages: Entry[]; current: string }) => (
  <nav className="tw:flex tw:shrink-0 tw:flex-col tw:gap-0.5 tw:border-r tw:border-border tw:p-3 tw:max-md:flex-row tw:max-md:items-center tw:max-md:overflow-x-auto tw:max-md:border-r-0 tw:max-md:border-b tw:md:w-60 tw:md:overflow-y-auto">
    {pages.map(([key, page]) =>
      page.entries ? (
        <Suspense key={key}>
          <page.entries />
        </Suspense>
      ) : (
        <ListEntry key={key} current={key === current} event={event('show-settings-page', { page: key })}>
          {labelOf(context, key, page)}
        </ListEntry>
      ),
    )}
    <UiKitButton
      variant="quiet"
      className="tw:mt-auto tw:shrink-0 tw:justify-start tw:px-3 tw:max-md:mt-0 tw:max-md:ml-auto"
      label={context.translate('settings.sign-out', 'Sign out')}
      event={event('logout', { ask: true })}
    />
  </nav>
)

/** Everything that can be set, in one place: sections above, their pages at the left. */
export const SettingsDialog = view('settings/settings-dialog', (_props, context) => {
  const { subscribe, system, translate } = context
  const offered = offeredPages(system.registry('settingsPages'), subscribe)
  // The empty array stands in when pageFor finds nothing; both names are then undefined and no
  // window is drawn.
  const [key, page] = pageFor(offered, subscribe('settings-state')?.page) ?? []
  if (!page || key === undefined) return null
  // The capital letters matter: JSX reads a lowercase name as an HTML tag, not as a component.
  const { view: Page, title: Title, tools: Tools } = page
  // Title, tools and content each have their own Suspense, so one that is still loading leaves the
  // tabs and the list in place. The h2 stands outside its Suspense, which keeps the element with
  // modalTitleId present while a title loads.
  return (
    <UiDialogContent
      id="settings-modal"
      width="wide"
      className="tw:h-[80dvh] tw:phone:h-full"
      header={null}
      bodyClassName="tw:flex tw:flex-col tw:overflow-hidden tw:p-0"
    >
      <header className="tw:flex tw:shrink-0 tw:items-center tw:justify-between tw:border-b tw:border-border tw:pr-3 tw:pl-6">
        <SectionTabs context={context} offered={offered} current={page.section} />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('settings.close', 'Close')}
          event={event('close-modal')}
        />
      </header>
      <div className="tw:flex tw:min-h-0 tw:flex-1 tw:max-md:flex-col">
        <PageList
          context={context}
          pages={offered.filter(([, { section }]) => section === page.section)}
          current={key}
        />
        <main className="tw:min-w-0 tw:flex-1 tw:overflow-y-auto tw:px-6 tw:pb-6 tw:max-md:px-4">
          <header className="tw:flex tw:min-h-14 tw:flex-wrap tw:items-center tw:gap-x-4 tw:py-2">
            <h2 id={modalTitleId} className="tw:mr-auto tw:text-lg tw:font-semibold tw:tracking-[-0.01em]">
              <Suspense>{Title ? <Title /> : labelOf(context, key, page)}</Suspense>
            </h2>
            <Suspense>{Tools && <Tools />}</Suspense>
          </header>
          <Suspense>
            <Page />
          </Suspense>
        </main>
      </div>
    </UiDialogContent>
  )
})
