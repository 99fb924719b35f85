/*
 * Opens the settings dialog and moves between its pages, keeping `ui.settings` and the address in
 * step. 'show-settings-page' moves within an open dialog and otherwise goes by way of
 * 'open-settings'. A page named in a link waits in `pendingNavigation` until
 * 'open-linked-settings' takes it up.
 */
import type { Id } from '#domain/ids'
import {
  type AppEvent,
  at,
  defineEvents,
  defineSubscriptions,
  type EffectsMap,
  type EventContext,
  event,
  mergeEffects,
  set,
} from '#page/core'
import { remoteQuery } from '#protocol'
import { offeredPages, pageFor } from './pages'

const keyOf = ({ registry, read }: EventContext, wanted: string | undefined) =>
  pageFor(offeredPages(registry('settingsPages'), read), wanted)?.[0]

/** The address says which page is open, so that it can be passed on and survives a reload. */
const inAddress = (page?: string): AppEvent => event('set-url-query', { key: 'settings', value: page })

function open(context: EventContext, page: string | undefined, projectId?: Id): EffectsMap {
  // What a page of the project is about may be on its way still: the dialog shows it as soon as it is there.
  const isKnown = page !== undefined && Object.hasOwn(context.registry('settingsPages'), page)
  // Without a page, the one shown last is asked for again.
  const shown = isKnown ? page : keyOf(context, page ?? context.db.ui.settings?.page)
  return {
    dbUpdates: [set(['ui', 'settings'], { ...context.db.ui.settings, page: shown, projectId })],
    dispatch: [event('open-modal', { modalKey: 'settings-dialog', onClose: inAddress() }), inAddress(shown)],
  }
}

export const events = defineEvents({
  'open-settings': (context, { page, projectId }) => open(context, page, projectId),
  'show-settings-page': (context, { page, subSection }) => {
    // With the dialog closed this is written first and outlasts the opening, since `open` copies
    // the settings already there. An open dialog also takes over an undefined section, which
    // clears the old one.
    const section = set(['ui', 'settings', 'subSection'], subSection)
    if (context.db.ui.modal?.modalKey !== 'settings-dialog' || !context.db.ui.modal.open)
      return { dbUpdates: subSection ? [section] : [], dispatchAfter: [event('open-settings', { page })] }
    const shown = keyOf(context, page)
    return { dbUpdates: [set(['ui', 'settings', 'page'], shown), section], dispatch: [inAddress(shown)] }
  },
  'open-linked-settings': (context) => {
    const page = context.db.pendingNavigation?.settings
    if (page === undefined) return undefined
    // 'teams/42' opens the administration of team 42; any other page, such as 'document/layout',
    // goes to `open` undivided.
    const [section, teamId] = page.split('/')
    const opened = section === 'teams' ? { dispatch: [event('open-team-admin', { teamId })] } : open(context, page)
    // Clearing the wish in either case keeps a later run from opening it again.
    return mergeEffects({ dbUpdates: [set(['pendingNavigation', 'settings'], undefined)] }, opened)
  },
})

export const subscriptions = defineSubscriptions({
  'settings-state': () => at('ui', 'settings'),
  'known-tags': () => remoteQuery('known-tags'),
})
