/*
 * Lets an account choose its mail, with a switch for each kind and one button that turns off all
 * newsletters. The kinds fall into two groups: those about one's own writing stand above the
 * button, the newsletters below it. A switch sends just its own change, which the state takes over
 * at once, while the button waits for the answer and then fetches the preferences again.
 * Educational accounts keep the first group and see a note in place of the second.
 */
import { event, view } from '#page/core'
import { SettingsRow, SwitchRow, UiKitButton, UiOneTimeTip } from '#page/kit'
import { mailKinds, newsletterKinds } from '#protocol'
import { WritingSchedule } from '../../goals'

/**
 * Derived from the protocol's list, so the kinds exist in one place.
 */
type MailKind = (typeof mailKinds)[number]

/**
 * English texts, used as the fallback of the translations. As a Record over the kinds, it stops
 * compiling when the protocol gains a kind that has no text here.
 */
const names: Record<MailKind, readonly [label: string, description: string]> = {
  'progress-reports': ['Progress reports', 'Send me progress reports the following day'],
  'writing-reminders': ['Writing reminders', 'A word on the days on which you want to write.'],
  newsletter: ['Newsletter', 'What other writers do and how they do it.'],
  'product-news': ['Product news', 'What is new in the application.'],
  'writing-prompts': ['Writing prompts', 'Something to begin with when there is nothing yet.'],
}

/** About one's own writing; what turns off all newsletters leaves them. */
const writingKinds = mailKinds.filter((kind) => !(newsletterKinds as readonly string[]).includes(kind))

/** Which mail an account gets without asking each time. */
export const MailSettings = view('account/mail-settings', (_props, { subscribe, dispatch, translate }) => {
  // Undefined until the preferences are loaded; that differs from an object in which each kind is
  // off, and the code below keeps the two apart.
  const kinds = subscribe('email-preferences')?.kinds
  const { failed, inFlight } = subscribe('fetch-state', 'email-preferences') ?? {}
  const isEducational = subscribe('current-account')?.educational === true
  const saving = subscribe('request-state', 'turn-off-all-newsletters')?.loading
  // Looks at newsletters alone, so a switched-on progress report does not enable the button if it
  // is not among them. While nothing is loaded this is false and the button stays disabled, yet
  // its label does not claim that all is off.
  const anyOn = newsletterKinds.some((kind) => kinds?.[kind])
  // Draws one group, or nothing as long as the preferences are not loaded. A kind missing from
  // them counts as off. The switches are disabled while all newsletters are being turned off, so
  // that no single change crosses that request.
  const switches = (shown: readonly MailKind[]) =>
    kinds && (
      <section>
        {shown.map((kind) => {
          const [label, description] = names[kind]
          // The prefix is the same in both groups, so the id for writing-prompts is
          // newsletter-writing-prompts wherever it is shown.
          const id = `newsletter-${kind}`
          return (
            <SwitchRow
              key={kind}
              label={translate(`mail.${kind}`, label)}
              description={translate(`mail.${kind}-hint`, description)}
              id={id}
              checked={kinds[kind] === true}
              disabled={saving}
              onChange={(on) => dispatch(event('update-email-preferences', { changes: { [kind]: on } }))}
            />
          )
        })}
      </section>
    )
  // Without loaded preferences either the loading line or the failure with Retry can appear,
  // neither of them for educational accounts. Retry uses email-preferences-saved because that
  // event does nothing but force a new fetch.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <section>
        <h3 className="tw:pb-1 tw:font-semibold">{translate('mail.schedule', 'Writing Schedule')}</h3>
        <WritingSchedule />
      </section>
      {switches(writingKinds)}
      <SettingsRow
        label={translate('mail.title', 'Newsletters & Writing Prompts')}
        {...(!isEducational && {
          description: translate('mail.hint', "Choose which emails you'd like to receive from Velmora."),
        })}
      >
        <UiKitButton
          variant="outline"
          size="sm"
          disabled={!anyOn || isEducational}
          loading={saving}
          label={
            isEducational
              ? translate('mail.none', 'All off')
              : kinds && !anyOn
                ? translate('mail.all-off', 'All turned off')
                : translate('mail.turn-off', 'Turn off all')
          }
          event={event('turn-off-all-newsletters')}
        />
      </SettingsRow>
      {isEducational && (
        <UiOneTimeTip
          title={translate('mail.educational', 'Educational Account')}
          text={translate(
            'mail.educational-text',
            'Newsletter subscriptions are unavailable for classroom and school accounts. You can still use writing reminders and progress reports above.',
          )}
        />
      )}
      {!kinds && inFlight && !isEducational && (
        <p role="status" className="tw:text-faint-foreground">
          {translate('mail.loading', 'Loading email preferences…')}
        </p>
      )}
      {!kinds && failed && !isEducational && (
        <SettingsRow label={translate('mail.failed', "We couldn't load your email preferences.")}>
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('mail.retry', 'Retry')}
            event={event('email-preferences-saved')}
          />
        </SettingsRow>
      )}
      {!isEducational && switches(newsletterKinds)}
    </div>
  )
})
