/*
 * Joins both event tables, so that a single import loads them.
 */
import { events as stash } from './events'
import { events as omittedScenes } from './omitted-scenes'

export const events = { ...stash, ...omittedScenes }
