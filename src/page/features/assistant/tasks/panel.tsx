/*
 * Draws the tasks panel: a header with earlier tasks, the conversation of the chosen one, and the
 * field for asking. The chosen session comes from the shared UI state and is looked up among the
 * document's tasks; if it is not found, the panel shows an empty new task. Sending and stopping go
 * through events, and the answers come back as changed tasks, which redraw the conversation.
 * Whether a step is running is judged by the time, not only by its record.
 */
import { useEffect, useRef } from 'react'
import { type AiTask, isRunning, stepsOf } from '#domain/assistant'
import type { RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiDropdown, UiKitButton, useClock } from '#page/kit'
import { RequestComposer } from '../../comments'
import { placesOf } from './places'
import { Step } from './steps'

const Conversation = view<{ task: AiTask }>('assistant/conversation', ({ task }, { translate }) => {
  const end = useRef<HTMLDivElement>(null)
  // Time alone can turn a step from running into failed, so the steps are judged anew every five
  // seconds.
  const now = useClock(5000)
  // Runs whenever the task changes, so new steps come into view. With 'nearest' nothing moves if
  // the end is already visible. `void` keeps the effect from returning a value, which React would
  // take for a cleanup.
  useEffect(() => void end.current?.scrollIntoView({ block: 'nearest' }), [task])
  const steps = stepsOf(task)
  const last = steps.at(-1)?.[1]
  // A last step has failed if it carries an error, or if it has no end and yet no longer counts as
  // running.
  const cameToNothing = last && (last.error || (last.until === undefined && !isRunning(last, now)))
  // Looks back for the latest request, because the failed step is usually the answer to it. Asking
  // again repeats its text along with its quote and checks.
  const again = cameToNothing ? steps.findLast(([, { kind }]) => kind === 'request')?.[1] : undefined
  return (
    <div role="log" className="tw:grid tw:gap-2 tw:pb-4">
      {steps.map(([id, step]) => (
        <Step key={id} step={step} now={now} />
      ))}
      {again?.content && (
        <UiKitButton
          variant="outline"
          size="sm"
          className="tw:justify-self-start"
          label={translate('assistant.again', 'Ask again')}
          event={event('send-task-command', {
            command: again.content,
            ...(again.quote && { quote: again.quote }),
            ...(again.checks && { checks: [...again.checks] }),
          })}
        />
      )}
      <div ref={end} />
    </div>
  )
})

/**
 * `running` is the id of the task at work. While it is set, the stop button takes the place of the
 * one for asking.
 */
const Prompt = view<{ running?: Id }>('assistant/prompt', ({ running }, context) => {
  const { subscribe, dispatch, translate } = context
  const { busy = false } = subscribe('ai-tasks-ui') ?? {}
  const value = subscribe('ui-value', 'task-request') as RichText | undefined
  // The empty wish makes the handler read the text under 'task-request', the same key that the
  // field writes to.
  const send = () => dispatch(event('send-task-command', {}))
  return (
    <div className="tw:pt-3 tw:pr-5 tw:pb-4 tw:pl-9">
      <RequestComposer
        id="task-request"
        value={value}
        placeholder={translate('assistant.ask-about', 'Ask about your text')}
        places={placesOf(context)}
        onChange={(text) => dispatch(event('set-ui-value', { key: 'task-request', value: text }))}
        onSubmit={send}
      >
        <div className="tw:flex tw:justify-end">
          {running ? (
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('assistant.stop', 'Stop')}
              event={event('stop-ai-task', { taskId: running })}
            />
          ) : (
            <UiKitButton
              size="sm"
              label={translate('assistant.ask', 'Ask')}
              shortcut={{ mod: true, key: 'Enter' }}
              loading={busy}
              onClick={send}
            />
          )}
        </div>
      </RequestComposer>
    </div>
  )
})

/** What was asked, what becomes of it, and where one asks. */
export const TasksPanel = view('assistant/tasks-panel', (_props, { subscribe, dispatch, translate }) => {
  const tasks = subscribe('ai-tasks')
  // The fallback has no `sessionId` key, which the effect below takes as nothing chosen yet.
  const shown = subscribe('ai-tasks-ui') ?? {}
  const { sessionId } = shown
  // Runs once, when the panel is mounted, so a task that starts later does not pull the reader
  // away.
  useEffect(() => {
    // Whoever comes back in the middle of an answer reads on.
    const goesOn = tasks.find(([, each]) => stepsOf(each).some(([, step]) => isRunning(step, Date.now())))
    // Tests for the key, not its value: after 'new-task' the key is there with undefined, and the
    // panel stays on the empty task even if another one is running.
    if (!('sessionId' in shown) && goesOn) dispatch(event('task-session-selected', { sessionId: goesOn[0] }))
  }, [])
  // The session may belong to a document that is no longer open. The empty pair then leaves both
  // names undefined.
  const [id, task] = tasks.find(([each]) => each === sessionId) ?? []
  const isBusy = task && stepsOf(task).some(([, step]) => isRunning(step, Date.now()))
  const newTask = translate('assistant.new-task', 'New task')
  // With no task shown, `id` is undefined and the menu lists all of them.
  const earlier = tasks.filter(([each]) => each !== id)
  return (
    <div className="tw:-mt-3 tw:flex tw:h-[calc(100%+12px)] tw:flex-col">
      <header className="tw:flex tw:h-11 tw:shrink-0 tw:items-center tw:gap-1 tw:pr-5 tw:pl-12">
        <h2 className="tw:min-w-0 tw:flex-1 tw:truncate tw:font-semibold">{task?.label ?? newTask}</h2>
        {earlier.length > 0 && (
          <UiDropdown
            icon="phosphor/clock-counter-clockwise"
            tooltip={translate('assistant.earlier', 'Earlier tasks')}
            items={earlier.map(([key, { label }]) => ({
              key,
              label,
              written: true,
              event: event('task-session-selected', { sessionId: key }),
            }))}
          />
        )}
        <UiKitButton variant="quiet" size="sm" icon="phosphor/plus" tooltip={newTask} event={event('new-task')} />
      </header>
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pr-5 tw:pl-12">
        {task ? (
          <Conversation task={task} />
        ) : (
          <p className="tw:text-faint-foreground tw:text-pretty">
            {translate(
              'assistant.naming',
              'Ask for ideas, answers or changes. With “/” you name the scene, the note or the beat that you mean.',
            )}
          </p>
        )}
      </div>
      <Prompt running={isBusy ? id : undefined} />
    </div>
  )
})
