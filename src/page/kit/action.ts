import { flushSync } from 'react-dom'
import type { AppEvent, Dispatch, System, ViewContext } from '#page/core'
import { isTextPromised, leaveForText } from './keyboard'

/** One event or several, in order. */
export type Events = AppEvent | readonly AppEvent[]

/** What pressing something does: events, a function, or the function and then the events. */
export interface Action<E = unknown> {
  event?: Events
  onClick?: (event: E) => void
}

const isOne = (events: Events): events is AppEvent => typeof events[0] === 'string'

export const dispatchAll = (dispatch: Dispatch, events: Events | undefined): void => {
  if (!events) return
  for (const event of isOne(events) ? [events] : events) dispatch(event)
}

export const run = <E>(dispatch: Dispatch, { event, onClick }: Action<E>, cause: E): void => {
  onClick?.(cause)
  dispatchAll(dispatch, event)
}

/** Does at once what somebody has just asked for, however busy the page is: the next key belongs to what it opens. */
export function answer(system: System): void {
  flushSync(() => system.flush())
  const { coming } = system
  if (!coming || isTextPromised()) return
  const stopAwaiting = leaveForText()
  void coming.then(() => {
    flushSync(() => system.flush())
    stopAwaiting()
  })
}

/** For buttons. */
export const press = <E>({ dispatch, system }: ViewContext, action: Action<E>, cause: E): void => {
  run(dispatch, action, cause)
  answer(system)
}
