/*
 * Shows the question that `welcomeQuestion` finds to be next, with a row for each option. A press
 * sends the question's id and the chosen value at once, with no submit button.
 */
import { event, view } from '#page/core'
import { UiPressable } from '#page/kit'
import { welcomeQuestion } from '../where'
import { AnswerWords, answerLook, Onwards } from './answer'
import { Step } from './step'

/** A question with a few answers; the chosen one leads on at once. */
export const QuestionStep = view('onboarding/question-step', (_props, { subscribe, translate }) => {
  const next = welcomeQuestion(subscribe)
  // There may be no question to show, and then nothing is rendered.
  if (!next) return null
  const { id, question } = next
  const [firstName = ''] = (subscribe('current-account')?.name ?? '').split(' ')
  // Without a name "What brings you here, %1?" would become "What brings you here, ?"; the
  // replacement takes out the stray comma and leaves "What brings you here?".
  return (
    <Step title={translate(`welcome.${id}`, question.title, [firstName]).replace(/,\s*\?$/, '?')}>
      <div className="tw:flex tw:flex-col tw:gap-2">
        {question.options.map(({ value, icon, label, hint }) => (
          <UiPressable
            key={value}
            className={`${answerLook} tw:hover:tint`}
            event={event('answer-welcome-question', { id, value })}
          >
            <AnswerWords
              icon={icon}
              label={translate(`welcome.${id}-${value}`, label)}
              hint={translate(`welcome.${id}-${value}-hint`, hint)}
            />
            <Onwards />
          </UiPressable>
        ))}
      </div>
    </Step>
  )
})
