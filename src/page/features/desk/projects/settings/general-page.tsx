/*
 * Shows a project's name, its default template and the state of its audit log, and sends an event
 * for each change. The project comes from useSettingsProject and the templates from the desk's
 * data, so either may arrive later than the other. Without the project there are loading rows;
 * without templates the rest of the page still works. The audit log goes one way: once it is on, a
 * badge takes the place of the button.
 */
import { event, view } from '#page/core'
import { KeptField, SettingsRow, UiBadge, UiKitButton, UiSelect } from '#page/kit'
import { longestName } from '#protocol'
import { LoadingRows } from '../../scripts-page/loading-rows'
import { useSettingsProject } from './project'

/** What the project is called, and what its new scripts begin with. */
export const ProjectGeneralPage = view('desk/project-general-page', (_props, context) => {
  // The context serves three ends here: reading the desk's templates and the request state,
  // sending changes, and wording the labels.
  const { subscribe, dispatch, translate } = context
  const project = useSettingsProject()
  if (!project) return <LoadingRows />
  const { id: projectId, name, auditLog, settings } = project
  // Both lists fall back to empty ones until the desk's data is there.
  const { outline = [], format = [] } = subscribe('desk-data')?.templates ?? {}
  // Sets the order in the select: outline templates first, then those of format.
  const templates = [...outline, ...format]
  const { defaultTemplateId } = settings
  // True for a default that isn't among the templates at hand: with 't9' set and 't1' and 't2'
  // listed, the select gets an extra option for 't9'. Without it the present value would match no
  // option. It also keeps the row visible when the list is empty but a default is set. An unset
  // default is never foreign; it shows as 'No template', and choosing that sends undefined.
  const isForeign = defaultTemplateId !== undefined && !templates.some(({ id }) => id === defaultTemplateId)
  // Joins the row's label to its input through htmlFor. The field also has the project id as its
  // React key, so another project gets a fresh field instead of the text typed for the last one.
  const fieldId = `project-settings-name-${projectId}`
  return (
    <div className="tw:flex tw:flex-col tw:gap-2">
      <SettingsRow label={translate('projects.name', 'Project Name')} htmlFor={fieldId}>
        <KeptField
          key={projectId}
          whenLeft
          id={fieldId}
          className="tw:w-64"
          placeholder={translate('projects.name', 'Project Name')}
          maxLength={longestName}
          value={name}
          onSave={(next = '') => dispatch(event('rename-project', { projectId, name: String(next) }))}
        />
      </SettingsRow>
      {(templates.length > 0 || isForeign) && (
        <SettingsRow
          label={translate('projects.default-template', 'Default Template')}
          description={translate('projects.default-template-text', 'New scripts of this project begin with it.')}
          labelId="project-default-template"
        >
          <UiSelect
            className="tw:w-64"
            aria-labelledby="project-default-template"
            placeholder={translate('projects.choose-default', 'Choose default...')}
            value={defaultTemplateId ?? ''}
            options={[
              { value: '', label: translate('projects.no-template', 'No template') },
              ...(isForeign
                ? [{ value: defaultTemplateId, label: translate('projects.foreign-template', 'Of another member') }]
                : []),
              ...templates.map((template) => ({ value: template.id, label: template.name, written: true })),
            ]}
            onChange={(templateId) =>
              dispatch(event('set-default-template', { projectId, templateId: templateId || undefined }))
            }
          />
        </SettingsRow>
      )}
      <SettingsRow
        label={translate('projects.audit-log', 'Audit Log')}
        description={translate(
          'projects.audit-log-text',
          'Keeps who did what with the scripts of this project. It cannot be switched off again.',
        )}
      >
        {auditLog ? (
          <UiBadge color="green">{translate('projects.audit-log-on', 'Enabled')}</UiBadge>
        ) : (
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('projects.enable-audit-log', 'Enable Audit Log')}
            loading={subscribe('request-state', 'enable-audit-log')?.loading}
            event={event('enable-audit-log', { projectId })}
          />
        )}
      </SettingsRow>
    </div>
  )
})
