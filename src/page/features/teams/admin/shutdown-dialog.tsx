/*
 * Asks for a typed confirmation before a team is shut down, after showing what will be lost.
 * Everything it shows comes from the 'team-shutdown' form state: opening fills in the team and the
 * mode, the preview request adds the counts, and the user adds the confirmation. The confirmation
 * field appears only once the preview is there. While the shutdown request is loading, neither the
 * Back button nor the dialog host offers a way to close.
 */
import type { FormEvent } from 'react'
import { type AppEvent, event, type Forms, type ParamsOf, type ViewContext, view } from '#page/core'
import { FieldError, LoadingDots, ModalHost, UiDialogContent, UiTextField } from '#page/kit'
import { useUnlocked } from './unlocked'

const form = 'team-shutdown'
const titleId = 'team-shutdown-title'
/**
 * Whether the dialog is open is itself a field of this form, so clearing the form is what closes
 * it.
 */
const close: AppEvent = event('clear-form', { form })

/**
 * Partial because the form is filled step by step, and before opening there may be no state at
 * all.
 */
type Shutdown = Partial<Forms[typeof form]>

/**
 * A translation key with its English text, in the order in which translate takes them, so that a
 * pair can be spread into the call.
 */
type Said = readonly [key: string, text: string]

/** What is lost, for one and for several. */
const losses = {
  deleted: [
    ['teams.account-deleted', 'owned account will be deleted.'],
    ['teams.accounts-deleted', 'owned accounts will be deleted.'],
  ],
  released: [
    ['teams.account-released', 'owned account will be released.'],
    ['teams.accounts-released', 'owned accounts will be released.'],
  ],
  memberships: [
    ['teams.membership-removed', 'team membership will be removed, including team-granted access and features.'],
    ['teams.memberships-removed', 'team memberships will be removed, including team-granted access and features.'],
  ],
  scripts: [
    ['teams.script-deleted', 'owned script will be deleted (%1 shared with collaborators).'],
    ['teams.scripts-deleted', 'owned scripts will be deleted (%1 shared with collaborators).'],
  ],
} satisfies Record<string, readonly [one: Said, several: Said]>

/**
 * Turns the counts of the preview into sentences and adds the final warning. Without a preview it
 * renders nothing, so missing counts are never shown as zeros.
 */
const Losses = ({ translate, mode, preview }: Shutdown & { translate: ViewContext['translate'] }) => {
  if (!preview) return null
  const { accounts, memberships, scripts, sharedScripts } = preview
  // The mode decides what becomes of the accounts, and scripts are listed only for 'delete'. Three
  // accounts and two memberships in release mode give two lines, with 'released' before
  // 'memberships'.
  const lost: (readonly [count: number, what: keyof typeof losses])[] = [
    [accounts, mode === 'delete' ? 'deleted' : 'released'],
    [memberships, 'memberships'],
    ...(mode === 'delete' ? [[scripts, 'scripts'] as const] : []),
  ]
  // Exactly 1 takes the first text and any other count the second, so 0 reads as a plural. The
  // number of shared scripts is passed for every line, but only the script texts have a %1 to put
  // it in.
  return (
    <>
      <ul className="tw:flex tw:flex-col tw:gap-2">
        {lost.map(([count, what]) => (
          <li key={what} className="tw:grid tw:grid-cols-[minmax(1.5rem,auto)_1fr] tw:gap-2">
            <b className="tw:text-right tw:font-semibold tw:tabular-nums">{count}</b>
            <span className="tw:text-muted-foreground">
              {translate(...losses[what][count === 1 ? 0 : 1], [sharedScripts])}
            </span>
          </li>
        ))}
      </ul>
      <p className="tw:font-semibold">{translate('teams.final', 'This cannot be undone.')}</p>
    </>
  )
}

const Shutdown = view('teams/shutdown', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const shutdown = (subscribe('form-state', form) ?? {}) as Shutdown
  // These defaults hold until the form is filled. The mode falls back to 'release', so the texts
  // for deletion appear only if that was chosen.
  const { teamId = '', mode = 'release', preview, confirmation = '', error } = shutdown
  const submitting = subscribe('request-state', 'shut-down-team')?.loading === true
  const loading = subscribe('request-state', 'team-shutdown-preview')?.loading === true
  const unlocked = useUnlocked(context)
  // The phrase is 'delete accounts' or 'release accounts' and isn't translated, whatever the
  // language of the page.
  const phrase = `${mode} accounts`
  // The comparison is exact: 'Delete accounts' or a trailing space doesn't pass. Being unlocked is
  // a separate condition, so a correct phrase alone isn't enough.
  const ready = !submitting && unlocked && confirmation === phrase
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    // The mode sent is the one the phrase was built from, so what was typed and what is requested
    // agree.
    if (ready) dispatch(event('shut-down-team', { teamId, mode }))
  }
  // The second button follows the preview: there is none during loading, Retry if loading ended
  // without a result, and the confirming button once the counts are known. During submission ready
  // is false, so the disabled condition leaves that case out and the button shows its loading
  // state instead.
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={titleId}
        title={
          mode === 'delete'
            ? translate('teams.shutdown-delete', 'Delete owned accounts and team?')
            : translate('teams.shutdown-release', 'Release owned accounts and delete team?')
        }
        aria-busy={loading || submitting}
        bodyClassName="tw:flex tw:flex-col tw:gap-3"
        buttons={[
          { label: translate('teams.back', 'Back'), disabled: submitting, event: close },
          preview
            ? {
                variant: mode === 'delete' ? 'destructive' : 'primary',
                submit: true,
                label:
                  mode === 'delete'
                    ? translate('teams.shutdown-delete-ok', 'Delete accounts and team')
                    : translate('teams.shutdown-release-ok', 'Release accounts and delete team'),
                disabled: !ready && !submitting,
                loading: submitting,
              }
            : !loading && { label: translate('teams.retry', 'Retry'), event: event('team-shutdown-preview') },
        ]}
      >
        <FieldError>{error}</FieldError>
        {!preview && loading && (
          <p role="status" className="tw:flex tw:items-center tw:gap-2">
            <LoadingDots size={16} />
            {translate('teams.checking', 'Checking accounts…')}
          </p>
        )}
        {preview && (
          <>
            <Losses {...shutdown} mode={mode} translate={translate} />
            <UiTextField
              id="team-shutdown-confirmation"
              autoFocus
              autoComplete="off"
              spellCheck={false}
              disabled={submitting}
              label={
                <>
                  {translate('teams.type', 'Type')}
                  <code className="tw:written tw:rounded-sm tw:bg-light-ui-off tw:px-1.5 tw:text-sm">{phrase}</code>
                  {translate('teams.to-confirm', 'to confirm')}
                </>
              }
              value={confirmation}
              onChange={(value) =>
                dispatch(event('set-form-field', { form, field: 'confirmation', value } as ParamsOf<'set-form-field'>))
              }
            />
            {!unlocked && <p role="status">{translate('teams.unlock-first', 'Unlock before confirming.')}</p>}
          </>
        )}
      </UiDialogContent>
    </form>
  )
})

/** What will be lost with a team, and the words that confirm it. */
export const TeamShutdownDialog = view('teams/team-shutdown-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'open') === true}
    closeEvent={subscribe('request-state', 'shut-down-team')?.loading ? undefined : close}
    aria-labelledby={titleId}
  >
    <Shutdown />
  </ModalHost>
))
