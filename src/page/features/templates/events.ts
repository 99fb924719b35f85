import { set } from '#domain/operations'
import { type AppEvent, defineEvents, formState } from '#page/core'
import { remoteQuery } from '#protocol'
import { templateSource } from './source'

const done = (text: string): AppEvent => ['add-toast', { kind: 'success', bubble: true, duration: 2000, text }]

export const events = defineEvents({
  'open-create-template': () => ({
    dispatch: [
      ['clear-form', { form: 'create-template' }],
      ['open-modal', { modalKey: 'templates-modal' }],
    ],
  }),
  'save-outline-template': ({ db, newId, translate }) => {
    const form = formState(db, 'create-template')
    const name = form.name?.trim()
    const fail = (text: string) => ({ dbUpdates: [set(['ui', 'forms', 'create-template', 'error'], text)] })
    if (!name) return fail(translate('templates.no-name', 'Name is required!'))
    const source = templateSource(db, form)
    if (!source) return undefined
    return {
      backendRequests: [
        {
          request: [
            'create-template',
            { id: newId(), name, kind: form.withoutScript ? ('format' as const) : ('outline' as const), source },
          ],
          onSuccess: ['template-saved'],
          errorNotice: { text: translate('templates.not-saved', 'Error creating template') },
        },
      ],
    }
  },
  'template-saved': ({ translate }) => ({
    dispatch: [
      ['close-modal'],
      ['refresh-templates'],
      done(translate('templates.saved', 'Template created. New scripts can begin with it.')),
    ],
  }),
  'refresh-templates': () => ({ remoteFetches: [{ ...remoteQuery('templates'), force: true }] }),
  'rename-template': ({ db, translate }, { templateId, name }) => {
    const typed = name.trim()
    if (typed === db.templates?.[templateId]?.name) return undefined
    if (!typed)
      return {
        dispatch: [
          ['add-toast', { kind: 'error', text: translate('templates.empty-name', "Template name can't be empty") }],
        ],
      }
    return {
      dbUpdates: [set(['templates', templateId, 'name'], typed)],
      backendRequests: [
        {
          request: ['rename-template', { templateId, name: typed }],
          notifyError: true,
          onFailure: ['refresh-templates'],
        },
      ],
    }
  },
  'archive-template': ({ translate }, { templateId }) => ({
    backendRequests: [
      {
        request: ['archive-template', { templateId }],
        requestKey: `archive-template ${templateId}`,
        onSuccess: ['refresh-templates'],
        errorNotice: { text: translate('templates.not-archived', 'Error archiving template') },
      },
    ],
  }),
})
