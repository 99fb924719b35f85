/*
 * Lets an editor change who has a script, its due date, its status and a message in one dialog.
 * What is chosen lives in the `change-status` form of the store and not in the components: the
 * fields read it from there, and a change goes back through `setField`. The form has to be filled
 * before the dialog opens, which `open-change-status` does. Submitting passes just the script id,
 * as the event handler reads the fields from the same form; loading and error come back through
 * the request state under `requestKey`.
 */
import { type FormEvent, useRef } from 'react'
import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type Forms, type ParamsOf, setting, type ViewContext, view } from '#page/core'
import {
  type AvatarAccount,
  ColorSwatch,
  cn,
  dayAt,
  modalTitleId,
  UiAccountAvatar,
  UiAlert,
  UiCompactPickList,
  UiDateField,
  UiDialogContent,
  UiKitButton,
  UiPopoverToggle,
  UiTextarea,
} from '#page/kit'
import { requestKey } from './events'
import { statusesOf } from './statuses'

/**
 * The handlers in `events.ts` fill and read the form under this same name, written out there; a
 * change here alone would leave the dialog with empty fields.
 */
const form = 'change-status'
type Fields = Forms[typeof form]

/**
 * The type parameter ties the value to its field: for `assignedIds` the compiler takes a list of
 * ids and refuses a plain string.
 */
const setField = <F extends keyof Fields>(field: F, value: Fields[F]) =>
  event('set-form-field', { form, field, value } as ParamsOf<'set-form-field'>)

/**
 * The id is required here because `peopleOf` sets it after spreading the account: where the
 * account is not known the spread adds nothing, and the person can still be keyed and picked by
 * id.
 */
type Person = AvatarAccount & { id: Id }

/** Everybody who has the script, and whoever was given it before. */
const peopleOf = ({ subscribe }: ViewContext, scriptId: Id, assignedIds: readonly Id[]): Person[] =>
  Array.from(new Set([...subscribe('people-of-script', scriptId), ...assignedIds]), (id) => ({
    ...subscribe('account-by-id', id),
    id,
  }))

/**
 * Shows the chosen people as a list and offers the wider group in a popover. Both come from one
 * `people` array, so the chosen ones appear in the order of that array and not in the order in
 * which they were picked.
 */
const AssignedPeople = view<{ scriptId: Id; assignedIds: readonly Id[] }>(
  'desk/assigned-people',
  ({ scriptId, assignedIds }, context) => {
    const { dispatch, translate } = context
    const people = peopleOf(context, scriptId, assignedIds)
    // The popover opens under this key and Escape closes it through the same one, so the two have
    // to agree.
    const flagKey = 'assigned-people'
    // Picking somebody twice takes them out again: from [a, b], picking c gives [a, b, c], and
    // picking b gives [a]. Either way a new array is stored and the one in the form stays
    // untouched.
    const toggle = (id: Id) =>
      dispatch(
        setField(
          'assignedIds',
          assignedIds.includes(id) ? assignedIds.filter((other) => other !== id) : [...assignedIds, id],
        ),
      )
    return (
      <div role="group" aria-labelledby="assigned-people" className="tw:flex tw:flex-col tw:items-start tw:gap-2">
        <span id="assigned-people" className="tw:font-medium">
          {translate('status.assigned', 'Assigned people')}
        </span>
        <ul className="tw:flex tw:min-h-10 tw:w-full tw:flex-wrap tw:gap-1 tw:rounded-md tw:border tw:border-input tw:p-1">
          {people
            .filter(({ id }) => assignedIds.includes(id))
            .map((person) => (
              <li
                key={person.id}
                className="tw:flex tw:h-8 tw:items-center tw:gap-2 tw:rounded-sm tw:bg-light-ui-off tw:pr-3 tw:pl-1"
              >
                <UiAccountAvatar account={person} size="sm" />
                {person.name ?? person.email}
              </li>
            ))}
        </ul>
        <UiPopoverToggle
          flagKey={flagKey}
          aria-label={translate('status.assigned', 'Assigned people')}
          trigger={<UiKitButton variant="outline" size="sm" label={translate('status.change-people', 'Change')} />}
        >
          <UiCompactPickList
            people={people}
            selectedIds={new Set(assignedIds)}
            onSelect={toggle}
            onEscape={() => dispatch(event('close-ui-flag', { key: flagKey }))}
          />
        </UiPopoverToggle>
      </div>
    )
  },
)

/**
 * Arrow keys and the way they lead through the radio buttons. Both axes are there because the
 * buttons wrap onto several rows.
 */
const stepKeys: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

/** The statuses that the script can get, of which one is chosen; the keys lead from one to the next. */
const NextStep = view<{ scriptId: Id; chosen: string | undefined }>(
  'desk/next-step',
  ({ scriptId, chosen }, context) => {
    const { subscribe, dispatch, translate } = context
    // The key handler finds the buttons through this element, in the order in which they are
    // drawn.
    const group = useRef<HTMLDivElement>(null)
    const statuses = statusesOf(context, subscribe('known-script', scriptId)?.projectId)
    // False when no status is chosen or when the chosen one is not in the project's list. Then the
    // first button takes the Tab stop, as otherwise all of them would have tabIndex -1 and the
    // keyboard could not get into the group. The others are not dimmed either, since there is no
    // choice to set them off against.
    const isKnown = statuses.some(({ key }) => key === chosen)
    return (
      <div className="tw:flex tw:flex-col tw:gap-2">
        <span id="next-step" className="tw:font-medium">
          {translate('status.next-step', 'Next step')}
        </span>
        <div
          ref={group}
          role="radiogroup"
          aria-labelledby="next-step"
          className="tw:flex tw:flex-wrap tw:gap-2"
          onKeyDown={(event) => {
            const buttons = [...(group.current?.querySelectorAll('button') ?? [])]
            const step = stepKeys[event.key]
            // Keys without a step, Tab among them, keep what the browser does with them.
            if (step === undefined) return
            // Otherwise the arrow would also scroll the dialog.
            event.preventDefault()
            // Wraps at both ends. With four buttons, right from the last gives (3 + 1) % 4 = 0,
            // the first; left from the first gives (0 - 1) % 4 = -1, which `at` counts from the
            // end, so the last.
            const next = buttons.at((buttons.indexOf(event.target as HTMLButtonElement) + step) % buttons.length)
            next?.focus()
            // Moving also chooses, as in a native radio group: the click runs the button's own
            // handler, which stores the status.
            next?.click()
          }}
        >
          {statuses.map(({ key, label, color }, index) => (
            <button
              key={key}
              type="button"
              role="radio"
              aria-checked={key === chosen}
              tabIndex={key === chosen || (!isKnown && index === 0) ? 0 : -1}
              className={cn(
                'tw:flex tw:h-7 tw:touch:h-11 tw:items-center tw:rounded-md tw:border tw:border-dark-ui-off tw:px-2.5 tw:font-medium tw:outline-offset-1 tw:focus-visible:outline-2 tw:focus-visible:outline-ring',
                key === chosen && 'tw:border-mark tw:ring-1 tw:ring-mark',
                isKnown && key !== chosen && 'tw:text-faint-foreground tw:[&_[data-slot=swatch]]:opacity-50',
              )}
              onClick={() => dispatch(setField('status', key))}
            >
              <ColorSwatch color={color} className="tw:mr-2" />
              {label}
            </button>
          ))}
        </div>
      </div>
    )
  },
)

/** Who has the script now, until when, and what comes next. */
export const ChangeStatusDialog = view<{ info: { scriptId: Id } }>(
  'desk/change-status-dialog',
  ({ info: { scriptId } }, context) => {
    const { subscribe, dispatch, translate } = context
    // The form state can be missing, so each field may be undefined here; the defaults keep the
    // people list and the text area working.
    const { assignedIds = [], dueDate, status, message } = (subscribe('form-state', form) ?? {}) as Partial<Fields>
    const script = subscribe('known-script', scriptId)
    // `open-change-status` clears this state, so that an error from an earlier attempt does not
    // greet the next opening.
    const request = subscribe('request-state', requestKey)
    // Today in the time zone of the user's settings, which can differ from that of the browser.
    // Earlier days cannot be picked; today itself can.
    const today = dayAt(Date.now(), subscribe('user-setting', setting('timeZone')))
    const submit = (formEvent: FormEvent) => {
      // Keeps the browser from sending the form itself and loading a new page.
      formEvent.preventDefault()
      // Enter in a field can submit as well as the button, so a second request is held back here
      // while the first is under way.
      if (!request?.loading) dispatch(event('update-document-status', { scriptId }))
    }
    return (
      <form className="tw:contents" onSubmit={submit}>
        <UiDialogContent
          titleId={modalTitleId}
          title={translate('status.change', 'Change status')}
          description={
            script && <span className="tw:written">{documentTitle(script, { withSubtitle: false, translate })}</span>
          }
          bodyClassName="tw:flex tw:flex-col tw:gap-4 tw:pb-6"
          buttons={[
            { label: translate('status.cancel', 'Cancel'), event: event('close-modal') },
            { label: translate('status.update', 'Update status'), submit: true, loading: request?.loading },
          ]}
        >
          <AssignedPeople scriptId={scriptId} assignedIds={assignedIds} />
          <UiDateField
            className="tw:w-48"
            label={translate('status.due-date', 'Due date')}
            value={dueDate}
            disabled={(day) => day < today}
            onChange={(day) => dispatch(setField('dueDate', day))}
          />
          <NextStep scriptId={scriptId} chosen={status} />
          <UiTextarea
            rows={3}
            label={translate('status.message', 'Status message')}
            placeholder={`${translate('status.message', 'Status message')}...`}
            value={message ?? ''}
            onChange={(text) => dispatch(setField('message', text))}
          />
          {request?.error && (
            <UiAlert
              variant="destructive"
              label={
                request.error.message ??
                translate('status.not-saved', 'The status could not be changed. Please try again.')
              }
            />
          )}
        </UiDialogContent>
      </form>
    )
  },
)
