import { events as elementEvents } from './elements/events'
import { events as seriesEvents } from './series-scripts'

export const events = { ...elementEvents, ...seriesEvents }
