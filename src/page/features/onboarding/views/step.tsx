import type { ReactNode } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { SessionPage } from '#page/features/account'
import { UiKitButton } from '#page/kit'
import { welcomeSteps } from '../types'
import { welcomeStep } from '../where'

interface StepProps {
  title: string
  /** What follows when the step is left for later; the desk unless said otherwise. */
  skipEvent?: AppEvent
  children: ReactNode
}

/** Whose account it is: a link may come from somebody else, who would read what is written there. */
export const Address = ({ email }: { email: string }) => (
  <p className="tw:text-xl tw:font-semibold tw:break-words">{email}</p>
)

/** The frame of every question to a new writer. All but one can be left for later: without a password nobody comes back. */
export const Step = view<StepProps>('onboarding/step', ({ title, skipEvent, children }, context) => {
  const { subscribe, translate } = context
  const step = welcomeStep(subscribe)
  const place = step === 'invite' || step === 'preview' ? welcomeSteps.length : welcomeSteps.indexOf(step) + 1
  return (
    <SessionPage
      title={title}
      edge={
        <div
          role="progressbar"
          aria-label={translate('welcome.progress', 'Setting up')}
          aria-valuemin={0}
          aria-valuemax={welcomeSteps.length}
          aria-valuenow={place}
          className="tw:absolute tw:inset-x-0 tw:top-0 tw:h-1 tw:overflow-hidden tw:rounded-t-sheet tw:bg-ui-off"
        >
          <div
            className="tw:h-full tw:bg-mark tw:transition-[width] tw:duration-300"
            style={{ width: `${(100 * place) / (welcomeSteps.length + 1)}%` }}
          />
        </div>
      }
    >
      {children}
      {subscribe('current-account') && step !== 'name' && (
        <UiKitButton
          variant="link"
          className="tw:self-start"
          label={translate('welcome.skip', 'Skip for now')}
          event={skipEvent ?? event('finish-onboarding', { toDesk: true })}
        />
      )}
    </SessionPage>
  )
})
