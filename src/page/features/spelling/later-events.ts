/*
 * Joins both sets of handlers, so one import loads them together.
 */
import { events as checking } from './checking'
import { events as walk } from './walk'

export const events = { ...checking, ...walk }
