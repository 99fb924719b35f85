/*
 * Joins the handlers for selections and sources into one lazily loaded set.
 */
import { events as selectionEvents } from './selection'
import { events as sourceEvents } from './sources'

export const events = { ...selectionEvents, ...sourceEvents }
