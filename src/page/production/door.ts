import type { PaperKind } from '#domain/reports/papers'
import type { ViewKind } from '#domain/schedule'
import { defineEvents, defineFeature, event, type Subscribe, type ViewContext } from '#page/core'
import { lazyPart, type MenuItem, shownWhen } from '#page/kit'
import type { Script } from '#protocol'
import { wingPage } from './wing-page'

declare module '#page/core' {
  interface Events {
    /** That of the open script's project. */
    'go-to-schedule': { newWindow?: boolean }
  }
}

const BreakdownTagsPage = wingPage(async () => (await import('./breakdown')).BreakdownTagsPage)
const DistributionSettingsPage = wingPage(async () => (await import('./distribution')).DistributionSettingsPage)
const ContactsPage = wingPage(async () => (await import('./contacts')).ContactsPage)
const ContactsTitle = wingPage(async () => (await import('./contacts')).ContactsTitle)
const ContactsTools = wingPage(async () => (await import('./contacts')).ContactsTools)

const ProductionBanner = lazyPart(
  async () => (await import('./banner')).ProductionBanner,
  () => false,
)

/** The flag that somebody has put the banner away. */
export const bannerKey = 'production-banner'

/** Whoever has a script may not know what else there is; whoever has a schedule does. */
function wantsBanner(subscribe: Subscribe): boolean {
  const scripts = subscribe('prose-edition?') || subscribe('done-flag?', bannerKey) ? [] : subscribe('desk-scripts')
  return scripts.length > 0 && !scripts.some(({ settings }) => settings.schedule)
}

const reports = ({ subscribe, translate }: ViewContext): MenuItem | undefined =>
  subscribe('prose-edition?')
    ? undefined
    : {
        label: translate('nav-bar.reports', 'Reports'),
        icon: 'phosphor/chart-pie',
        event: event('open-script-reports', {}),
      }

const reportsOpen = (subscribe: Subscribe): boolean => {
  const { modalKey, open } = subscribe('modal-entry') ?? {}
  return open === true && modalKey === 'reports'
}

/** That of the open script's project, as far as it may be opened. */
function scheduleHere(subscribe: Subscribe): Script | undefined {
  const projectId = subscribe('current-project-id')
  const scheduleId = projectId === undefined ? undefined : subscribe('project-by-id', projectId)?.scheduleId
  return scheduleId === undefined ? undefined : subscribe('script-by-id', scheduleId)
}

/** Whoever has a script alone reads no schedule of its project, and publishes nothing to it. */
function isKeptOut(subscribe: Subscribe): boolean {
  const projectId = subscribe('current-project-id')
  return projectId !== undefined && !subscribe('project-record', projectId)?.role && !scheduleHere(subscribe)
}

/** All of film production that the rest of the house knows: what leads there. */
export const production = defineFeature({
  name: 'production',
  draftLoaded: { schedule: { for: 'schedule', event: event('open-schedule') } },
  navigationTargets: {
    boardId: (boardId) => event('open-schedule-board', { boardId }),
    mode: (mode) =>
      mode === 'breakdown'
        ? event('set-breakdown-mode', { open: true })
        : mode === 'shot-list'
          ? event('toggle-shot-list-mode', { open: true })
          : mode === 'translation'
            ? event('open-translation-mode', { open: true })
            : event('open-schedule-view', { kind: mode as ViewKind }),
    viewId: (viewId) => event('open-schedule-view', { viewId }),
    resources: (place) => event('open-resources', { place }),
    sheets: (shown) => {
      const [scriptId = '', versionId] = shown.split('.')
      return event('open-sheet-view', { scriptId, ...(versionId && { versionId }) })
    },
    paper: (paper) => {
      const [kind, dayId] = paper.split('.')
      return event('schedule-export-open', { kind: kind as PaperKind, ...(dayId && { dayId }) })
    },
    rowId: (entityId) => event('focus-schedule-entity', { entityId }),
  },
  productionMenu: {
    breakdown: {
      order: 20,
      item: ({ translate }) => ({
        label: translate('production.breakdown', 'Breakdown Mode'),
        icon: 'phosphor/tag',
        event: event('set-breakdown-mode', {}),
      }),
    },
    'breakdown-elements': {
      order: 30,
      item: ({ translate }) => ({
        label: translate('production.manage-breakdown', 'Manage breakdown'),
        icon: 'phosphor/table',
        event: event('open-elements-manager', {}),
      }),
    },
    'shot-list': {
      order: 40,
      item: ({ translate }) => ({
        label: translate('production.shot-list', 'Shot List'),
        icon: 'phosphor/video-camera',
        event: event('toggle-shot-list-mode', {}),
      }),
    },
    distribution: {
      order: 50,
      item: ({ subscribe, translate }) =>
        subscribe('can-edit-topic?') && !subscribe('prose-edition?')
          ? {
              label: translate('production.distribution', 'Distribution'),
              icon: 'phosphor/paper-plane-right',
              event: event('open-distributions', {}),
            }
          : undefined,
    },
    'no-schedule-access': {
      order: 60,
      item: ({ subscribe, translate }) =>
        !subscribe('prose-edition?') && isKeptOut(subscribe)
          ? {
              label: translate('production.no-access', 'No schedule access'),
              description: translate('production.ask-admin', 'contact an admin'),
              icon: 'phosphor/lock-simple',
            }
          : undefined,
    },
    'publish-schedule': {
      order: 70,
      item: ({ subscribe, translate }) =>
        subscribe('prose-edition?')
          ? undefined
          : {
              label: scheduleHere(subscribe)
                ? translate('production.update-schedule', 'Update Schedule...')
                : translate('production.publish-schedule', 'Publish Schedule'),
              icon: 'phosphor/calendar-plus',
              disabled: isKeptOut(subscribe),
              event: event('open-publish-dialog'),
            },
    },
    'go-to-schedule': {
      order: 80,
      item: ({ subscribe, translate }) =>
        scheduleHere(subscribe) || isKeptOut(subscribe)
          ? {
              label: translate('production.open-schedule', 'Open Schedule'),
              icon: 'phosphor/calendar',
              disabled: isKeptOut(subscribe),
              event: event('go-to-schedule', { newWindow: true }),
            }
          : undefined,
    },
  },
  dashboardSections: { production: { order: 80, view: shownWhen(wantsBanner, ProductionBanner) } },
  settingsPages: {
    'project/contacts': {
      section: 'project',
      for: 'all',
      label: 'Contacts',
      order: 35,
      view: ContactsPage,
      title: ContactsTitle,
      tools: ContactsTools,
      when: (subscribe) => {
        const projectId = subscribe('settings-project-id')
        const isMember = projectId !== undefined && subscribe('project-record', projectId)?.role !== undefined
        return isMember && !subscribe('prose-edition?')
      },
    },
    'production/breakdown-tags': {
      section: 'production',
      label: 'Breakdown Tags',
      order: 30,
      view: BreakdownTagsPage,
      when: (subscribe) => subscribe('current-script-id') !== undefined && !subscribe('prose-edition?'),
    },
    'production/distribution': {
      section: 'production',
      label: 'Distribution',
      order: 40,
      view: DistributionSettingsPage,
      when: (subscribe) => subscribe('can-edit-topic?') === true && !subscribe('prose-edition?'),
    },
  },
  navBarTools: {
    reports: {
      order: 10,
      item: (context) => {
        const item = reports(context)
        return item && { ...item, checked: reportsOpen(context.subscribe) }
      },
    },
  },
  // A phone has no bar for it.
  documentMenu: {
    reports: { order: 120, item: (context) => (context.subscribe('narrow-screen?') ? reports(context) : undefined) },
  },
  events: defineEvents({
    'go-to-schedule': ({ read }, { newWindow }) => {
      const draftId = scheduleHere(read)?.mainDraftId
      return draftId === undefined
        ? undefined
        : { dispatch: [event('switch-topic', { topic: ['drafts', draftId], ...(newWindow && { newWindow }) })] }
    },
  }),
  wing: {
    doors: [
      'open-schedule',
      'open-schedule-board',
      'open-schedule-view',
      'focus-schedule-entity',
      'set-breakdown-mode',
      'open-elements-manager',
      'add-breakdown-tag',
      'edit-breakdown-tag',
      'set-merge-suggestions',
      'set-paper-language',
      'open-script-reports',
      'toggle-shot-list-mode',
      'open-shot-list-dialog',
      'open-distributions',
      'open-publish-dialog',
      'call-sheet-open-request',
      'schedule-export-open',
    ],
    load: () =>
      Promise.all([
        import('./schedule').then((room) => room.schedule),
        import('./breakdown').then((room) => room.breakdown),
        import('./contacts').then((room) => room.contacts),
        import('./resources').then((room) => room.resources),
        import('./reports').then((room) => room.reports),
        import('./reports').then((room) => room.scheduleExport),
        import('./publishing').then((room) => room.publishing),
        import('./call-sheets').then((room) => room.callSheets),
        import('./shot-lists').then((room) => room.shotLists),
        import('./distribution').then((room) => room.distribution),
      ]),
    french: async () => Object.values((await import('./french')).french),
  },
})
