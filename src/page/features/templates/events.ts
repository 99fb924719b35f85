/*
 * Turns template actions into effects: saving the open script as a template, applying a look,
 * importing texts, adopting a shared template, renaming and archiving. A handler gets the state
 * and returns a description of updates, document operations, requests and follow-up events, or
 * undefined to do nothing, so one flow runs through several events. The apply and import prompts
 * both keep the picked id under 'applied-template', which the confirming event reads back.
 * Creating, adopting and archiving end in 'refresh-templates', which fetches the lists again by
 * force.
 */
import { importTemplateOps, type TemplateTexts } from '#domain/edits'
import { idMadeOf } from '#domain/ids'
import { completeOps, type ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type AppEvent, defineEvents, event, formState, set, uiValue } from '#page/core'
import { type DraftSettings, remoteQuery } from '#protocol'
import { type TemplateFormat, templateSource } from './source'

/**
 * Shared by saving, applying and importing, so that their success toasts look alike; the archive
 * toast has an icon instead and is built on its own.
 */
const done = (text: string): AppEvent => event('add-toast', { kind: 'success', bubble: true, duration: 2000, text })

export const events = defineEvents({
  'open-create-template': () => ({
    dispatch: [event('clear-form', { form: 'create-template' }), event('open-modal', { modalKey: 'templates-modal' })],
  }),
  'save-outline-template': ({ db, newId, translate }) => {
    const form = formState(db, 'create-template')
    // The name may be absent before anything is typed. Three spaces trim to an empty string and
    // end in the same error as no name.
    const name = form.name?.trim()
    // The dialog gets this error through its form state and shows it at the name field, so it
    // stays open for another try.
    const fail = (text: string) => ({ dbUpdates: [set(['ui', 'forms', 'create-template', 'error'], text)] })
    if (!name) return fail(translate('templates.no-name', 'Name is required!'))
    const source = templateSource(db, form)
    if (!source) return undefined
    // The kind follows from what is in the source: a script with its format is 'outline', a format
    // alone is 'format'. The plain truth test works because templateSource leaves out the key of
    // an empty list; an empty array there would count as true.
    return {
      backendRequests: [
        {
          request: [
            'create-template',
            { id: newId(), name, kind: source.script || source.beats || source.notes ? 'outline' : 'format', source },
          ],
          onSuccess: event('template-saved'),
          errorNotice: { text: translate('templates.not-saved', 'Error creating template') },
        },
      ],
    }
  },
  'template-saved': ({ translate }) => ({
    dispatch: [
      event('close-modal'),
      event('refresh-templates'),
      done(translate('templates.saved', 'Template created. New scripts can begin with it.')),
    ],
  }),
  'open-apply-template-prompt': ({ db, translate }) => {
    // Before the desk data is there, both lists fall back to empty and the prompt opens without
    // options. Names come first in the pairs and ids second, so the id is what 'apply-template'
    // later finds.
    const { outline = [], format = [] } = db.deskData?.templates ?? {}
    return {
      // What they say is needed once one is chosen.
      remoteFetches: [remoteQuery('templates')],
      dispatch: [
        event('open-prompt', {
          message: translate('templates.apply', 'Apply formatting template'),
          severity: 'warn',
          info: [
            translate('templates.apply-sure', 'Are you sure you want to apply a template? This will:'),
            `• ${translate('templates.apply-1', 'Overwrite existing formatting')}`,
            `• ${translate('templates.apply-2', 'Only import formatting of that template (no beats/outline)')}`,
            `• ${translate('templates.apply-3', 'Be irreversible')}`,
          ],
          valueKey: 'applied-template',
          select: {
            placeholder: translate('templates.apply-select', 'Select template to apply'),
            options: [...outline, ...format].map(({ id, name }) => [name, id] as const),
            required: true,
          },
          okLabel: translate('templates.apply-ok', 'Apply template'),
          okEvent: event('apply-template'),
        }),
      ],
    }
  },
  'apply-template': ({ db, read, translate }) => {
    // The prompt needs a choice, but the record itself may not have arrived yet; then there is no
    // look and nothing happens.
    const template = db.templates?.[uiValue(db, 'applied-template') ?? '']
    const look = (template?.data.source?.format ?? template?.format) as TemplateFormat | undefined
    if (!db.document || !look) return undefined
    const { format } = db.document
    const kinds = Object.entries(look.document?.customElements ?? {})
    // A saved look can hold a key without a value. With { page: P, elements: undefined } just page
    // remains, so the draft's own elements setting is neither overwritten nor recorded in the
    // exchange.
    const settings = Object.entries(look.draft ?? {}).filter(([, value]) => value !== undefined)
    const to: DraftSettings = Object.fromEntries(settings)
    const now = read('draft-settings')
    // Takes the present values of exactly the settings about to change, read before the exchange,
    // so that going back restores those and touches no others.
    const from: DraftSettings = Object.fromEntries(settings.map(([name]) => [name, now[name as keyof DraftSettings]]))
    const changes: ParagraphOp = [
      'set-fields',
      {
        old: { format },
        // A kind that the text uses stays, also where the template has no look for it.
        new: {
          format: look.document?.format,
          ...Object.fromEntries(kinds.map(([kind, element]) => [keyText(['customElements', kind]), element])),
        },
      },
    ]
    // The same exchange in both directions: with page A now and page B in the template, back goes
    // from B to A and again from A to B.
    const [back, again] = [
      event('exchange-draft-settings', { from: to, to: from }),
      event('exchange-draft-settings', { from, to }),
    ]
    // The draft settings lie outside the document operations, so 'edited-beside' carries both
    // directions along with the edit. It is sent when completeOps finds something to do in the
    // document; the settings themselves change either way.
    return {
      docOps: [changes],
      dispatchAfter: completeOps(db, [changes]).length > 0 ? [event('edited-beside', { back, again })] : [],
      dispatch: [again, done(translate('templates.applied', 'Template applied!'))],
    }
  },
  'open-import-template-prompt': ({ db, translate }) => ({
    remoteFetches: [remoteQuery('templates')],
    dispatch: [
      event('open-prompt', {
        message: translate('templates.import', 'Import template'),
        info: translate('templates.import-text', 'Its text, beats and notes are added to this script.'),
        valueKey: 'applied-template',
        select: {
          placeholder: translate('templates.import-select', 'Select template to import'),
          options: (db.deskData?.templates.outline ?? []).map(({ id, name }) => [name, id] as const),
          required: true,
        },
        okLabel: translate('templates.import', 'Import template'),
        okEvent: event('import-template'),
      }),
    ],
  }),
  'import-template': ({ db, translate }) => {
    const source = db.templates?.[uiValue(db, 'applied-template') ?? '']?.data.source
    // A template that has not arrived, one without a source and one that yields no operations all
    // end in the same error toast below.
    const docOps = source ? importTemplateOps(db, db.appId, source as TemplateTexts) : []
    if (docOps.length === 0)
      return {
        dispatch: [event('add-toast', { kind: 'error', text: translate('templates.import-failed', 'Import failed') })],
      }
    return { docOps, dispatch: [done(translate('templates.imported', 'Template Imported!'))] }
  },
  'open-shared-template': (_context, { token }) => ({
    remoteFetches: [
      {
        ...remoteQuery('templates-by-token', token),
        onSuccess: event('shared-template-found', { token }),
        onFailure: event('shared-template-found', { token }),
      },
    ],
  }),
  'shared-template-found': ({ read, translate }, { token }) => {
    // Success and failure of the fetch both lead here, so what can be read under the token decides
    // between the prompt and the warning.
    const template = read('template-by-token', token)
    if (!template) {
      const text = translate('templates.gone', 'This template is not shared any more.')
      return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('templates.adopt', 'Add the template “%1” to yours?', [template.name]),
          info: translate('templates.adopt-text', 'New scripts can begin with it.'),
          okLabel: translate('templates.adopt-ok', 'Add template'),
          okEvent: event('adopt-template', { token }),
        }),
      ],
    }
  },
  'adopt-template': ({ db, read, translate }, { token }) => {
    const template = read('template-by-token', token)
    if (!template) return undefined
    const { name, kind, format, data } = template
    // The same link leads to the same copy, however often it is opened.
    const id = idMadeOf('template', db.currentAccount?.id ?? '', template.id)
    // The id is passed on so that the new-script dialog can open with the copy just made.
    return {
      backendRequests: [
        {
          request: ['create-template', { id, name, kind, format, ...data }],
          onSuccess: event('template-adopted', { templateId: id }),
          errorNotice: { text: translate('templates.not-saved', 'Error creating template') },
        },
      ],
    }
  },
  'template-adopted': (_context, { templateId }) => ({
    dispatch: [
      event('fetch-desk', { force: true }),
      event('refresh-templates'),
      event('open-new-script-dialog', { templateId }),
    ],
  }),
  'refresh-templates': () => ({ remoteFetches: [{ ...remoteQuery('templates'), force: true }] }),
  'rename-template': ({ db, translate }, { templateId, name }) => {
    const typed = name.trim()
    // Compared after trimming, so leaving the field with only spaces added sends nothing.
    if (typed === db.templates?.[templateId]?.name) return undefined
    if (!typed)
      return {
        dispatch: [
          event('add-toast', {
            kind: 'error',
            text: translate('templates.empty-name', "Template name can't be empty"),
          }),
        ],
      }
    // The new name shows at once, before the server answers. If the request fails, the forced
    // refresh fetches the server's templates again.
    return {
      dbUpdates: [set(['templates', templateId, 'name'], typed)],
      backendRequests: [
        {
          request: ['rename-template', { templateId, name: typed }],
          notifyError: true,
          onFailure: event('refresh-templates'),
        },
      ],
    }
  },
  'archive-template': ({ translate }, { templateId }) => ({
    backendRequests: [
      {
        request: ['archive-template', { templateId }],
        requestKey: `archive-template ${templateId}`,
        onSuccess: event('template-archived'),
        errorNotice: { text: translate('templates.not-archived', 'Error archiving template') },
      },
    ],
  }),
  'template-archived': ({ translate }) => ({
    dispatch: [
      event('refresh-templates'),
      event('add-toast', {
        bubble: true,
        icon: 'phosphor/archive',
        duration: 2000,
        text: translate('templates.archived', 'Template archived'),
      }),
    ],
  }),
})
