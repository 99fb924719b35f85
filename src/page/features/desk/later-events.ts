import { events as folderEvents } from './folders/events'
import { events as newScriptEvents } from './new-script/events'
import { events as projectEvents } from './projects/events'
import { events as projectSettingsEvents } from './projects/settings/events'
import { events as scriptEvents } from './script-actions'
import { events as statusEvents } from './status/events'
import { events as statusListEvents } from './status/lists'

export const events = {
  ...folderEvents,
  ...newScriptEvents,
  ...projectEvents,
  ...projectSettingsEvents,
  ...scriptEvents,
  ...statusEvents,
  ...statusListEvents,
}
