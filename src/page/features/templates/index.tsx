/*
 * Registers templates with the page: their subscriptions, dialog, menu entries, command and
 * settings page. Handlers and views load by dynamic import, so this part names events without
 * holding their code. A token from a shared link is picked up at the start, waits in the
 * components and in session storage, and is turned into 'open-shared-template' once account, desk
 * data and a desk topic are there.
 */
import { at, defineFeature, defineSubscriptions, event, type Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'
import { remoteQuery } from '#protocol'
import './types'

const CreateTemplateDialog = lazyPart(async () => (await import('./views/create-template-dialog')).CreateTemplateDialog)
const TemplatesPage = lazyPart(async () => (await import('./views/templates-page')).TemplatesPage)

const sharedTemplateKey = 'shared-template'

/** Whether there is a template whose look the open script could take. */
const hasTemplates = (subscribe: Subscribe): boolean => {
  // Missing desk data counts as no templates, which hides the menu entry and the command until it
  // arrives.
  const { outline = [], format = [] } = subscribe('desk-data')?.templates ?? {}
  return outline.length + format.length > 0
}

/** Scripts whose text or look others begin with. */
export const templates = defineFeature({
  name: 'templates',
  laterEvents: async () => (await import('./events')).events,
  subscriptions: defineSubscriptions({
    'template-lists': () => remoteQuery('templates'),
    'template-record': (id) => at('templates', id),
    'template-by-token': (token) => remoteQuery('templates-by-token', token),
  }),
  modals: { 'templates-modal': () => <CreateTemplateDialog /> },
  start: ({ components }) => {
    // For /template/abc_12 this gives abc_12; any other path gives undefined.
    const token = /^\/template\/(\w+)/.exec(location.pathname)?.[1]
    // Whoever has to sign in first comes back to another address.
    if (token) components.storage.set({ [sharedTemplateKey]: token }, 'session')
    // The address wins over a token kept from before the sign-in.
    components.sharedTemplate = token ?? (components.storage.get(sharedTemplateKey, 'session') as string | undefined)
  },
  afterEvent: ({ components, db, dispatch }) => {
    const token = components.sharedTemplate
    if (!token || !db.currentAccount || !db.deskData || !db.topic[0].startsWith('desk')) return
    // Cleared in both places before the dispatch: this hook runs again after later events and a
    // reload would read the storage, and either would open the same prompt twice.
    components.sharedTemplate = undefined
    components.storage.set({ [sharedTemplateKey]: undefined }, 'session')
    dispatch(event('open-shared-template', { token }))
  },
  documentMenu: {
    'apply-template': {
      order: 40,
      item: ({ translate, subscribe }) =>
        subscribe('can-edit-topic?') && hasTemplates(subscribe)
          ? {
              label: translate('templates.apply-menu', 'Apply formatting template...'),
              icon: 'phosphor/paint-brush',
              event: event('open-apply-template-prompt'),
            }
          : undefined,
    },
    'import-template': {
      order: 50,
      // Looks at outline templates alone, since a format template has no text, beats or notes to
      // import.
      item: ({ translate, subscribe }) =>
        subscribe('can-edit-topic?') && subscribe('desk-data')?.templates.outline?.length
          ? {
              label: translate('templates.import-menu', 'Import template...'),
              icon: 'phosphor/download-simple',
              event: event('open-import-template-prompt'),
            }
          : undefined,
    },
    template: {
      order: 60,
      item: ({ translate, subscribe }) =>
        subscribe('current-account')?.guest
          ? undefined
          : {
              label: translate('templates.menu', 'Create Template...'),
              icon: 'phosphor/copy-simple',
              event: event('open-create-template'),
            },
    },
  },
  commands: {
    templates: [
      {
        labels: ['Apply template', 'Apply formatting template'],
        icon: 'phosphor/paint-brush',
        events: [event('open-apply-template-prompt')],
        whenAll: ['editable-document'],
        visible: hasTemplates,
      },
    ],
  },
  settingsPages: {
    'account/templates': {
      section: 'account',
      for: 'all',
      label: 'Templates',
      order: 60,
      view: TemplatesPage,
      // Holds also while no account is known; just a guest is kept out.
      when: (subscribe) => subscribe('current-account')?.guest !== true,
    },
  },
})
