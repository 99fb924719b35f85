import { type FormEvent, useRef } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { FieldError, ModalHost, UiDialogContent, UiTextField } from '#page/kit'
import { Choice } from './choice'
import { chosenTemplate } from './events'
import { ImportLine } from './import-line'

type Form = Partial<Forms['new-script']>

const NewScriptForm = view('desk/new-script-form', (_props, { subscribe, dispatch, translate }) => {
  const file = useRef<File>(undefined)
  const form = (subscribe('form-state', 'new-script') ?? {}) as Form
  const projects = subscribe('open-projects')
  const { templates } = subscribe('desk-data') ?? {}
  const template = chosenTemplate(
    form,
    projects.find(({ id }) => id === form.projectId),
  )
  const own = [...(templates?.outline ?? []), ...(templates?.format ?? [])]
  const isForeign = template !== undefined && !own.some(({ id }) => id === template)
  const choices = isForeign
    ? [{ id: template, name: translate('projects.foreign-template', 'Of another member') }, ...own]
    : own
  const source = form.fileName ?? form.importLink
  const change = (field: keyof Forms['new-script']) => (value: unknown) =>
    dispatch(event('set-form-field', { form: 'new-script', field, value } as ParamsOf<'set-form-field'>))
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('create-or-import-script', { file: file.current, projectId: form.projectId }))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId="new-script-title"
        title={translate('new-script.title', 'New Script')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('new-script.cancel', 'Cancel'), event: event('close-new-script-dialog') },
          { label: translate('new-script.create', 'Create script'), submit: true, loading: form.busy },
        ]}
      >
        <ImportLine source={source} error={form.fileError} onPick={(picked) => (file.current = picked)} />
        {form.fileName?.toLowerCase().endsWith('.pdf') && (
          <p className="tw:text-xs tw:text-muted-foreground">
            {translate(
              'new-script.pdf',
              'Importing PDF files does not preserve formatting perfectly. For better results, import fountain or .fdx files, when available.',
            )}
          </p>
        )}
        <UiTextField
          id="import-title"
          label={translate('script.title', 'Title')}
          autoFocus
          value={form.title ?? ''}
          onChange={change('title')}
        />
        <UiTextField
          id="import-subtitle"
          label={translate('script.subtitle', 'Subtitle')}
          value={form.subtitle ?? ''}
          onChange={change('subtitle')}
        />
        <div className="tw:flex tw:gap-4">
          <UiTextField
            id="import-written-by"
            label={translate('script.written-by', 'Written by')}
            value={form.writtenBy ?? ''}
            onChange={change('writtenBy')}
          />
          <div className="tw:w-30 tw:flex-none">
            <UiTextField
              id="import-page-target"
              label={translate('script.page-target', 'Page target')}
              type="number"
              min={1}
              value={form.pageTarget ?? ''}
              onChange={change('pageTarget')}
            />
          </div>
        </div>
        {source === undefined && choices.length > 0 && (
          <Choice
            id="new-script-template"
            label={translate('new-script.template', 'Template')}
            value={template}
            options={choices}
            onChange={(id) => change('templateId')(id ?? null)}
          />
        )}
        {source === undefined && projects.length > 0 && (
          <Choice
            id="new-script-project"
            label={translate('new-script.project', 'Project')}
            value={form.projectId}
            options={projects}
            onChange={change('projectId')}
          />
        )}
        <p className="tw:text-xs tw:text-faint-foreground">
          {translate('new-script.hint', 'You can always change this later, feel free to skip any fields')}
        </p>
        <FieldError>{form.error}</FieldError>
      </UiDialogContent>
    </form>
  )
})

/** Makes an empty script, one from a template, or one from a file. */
export const NewScriptDialog = view('desk/new-script-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', 'new-script', 'open') === true}
    closeEvent={event('close-new-script-dialog')}
    aria-labelledby="new-script-title"
  >
    <NewScriptForm />
  </ModalHost>
))
