/*
 * Lists the assignments that wait to be begun, each with a button that starts it and, where
 * nothing is on offer for it, one that hands in existing work instead. The list reads the entries
 * and puts those with an offer on top; each row then subscribes to its own offer, start and
 * submission state, so the two buttons can lock each other.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import type { AssignmentEntry } from '#protocol'
import { isStarting } from '../starting'

const Waiting = view<{ entry: AssignmentEntry }>('assignments/waiting', ({ entry }, context) => {
  const { subscribe, translate } = context
  const { id: assignmentId, title, kind, ownerName, classroomName } = entry
  // Starting and submitting exclude each other: while one runs, its own button shows loading and
  // the other is disabled.
  const starting = isStarting(context, assignmentId)
  // There is a single submission form, and it holds one assignment id. Comparing that id with the
  // row's own makes only the matching row show loading.
  const submitting = subscribe('form-field', 'submission', 'assignmentId') === assignmentId
  return (
    <li className="tw:flex tw:items-center tw:gap-2 tw:py-2 tw:max-md:flex-wrap">
      <span className="tw:min-w-0 tw:flex-1 tw:max-md:basis-full">
        <b className="tw:written tw:block tw:truncate tw:text-base tw:leading-5 tw:font-normal">{title}</b>
        <span className="tw:text-xs tw:text-faint-foreground">
          {translate('assignments.assigned', '%1 assigned this to you in %2', [ownerName, classroomName])}
        </span>
      </span>
      {!subscribe('assignment-offer', assignmentId) && (
        <UiKitButton
          variant="outline"
          disabled={starting}
          loading={submitting}
          label={
            kind === 'script'
              ? translate('assignments.submit-script', 'Submit existing Script')
              : kind === 'project'
                ? translate('assignments.submit-project', 'Submit existing Project')
                : translate('assignments.submit-either', 'Submit assignment')
          }
          event={event('open-assignment-submission', { assignmentId })}
        />
      )}
      <UiKitButton
        label={translate('assignments.start', 'Start Assignment')}
        loading={starting}
        disabled={submitting}
        event={event('start-assignment', { assignmentId })}
      />
    </li>
  )
})

/** What teachers gave to the writer and nobody has begun; those with something to begin with come first. */
export const Inbox = view('assignments/inbox', (_props, { subscribe, translate }) => {
  const entries = subscribe('waiting-assignments')
  // Both filters below use this test, one negated, so each entry lands in exactly one half and
  // keeps its order there. With A, B, C waiting and an offer for B alone, the rows read B, A, C.
  const hasOffer = ({ id }: AssignmentEntry) => subscribe('assignment-offer', id) !== undefined
  return (
    <section className="tw:pt-6">
      <h2 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('assignments.assignments', 'Assignments')}
      </h2>
      <ul className="tw:border-t tw:border-border tw:pt-1">
        {[...entries.filter(hasOffer), ...entries.filter((entry) => !hasOffer(entry))].map((entry) => (
          <Waiting key={entry.id} entry={entry} />
        ))}
      </ul>
    </section>
  )
})
