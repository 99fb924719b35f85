import { defineFeature, defineSubscriptions } from '#page/core'
import { lazyPart } from '#page/kit'
import { remoteQuery } from '#protocol'
import { events } from './events'
import './types'

const CreateTemplateDialog = lazyPart(async () => (await import('./views/create-template-dialog')).CreateTemplateDialog)
const TemplatesPage = lazyPart(async () => (await import('./views/templates-page')).TemplatesPage)

/** Scripts whose text or look others begin with. */
export const templates = defineFeature({
  name: 'templates',
  events,
  subscriptions: defineSubscriptions({
    'template-lists': () => remoteQuery('templates'),
    'template-record': (id) => ['templates', id],
  }),
  modals: { 'templates-modal': () => <CreateTemplateDialog /> },
  documentMenu: {
    template: ({ translate, subscribe }) =>
      subscribe('current-account')?.guest
        ? undefined
        : {
            label: translate('templates.menu', 'Create Template...'),
            icon: 'phosphor/copy-simple',
            event: ['open-create-template'],
          },
  },
  settingsPages: {
    'account/templates': {
      section: 'account',
      label: 'Templates',
      order: 60,
      view: TemplatesPage,
      when: (subscribe) => subscribe('current-account')?.guest !== true,
    },
  },
})
