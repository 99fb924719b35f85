/*
 * Edits a project's export settings: who may export, the watermark text, and whether the watermark
 * is enforced in the editor. Its controls share one path: each hands its own field to `change`,
 * which sends it as an event, and the new value comes back through the project record. The
 * permission is stored as an exclusion, so it is translated in both directions between the stored
 * value and the choice on screen.
 */
import { event, view } from '#page/core'
import { KeptText, SettingsRow, UiCheckbox, UiToggleGroup } from '#page/kit'
import type { ProjectSettings } from '#protocol'
import { LoadingRows } from '../../scripts-page/loading-rows'
import { useSettingsProject } from './project'

/**
 * The Record below makes the compiler ask for a stored value for each choice. The items of the
 * toggle are written out by hand, so a new choice has to be added there too.
 */
type Choice = 'collaborators' | 'admins' | 'none'

/** The setting says who may not. */
const permissions: Record<Choice, ProjectSettings['exportSettings']['exportPermission']> = {
  collaborators: undefined,
  admins: 'non-admin',
  none: 'all',
}

/**
 * Listed here for the reader of the description; the page saves the watermark as typed and
 * replaces nothing in it.
 */
const macros = ['exporter.name', 'exporter.email', 'recipient.name', 'recipient.email']

/** Who takes the project's texts out of the house, and what is written across them. */
export const ProjectExportPage = view('desk/project-export-page', (_props, { dispatch, translate }) => {
  // Everything below reads from this record, so the page keeps no copy of the settings.
  const project = useSettingsProject()
  if (!project) return <LoadingRows />
  // The defaults stand in for fields that aren't set. exportPermission gets none, because
  // undefined is itself a stored value: the one for 'collaborators'.
  const { exportPermission, enforceWatermark = false, watermark = '' } = project.settings.exportSettings
  // Takes the changed field alone; the event merges it with the present ones and drops a change
  // that changes nothing.
  const change = (settings: ProjectSettings['exportSettings']) =>
    dispatch(event('change-project-export-settings', { projectId: project.id, settings }))
  // The way back through the table: 'non-admin' finds 'admins', 'all' finds 'none', and undefined
  // finds 'collaborators'. This needs the stored values to differ from one another, as the first
  // match wins.
  const chosen = (Object.keys(permissions) as Choice[]).find((choice) => permissions[choice] === exportPermission)
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <SettingsRow
        label={translate('projects.export', 'Export Scripts')}
        description={translate('projects.export-text', 'Who may save, print and send the scripts of this project.')}
        labelId="project-export"
      >
        <UiToggleGroup<Choice>
          aria-labelledby="project-export"
          value={chosen ?? 'collaborators'}
          items={[
            { value: 'collaborators', label: translate('projects.export-collaborators', 'Collaborators') },
            { value: 'admins', label: translate('projects.export-admins', 'Admins') },
            { value: 'none', label: translate('projects.export-none', 'None') },
          ]}
          onChange={(choice) => change({ exportPermission: permissions[choice] })}
        />
      </SettingsRow>
      <KeptText
        key={project.id}
        whenLeft
        rows={3}
        maxLength={200}
        label={translate('projects.watermark', 'Enforced watermark')}
        description={
          <>
            {translate('projects.watermark-text', 'Applied to PDF exports and, when enforced, in the editor.')}{' '}
            {translate('projects.macros', 'Available macros:')}{' '}
            {macros.map((macro) => (
              <code key={macro} className="tw:written tw:mr-2 tw:whitespace-nowrap">{`{{ ${macro} }}`}</code>
            ))}
          </>
        }
        placeholder="{{ exporter.name }} - {{ exporter.email }}"
        value={watermark}
        onSave={(text) => change({ watermark: text })}
      />
      <UiCheckbox
        label={translate('projects.enforce-watermark', 'Enforce Watermark in editor')}
        checked={enforceWatermark}
        onChange={(enforce) => change({ enforceWatermark: enforce })}
      />
    </div>
  )
})
