/*
 * Shows the assignment that the topic names, with its crumb, the teacher's controls and the works
 * linked to it. The page picks between the content, a notice that it is unavailable, a retry and a
 * loader, and hands a loaded assignment to the body. The body shows the works if there are some,
 * and otherwise offers a teacher the student list and a student the ways to begin. Nothing is
 * changed here: the buttons send events, and the rows read the request state of the assignment to
 * tell when a change is under way.
 */
import type { Id } from '#domain/ids'
import { event, type Topic, type ViewContext, view } from '#page/core'
import {
  stepThrough,
  timeAgo,
  UiAccountAvatar,
  UiDropdown,
  UiEmptyState,
  UiKitButton,
  UiLoader,
  WindowedList,
} from '#page/kit'
import type { Assignment, AssignmentWork } from '#protocol'
import { PlaceLink, Row } from '../../teams'
import { isStarting } from '../starting'
import { savingKey } from './events'
import { AssignmentMenu } from './menu'

/** Whoever runs the school sees how far a class is; its work is open to those who teach there. */
const placeOf = ({ subscribe }: ViewContext, work: AssignmentWork): Topic | undefined => {
  // Without desk data both lists are undefined, and `undefined === false` doesn't hold below, so
  // the link is given until the lists can rule it out. With projectIds ['a'], a work in 'b' gets
  // no link.
  const { projectIds, scriptIds } = subscribe('desk-data') ?? {}
  if ('projectId' in work)
    return projectIds?.includes(work.projectId) === false ? undefined : ['desk', 'projects', work.projectId]
  // A known script opens at its main draft. For any other the script topic is used, unless the
  // desk's list shows that it isn't among the account's scripts.
  const script = subscribe('known-script', work.scriptId)
  if (script) return ['drafts', script.mainDraftId]
  return scriptIds?.includes(work.scriptId) === false ? undefined : ['scripts', work.scriptId]
}

/**
 * Keeps just the id that names the work, so that its title, dates and account don't travel into
 * the event and from there into the form.
 */
const workIn = (work: AssignmentWork) =>
  'scriptId' in work ? { scriptId: work.scriptId } : { projectId: work.projectId }

/**
 * The assignment comes along with each work because the row needs the members, the owner and
 * whether the viewer teaches.
 */
interface WorkProps {
  assignment: Assignment
  work: AssignmentWork
}

const WorkRow = view<WorkProps>('assignments/work-row', ({ assignment, work }, context) => {
  const { subscribe, translate } = context
  const { id: assignmentId, teacher, members, ownerId, ownerName } = assignment
  // At most one of these two is set, as a work carries either a script id or a project id. Local
  // records come first because they may be newer than the copy in the assignment.
  const known = 'scriptId' in work ? subscribe('known-script', work.scriptId) : undefined
  const project = 'projectId' in work ? subscribe('project-record', work.projectId) : undefined
  // An empty title of a known script stops the chain here, since `??` passes over only null and
  // undefined; the row then shows the word for untitled works.
  const title = known?.title ?? project?.name ?? work.title
  // The owner may be missing from the members, so the name kept on the assignment stands in. If
  // neither matches, the row shows no person.
  const author = members.find(({ accountId }) => accountId === work.accountId)
  const person = author ?? (work.accountId === ownerId ? { name: ownerName } : undefined)
  // Like the title, taken from the known script if there is one; a project always shows the date
  // held in the assignment.
  const lastUpdated = known?.lastUpdated ?? work.lastUpdated
  // Decides the row's actions: a student can submit their own work until it is handed in, and a
  // work can be removed by a teacher or by the one it belongs to.
  const isOwn = work.accountId === subscribe('current-account')?.id
  return (
    <Row
      icon={'projectId' in work ? 'phosphor/folder' : 'phosphor/file-text'}
      title={title || translate('script.untitled-work', 'Untitled')}
      topic={placeOf(context, work)}
      facts={
        <>
          {teacher && person && (
            <span className="tw:flex tw:w-42 tw:items-center tw:gap-2 tw:max-md:w-auto">
              <UiAccountAvatar account={{ ...person, id: work.accountId }} />
              <span className="tw:truncate">{person.name || author?.email}</span>
            </span>
          )}
          <span className="tw:w-20 tw:text-muted-foreground">
            {work.handedInAt === undefined
              ? translate('assignments.begun', 'Begun')
              : translate('assignments.is-handed-in', 'Handed in')}
          </span>
          <time className="tw:w-28 tw:truncate tw:text-muted-foreground">
            {lastUpdated !== undefined && timeAgo(lastUpdated, { translate })}
          </time>
        </>
      }
      menu={
        <span className="tw:flex tw:items-center tw:gap-2">
          {isOwn && !teacher && work.handedInAt === undefined && (
            <UiKitButton
              label={translate('assignments.submit', 'Submit')}
              event={event('open-assignment-submission', { assignmentId, ...workIn(work) })}
            />
          )}
          {(teacher || isOwn) && (
            <UiDropdown
              tooltip={translate('desk.more', 'More actions')}
              align="end"
              items={[
                {
                  label: translate('assignments.remove', 'Remove'),
                  destructive: true,
                  disabled: subscribe('request-state', savingKey(assignmentId))?.loading,
                  event: event('open-work-removal', { assignmentId, workId: work.id }),
                },
              ]}
            />
          )}
        </span>
      }
    />
  )
})

/** For whoever hasn't begun: what the teacher sent, an empty page, or something that was there before. */
const Begin = view<{ assignment: Assignment }>('assignments/begin', ({ assignment }, context) => {
  const { subscribe, translate } = context
  const { id: assignmentId, title, kind } = assignment
  // An offer is an invitation for this assignment that hasn't been accepted yet.
  const offer = subscribe('assignment-offer', assignmentId)
  // Puts the start button into its loading state and disables the choice of existing work, so that
  // the two ways aren't taken at once.
  const starting = isStarting(context, assignmentId)
  // Used in both branches below, so a start looks and behaves the same with or without a template.
  const start = (
    <UiKitButton
      label={translate('assignments.start', 'Start Assignment')}
      loading={starting}
      event={event('start-assignment', { assignmentId })}
    />
  )
  // The sent template is shown as a row that sends the same event as its button. The handler sees
  // the offer too, and accepts the invitation instead of asking for a new work.
  if (offer)
    return (
      <ul>
        <Row
          icon={kind === 'project' ? 'phosphor/folder' : 'phosphor/file-text'}
          title={title}
          event={event('start-assignment', { assignmentId })}
          menu={start}
        />
      </ul>
    )
  // Without an offer the student may also bring existing work. The label follows the kind that the
  // assignment asks for, and names both where no kind is set.
  return (
    <div className="tw:flex tw:flex-wrap tw:gap-2 tw:pt-4">
      {start}
      <UiKitButton
        variant="outline"
        disabled={starting}
        label={
          kind === 'script'
            ? translate('assignments.submit-script', 'Submit existing Script')
            : kind === 'project'
              ? translate('assignments.submit-project', 'Submit existing Project')
              : translate('assignments.submit-any', 'Submit existing Script/Project')
        }
        event={event('open-assignment-submission', { assignmentId })}
      />
    </div>
  )
})

/** So many are on screen at once that drawing them is worth sparing. */
const many = 60

const Works = view<{ assignment: Assignment }>('assignments/works', ({ assignment }) => {
  const { submissions } = assignment
  // Shared by both lists, so a row is the same whether or not the list is windowed.
  const row = (work: AssignmentWork) => <WorkRow key={work.id} assignment={assignment} work={work} />
  // Exactly 60 works are still drawn as a plain list with arrow key steps; 61 go into the windowed
  // one, which scrolls with the desk area and needs the element of that id.
  return submissions.length > many ? (
    <WindowedList
      items={submissions}
      itemKey={(_index, { id }) => id}
      renderItem={(_index, work) => <ul className="tw:px-3">{row(work)}</ul>}
      scrollParent={document.getElementById('desk-area')}
      className="tw:-mx-3"
    />
  ) : (
    <ul onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>{submissions.map(row)}</ul>
  )
})

/**
 * Sits in the header once there are works, and in the empty state until then, so a teacher meets
 * it in one place at a time.
 */
const ManageStudents = view<{ assignmentId: Id }>('assignments/manage-students', ({ assignmentId }, { translate }) => (
  <UiKitButton
    variant="outline"
    label={translate('assignments.manage', 'Manage Students')}
    event={event('open-assignment-members', { assignmentId })}
  />
))

/**
 * The saving notice stands above the content and doesn't replace it, so the works stay readable
 * during a change. A student with even one linked work no longer gets the ways to begin.
 */
const Body = view<{ assignment: Assignment }>('assignments/body', ({ assignment }, { subscribe, translate }) => {
  const { id, submissions, teacher } = assignment
  return (
    <div className="tw:mt-4 tw:border-t tw:border-border tw:pt-1">
      {subscribe('request-state', savingKey(id))?.loading && (
        <p role="status" className="tw:flex tw:items-center tw:gap-2 tw:py-2">
          <UiLoader />
          {translate('assignments.saving', 'Saving...')}
        </p>
      )}
      {submissions.length > 0 ? (
        <Works assignment={assignment} />
      ) : teacher ? (
        <UiEmptyState
          className="tw:pt-16"
          title={translate('assignments.nothing-yet', 'Nobody has handed in yet')}
          content={<ManageStudents assignmentId={id} />}
        />
      ) : (
        <Begin assignment={assignment} />
      )}
    </div>
  )
})

const crumb = 'tw:written tw:truncate tw:text-muted-foreground tw:hover:text-foreground'

/** Where the assignment belongs: its class, for those who are in it. */
const Crumb = view<{ assignment: Assignment | undefined }>('assignments/crumb', ({ assignment }, context) => {
  const { subscribe, translate } = context
  // An assignment that isn't loaded leaves both undefined; no team matches then, and the crumb
  // leads to the list of teams.
  const { classroomId, classroomName } = assignment ?? {}
  const isIn = subscribe('current-account')?.teams.some(({ teamId }) => teamId === classroomId)
  // For a member of class T the crumb reads its name and leads to ['desk', 'teams', T]. For
  // somebody outside it reads "Assignments" and leads to ['desk', 'teams'].
  const topic: Topic = classroomId && isIn ? ['desk', 'teams', classroomId] : ['desk', 'teams']
  const name = isIn ? classroomName : translate('assignments.assignments', 'Assignments')
  return (
    <PlaceLink topic={topic} className={crumb}>
      {name || translate('assignments.assignments', 'Assignments')}
    </PlaceLink>
  )
})

/** One assignment: what was handed in, or how to begin. */
export const AssignmentPage = view('assignments/assignment-page', (_props, context) => {
  const { subscribe, translate } = context
  // The id is the third part of the topic, as in ['desk', 'assignments', id]; the empty string
  // covers a topic without one.
  const [, , assignmentId = ''] = subscribe('topic')
  const assignment = subscribe('assignment-by-id', assignmentId)
  // There may be no fetch state yet, in which case neither flag is set and the page shows the
  // loader.
  const { failed, refused } = subscribe('fetch-state', 'assignments', assignmentId) ?? {}
  // Somebody who was put out may have it from before.
  const isGone = refused === true
  // Only a refusal hides what is held. After a plain failure an assignment that was loaded before
  // stays on screen, and the retry appears only when there is nothing to show.
  const shown = isGone ? undefined : assignment
  return (
    <>
      <header className="tw:flex tw:items-center tw:gap-2 tw:max-md:flex-wrap">
        <h1 className="tw:written tw:flex tw:min-w-0 tw:flex-1 tw:flex-wrap tw:gap-x-2 tw:text-xl tw:max-md:basis-full">
          <Crumb assignment={shown} />
          <span aria-hidden className="tw:text-faint-foreground">
            /
          </span>
          <span className="tw:min-w-0 tw:wrap-anywhere">
            {shown?.title ?? translate('assignments.assignment', 'Assignment')}
          </span>
        </h1>
        {shown?.teacher && (
          <>
            {shown.submissions.length > 0 && <ManageStudents assignmentId={assignmentId} />}
            <AssignmentMenu assignmentId={assignmentId} />
          </>
        )}
      </header>
      {shown ? (
        <Body assignment={shown} />
      ) : isGone ? (
        <p className="tw:pt-6 tw:text-muted-foreground">
          {translate('assignments.unavailable', 'Assignment unavailable')}
        </p>
      ) : failed ? (
        <div role="alert" className="tw:flex tw:items-center tw:gap-4 tw:pt-6">
          {translate('assignments.not-loaded', 'Could not load assignment.')}
          <UiKitButton
            variant="outline"
            label={translate('assignments.retry', 'Retry')}
            event={event('load-assignment', { assignmentId })}
          />
        </div>
      ) : (
        <p role="status" className="tw:flex tw:items-center tw:gap-2 tw:pt-6">
          <UiLoader />
          {translate('assignments.loading', 'Loading assignment...')}
        </p>
      )}
    </>
  )
})
