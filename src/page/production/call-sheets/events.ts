import * as pictures from './pictures'
import * as templates from './templates'
import * as work from './work'

export const events = { ...templates.events, ...work.events, ...pictures.events }
