/*
 * Joins the events of the review's three modules into one map.
 */
import { events as applying } from './applying'
import { events as deciding } from './deciding'
import { events as opening } from './opening'

export const events = { ...applying, ...deciding, ...opening }
