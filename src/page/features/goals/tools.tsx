import { useEffect, useState } from 'react'
import { event, type Subscribe, view } from '#page/core'
import { cn, lazyPart, UiKitButton, UiPopoverToggle, useClock } from '#page/kit'
import { clockText } from './clock-text'
import { secondsLeft, sprintKey } from './sprints'

const GoalsPanel = lazyPart(async () => (await import('./panel')).GoalsPanel)

/** What was typed last hides it, the pointer brings it back. */
function useHiddenByTyping(): boolean {
  const [isHidden, setHidden] = useState(false)
  useEffect(() => {
    const hide = ({ key }: KeyboardEvent) => key.length === 1 && setHidden(true)
    const show = () => setHidden(false)
    window.addEventListener('keydown', hide, { capture: true })
    window.addEventListener('pointermove', show, { capture: true })
    return () => {
      window.removeEventListener('keydown', hide, { capture: true })
      window.removeEventListener('pointermove', show, { capture: true })
    }
  }, [])
  return isHidden
}

const TimeLeft = view('goals/time-left', (_props, { subscribe }) => {
  const now = useClock()
  const sprint = subscribe('sprint')
  return sprint && clockText(secondsLeft(sprint, now))
})

/** As wide as the clock, and a little air. */
const leastRoom = 56

/** The sheet leaves room beside it; in the quiet there is no other place. */
export const hasRoomBeside = (subscribe: Subscribe): boolean =>
  subscribe('focus-mode?') || (subscribe('left-space')?.width ?? leastRoom) >= leastRoom

const SprintButton = view('goals/sprint-button', (_props, { subscribe, translate }) => {
  const sprint = subscribe('sprint')
  const isOpen = subscribe('ui-flag-open?', sprintKey) === true
  const name = translate('goals.sprint', 'Sprint timer')
  if (sprint?.break)
    return (
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/play"
        tooltip={translate('goals.resume', 'Continue writing')}
        event={event('continue-writing')}
      />
    )
  const counts = sprint && !isOpen
  return (
    <UiPopoverToggle
      flagKey={sprintKey}
      side={hasRoomBeside(subscribe) ? 'top' : 'bottom'}
      align="start"
      sideOffset={8}
      keepFocus
      aria-label={name}
      trigger={
        <UiKitButton
          id="sprint-button"
          variant="quiet"
          size="sm"
          keepFocus
          pressed={isOpen}
          {...(counts
            ? {
                label: (
                  <>
                    <span className="tw:sr-only">{name} </span>
                    {sprint.target === undefined ? <TimeLeft /> : sprint.words}
                  </>
                ),
                className: 'tw:tabular-nums',
              }
            : { icon: 'phosphor/timer', ...(isOpen ? { 'aria-label': name } : { tooltip: name }) })}
        />
      }
      content={<GoalsPanel />}
    />
  )
})

/** Beside the page's lower edge, or above the page: the sprint, and the way into the quiet and out of it. */
export const GoalTools = view('goals/tools', (_props, { subscribe, translate }) => {
  const inFocus = subscribe('focus-mode?')
  const isHidden = useHiddenByTyping() && inFocus
  return (
    <div
      className={cn(
        'tw:pointer-events-auto tw:gap-1 tw:transition-opacity tw:duration-300',
        hasRoomBeside(subscribe) ? 'tw:grid tw:justify-items-start' : 'tw:flex',
        isHidden && 'tw:opacity-0',
        // The text has hardly a margin there.
        inFocus && subscribe('narrow-window?') && 'tw:rounded-md tw:bg-page',
      )}
    >
      <SprintButton />
      <UiKitButton
        id="focus-mode-btn"
        variant="quiet"
        size="sm"
        keepFocus
        icon={inFocus ? 'phosphor/arrows-out-cardinal' : 'phosphor/arrows-in-cardinal'}
        tooltip={inFocus ? translate('goals.exit-focus', 'Exit focus mode') : translate('goals.focus', 'Focus mode')}
        event={event('set-focus-mode', {})}
      />
    </div>
  )
})
