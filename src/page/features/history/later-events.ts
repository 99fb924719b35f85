/*
 * Merges the event handlers that the feature loads through laterEvents; for a repeated key the
 * later spread wins.
 */
import { events as dialogEvents } from './dialog/events'
import { events as playbackEvents } from './playback/events'
import { events as orderEvents } from './revision-order'
import { events as loadingEvents } from './view/loading'

export const events = { ...dialogEvents, ...playbackEvents, ...orderEvents, ...loadingEvents }
