import { view } from '#page/core'
import { UiIcon, UiPressable } from '#page/kit'
import { Step } from './step'

/** A question with a few answers; the chosen one leads on at once. */
export const QuestionStep = view('editor.components.welcome/question', (_props, { subscribe, translate }) => {
  const next = subscribe('welcome-question')
  if (!next) return null
  const { id, question } = next
  const [firstName = ''] = (subscribe('current-account')?.name ?? '').split(' ')
  return (
    <Step title={translate(`welcome.${id}`, question.title, [firstName]).replace(/,\s*\?$/, '?')}>
      <div className="tw:flex tw:w-130 tw:max-w-[calc(100vw-3rem)] tw:flex-col tw:gap-2">
        {question.options.map(({ value, icon, label, hint }) => (
          <UiPressable
            key={value}
            className="tw:flex tw:w-full tw:items-center tw:gap-4 tw:rounded-md tw:px-4 tw:py-3 tw:text-left tw:inset-ring tw:inset-ring-dark-ui-off tw:hover:tint"
            event={['answer-welcome-question', { id, value }]}
          >
            <UiIcon icon={icon} size={20} className="tw:shrink-0 tw:text-icon" />
            <span className="tw:min-w-0 tw:flex-1">
              <span className="tw:block tw:text-base tw:font-medium">{translate(`welcome.${id}-${value}`, label)}</span>
              <span className="tw:block tw:text-xs tw:text-faint-foreground">
                {translate(`welcome.${id}-${value}-hint`, hint)}
              </span>
            </span>
            <UiIcon icon="phosphor/caret-right" className="tw:shrink-0 tw:text-icon" />
          </UiPressable>
        ))}
      </div>
    </Step>
  )
})
