import type { FormEvent } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import {
  Field,
  FieldError,
  FieldLabel,
  modalTitleId,
  UiDialogContent,
  UiSelect,
  UiTextField,
  UiToggleGroup,
} from '#page/kit'
import { longestName } from '#protocol'
import { newProjectRequest } from './events'

const form = 'new-project'
type Kind = Forms[typeof form]['kind']

/** A place for scripts that belong together; a series begins with its bible. */
export const NewProjectDialog = view('desk/new-project-dialog', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const {
    name = '',
    kind = 'folder',
    teamId = '',
  } = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  const teams = subscribe('working-teams')
  const request = subscribe('request-state', newProjectRequest)
  const change = (field: string) => (value: unknown) =>
    dispatch(event('set-form-field', { form, field, value } as ParamsOf<'set-form-field'>))
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    if (!request?.loading) dispatch(event('submit-new-project'))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={modalTitleId}
        title={translate('projects.new', 'New Project')}
        width="question"
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('desk.cancel', 'Cancel'), event: event('close-modal') },
          { label: translate('projects.create', 'Create project'), submit: true, loading: request?.loading },
        ]}
      >
        <UiTextField
          id="new-project-name"
          label={translate('projects.name', 'Project Name')}
          autoFocus
          maxLength={longestName}
          value={name}
          onChange={change('name')}
        />
        {!subscribe('prose-edition?') && (
          <div className="tw:flex tw:flex-col tw:gap-2">
            <span id="new-project-kind" className="tw:font-medium">
              {translate('projects.kind', 'Project type')}
            </span>
            <UiToggleGroup<Kind>
              aria-labelledby="new-project-kind"
              value={kind}
              items={[
                {
                  value: 'bible',
                  icon: 'phosphor/books',
                  label: translate('projects.series', 'TV series with outline'),
                },
                { value: 'folder', icon: 'phosphor/folder', label: translate('projects.empty', 'Empty project') },
              ]}
              onChange={change('kind')}
            />
          </div>
        )}
        {teams.length > 0 && (
          <Field>
            <FieldLabel htmlFor="new-project-team">{translate('projects.team', 'Team')}</FieldLabel>
            <UiSelect
              id="new-project-team"
              className="tw:w-full"
              value={teamId}
              options={[
                { value: '', label: translate('projects.no-team', 'None') },
                ...teams.map((team) => ({ value: team.teamId, label: team.name })),
              ]}
              onChange={change('teamId')}
            />
          </Field>
        )}
        {request?.error && (
          <FieldError>
            {request.error.message ??
              translate('projects.not-created', 'The project could not be created. Please try again.')}
          </FieldError>
        )}
      </UiDialogContent>
    </form>
  )
})
