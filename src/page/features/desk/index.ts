import { defineFeature } from '#page/core'
import { deskCommands } from './commands'
import { events as deskEvents } from './events'
import { NewScriptDialog } from './new-script/dialog'
import { events as newScriptEvents } from './new-script/events'
import { TemplateDataDialog } from './new-script/template-data-dialog'
import { events as projectEvents } from './projects/events'
import { ProjectsPage } from './projects/projects-page'
import './projects/types'
import { enterDesk, enterProjectFolder, enterQuickCreate, leaveDesk } from './routes'
import { events as scriptEvents } from './script-actions'
import { DeleteScriptDialog } from './script-actions/delete-dialog'
import { deskOnline } from './script-actions/offline-desk'
import { ScriptsPage } from './scripts-page/scripts-page'
import { events as statusEvents } from './status/events'
import { subscriptions } from './subscriptions'
import { Dashboard } from './views/dashboard'
import { DeskScreen } from './views/desk-screen'

/** The home screen: every script that the writer can open, and what can be done with them. */
export const desk = defineFeature({
  name: 'desk',
  events: { ...deskEvents, ...newScriptEvents, ...scriptEvents, ...projectEvents, ...statusEvents },
  subscriptions,
  enterTopic: { desk: enterDesk, 'desk/project-folder': enterProjectFolder, 'quick-create': enterQuickCreate },
  leaveTopic: { desk: leaveDesk, 'desk/project-folder': leaveDesk, 'quick-create': leaveDesk },
  screens: { desk: DeskScreen, 'desk/project-folder': DeskScreen, 'quick-create': DeskScreen },
  topicOnline: { desk: deskOnline, 'desk/project-folder': deskOnline },
  pathWatchers: { 'desk-records': { paths: [['deskData']], event: ['look-for-desk-records'] } },
  // A file may hold a whole script.
  sensitiveEvents: { 'create-or-import-script': true },
  overlays: {
    'new-script': NewScriptDialog,
    'template-data': TemplateDataDialog,
    'delete-script': DeleteScriptDialog,
  },
  commands: { desk: deskCommands },
  deskPages: { dashboard: Dashboard, documents: ScriptsPage, starred: ScriptsPage, projects: ProjectsPage },
})
