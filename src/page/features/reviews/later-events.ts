/*
 * Merges both event maps for one import; on equal names, request wins.
 */
import { events as reading } from './reading-events'
import { events as request } from './request'

export const events = { ...reading, ...request }
