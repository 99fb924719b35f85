import type { AppEvent, Dispatch } from '#page/core'

/** One event or several, in order. */
export type Events = AppEvent | readonly AppEvent[]

/** What pressing something does: events, a function, or the function and then the events. */
export interface Action<E = unknown> {
  event?: Events | undefined
  onClick?: ((event: E) => void) | undefined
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
