/*
 * Draws the dialog that creates an assignment, in two steps over one shared form. The first step
 * takes the title, the classroom and an optional template, the second the students of that class
 * and further addresses. All fields live in the `new-assignment` form and change through
 * `set-form-field`, so going back and forth loses nothing. Submitting moves from the first step to
 * the second and there sends `create-assignment`, whose handler reads the same form. The dialog is
 * busy while that request runs, and also while the form waits for a script to sync.
 */
import type { FormEvent } from 'react'
import { documentTitle } from '#domain/document'
import { event, type ParamsOf, type ViewContext, view } from '#page/core'
import {
  namesakeHints,
  type SelectOptions,
  UiCheckbox,
  UiDialogContent,
  UiKitButton,
  UiLoader,
  UiSelect,
  UiTextField,
} from '#page/kit'
import { longestName, type Team } from '#protocol'
import type { NewAssignment, WorkKind } from '../types'
import { StudentAddresses } from './addresses'
import { creatingKey } from './events'
import { Frame, useForm } from './frame'
import { newcomersTo, studentKey, studentsOf } from './students'

/**
 * The handlers of creation use this same name for the form, so the two have to stay equal.
 */
const form = 'new-assignment'
/**
 * Names the dialog's heading, which also labels the select for the template itself.
 */
const titleId = 'assignment-modal-title'

/**
 * What each part of the dialog gets: the form as it stands, whether it is locked, and how to
 * change it.
 */
interface Part {
  value: NewAssignment
  busy: boolean
  /**
   * Takes the field first and the value after, so `change('title')` can be handed over directly as
   * an onChange.
   */
  change: (field: keyof NewAssignment) => (value: unknown) => void
}

/**
 * Both labels are lower-cased, so that case doesn't decide the order: "apple" comes before
 * "Banana". The label type is open, hence the conversion to a string.
 */
const byLabel = (a: { label?: unknown }, b: { label?: unknown }) =>
  String(a.label).toLowerCase().localeCompare(String(b.label).toLowerCase())

/** What a copy can be made of: the account's projects, and the scripts that it can open. */
export function workOptions({ subscribe, translate }: ViewContext, kind: WorkKind): SelectOptions<string> {
  // Stands in for an empty name before sorting, so unnamed works are sorted under this word and
  // not at the top.
  const untitled = translate('script.untitled-work', 'Untitled')
  if (kind === 'project')
    return subscribe('open-projects')
      .map(({ id, name }) => ({ value: id, label: name || untitled, written: true }))
      .sort(byLabel)
  // Archived scripts, schedules and series books can't serve as a template. Projects above aren't
  // filtered here.
  const scripts = subscribe('desk-scripts').filter(
    ({ archived, settings }) => !archived && !settings.schedule && !settings.seriesBible,
  )
  // Made from the filtered list, so a script that can't be chosen is no part of the comparison.
  const hints = namesakeHints(scripts, translate)
  return scripts
    .map(({ id, title }) => ({
      value: id,
      label: title || untitled,
      description: hints[id],
      written: true,
    }))
    .sort(byLabel)
}

/**
 * With `given` set, the work was fixed by the menu it was opened from and is only named; otherwise
 * a first select takes the kind and a second the work itself.
 */
const Template = view<Part>('assignments/template', ({ value, busy, change }, context) => {
  const { subscribe, translate } = context
  const { given, scriptId, projectId, templateKind } = value
  const script = scriptId ? subscribe('known-script', scriptId) : undefined
  // A given work tells its own kind by which id it has. Otherwise the kind chosen in the first
  // select counts, and undefined means no template, which also hides the second select.
  const kind = given ? (projectId ? 'project' : 'script') : templateKind
  // Both ids are cleared whenever the kind changes. A project left over from before would
  // otherwise win over a script chosen later, because the handler looks at the project id first.
  const choose = (next: string | undefined) => {
    change('scriptId')(undefined)
    change('projectId')(undefined)
    // 'none' exists only as an option of the select; the form holds undefined for it.
    change('templateKind')(next === 'none' ? undefined : next)
  }
  // The note on later edits appears once a work is picked, not already when a kind is.
  const isChosen = scriptId !== undefined || projectId !== undefined
  return (
    <div className="tw:flex tw:flex-col tw:gap-2">
      <label htmlFor="assignment-template-kind" className="tw:font-medium">
        {translate('assignments.template', 'Template')}
      </label>
      {given ? (
        <span id="assignment-template-kind" className="tw:truncate tw:text-muted-foreground">
          {projectId
            ? translate('assignments.project', 'Project: %1', [subscribe('project-record', projectId)?.name ?? ''])
            : translate('assignments.script', 'Script: %1', [
                script ? documentTitle(script, { withSubtitle: false, translate }) : '',
              ])}
        </span>
      ) : (
        <div className="tw:grid tw:grid-cols-2 tw:gap-2">
          <UiSelect
            className="tw:w-full"
            id="assignment-template-kind"
            value={templateKind ?? 'none'}
            disabled={busy}
            options={[
              { value: 'none', label: translate('assignments.no-template', 'No template') },
              { value: 'script', label: translate('assignments.kind-script', 'Script') },
              { value: 'project', label: translate('assignments.kind-project', 'Project') },
            ]}
            onChange={choose}
          />
          {kind && (
            <UiSelect
              key={kind}
              className="tw:w-full"
              id={`assignment-template-${kind}`}
              aria-labelledby={titleId}
              value={kind === 'project' ? projectId : scriptId}
              disabled={busy}
              placeholder={
                kind === 'project'
                  ? translate('assignments.choose-project', 'Select a project...')
                  : translate('assignments.choose-script', 'Select a script...')
              }
              options={workOptions(context, kind)}
              onChange={change(kind === 'project' ? 'projectId' : 'scriptId')}
            />
          )}
        </div>
      )}
      {isChosen && (
        <small className="tw:text-xs tw:text-faint-foreground">
          {kind === 'project'
            ? translate(
                'assignments.template-project',
                'If you edit this project before adding more students, they’ll receive the updated version.',
              )
            : translate(
                'assignments.template-script',
                'If you edit this script before adding more students, they’ll receive the updated version.',
              )}
        </small>
      )}
    </div>
  )
})

/**
 * Which parts of a script the copies take over; it is shown only when a script is the template.
 * The beat title is checked and locked, and has no field in the form, so it isn't part of the
 * request.
 */
const Included = view<Part>('assignments/included', ({ value, busy, change }, { translate }) => (
  <fieldset className="tw:grid tw:grid-cols-2 tw:gap-x-4 tw:gap-y-2">
    <legend className="tw:col-span-2 tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
      {translate('assignments.included', 'Included elements')}
    </legend>
    <UiCheckbox id="assignment-beat-title" checked disabled label={translate('assignments.beat-title', 'Beat title')} />
    <UiCheckbox
      id="assignment-beat-content"
      checked={value.includeSynopsis}
      disabled={busy}
      label={translate('assignments.synopsis', 'Beat synopsis')}
      onChange={change('includeSynopsis')}
    />
    <UiCheckbox
      id="assignment-script-notes"
      checked={value.includeNotes}
      disabled={busy}
      label={translate('assignments.notes', 'Notes')}
      onChange={change('includeNotes')}
    />
    <UiCheckbox
      id="assignment-main-order"
      checked={value.includeScript}
      disabled={busy}
      label={translate('assignments.kind-script', 'Script')}
      onChange={change('includeScript')}
    />
  </fieldset>
))

const About = view<Part>('assignments/about', (props, { subscribe, translate }) => {
  const { value, busy, change } = props
  const account = subscribe('current-account')
  // Only classrooms that the account administers and that are neither hidden nor closed can be
  // chosen. Before the account is there the list is empty too, which is why the placeholder asks
  // for the account first and for the length after.
  const classrooms = (account?.teams ?? [])
    .filter(({ classroom, admin, hidden, closed }) => classroom && admin && !hidden && !closed)
    .map(({ teamId, name }) => ({ value: teamId, label: name, written: true }))
    .sort(byLabel)
  return (
    <>
      <UiTextField
        id="assignment-title"
        label={translate('assignments.title', 'Assignment title')}
        autoFocus
        maxLength={longestName}
        disabled={busy}
        value={value.title}
        onChange={change('title')}
      />
      <div className="tw:flex tw:flex-col tw:gap-2">
        <label htmlFor="assignment-classroom" className="tw:font-medium">
          {translate('assignments.classroom', 'Classroom')}
        </label>
        <UiSelect
          className="tw:w-full"
          id="assignment-classroom"
          value={value.classroomId}
          disabled={busy || classrooms.length === 0}
          placeholder={
            !account
              ? translate('assignments.loading-classrooms', 'Loading classrooms...')
              : classrooms.length === 0
                ? translate('assignments.no-classrooms', 'No classrooms available')
                : translate('assignments.choose-classroom', 'Select a classroom...')
          }
          options={classrooms}
          onChange={(classroomId) => {
            // The selection holds keys of the former class's students. Undefined makes the next
            // step start with everybody in the new class checked.
            change('selected')(undefined)
            change('classroomId')(classroomId)
          }}
        />
      </div>
      <Template {...props} />
      {value.scriptId && <Included {...props} />}
    </>
  )
})

/**
 * The classroom id is part of the key for the typed text, so each class keeps addresses of its
 * own.
 */
interface NewcomersProps {
  classroomId: string
  busy: boolean
}

/** Who gets it without being in the class. */
const Newcomers = view<NewcomersProps>('assignments/newcomers', ({ classroomId, busy }, { translate }) => (
  <StudentAddresses
    id="assignment-members"
    typedFor={newcomersTo(classroomId)}
    label={translate('assignments.student-emails', 'Student emails or account IDs')}
    placeholder={translate('assignments.student-emails-hint', 'Student emails or account IDs...')}
    hint={translate(
      'assignments.extra-students',
      'Add extra emails or account IDs separated by spaces, commas, semicolons, or new lines.',
    )}
    rows={4}
    disabled={busy}
    autoFocus
    sendEvent={event('create-assignment')}
  />
))

/**
 * Lists the class as checkboxes. While the team isn't loaded it shows a loader, but the address
 * field can already be used.
 */
const Students = view<Part & { classroom: Team | undefined }>('assignments/students', (props, { translate }) => {
  const { value, busy, change, classroom } = props
  // The key is what the selection stores and the request is later built from; the label is only
  // for display and takes the first of name, email and account id that isn't empty.
  const students = studentsOf(classroom)
    .map((member) => ({ key: studentKey(member), label: member.name || member.email || member.accountId || '' }))
    .sort(byLabel)
  // Undefined stands for the whole class, which differs from an empty set: that one means nobody.
  // In a class of a, b and c, unchecking b turns undefined into {a, c}.
  const selected = value.selected ?? new Set(students.map(({ key }) => key))
  const toggle = (key: string) => {
    // A copy, because the set in the form must not be changed in place; whoever compares
    // references would miss the change.
    const next = new Set(selected)
    // `delete` returns false if the key wasn't in the set, and then the key is added, so one line
    // does both directions.
    if (!next.delete(key)) next.add(key)
    change('selected')(next)
  }
  return (
    <>
      {!classroom && <UiLoader />}
      {students.length > 0 && (
        <fieldset className="tw:flex tw:flex-col tw:gap-2">
          <legend className="tw:pb-2 tw:font-medium">{translate('assignments.students', 'Students')}</legend>
          {/* Whoever comes from the address field below has the first names in sight, however many there are. */}
          <div className="tw:-m-1 tw:grid tw:max-h-[36dvh] tw:grid-cols-2 tw:gap-x-4 tw:gap-y-2 tw:overflow-y-auto tw:p-1">
            {students.map(({ key, label }) => (
              <UiCheckbox
                key={key}
                id={`assignment-student-${key}`}
                checked={selected.has(key)}
                disabled={busy}
                className="tw:[&>label]:min-w-0"
                label={
                  <span className="tw:truncate" title={label}>
                    {label}
                  </span>
                }
                onChange={() => toggle(key)}
              />
            ))}
          </div>
        </fieldset>
      )}
      <Newcomers classroomId={value.classroomId!} busy={busy} />
    </>
  )
})

const Steps = view('assignments/steps', (_props, { subscribe, dispatch, translate }) => {
  const value = useForm(subscribe, form)
  // Waiting for a sync happens before any request exists, so the request state alone would leave
  // the form open to changes in that time.
  const busy = subscribe('request-state', creatingKey)?.loading === true || value.waiting === true
  // The cast is needed because the type of the value depends on the field, which is known only to
  // the caller.
  const change = (field: keyof NewAssignment) => (next: unknown) =>
    dispatch(event('set-form-field', { form, field, value: next } as ParamsOf<'set-form-field'>))
  // Asked for at once, so that the students are there when their turn comes.
  const classroom = value.classroomId ? subscribe('team-by-id', value.classroomId) : undefined
  // Both are needed to leave the first step, so the second can rely on a classroom id. A title of
  // spaces alone doesn't count.
  const isComplete = value.title.trim() !== '' && value.classroomId !== undefined
  const isLast = value.step === 'students'
  // The handler serves both steps, so pressing Enter in the title leads on just as the button
  // does.
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    // Checked here as well as on the button, since a form can be submitted without a click on it.
    if (busy || !isComplete) return
    // Only the last step sends the request; the first merely changes `step` in the form.
    if (isLast) dispatch(event('create-assignment'))
    else change('step')('students')
  }
  // Gathered once, because both steps take the same three.
  const part = { value, busy, change }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={titleId}
        title={translate('assignments.create', 'Create assignment')}
        className="tw:max-h-[80dvh]"
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        footer={
          <>
            {isLast && (
              <UiKitButton
                variant="quiet"
                className="tw:mr-auto tw:-ml-2"
                label={translate('assignments.back', 'Back')}
                disabled={busy}
                onClick={() => change('step')('assignment')}
              />
            )}
            <UiKitButton
              variant="outline"
              label={translate('desk.cancel', 'Cancel')}
              disabled={busy}
              event={event('clear-form', { form })}
            />
            <UiKitButton
              key={value.step}
              submit
              label={isLast ? translate('assignments.create-ok', 'Create') : translate('assignments.next', 'Next')}
              loading={busy}
              disabled={!isComplete || (isLast && !classroom)}
            />
          </>
        }
      >
        {isLast ? <Students key="students" {...part} classroom={classroom} /> : <About key="about" {...part} />}
      </UiDialogContent>
    </form>
  )
})

/** Two steps: what is given to which class, and to whom of it. */
export const CreateDialog = view('assignments/create-dialog', (_props, { subscribe }) => (
  <Frame form={form} titleId={titleId} busy={subscribe('request-state', creatingKey)?.loading === true}>
    <Steps />
  </Frame>
))
