/*
 * Merges the handlers of five modules into the one map that the feature loads later; a repeated
 * key would replace the earlier handler.
 */
import { events as exportEvents } from './export'
import { events as intakeEvents } from './file-intake'
import { events as leftOutEvents } from './left-out'
import { events as presetEvents } from './presets'
import { events as reImportEvents } from './re-import'

export const events = { ...exportEvents, ...intakeEvents, ...leftOutEvents, ...presetEvents, ...reImportEvents }
