/*
 * Shows where the tried answers lead, without sending anything to be saved. It runs them through
 * the workflow of the current edition and prints the answers and the data of the exit as JSON; the
 * button starts another try.
 */
import { nextStep } from '#domain/onboarding'
import { event, view } from '#page/core'
import { SessionPage } from '#page/features/account'
import { UiKitButton } from '#page/kit'
import { welcomeWorkflows } from '../questions'

const Facts = ({ title, facts }: { title: string; facts: unknown }) => (
  <section>
    <h2 className="tw:font-medium">{title}</h2>
    <pre className="tw:written tw:overflow-x-auto tw:text-xs">{JSON.stringify(facts, null, 2)}</pre>
  </section>
)

/** What the questions would have come to. */
export const Preview = view('onboarding/preview', (_props, { subscribe, translate }) => {
  const answers = subscribe('welcome-state')?.tried ?? {}
  // `next` carries a `result` only in some cases; otherwise the second block shows an empty
  // object.
  const next = nextStep(welcomeWorkflows[subscribe('app-id')], answers)
  return (
    <SessionPage title={translate('welcome.preview', 'Welcome preview summary')}>
      <p className="tw:text-muted-foreground">
        {translate('welcome.preview-text', 'Preview results only. Settings are not saved.')}
      </p>
      <Facts title={translate('welcome.preview-answers', 'All persisted data')} facts={answers} />
      <Facts title={translate('welcome.preview-exit', 'Extra exit data')} facts={'result' in next ? next.result : {}} />
      <UiKitButton label={translate('welcome.restart', 'Restart')} event={event('try-welcome-questions')} />
    </SessionPage>
  )
})
