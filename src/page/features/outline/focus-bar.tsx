import type { Id } from '#domain/ids'
import { event, type Subscribe, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Shorter ones end in sight of the sign above them. */
const longEnough = 30

/** The script shows the pages of one beat, and they are long enough to end far from where they begin. */
export const isLongFocus = (subscribe: Subscribe): boolean => {
  const beatId = subscribe('focused-beat-id')
  return beatId !== undefined && subscribe('section-lines', beatId) > longEnough
}

const BesideBeat = view<{ beatId: Id | undefined; side: 'before' | 'after' }>(
  'outline/beside-beat',
  ({ beatId, side }, { subscribe, translate }) => {
    if (!beatId) return <span />
    const title = subscribe('paragraph-text', beatId, 'title')?.text.trim()
    const isNext = side === 'after'
    return (
      <UiKitButton
        variant="quiet"
        size="sm"
        className={
          isNext ? 'tw:written tw:max-w-full tw:justify-self-end' : 'tw:written tw:max-w-full tw:justify-self-start'
        }
        icon={isNext ? 'phosphor/arrow-down' : 'phosphor/arrow-up'}
        tooltip={{
          label: isNext
            ? translate('outline.next', 'Focus script on the next beat')
            : translate('outline.previous', 'Focus script on the previous beat'),
          side: 'top',
        }}
        label={title || translate('editor.untitled', 'Untitled')}
        event={event('focus-beat-section', { beatId })}
      />
    )
  },
)

/** Under the pages of one beat: the beats around it, and the way back to all of the script. */
export const BeatFocusBar = view('outline/beat-focus-bar', (_props, { subscribe, translate }) => {
  const beats = subscribe('beats-in-script')
  const place = beats.indexOf(subscribe('focused-beat-id') ?? '')
  return (
    <nav
      aria-label={translate('outline.focused', 'Beat in focus')}
      className="tw:grid tw:grid-cols-[minmax(0,1fr)_auto_minmax(0,1fr)] tw:items-center tw:gap-2 tw:px-4 tw:pb-20"
    >
      <BesideBeat beatId={beats[place - 1]} side="before" />
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('outline.whole-script', 'Show whole script')}
        event={event('focus-beat-section', {})}
      />
      <BesideBeat beatId={beats[place + 1]} side="after" />
    </nav>
  )
})
