// What the desk shows. It comes in one piece, and only to whom it is shown.

export { NewScriptDialog } from './new-script/dialog'
export { TemplateDataDialog } from './new-script/template-data-dialog'
export { NewProjectDialog } from './projects/new-project-dialog'
export { ProjectsPage, TeamProjects } from './projects/projects-page'
export { DeleteScriptDialog } from './script-actions/delete-dialog'
export { ScriptsPage } from './scripts-page/scripts-page'
export { Dashboard } from './views/dashboard'
export { DeskScreen } from './views/desk-screen'
