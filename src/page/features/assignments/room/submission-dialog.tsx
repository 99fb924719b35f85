import { documentTitle } from '#domain/document'
import { event, type ParamsOf, view } from '#page/core'
import { UiDialogContent, UiKitButton, UiSelect } from '#page/kit'
import type { Submission, WorkKind } from '../types'
import { workOptions } from './create-dialog'
import { administers, isHandedIn, owns, submittingKey } from './events'
import { Frame, Header, useForm } from './frame'

const form = 'submission'
const titleId = 'assignment-submission-title'

type Change = (field: keyof Submission) => (value: unknown) => void

/** Which of the student's own works it is, where the assignment came first. */
const OwnWork = view<{ value: Submission; busy: boolean; change: Change }>('assignments/own-work', (props, context) => {
  const { value, busy, change } = props
  const { subscribe, translate } = context
  const { kind, scriptId, projectId } = value
  const options = workOptions(context, kind).filter(
    (option) =>
      option && administers(subscribe, kind === 'project' ? { projectId: option.value! } : { scriptId: option.value! }),
  )
  const choose = (next: WorkKind | undefined) => {
    change('scriptId')(undefined)
    change('projectId')(undefined)
    change('kind')(next)
  }
  return (
    <>
      <div className="tw:flex tw:flex-col tw:gap-2">
        <label htmlFor="assignment-submission-kind" className="tw:font-medium">
          {translate('assignments.work-type', 'Work type')}
        </label>
        <UiSelect<WorkKind>
          className="tw:w-full"
          id="assignment-submission-kind"
          value={kind}
          disabled={busy}
          options={[
            { value: 'script', label: translate('assignments.kind-script', 'Script') },
            { value: 'project', label: translate('assignments.kind-project', 'Project') },
          ]}
          onChange={choose}
        />
      </div>
      {options.length === 0 ? (
        <p className="tw:text-muted-foreground">
          {kind === 'project'
            ? translate('assignments.no-projects', 'No projects available to submit.')
            : translate('assignments.no-scripts', 'No scripts available to submit.')}
        </p>
      ) : (
        <UiSelect
          key={kind}
          className="tw:w-full"
          id={`assignment-submission-${kind}`}
          aria-label={
            kind === 'project'
              ? translate('assignments.kind-project', 'Project')
              : translate('assignments.kind-script', 'Script')
          }
          value={kind === 'project' ? projectId : scriptId}
          disabled={busy}
          placeholder={
            kind === 'project'
              ? translate('assignments.choose-project', 'Select a project...')
              : translate('assignments.choose-script', 'Select a script...')
          }
          options={options}
          onChange={change(kind === 'project' ? 'projectId' : 'scriptId')}
        />
      )}
    </>
  )
})

const Content = view('assignments/submission', (_props, { subscribe, dispatch, translate }) => {
  const value = useForm(subscribe, form)
  const { given, assignmentId, scriptId, projectId } = value
  const busy = subscribe('request-state', submittingKey)?.loading === true
  const change: Change = (field) => (next) =>
    dispatch(event('set-form-field', { form, field, value: next } as ParamsOf<'set-form-field'>))
  const entries = subscribe('assignments-as-student')
  const { failed } = subscribe('fetch-state', 'desk') ?? {}
  const isLoading = !subscribe('desk-data')
  const chosen = entries.find(({ id }) => id === assignmentId)
  const workId = projectId ?? scriptId
  const isLinked = workId !== undefined && chosen !== undefined && isHandedIn(chosen, workId)
  const script = scriptId ? subscribe('known-script', scriptId) : undefined
  const untitled = translate('script.untitled-work', 'Untitled')
  const about = given
    ? projectId
      ? translate('assignments.project', 'Project: %1', [subscribe('project-record', projectId)?.name || untitled])
      : translate('assignments.script', 'Script: %1', [
          script ? documentTitle(script, { withSubtitle: false, translate }) : untitled,
        ])
    : chosen && translate('assignments.assignment-title', 'Assignment: %1', [chosen.title])
  const mayHandIn = chosen && workId !== undefined && !isLinked && administers(subscribe, value)
  return (
    <UiDialogContent
      header={
        <Header
          form={form}
          titleId={titleId}
          busy={busy}
          title={translate('assignments.submit-title', 'Submit to assignment')}
          about={about && <p className="tw:written tw:truncate">{about}</p>}
        />
      }
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { label: translate('desk.cancel', 'Cancel'), disabled: busy, event: event('clear-form', { form }) },
        {
          label: translate('assignments.submit', 'Submit'),
          loading: busy,
          disabled: !mayHandIn || isLoading || failed === true,
          event: event('submit-assignment-work'),
        },
      ]}
    >
      <p className="tw:text-muted-foreground">
        {workId !== undefined && !owns(subscribe, value)
          ? translate(
              'assignments.submit-shared',
              'Submitting will invite teachers. The script or project still belongs to its owner.',
            )
          : translate(
              'assignments.submit-text',
              'Submitting will transfer ownership of the submitted script or project to the teacher and invite teachers.',
            )}
      </p>
      {isLoading ? (
        <p role="status">{translate('assignments.loading-all', 'Loading assignments...')}</p>
      ) : failed ? (
        <div role="alert" className="tw:flex tw:items-center tw:justify-between tw:gap-4">
          {translate('assignments.not-loaded-all', 'Could not load assignments.')}
          <UiKitButton
            variant="outline"
            label={translate('assignments.retry', 'Retry')}
            event={event('fetch-desk', { force: true })}
          />
        </div>
      ) : entries.length === 0 ? (
        <p>{translate('assignments.none-as-student', "You don't belong to any assignments as a student.")}</p>
      ) : (
        <div className="tw:flex tw:flex-col tw:gap-2">
          <label htmlFor="assignment-submission-picker" className="tw:font-medium">
            {translate('assignments.assignment', 'Assignment')}
          </label>
          <UiSelect
            className="tw:w-full"
            id="assignment-submission-picker"
            value={assignmentId}
            disabled={busy}
            placeholder={translate('assignments.choose-assignment', 'Select an assignment...')}
            options={entries.map((entry) => {
              const { id, title, classroomName } = entry
              const isThere = given === true && workId !== undefined && isHandedIn(entry, workId)
              return {
                value: id,
                label: isThere ? translate('assignments.already', '%1 (already submitted)', [title]) : title,
                description: classroomName,
                disabled: isThere,
                written: true,
              }
            })}
            onChange={change('assignmentId')}
          />
        </div>
      )}
      {!given && entries.length > 0 && <OwnWork value={value} busy={busy} change={change} />}
      {isLinked && (
        <p role="status">{translate('assignments.linked', 'This work is already linked to this assignment.')}</p>
      )}
    </UiDialogContent>
  )
})

/** Hands a script or a project in: from its menu, or from the assignment. */
export const SubmissionDialog = view('assignments/submission-dialog', (_props, { subscribe }) => (
  <Frame form={form} titleId={titleId} busy={subscribe('request-state', submittingKey)?.loading === true}>
    <Content />
  </Frame>
))
