import { defineFeature, event } from '#page/core'
import { wingPart } from '#page/kit'

const BreakdownTagsPage = wingPart(async () => (await import('./breakdown')).BreakdownTagsPage)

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
  wing: {
    doors: [
      'open-schedule',
      'set-breakdown-mode',
      'open-elements-manager',
      'add-breakdown-tag',
      'edit-breakdown-tag',
      'set-merge-suggestions',
    ],
    load: async () => {
      const [{ schedule }, { breakdown }] = await Promise.all([import('./schedule'), import('./breakdown')])
      return [schedule, breakdown]
    },
    french: async () => (await import('./fr')).fr,
  },
})
