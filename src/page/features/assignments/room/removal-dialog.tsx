import { event, view } from '#page/core'
import { UiCheckbox, UiDialogContent } from '#page/kit'
import { administers, savingKey } from './events'
import { Frame, Header, useForm } from './frame'

const form = 'work-removal'
const titleId = 'assignment-removal-title'

const Content = view('assignments/removal', (_props, { subscribe, dispatch, translate }) => {
  const { assignmentId, workId, removeTeacher } = useForm(subscribe, form)
  const busy = subscribe('request-state', savingKey(assignmentId))?.loading === true
  const work = subscribe('assignment-by-id', assignmentId)?.submissions.find(({ id }) => id === workId)
  const admin = work !== undefined && administers(subscribe, work)
  return (
    <UiDialogContent
      header={
        <Header
          form={form}
          titleId={titleId}
          busy={busy}
          title={translate('assignments.removal', 'Remove work from assignment')}
          about={
            <p className="tw:written tw:truncate">{work?.title || translate('script.untitled-work', 'Untitled')}</p>
          }
        />
      }
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { label: translate('desk.cancel', 'Cancel'), disabled: busy, event: event('clear-form', { form }) },
        {
          label: translate('assignments.remove', 'Remove'),
          loading: busy,
          disabled: !work || (removeTeacher && !admin),
          event: event('remove-assignment-work'),
        },
      ]}
    >
      <p className="tw:text-muted-foreground">
        {translate(
          'assignments.removal-text',
          'This removes the link to the assignment. It does not delete the script or project.',
        )}
      </p>
      <UiCheckbox
        id="assignment-remove-teacher"
        checked={removeTeacher}
        disabled={busy || !admin}
        label={translate('assignments.remove-teacher', 'Remove the teacher as a collaborator?')}
        onChange={(value) => dispatch(event('set-form-field', { form, field: 'removeTeacher', value }))}
      />
      <small className="tw:text-xs tw:text-faint-foreground">
        {admin
          ? translate(
              'assignments.keep-teacher',
              'Leave unchecked to keep existing sharing. Ownership or inherited access may prevent complete access removal.',
            )
          : translate('assignments.admin-to-remove', 'Admin access is required to remove collaborators.')}
      </small>
    </UiDialogContent>
  )
})

/** Takes a work out of an assignment, and leaves it to everybody who has it. */
export const RemovalDialog = view('assignments/removal-dialog', (_props, { subscribe }) => {
  const assignmentId = subscribe('form-field', form, 'assignmentId') as string | undefined
  const busy = assignmentId !== undefined && subscribe('request-state', savingKey(assignmentId))?.loading === true
  return (
    <Frame form={form} titleId={titleId} busy={busy}>
      <Content />
    </Frame>
  )
})
