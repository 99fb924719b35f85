/*
 * Joins the events loaded on demand; a repeated name would take the later entry.
 */
import { events as revert } from './revert'
import { events as revisedMarks } from './revised-marks'
import { events as stepping } from './stepping'
import { events as trackingChoice } from './tracking-choice'

export const events = { ...revert, ...revisedMarks, ...stepping, ...trackingChoice }
