/*
 * Shows the two-step dialog in which an account is deleted, driven by the fields of one form in
 * the page's state. The event review-account-deletion opens that form and asks which works the
 * account owns; once they arrive in works, the first step lists them. Continue sets last, which
 * swaps in the final question, and the tick stored as confirmed frees the button that sends
 * delete-own-account. A failed request leaves its text in error, shown above either step. Since
 * open is a field of the same form, clearing the form closes the dialog and forgets both steps.
 */
import { type AppEvent, event, type Forms, type ViewContext, view } from '#page/core'
import {
  FieldError,
  ModalHost,
  UiAlert,
  UiCheckbox,
  UiCollapsible,
  UiDialogContent,
  UiKitButton,
  UiTextarea,
} from '#page/kit'
import type { OwnWork } from './types'

/**
 * Declared as a const so that its type is the literal and Forms[typeof form] finds the fields of
 * this form. The handlers in events.ts write to the same key, so both must change together.
 */
const form = 'delete-account'
const close: AppEvent = event('clear-form', { form })
/**
 * Given both to the title and to aria-labelledby of the host; if the two differ, the dialog loses
 * its accessible name.
 */
const titleId = 'account-deletion-title'

/** Opens a work, so that a copy of it can be taken. */
const WorkLink = view<{ id: string; title: string }>('account/work-link', ({ id, title }, context) => {
  const { subscribe, dispatch, translate } = context
  // A work may be a script this page knows, a project, or neither. The lookups by id decide where
  // the link leads, as the listed work itself carries no kind.
  const script = subscribe('known-script', id)
  const isProject = subscribe('project-record', id) !== undefined
  const open = () => {
    // Clears the deletion form first, so the dialog does not stay open over the work that is about
    // to appear. The second event closes a modal that is held outside this form. Coming back later
    // means starting the review again.
    dispatch(close)
    dispatch(event('close-modal'))
    // The path for a work that is no known script: a project opens on the desk, anything else
    // under its script id. For a project with id p7 this gives desk, projects, p7.
    const place = isProject ? (['desk', 'projects', id] as const) : (['scripts', id] as const)
    // A known script wins over the place above and opens its main draft, because the drafts topic
    // takes a draft id and not the id of the work.
    dispatch(event('switch-topic', { topic: script ? ['drafts', script.mainDraftId] : place }))
  }
  return (
    <UiKitButton
      variant="link"
      className="tw:written tw:min-w-0 tw:truncate"
      label={title || translate('delete.untitled', 'Untitled')}
      onClick={open}
    />
  )
})

/**
 * The first step. With an empty list it still tells that 0 works go, but leaves out the
 * collapsible list. The application id changes the heading alone, from scripts to documents; the
 * rest of the text serves both.
 */
const Works = view<{ works: readonly OwnWork[] }>('account/works', ({ works }, context) => {
  const { translate } = context
  // Decides whether the part about collaborators appears. Of three works with one shared, the
  // heading says 3 and the shared part says 1; with none shared that part is left out.
  const shared = works.filter((work) => work.shared).length
  return (
    <>
      <div>
        <h3 className="tw:font-semibold">
          {context.appId === 'quorvel'
            ? translate('delete.documents', 'Documents to be deleted: %1', [works.length])
            : translate('delete.works', 'Scripts to be deleted: %1', [works.length])}
        </h3>
        <p className="tw:text-muted-foreground">
          {translate(
            'delete.works-text',
            "Work you own, including archived work, will be deleted. Work owned by others will remain, but you'll lose access.",
          )}
        </p>
      </div>
      {works.length > 0 && (
        <UiCollapsible header={translate('delete.review', 'Review and export your work')}>
          <p className="tw:py-2 tw:text-muted-foreground">
            {translate(
              'delete.export',
              'Open each item and use Export to save a copy before continuing. Restore archived work first if needed.',
            )}
          </p>
          <ul className="tw:max-h-48 tw:overflow-y-auto">
            {works.map(({ id, title, archived, ...work }) => (
              <li key={id} className="tw:flex tw:min-h-7 tw:items-baseline tw:justify-between tw:gap-4">
                <WorkLink id={id} title={title} />
                <span className="tw:text-xs tw:text-faint-foreground">
                  {[
                    work.shared && translate('delete.shared', 'Shared'),
                    archived && translate('delete.archived', 'Archived'),
                  ]
                    .filter(Boolean)
                    .join(', ')}
                </span>
              </li>
            ))}
          </ul>
        </UiCollapsible>
      )}
      {shared > 0 && (
        <div>
          <h3 className="tw:font-semibold">
            {translate('delete.shared-count', 'Shared items affected: %1', [shared])}
          </h3>
          <p className="tw:text-muted-foreground">
            {translate(
              'delete.shared-text',
              'Collaborators will lose access to these items too. Arrange for them to keep copies before continuing.',
            )}
          </p>
        </div>
      )}
      <UiAlert
        role="note"
        label={translate(
          'delete.note',
          "You'll be signed out on all devices. Your account and deleted work cannot be restored.",
        )}
      />
    </>
  )
})

/**
 * Picks the sentence for the warning of the second step. Singular and plural are separate texts,
 * so that each can be translated whole. A count of 1 gives the sentence without a number, while 3
 * fills %1 in the plural one.
 */
function whatGoes({ translate, appId }: ViewContext, count: number): string {
  // Comes before the application is looked at, since the sentence without works names neither
  // scripts nor documents.
  if (count === 0) return translate('delete.account-only', 'Your account will be permanently deleted.')
  if (appId === 'quorvel')
    return count === 1
      ? translate('delete.one-document', 'Your document and account will be deleted.')
      : translate('delete.many-documents', '%1 documents and your account will be deleted.', [count])
  if (count === 1) return translate('delete.one', 'Your script and account will be deleted.')
  return translate('delete.many', '%1 scripts and your account will be deleted.', [count])
}

/**
 * The second step. It reads the works from the form instead of taking them as a property, so its
 * count is that of the list reviewed in the first step. Reason and tick go straight into the form,
 * from which delete-own-account later reads them.
 */
const Confirmation = view('account/confirmation', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // The form is gone once it has been cleared, so the state may be undefined here; the empty
  // object and the defaults let the view render through that moment. A missing reason must become
  // an empty string to keep the text area controlled.
  const { works = [], reason = '', confirmed } = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  return (
    <>
      <UiAlert
        variant="destructive"
        icon="phosphor/warning"
        title={whatGoes(context, works.length)}
        label={translate('delete.final', 'This cannot be undone.')}
      />
      {works.some(({ shared }) => shared) && (
        <p>
          {translate(
            'delete.final-shared',
            'Collaborators will also lose access to the shared work listed in the previous step.',
          )}
        </p>
      )}
      <UiTextarea
        id="account-deletion-reason"
        rows={3}
        label={translate('delete.reason', 'Why are you leaving? (optional)')}
        placeholder={translate('delete.reason-placeholder', 'What could we have done better?')}
        value={reason}
        onChange={(value) => dispatch(event('set-form-field', { form, field: 'reason', value }))}
      />
      <p className="tw:text-xs tw:text-muted-foreground">
        {translate('delete.reason-help', 'Your feedback will be shared with our team when you delete your account.')}
      </p>
      <UiCheckbox
        id="account-deletion-confirm"
        label={translate('delete.understood', 'I understand that my account and deleted work cannot be restored.')}
        checked={confirmed === true}
        onChange={(value) => dispatch(event('set-form-field', { form, field: 'confirmed', value }))}
      />
    </>
  )
})

/**
 * Frames both steps and chooses title, buttons and body from the form. Back runs the review again
 * instead of merely unsetting last, so the list is fetched anew, while a typed reason stays
 * because that event does not touch it.
 */
const Deletion = view('account/deletion', (_props, { subscribe, translate }) => {
  // Undefined works mean that no review has been answered yet, an empty array that the account
  // owns nothing. The array is truthy even when empty, so such an account still gets Continue.
  // Without works the button is Retry, which shows as loading while the first review runs.
  const { works, error, last, confirmed } = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  // While the deletion runs, Back is disabled, the final button shows its progress, and the dialog
  // below gets no close event. Together these keep the form in place until the answer arrives.
  const deleting = subscribe('request-state', 'delete-own-account')?.loading
  return (
    <UiDialogContent
      titleId={titleId}
      title={
        last
          ? translate('delete.last-title', 'Permanently delete your account?')
          : translate('delete.title', 'Delete your account')
      }
      description={
        <>
          {last
            ? translate('delete.step-2', 'Step 2 of 2 · Confirm')
            : translate('delete.step-1', 'Step 1 of 2 · Review')}
          <br />
          {subscribe('current-account')?.email}
        </>
      }
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        last
          ? { label: translate('delete.back', 'Back'), disabled: deleting, event: event('review-account-deletion') }
          : { label: translate('delete.cancel', 'Cancel'), event: close },
        last
          ? {
              variant: 'destructive',
              label: translate('delete.submit', 'Delete account permanently'),
              disabled: !confirmed,
              loading: deleting,
              event: event('delete-own-account'),
            }
          : works
            ? {
                label: translate('delete.continue', 'Continue'),
                event: event('set-form-field', { form, field: 'last', value: true }),
              }
            : {
                label: translate('delete.retry', 'Retry'),
                loading: subscribe('request-state', 'review-account-deletion')?.loading,
                event: event('review-account-deletion'),
              },
      ]}
    >
      <FieldError>{error}</FieldError>
      {last ? <Confirmation /> : works && <Works works={works} />}
      {!last && !works && !error && <p role="status">{translate('delete.checking', 'Checking your account…')}</p>}
      {deleting && <p role="status">{translate('delete.deleting', 'Deleting your account and signing you out…')}</p>}
    </UiDialogContent>
  )
})

/** Two steps: what goes with the account, then the last question. */
export const DeleteAccountDialog = view('account/delete-account-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'open') === true}
    closeEvent={subscribe('request-state', 'delete-own-account')?.loading ? undefined : close}
    aria-labelledby={titleId}
  >
    <Deletion />
  </ModalHost>
))
