/*
 * Shows a small button with a progress ring for each task that is editing a copy. A click only
 * says that work is going on; with Alt held it stops the task.
 */
import { isRunning, stepsOf } from '#domain/assistant'
import { event, view } from '#page/core'
import { UiKitButton, UiProgressRing, useClock } from '#page/kit'

/** Copies that the assistant is at work on, and how far it is with each. */
export const CopiesUnderWay = view('assistant/copies-under-way', (_props, { subscribe, dispatch, translate }) => {
  // The clock redraws this every five seconds, so a step that no longer counts as running
  // disappears even when no new data arrives.
  const now = useClock(5000)
  const copies = subscribe('ai-tasks').flatMap(([id, task]) => {
    // Steps come as pairs of id and step, hence the [1]. A task without a running edit gives an
    // empty list, which flatMap drops. Of several such steps the first is shown.
    const step = stepsOf(task).find(([, each]) => each.kind === 'edits' && isRunning(each, now))?.[1]
    return step ? [{ id, label: step.copyName ?? task.label, progress: step.progress }] : []
  })
  const text = translate('assistant.in-progress', 'Work in progress...')
  // With 3 of 12 done the ring is a quarter full; before any progress is reported it stays at 0.
  return copies.map(({ id, label, progress }) => (
    <UiKitButton
      key={id}
      variant="quiet"
      size="sm"
      className="tw:max-w-32 tw:min-w-14 tw:shrink tw:text-xs"
      tooltip={{ label: <span className="tw:written">{label}</span>, side: 'bottom' }}
      label={
        <span className="tw:flex tw:items-center tw:gap-1.5">
          <UiProgressRing radius={8} strokeWidth={2} noLabel fraction={progress ? progress.done / progress.of : 0} />
          <span className="tw:written tw:truncate">{label}</span>
        </span>
      }
      onClick={({ altKey }) =>
        dispatch(
          altKey
            ? event('stop-ai-task', { taskId: id })
            : event('add-toast', { text, icon: 'phosphor/magic-wand', bubble: true, duration: 3000 }),
        )
      }
    />
  ))
})
