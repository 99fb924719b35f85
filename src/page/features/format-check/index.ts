import { defineFeature, defineSubscriptions, type System } from '#page/core'
import { events } from './events'
import { FormatCheckPanel, fixKey, nextKey } from './panel'
import './types'

declare module '../commands/types' {
  interface CommandContexts {
    'format-check-open': true
  }
}

/** A pause in writing after which the script is looked at again. */
const pause = 300
const timers = new WeakMap<System, ReturnType<typeof setTimeout>>()

/** Looks for faults in the form of a screenplay and mends them on request. */
export const formatCheck = defineFeature({
  name: 'format-check',
  events,
  subscriptions: defineSubscriptions({ 'format-check-state': () => ['ui', 'formatCheckState'] }),
  onDocOps: (system) => {
    if (!system.db.ui.formatCheckState?.active) return
    clearTimeout(timers.get(system))
    timers.set(
      system,
      setTimeout(() => system.dispatch(['format-check-refresh']), pause),
    )
  },
  escapes: {
    'format-check': {
      order: 20,
      event: (_read, { ui }) => (ui.formatCheckState?.active ? ['deactivate-format-check'] : undefined),
    },
  },
  workspaceParts: { 'format-check': { place: 'tool-row-end', order: 90, view: FormatCheckPanel } },
  moreMenu: {
    'format-check': ({ subscribe, translate }) =>
      subscribe('prose-edition?')
        ? undefined
        : {
            label: translate('format-check.start', 'Format Check'),
            icon: 'phosphor/list-checks',
            event: ['toggle-format-check', {}],
          },
  },
  commandContexts: { 'format-check-open': (_read, { ui }) => ui.formatCheckState?.active === true },
  commands: {
    'format-check': [
      {
        labels: ['Next formatting issue'],
        shortcut: nextKey,
        events: [['next-format-issue', {}]],
        whenAll: ['format-check-open'],
      },
      {
        labels: ['Apply formatting fix'],
        shortcut: fixKey,
        events: [['format-check-apply-fix', {}]],
        whenAll: ['format-check-open'],
      },
    ],
  },
})
