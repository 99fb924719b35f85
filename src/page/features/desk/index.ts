import { at, defineFeature, event } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { everywhere } from '../commands'
import { deskCommands } from './commands'
import { events as deskEvents } from './events'
import * as folders from './folders/subscriptions'
import { settingsPages } from './projects/settings'
import * as projectSettings from './projects/settings/subscriptions'
import './projects/types'
import { enterDesk, enterProjectFolder, enterQuickCreate, enterScript, leaveDesk } from './routes'
import { deskOnline, events as offlineEvents } from './script-actions/offline-desk'
import * as status from './status/subscriptions'
import { subscriptions } from './subscriptions'

const home = () => import('./home')
const DeskScreen = lazyPart(async () => (await home()).DeskScreen)
const Dashboard = lazyPart(async () => (await home()).Dashboard)
const ScriptsPage = lazyPart(async () => (await home()).ScriptsPage)
const ProjectsPage = lazyPart(async () => (await home()).ProjectsPage)
const NewScriptDialog = lazyPart(async () => (await home()).NewScriptDialog)
const TemplateDataDialog = lazyPart(async () => (await home()).TemplateDataDialog)
const ChangeStatusDialog = lazyPart(async () => (await import('./status/change-status-dialog')).ChangeStatusDialog)
const NewProjectDialog = lazyPart(async () => (await home()).NewProjectDialog)
const StatusPanel = lazyPart(async () => (await import('./status/panel')).StatusPanel)
const DeleteScriptDialog = lazyPart(async () => (await home()).DeleteScriptDialog)

const TeamProjects = lazyPart(async () => (await home()).TeamProjects)

export { shownStatuses } from './status/statuses'

/** The home screen: every script that the writer can open, and what can be done with them. */
export const desk = defineFeature({
  name: 'desk',
  events: { ...deskEvents, ...offlineEvents },
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: {
    ...subscriptions,
    ...folders.subscriptions,
    ...projectSettings.subscriptions,
    ...status.subscriptions,
  },
  enterTopic: {
    desk: enterDesk,
    'desk/project-folder': enterProjectFolder,
    'quick-create': enterQuickCreate,
    scripts: enterScript,
  },
  leaveTopic: { desk: leaveDesk, 'desk/project-folder': leaveDesk, 'quick-create': leaveDesk, scripts: leaveDesk },
  screens: { desk: DeskScreen, 'desk/project-folder': DeskScreen, 'quick-create': DeskScreen, scripts: DeskScreen },
  topicOnline: { desk: deskOnline, 'desk/project-folder': deskOnline },
  // The palette and the menu of the document know its scripts and templates, too.
  draftLoaded: { desk: { for: 'all', event: event('fetch-desk-later') } },
  pathWatchers: {
    'missing-work': { paths: [at('deskData')], event: event('leave-missing') },
    'desk-records': { paths: [at('deskData'), at('fetchStates', 'deskData')], event: event('look-for-desk-records') },
  },
  // A file may hold a whole script.
  sensitiveEvents: { 'create-or-import-script': true },
  overlays: {
    'new-script': shownWhen((subscribe) => subscribe('form-field', 'new-script', 'open') === true, NewScriptDialog),
    'template-data': shownWhen(
      (subscribe) => subscribe('form-field', 'new-script', 'variables') !== undefined,
      TemplateDataDialog,
    ),
    'delete-script': shownWhen((subscribe) => subscribe('desk-ui')?.pendingDelete !== undefined, DeleteScriptDialog),
  },
  modals: { 'change-status': ChangeStatusDialog, 'new-project': NewProjectDialog },
  commands: { desk: everywhere(deskCommands) },
  settingsPages,
  sidebarTabs: {
    status: {
      side: 'right',
      label: 'Status',
      order: 50,
      panel: StatusPanel,
      hidden: (subscribe) => subscribe('current-project-id') === undefined,
    },
  },
  teamSections: { projects: { order: 20, view: TeamProjects } },
  deskPages: { dashboard: Dashboard, documents: ScriptsPage, starred: ScriptsPage, projects: ProjectsPage },
})
