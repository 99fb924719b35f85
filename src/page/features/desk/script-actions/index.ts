import * as archive from './archive'
import * as changeScript from './change-script'
import * as deleteScript from './delete'
import * as moveToProject from './move-to-project'
import * as openAndExport from './open-and-export'
import * as pin from './pin'
import * as rename from './rename'
import * as update from './update'

/** What can be done with a script that exists. */
export const events = {
  ...changeScript.events,
  ...update.events,
  ...rename.events,
  ...pin.events,
  ...moveToProject.events,
  ...archive.events,
  ...deleteScript.events,
  ...openAndExport.events,
}
