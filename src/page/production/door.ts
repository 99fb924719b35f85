import { defineFeature, event, type Subscribe, type ViewContext } from '#page/core'
import { type MenuItem, wingPart } from '#page/kit'

const BreakdownTagsPage = wingPart(async () => (await import('./breakdown')).BreakdownTagsPage)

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

/** All of film production that the rest of the house knows: what leads there. */
export const production = defineFeature({
  name: 'production',
  draftLoaded: { schedule: { for: 'schedule', event: event('open-schedule') } },
  navigationTargets: {
    mode: (mode) => event('set-breakdown-mode', { open: mode === 'breakdown' }),
  },
  productionMenu: {
    breakdown: {
      item: ({ translate }) => ({
        label: translate('production.breakdown', 'Breakdown Mode'),
        icon: 'phosphor/tag',
        event: event('set-breakdown-mode', {}),
      }),
    },
    'breakdown-elements': {
      item: ({ translate }) => ({
        label: translate('production.manage-breakdown', 'Manage breakdown'),
        icon: 'phosphor/table',
        event: event('open-elements-manager', {}),
      }),
    },
  },
  settingsPages: {
    'production/breakdown-tags': {
      section: 'production',
      label: 'Breakdown Tags',
      order: 30,
      view: BreakdownTagsPage,
      when: (subscribe) => subscribe('current-script-id') !== undefined && !subscribe('prose-edition?'),
    },
  },
  navBarTools: {
    reports: {
      item: (context) => {
        const item = reports(context)
        return item && { ...item, checked: reportsOpen(context.subscribe) }
      },
    },
  },
  // A phone has no bar for it.
  documentMenu: {
    reports: { item: (context) => (context.subscribe('narrow-screen?') ? reports(context) : undefined) },
  },
  wing: {
    doors: [
      'open-schedule',
      'set-breakdown-mode',
      'open-elements-manager',
      'add-breakdown-tag',
      'edit-breakdown-tag',
      'set-merge-suggestions',
      'open-script-reports',
    ],
    load: async () => {
      const [{ schedule }, { breakdown }, { reports }] = await Promise.all([
        import('./schedule'),
        import('./breakdown'),
        import('./reports'),
      ])
      return [schedule, breakdown, reports]
    },
    french: async () => (await import('./fr')).fr,
  },
})
