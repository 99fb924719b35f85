/*
 * Shows who belongs to an assignment and lets a teacher add, remove, select and promote them. The
 * dialog takes the assignment id from its form, the content looks the assignment up by that id,
 * and the member list is drawn from it together with the people still awaited. Selected rows live
 * in the form, typed addresses under the assignment id. Changes leave as events, and one request
 * state per assignment locks the controls and keeps the dialog open while it runs.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import {
  cn,
  UiAccountAvatar,
  UiBadge,
  UiCheckbox,
  UiDialogContent,
  UiDropdown,
  UiKitButton,
  UiLoader,
  WindowedList,
} from '#page/kit'
import type { Assignment } from '#protocol'
import type { AssignmentMembers } from '../types'
import { StudentAddresses } from './addresses'
import { savingKey } from './events'
import { Frame, Header, useForm } from './frame'

/**
 * Names the form everywhere here: the frame opens by it, the header clears it and the checkboxes
 * toggle ids in its selected set. All of them have to use the same key.
 */
const form = 'assignment-members'
/**
 * Sits on the paragraph with the assignment's title, not on the dialog's heading, so the dialog is
 * labelled by the assignment it is about.
 */
const titleId = 'assignment-members-title'

/** Whoever was asked into the class and hasn't come yet has no account there. */
type Member = Omit<Assignment['members'][number], 'accountId'> & { accountId?: Id }

/**
 * An empty name falls back to the email, so people without a name are sorted among the others by
 * their address. Lower case keeps capitals from affecting the order.
 */
const sortName = ({ name, email }: Member) => (name || email).toLowerCase()
/** Teachers first. */
const inOrder = (a: Member, b: Member) =>
  Number(b.teacher) - Number(a.teacher) || sortName(a).localeCompare(sortName(b))

/** So many are in the dialog at once that drawing them is worth sparing. */
const many = 60

interface RowProps {
  assignmentId: string
  member: Member
  selected: boolean
  disabled: boolean
}

const MemberRow = view<RowProps>('assignments/member-row', (props, { translate }) => {
  const { assignmentId, member, selected, disabled } = props
  // Selecting and removing go by the member id, which the invited have too. The account id only
  // tells whether someone has come: without it the row shows the invited badge and its menu leaves
  // out the change of role.
  const { id: memberId, accountId, name, email, teacher } = member
  return (
    <li
      className={cn(
        'tw:-mx-2 tw:flex tw:min-h-11 tw:items-center tw:gap-4 tw:rounded-md tw:px-3 tw:py-0.5',
        selected && 'tw:bg-light-ui-off',
      )}
    >
      <UiCheckbox
        checked={selected}
        disabled={disabled}
        className="tw:min-w-0 tw:flex-1 tw:[&>label]:min-w-0 tw:[&>label]:flex-1"
        label={
          <span className="tw:min-w-0">
            {name && <span className="tw:block tw:truncate tw:font-medium">{name}</span>}
            <span className="tw:written tw:block tw:truncate tw:text-xs tw:text-muted-foreground">{email}</span>
          </span>
        }
        event={event('toggle-form-set-item', { form, field: 'selected', item: memberId })}
      />
      {teacher && <UiBadge>{translate('assignments.teacher', 'Teacher')}</UiBadge>}
      {accountId === undefined && <UiBadge>{translate('assignments.invited', 'Invited')}</UiBadge>}
      <UiDropdown
        tooltip={translate('desk.more', 'More actions')}
        align="end"
        items={[
          accountId !== undefined && {
            label: teacher
              ? translate('assignments.mark-student', 'Mark as student')
              : translate('assignments.mark-teacher', 'Mark as teacher'),
            disabled,
            event: event('set-assignment-teacher', { assignmentId, memberId, teacher: !teacher }),
          },
          {
            label: translate('assignments.remove', 'Remove'),
            destructive: true,
            disabled,
            event: event('remove-assignment-members', { assignmentId, memberIds: [memberId] }),
          },
        ]}
      />
    </li>
  )
})

interface AddProps {
  assignmentId: string
  saving: boolean
}

const AddStudents = view<AddProps>('assignments/add-students', ({ assignmentId, saving }, context) => {
  const { subscribe, translate } = context
  // Read under the same key that the address field gets as typedFor, so the button follows what is
  // typed there. Nothing typed yet counts as empty text, and blanks alone leave the button
  // disabled.
  const typed = subscribe('typed-addresses', assignmentId) ?? ''
  return (
    <>
      <StudentAddresses
        id="assignment-add-members"
        typedFor={assignmentId}
        label={translate('assignments.member-emails', 'Member emails or account IDs')}
        placeholder={translate('assignments.member-emails-hint', 'Emails or account IDs...')}
        hint={translate(
          'assignments.member-separators',
          'Add emails separated by spaces, commas, semicolons, or new lines.',
        )}
        rows={3}
        disabled={saving}
        sendEvent={event('add-assignment-members')}
      />
      <UiKitButton
        variant="outline"
        className="tw:self-end"
        loading={saving}
        disabled={!typed.trim()}
        label={translate('assignments.add-students', 'Add students')}
        event={event('add-assignment-members')}
      />
    </>
  )
})

const Members = view<{ assignment: Assignment; form: AssignmentMembers }>('assignments/members', (props, context) => {
  const { assignment, form: value } = props
  const { subscribe, translate } = context
  const { id: assignmentId, ownerId, ownerName, members, awaited = [] } = assignment
  const saving = subscribe('request-state', savingKey(assignmentId))?.loading === true
  // The owner has a line of their own above the list and is left out here, so they can be neither
  // selected, removed nor made a student from a row.
  const here: readonly Member[] = members.filter(({ accountId }) => accountId !== ownerId)
  // The awaited carry no role, so they get one as students, which the sort and the badges rely on.
  // Spreading builds a new array, so sorting in place leaves the assignment's own list alone.
  const listed = [...here, ...awaited.map((student) => ({ ...student, teacher: false }))].sort(inOrder)
  // Counts the people in the list rather than the size of the set, since the set can still hold
  // ids of members who are gone. With three ids selected and one of them no longer listed, the
  // button says 2.
  const selected = listed.filter(({ id }) => value.selected.has(id)).length
  // Shared by the plain and the windowed list, so a member looks and acts the same in both. The
  // whole list is locked during a request, not just the row that caused it.
  const row = (member: Member) => (
    <MemberRow
      key={member.id}
      assignmentId={assignmentId}
      member={member}
      selected={value.selected.has(member.id)}
      disabled={saving}
    />
  )
  // Up to 60 people are drawn in full, and from 61 on the windowed list takes over. The note about
  // missing students looks at roles, so it also appears when the list holds teachers only. The
  // button for the selection sends no member ids, unlike a row's menu, which names its one member.
  return (
    <>
      <div className="tw:flex tw:flex-none tw:items-center tw:gap-3 tw:border-b tw:border-border tw:pb-2 tw:font-medium">
        <UiAccountAvatar account={{ id: ownerId, name: ownerName }} />
        <span className="tw:truncate">{ownerName}</span>
        {saving && (
          <span role="status" className="tw:ml-auto tw:flex tw:items-center tw:gap-2 tw:font-normal">
            <UiLoader />
            {translate('assignments.saving', 'Saving...')}
          </span>
        )}
      </div>
      {!listed.some(({ teacher }) => !teacher) && (
        <p className="tw:py-3 tw:text-muted-foreground">
          {translate('assignments.no-students', 'No students have been added yet.')}
        </p>
      )}
      {listed.length > many ? (
        <div className="tw:h-dvh tw:min-h-0 tw:shrink">
          <WindowedList
            items={listed}
            itemKey={(_index, { id }) => id}
            renderItem={(_index, member) => <ul className="tw:px-2">{row(member)}</ul>}
          />
        </div>
      ) : (
        <ul className="tw:min-h-0 tw:flex-auto tw:overflow-y-auto tw:px-2 tw:py-1">{listed.map(row)}</ul>
      )}
      <div className="tw:flex tw:flex-none tw:flex-col tw:gap-2 tw:border-t tw:border-border tw:pt-4">
        {selected > 0 && (
          <UiKitButton
            variant="outline"
            className="tw:self-end"
            disabled={saving}
            label={translate('assignments.remove-selected', 'Remove selected (%1)', [selected])}
            event={event('remove-assignment-members', { assignmentId })}
          />
        )}
        <AddStudents assignmentId={assignmentId} saving={saving} />
      </div>
    </>
  )
})

const Content = view('assignments/members-content', (_props, { subscribe, translate }) => {
  // Keeps the last values after the form is cleared, so the id below stays usable while the dialog
  // closes.
  const value = useForm(subscribe, form)
  const assignment = subscribe('assignment-by-id', value.assignmentId)
  // There may be no fetch state yet, and the empty object lets that read as not failed. An
  // assignment the reader teaches is shown even if a fetch failed; one they don't teach, or a
  // failure with nothing loaded, gives the unavailable text; otherwise the loader stays.
  const { failed } = subscribe('fetch-state', 'assignments', value.assignmentId) ?? {}
  const saving = subscribe('request-state', savingKey(value.assignmentId))?.loading === true
  return (
    <UiDialogContent
      header={
        <Header
          form={form}
          busy={saving}
          title={translate('assignments.manage', 'Manage Students')}
          about={
            <p id={titleId} className="tw:written tw:truncate">
              {assignment?.title}
            </p>
          }
        />
      }
      bodyClassName="tw:flex tw:flex-col tw:overflow-hidden"
    >
      {assignment?.teacher ? (
        <Members assignment={assignment} form={value} />
      ) : assignment || failed ? (
        <p>{translate('assignments.unavailable', 'Assignment unavailable')}</p>
      ) : (
        <UiLoader />
      )}
    </UiDialogContent>
  )
})

/** Who has an assignment, and who teaches it. */
export const MembersDialog = view('assignments/members-dialog', (_props, { subscribe }) => {
  // Read straight from the form because this view also runs while the dialog is closed, when there
  // is no id.
  const assignmentId = subscribe('form-field', form, 'assignmentId') as string | undefined
  // Without an id no request is looked up and the dialog counts as idle. While a request runs, the
  // frame gets no close event, so the dialog can't be dismissed before it ends.
  const busy = assignmentId !== undefined && subscribe('request-state', savingKey(assignmentId))?.loading === true
  return (
    <Frame form={form} titleId={titleId} busy={busy}>
      <Content />
    </Frame>
  )
})
