import { useLayoutEffect, useRef } from 'react'
import { type AppEvent, event, setting, view } from '#page/core'
import { cn, UiKitButton, useClock } from '#page/kit'
import { useReturnToText } from '../workspace'
import { clockText } from './clock-text'
import { useFreshMonth } from './fresh-month'
import { MonthProgress } from './month/card'
import { Reminders } from './reminders'
import { secondsLeft, shortSprints, sprintKey } from './sprints'
import { Streaks } from './streaks'

const wordOptions = [100, 250, 500, 1000]
const minuteOptions = [10, 25, 60, 90, 120]

const row = 'tw:flex tw:h-8 tw:items-center tw:font-medium'

const Amount = view<{ amount: number; chosen: boolean; event: AppEvent }>('goals/amount', (props, { dispatch }) => (
  <button
    type="button"
    aria-pressed={props.chosen}
    className={cn(
      'tw:h-7 tw:min-w-9 tw:rounded-md tw:px-1.5 tw:text-center tw:font-medium tw:text-muted-foreground tw:tabular-nums tw:last:-mr-1.5 tw:hover:tint',
      props.chosen && 'tw:bg-primary-wash tw:text-primary-text',
    )}
    // Whoever starts a sprint goes on writing.
    onMouseDown={(press) => press.preventDefault()}
    onClick={() => dispatch(props.event)}
  >
    {props.amount}
  </button>
))

const SprintChoice = view('goals/sprint-choice', (_props, { subscribe, translate }) => {
  const now = useClock()
  const sprint = subscribe('sprint')
  const byTime = sprint !== undefined && sprint.target === undefined
  const isTrial = subscribe('ui-flag-open?', shortSprints) === true
  return (
    <section className="tw:px-4 tw:py-2">
      <div id="target-goals">
        <div className={row}>
          <span className="tw:mr-auto">{translate('goals.words', 'Words')}</span>
          {[...(isTrial ? [3] : []), ...wordOptions].map((words) => (
            <Amount
              key={words}
              amount={words}
              chosen={sprint?.target === words}
              event={event('start-sprint', { words })}
            />
          ))}
        </div>
        <div className={row}>
          <span className="tw:mr-auto">{translate('goals.minutes', 'Minutes')}</span>
          {[...(isTrial ? [0.05] : []), ...minuteOptions].map((minutes) => (
            <Amount
              key={minutes}
              amount={minutes}
              chosen={byTime && sprint.length === 60 * minutes}
              event={event('start-sprint', { seconds: 60 * minutes, remember: true })}
            />
          ))}
        </div>
      </div>
      <div className={cn(row, 'tw:tabular-nums')}>
        <span className="tw:mr-auto">{sprint && (byTime ? clockText(secondsLeft(sprint, now)) : sprint.words)}</span>
        <UiKitButton
          variant="quiet"
          size="sm"
          keepFocus
          icon="phosphor/coffee"
          label={translate('goals.take-break', 'Take a break')}
          disabled={!byTime}
          event={event('take-a-break')}
        />
        <UiKitButton
          id="target-stop-button"
          variant="quiet"
          size="sm"
          keepFocus
          icon="phosphor/stop"
          label={translate('goals.stop', 'Stop')}
          disabled={!sprint}
          className="tw:-mr-1.5"
          event={event('stop-sprint')}
        />
      </div>
    </section>
  )
})

/** Where the open script is that of the writer's month. */
const OpenMonth = view('goals/open-month', (_props, { subscribe }) => {
  const scriptId = subscribe('current-script-id')
  return scriptId !== undefined && scriptId === subscribe('user-setting', setting('goals', 'monthScriptId')) ? (
    <section className="tw:px-4 tw:py-3">
      <MonthProgress inDocument />
    </section>
  ) : null
})

/** A run of writing, the days on which one wrote, and those on which one wants to. */
export const GoalsPanel = view('goals/panel', (_props, { subscribe, dispatch }) => {
  const isOpen = subscribe('ui-flag-open?', sprintKey) === true
  const panel = useRef<HTMLDivElement>(null)
  useFreshMonth(dispatch)
  useReturnToText()
  // What is typed while it fades away is for the text already.
  useLayoutEffect(() => {
    if (!isOpen && panel.current?.contains(document.activeElement)) dispatch(event('return-to-text'))
  }, [isOpen])
  return (
    <div ref={panel} className="tw:w-85 tw:max-w-full tw:*:not-first:border-t tw:*:border-border">
      <SprintChoice />
      <OpenMonth />
      <Streaks />
      <div className="tw:px-4 tw:pt-3 tw:pb-4">
        <Reminders />
      </div>
    </div>
  )
})
