import type { AppEvent } from '#page/core'

/** The event with more parameters: how an answer reaches whoever asked. */
export const withParams = ([name, params]: AppEvent, added: object): AppEvent =>
  [name, { ...params, ...added }] as unknown as AppEvent
