/*
 * Joins both sets of picture handlers for one deferred import.
 */
import * as adding from './events'
import * as pastedImages from './pasted-images'

export const events = { ...adding.events, ...pastedImages.events }
