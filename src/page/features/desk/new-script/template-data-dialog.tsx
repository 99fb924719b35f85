import type { FormEvent } from 'react'
import { lookUp } from '#domain/look-up'
import { type AppEvent, event, type Forms, type ParamsOf, view } from '#page/core'
import { ModalHost, UiDialogContent, UiTextField } from '#page/kit'

const form = 'new-script'

const TemplateData = view('desk/template-data', (_props, { subscribe, dispatch, translate }) => {
  const { variables = [], values = {}, busy } = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  const create = (templateData: Readonly<Record<string, string>>): AppEvent =>
    event('create-or-import-script', { templateData })
  const submit = (event: FormEvent) => {
    event.preventDefault()
    dispatch(create(Object.fromEntries(variables.map((name) => [name, lookUp(values, name) ?? '']))))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId="template-data-title"
        title={translate('template-data.title', 'Template Data')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('template-data.keep', "Don't replace"), event: create({}) },
          { label: translate('template-data.create', 'Create'), submit: true, loading: busy },
        ]}
      >
        {variables.map((name, place) => (
          <UiTextField
            key={name}
            id={`template-data-${name}`}
            label={<span className="tw:written">{name}</span>}
            autoFocus={place === 0}
            value={lookUp(values, name) ?? ''}
            onChange={(value) =>
              dispatch(
                event('set-form-field', {
                  form,
                  field: 'values',
                  value: { ...values, [name]: String(value ?? '') },
                } as ParamsOf<'set-form-field'>),
              )
            }
          />
        ))}
      </UiDialogContent>
    </form>
  )
})

/** Asks for the words that a template leaves to each new script. */
export const TemplateDataDialog = view('desk/template-data-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'variables') !== undefined}
    closeEvent={event('close-template-data')}
    aria-labelledby="template-data-title"
  >
    <TemplateData />
  </ModalHost>
))
