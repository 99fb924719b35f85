import { at, defineFeature, defineSubscriptions, event, type System } from '#page/core'
import { lazyPart } from '#page/kit'
import { fixKey, nextKey } from './keys'
import './types'

declare module '../commands' {
  interface CommandContexts {
    'format-check-open': true
  }
}

const FormatCheckPanel = lazyPart(async () => (await import('./panel')).FormatCheckPanel)

/** A pause in writing after which the script is looked at again. */
const pause = 300
const timers = new WeakMap<System, ReturnType<typeof setTimeout>>()

/** Looks for faults in the form of a screenplay and mends them on request. */
export const formatCheck = defineFeature({
  name: 'format-check',
  laterEvents: async () => (await import('./events')).events,
  subscriptions: defineSubscriptions({ 'format-check-state': () => at('ui', 'formatCheckState') }),
  onDocOps: (system) => {
    if (!system.db.ui.formatCheckState?.active) return
    clearTimeout(timers.get(system))
    timers.set(
      system,
      setTimeout(() => system.dispatch(event('format-check-refresh')), pause),
    )
  },
  escapes: {
    'format-check': {
      order: 20,
      event: (_read, { ui }) => (ui.formatCheckState?.active ? event('deactivate-format-check') : undefined),
    },
  },
  workspaceParts: {
    'format-check': {
      place: 'tool-row-end',
      order: 90,
      view: FormatCheckPanel,
      when: (subscribe) => subscribe('format-check-state')?.active === true,
    },
  },
  moreMenu: {
    'format-check': {
      order: 20,
      item: ({ subscribe, translate }) =>
        subscribe('prose-edition?')
          ? undefined
          : {
              label: translate('format-check.start', 'Format Check'),
              icon: 'phosphor/list-checks',
              event: event('toggle-format-check', {}),
            },
    },
  },
  commandContexts: { 'format-check-open': (_read, { ui }) => ui.formatCheckState?.active === true },
  commands: {
    'format-check': [
      {
        labels: ['Next formatting issue'],
        shortcut: nextKey,
        events: [event('next-format-issue', {})],
        whenAll: ['format-check-open'],
      },
      {
        labels: ['Apply formatting fix'],
        shortcut: fixKey,
        events: [event('format-check-apply-fix', {})],
        whenAll: ['format-check-open'],
      },
    ],
  },
})
