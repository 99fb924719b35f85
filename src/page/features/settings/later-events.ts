/*
 * Joins the handlers that load apart from the feature; should two modules share an event name, the
 * later spread wins.
 */
import { events as autoAdjust } from './auto-adjust/events'
import { events as titleImage } from './document/title-image'
import { events as elements } from './elements/events'
import { events as numbering } from './numbers/numbering'
import { events as zoom } from './preferences/zoom'
import { events as sluglineColors } from './slugline-colors/events'

export const events = { ...autoAdjust, ...titleImage, ...elements, ...numbering, ...sluglineColors, ...zoom }
