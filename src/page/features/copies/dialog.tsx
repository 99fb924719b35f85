/*
 * Draws the two-step dialog for sharing a copy of a script: first the name and contents, then the
 * people. Every choice lives in one shared form state, read by `fields` and written by `setField`
 * or `toggleItem`, so the steps pass nothing to each other and keep their values when the user
 * goes back and forth. Even the current step is a field of that form. The dialog itself sends
 * nothing to the server; it dispatches `create-branch-copy`, whose handler reads the same form.
 */
import type { Id } from '#domain/ids'
import { beatOrder } from '#domain/outline'
import { event, type ParamsOf, type ViewContext, view } from '#page/core'
import {
  type ContactChoice,
  InfoHint,
  modalTitleId,
  UiAvatarStack,
  UiBeatPicker,
  UiContactSelect,
  UiDialogContent,
  UiFormToggle,
  UiNotesPicker,
  UiOneTimeTip,
  UiTextarea,
  UiTextField,
  UiToggleGroup,
} from '#page/kit'
import { RoleSelect } from '../sharing'
import { explanationKey } from './events'
import { CopyPurpose } from './purpose'
import type { CopyForm } from './types'

/**
 * The event handlers fill, read and clear the form under this same key, spelled out there as a
 * literal. Changing it here alone would leave the handlers with a different form.
 */
const form = 'branch-copy'

/**
 * The signature ties the value's type to the field. The cast is needed because the compiler can't
 * carry that link through the generic `K` into the event's parameters, so calls are checked here
 * and not inside.
 */
const setField = <K extends keyof CopyForm>({ dispatch }: ViewContext, field: K, value: CopyForm[K]) =>
  dispatch(event('set-form-field', { form, field, value } as ParamsOf<'set-form-field'>))

/**
 * One event serves both adding and removing, which is why the pickers below pass the same call to
 * `onAdd` and `onRemove`.
 */
const toggleItem = ({ dispatch }: ViewContext, field: 'excludedNotes' | 'invitees', item: Id) =>
  dispatch(event('toggle-form-set-item', { form, field, item }))

/**
 * A form without state reads as an empty object. Fields may therefore be undefined, and each
 * caller gives its own defaults while destructuring; these have to agree with the defaults in the
 * event handlers.
 */
const fields = ({ subscribe }: ViewContext) => (subscribe('form-state', form) ?? {}) as CopyForm

interface ChoiceProps<V extends string> {
  label: string
  description?: string
  hint?: string
  value: V
  /**
   * A `false` entry lets a caller write `condition && [value, label]` in place. It is handed on as
   * `false` to the toggle group and not filtered out here.
   */
  choices: readonly (readonly [value: V, label: string] | false)[]
  onChange: (value: V) => void
}

/** What is chosen, and the few things that it can be. */
function Choice<V extends string>({ label, description, hint, value, choices, onChange }: ChoiceProps<V>) {
  return (
    <div className="tw:flex tw:min-h-8 tw:items-center tw:justify-between tw:gap-4">
      <div>
        <span className="tw:flex tw:items-center tw:gap-1 tw:font-medium">
          {label}
          {hint && <InfoHint text={hint} />}
        </span>
        {description && <span className="tw:text-xs tw:text-muted-foreground">{description}</span>}
      </div>
      <UiToggleGroup<V>
        aria-label={label}
        value={value}
        onChange={onChange}
        items={choices.map((choice) => choice && { value: choice[0], label: choice[1] })}
      />
    </div>
  )
}

const sectionFrame = 'tw:flex tw:flex-col tw:gap-3 tw:rounded-lg tw:border tw:border-border tw:p-3'

/** Which parts of the script the copy holds, and which it shows. */
const ScriptParts = view('copies/script-parts', (_props, context) => {
  // The sections depend on each other: "beat" brings up the beat picker, "custom" brings up the
  // visibility choice, and notes can be chosen for anything but "all". The notes picker needs
  // "custom" in both places, since with a single beat the notes value "custom" is labelled "Beat"
  // and has no list to pick from.
  const { subscribe, translate } = context
  const { parts = 'all', visibleParts, notes = 'all', excludedNotes = new Set(), focusedBeats } = fields(context)
  // What belongs to another note is left out with it.
  const noteItems = subscribe('note-ids')
    .filter((id) => subscribe('note-owner', id) === undefined)
    .map((id) => ({ id, title: subscribe('note-title', id) }))
  // An empty set still counts as defined, so removing the chosen beat leaves the picker open for
  // another choice. Only a form that has no `focusedBeats` at all lacks the Beat option.
  const isBeat = parts === 'beat' && focusedBeats !== undefined
  const inScript = new Set(subscribe('beats-in-script'))
  // The outline gives the order and the script decides which beats stay: order b3, b1, b2 with b1
  // and b3 in the script lists b3, b1. A beat without a title gets an empty one.
  const beatItems = (subscribe('order-ids', beatOrder) ?? [])
    .filter((id) => inScript.has(id))
    .map((id) => ({ id, title: subscribe('paragraph-text', id, 'title')?.text ?? '' }))
  // Only a set of exactly one part names a single choice: {beats} gives "beats", while a missing
  // set, an empty one or {script, beats} gives "both". `onChange` does the reverse and stores
  // "both" as a set of two.
  const visible = visibleParts?.size === 1 ? [...visibleParts][0]! : 'both'
  const all = translate('copies.all', 'All')
  const custom = translate('copies.custom', 'Custom')
  return (
    <div className={sectionFrame}>
      <Choice
        label={translate('copies.content', 'Script content')}
        description={translate('copies.which-parts', 'Which parts to include?')}
        value={parts}
        choices={[
          ['all', all],
          focusedBeats !== undefined && ['beat', translate('copies.beat', 'Beat')],
          ['custom', custom],
        ]}
        onChange={(value) => setField(context, 'parts', value)}
      />
      {isBeat && (
        <UiBeatPicker
          single
          items={beatItems}
          selection={focusedBeats}
          onAdd={(id) => setField(context, 'focusedBeats', new Set([id]))}
          onRemove={() => setField(context, 'focusedBeats', new Set())}
        />
      )}
      {parts === 'custom' && (
        <Choice
          label={translate('copies.visibility', 'Visibility')}
          hint={translate(
            'copies.visibility-hint',
            'Sharing only the Beats also includes the Script, but hides it from invited collaborators by default. Collaborators can still affect the Script by adding/removing Beats from the board.',
          )}
          value={visible}
          choices={[
            ['script', translate('copies.script', 'Script')],
            ['beats', translate('copies.beats', 'Beats')],
            ['both', translate('copies.both', 'Both')],
          ]}
          onChange={(value) =>
            setField(context, 'visibleParts', new Set(value === 'both' ? (['script', 'beats'] as const) : [value]))
          }
        />
      )}
      {parts !== 'all' && noteItems.length > 0 && (
        <Choice
          label={translate('copies.notes', 'Notes')}
          value={notes}
          choices={[
            ['all', all],
            ['custom', isBeat ? translate('copies.beat', 'Beat') : custom],
            ['none', translate('copies.none', 'None')],
          ]}
          onChange={(value) => setField(context, 'notes', value)}
        />
      )}
      {parts === 'custom' && notes === 'custom' && (
        <UiNotesPicker
          items={noteItems}
          selection={excludedNotes}
          onAdd={(id) => toggleItem(context, 'excludedNotes', id)}
          onRemove={(id) => toggleItem(context, 'excludedNotes', id)}
        />
      )}
    </div>
  )
})

/**
 * `inverse` shows the opposite of the stored field. Since `withoutMarks` is stored as a negative,
 * an untouched form means that changes are marked, which is also how the send handler reads it.
 */
const ScriptStep = view('copies/script-step', (_props, context) => {
  const { translate, dispatch } = context
  const label = translate('copies.name', 'Name of branch copy...')
  return (
    <>
      <UiOneTimeTip
        tipKey={explanationKey}
        title={translate('copies.shared-title', 'You are creating a Branch Copy to share with collaborators.')}
        text={<CopyPurpose />}
      />
      <UiTextField
        id="draft-description"
        aria-label={label}
        placeholder={label}
        autoFocus
        value={fields(context).name ?? ''}
        onChange={(value) => setField(context, 'name', String(value ?? ''))}
        onKeyDown={(keyboardEvent) => {
          // While an input method is composing, Enter confirms the characters and must not create
          // the copy. Otherwise Enter creates it straight from this step, with whatever the people
          // step holds; if that was never touched, the copy goes to everyone.
          if (keyboardEvent.key === 'Enter' && !keyboardEvent.nativeEvent.isComposing)
            dispatch(event('create-branch-copy', {}))
        }}
      />
      <UiFormToggle
        form={form}
        field="withoutMarks"
        inverse
        label={translate('copies.mark', 'Start marking changes')}
      />
      <UiFormToggle
        form={form}
        field="includeComments"
        label={translate('copies.comments', 'Include Main Draft comments')}
      />
      <ScriptParts />
    </>
  )
})

/** Those who have the script already. */
function peopleOfScript({ subscribe }: ViewContext): (ContactChoice & { accountId: Id })[] {
  const scriptId = subscribe('current-script-id')
  const ownerId = subscribe('current-script')?.ownerId
  // The owner may also be among the people of the script, so the ids go through a Set before
  // anyone is listed.
  const ids = [ownerId, ...(scriptId === undefined ? [] : subscribe('people-of-script', scriptId))]
  const own = subscribe('current-account')?.id
  return [...new Set(ids)].flatMap((accountId) => {
    // An owner who isn't known yet is dropped, and so is the reader, who has a separate "Add
    // myself" toggle.
    if (accountId === undefined || accountId === own) return []
    const { name = '', color } = subscribe('account-by-id', accountId) ?? {}
    return [{ accountId, name, ...(color && { color }) }]
  })
}

/**
 * Invitees, permission and message stay in the form when the choice returns to "Everyone"; they
 * are just no longer shown. The send handler empties the invitee list in that case, so nobody is
 * invited by a leftover choice.
 */
const PeopleStep = view('copies/people-step', (_props, context) => {
  const { translate } = context
  // The same default permission is put into the form when the dialog is opened through its event.
  const { forChosen = false, permission = 'author', invitees = new Set(), message = '' } = fields(context)
  const people = peopleOfScript(context)
  const messageLabel = translate('copies.message', 'Message to collaborators')
  return (
    <div className={sectionFrame}>
      <Choice
        label={translate('copies.collaborators', 'Collaborators')}
        description={translate('copies.choose-people', 'Choose people with access')}
        value={forChosen ? 'custom' : 'everyone'}
        choices={[
          ['everyone', translate('copies.everyone', 'Everyone')],
          ['custom', translate('copies.custom', 'Custom')],
        ]}
        onChange={(value) => setField(context, 'forChosen', value === 'custom')}
      />
      {!forChosen && people.length > 0 && <UiAvatarStack accountIds={people.map(({ accountId }) => accountId)} />}
      {forChosen && (
        <>
          <div className="tw:flex tw:items-center tw:justify-between">
            <span className="tw:font-medium">{translate('copies.permission', 'Permission')}</span>
            <RoleSelect value={permission} onChange={(role) => setField(context, 'permission', role)} />
          </div>
          <UiFormToggle form={form} field="leaveMyselfOut" inverse label={translate('copies.add-me', 'Add myself')} />
          <UiContactSelect
            choices={people}
            selection={people.filter(({ accountId }) => invitees.has(accountId))}
            onAdd={({ accountId }) => accountId !== undefined && toggleItem(context, 'invitees', accountId)}
            onRemove={({ accountId }) => accountId !== undefined && toggleItem(context, 'invitees', accountId)}
          />
          <UiTextarea
            rows={4}
            label={messageLabel}
            placeholder={`${messageLabel}...`}
            value={message}
            onChange={(value) => setField(context, 'message', value)}
          />
        </>
      )}
    </div>
  )
})

/** First what a shared copy holds, then who gets it. */
export const BranchCopyDialog = view('copies/branch-copy-dialog', (_props, context) => {
  const { subscribe, translate } = context
  // A form without a step starts at the script. The button to the people step is disabled while
  // "beat" is chosen with no beat in the set, as there would be nothing to focus the copy on.
  const { step = 'script', parts, focusedBeats } = fields(context)
  const isLast = step === 'collab'
  return (
    <UiDialogContent
      titleId={modalTitleId}
      title={translate('copies.share', 'Share Copy With Collaborators')}
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        isLast && {
          key: 'back',
          variant: 'quiet',
          className: 'tw:mr-auto',
          label: translate('copies.back', 'Back'),
          // Only the step changes, so all that was entered about people is still there on return.
          onClick: () => setField(context, 'step', 'script'),
        },
        { key: 'cancel', label: translate('dialog.cancel', 'Cancel'), event: event('close-branch-copy-dialog') },
        isLast
          ? {
              key: 'create',
              label: translate('copies.create-short', 'Create'),
              loading: subscribe('request-state', 'create-branch-copy')?.loading,
              event: event('create-branch-copy', {}),
            }
          : {
              key: 'next',
              label: translate('copies.select-people', 'Select collaborators'),
              disabled: parts === 'beat' && !focusedBeats?.size,
              onClick: () => setField(context, 'step', 'collab'),
            },
      ]}
    >
      {isLast ? <PeopleStep /> : <ScriptStep />}
    </UiDialogContent>
  )
})
