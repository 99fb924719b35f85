import { type FormEvent, useRef } from 'react'
import { type AppEvent, type Forms, view } from '#page/core'
import { FieldError, ModalHost, UiDialogContent, UiIcon, UiKitButton, UiSelect, UiTextField } from '#page/kit'
import { ImportPicker } from './import-picker'

type Form = Partial<Forms['new-script']>

/** The file that becomes the script, or the button to choose one. */
const ImportLine = view<{ fileName?: string; onPick: (file?: File) => void }>(
  'editor.components.desk/import-line',
  ({ fileName, onPick }, { translate, dispatch }) => {
    const drop = () => {
      onPick(undefined)
      dispatch(['check-import-file', {}])
    }
    return (
      <div className="tw:flex tw:min-h-14 tw:items-center tw:justify-between tw:gap-4 tw:border-b tw:border-border tw:pb-4">
        <span className="tw:min-w-0">
          <span className="tw:block tw:font-medium">{translate('new-script.import', 'Import a script?')}</span>
          <span className="tw:block tw:text-xs tw:text-faint-foreground">
            {fileName?.toLowerCase().endsWith('.pdf')
              ? translate(
                  'new-script.pdf',
                  'Importing PDF files does not preserve formatting perfectly. For better results, import fountain or .fdx files, when available.',
                )
              : 'fdx / fountain / pdf / word'}
          </span>
        </span>
        {fileName === undefined ? (
          <ImportPicker label={translate('new-script.choose', 'Import')} onPick={onPick} />
        ) : (
          <span className="tw:flex tw:min-w-0 tw:items-center tw:gap-2">
            <UiIcon icon="phosphor/file-text" className="tw:text-icon" />
            <span className="tw:written tw:truncate">{fileName}</span>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/x"
              tooltip={translate('new-script.remove-file', 'Remove file')}
              onClick={drop}
            />
          </span>
        )}
      </div>
    )
  },
)

const NewScriptForm = view('editor.components.desk/new-script-form', (_props, { subscribe, dispatch, translate }) => {
  const file = useRef<File>(undefined)
  const form = (subscribe('form-state', 'new-script') ?? {}) as Form
  const projects = subscribe('open-projects')
  const { templates } = subscribe('desk-data') ?? {}
  const choices = [...(templates?.outline ?? []), ...(templates?.format ?? [])]
  const blank = form.fileName === undefined && form.importLink === undefined
  const change = (field: keyof Forms['new-script']) => (value: unknown) =>
    dispatch(['set-form-field', { form: 'new-script', field, value }] as AppEvent)
  const submit = (event: FormEvent) => {
    event.preventDefault()
    dispatch(['create-or-import-script', { file: file.current, projectId: form.projectId }])
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId="new-script-title"
        title={translate('new-script.title', 'New Script')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('new-script.cancel', 'Cancel'), event: ['close-new-script-dialog'] },
          { label: translate('new-script.create', 'Create script'), submit: true, loading: form.busy },
        ]}
      >
        <ImportLine fileName={form.fileName ?? form.importLink} onPick={(picked) => (file.current = picked)} />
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
        {blank && choices.length > 0 && (
          <Choice
            id="new-script-template"
            label={translate('new-script.template', 'Template')}
            value={form.templateId}
            options={choices}
            onChange={change('templateId')}
          />
        )}
        {blank && projects.length > 0 && (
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

interface ChoiceProps {
  id: string
  label: string
  value: string | undefined
  options: readonly { id: string; name: string }[]
  onChange: (value: string | undefined) => void
}

const Choice = view<ChoiceProps>('editor.components.desk/new-script-choice', (props, { translate }) => (
  <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
    <label htmlFor={props.id} className="tw:font-medium">
      {props.label}
    </label>
    <UiSelect
      id={props.id}
      value={props.value}
      blank={{ label: translate('new-script.none', 'None'), onClick: () => props.onChange(undefined) }}
      options={props.options.map(({ id, name }) => ({ value: id, label: name }))}
      onChange={props.onChange}
      align="end"
    />
  </div>
))

/** Makes an empty script, one from a template, or one from a file. */
export const NewScriptDialog = view('editor.components.desk/new-script-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', 'new-script', 'open') === true}
    closeEvent={['close-new-script-dialog']}
    aria-labelledby="new-script-title"
  >
    <NewScriptForm />
  </ModalHost>
))
