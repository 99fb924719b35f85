/*
 * Registers the settings pages, with the section, order and label of each and a `when` that
 * decides from live state whether it applies. The conditions read through the `subscribe` they are
 * given and mostly ask for a role in the project that the settings are about.
 */
import { type Role, roleAtLeast } from '#domain/roles'
import type { Registries, Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'

/**
 * The import stands inside the function, so this module can be loaded without pulling in the page;
 * a static import of the same file would undo that.
 */
const ProjectGeneralPage = lazyPart(async () => (await import('./general-page')).ProjectGeneralPage)
const ProjectExportPage = lazyPart(async () => (await import('./export-page')).ProjectExportPage)
const ProjectApiPage = lazyPart(async () => (await import('./api-page')).ProjectApiPage)
const StatusListsPage = lazyPart(async () => (await import('../../status/lists-page')).StatusListsPage)

/** Whether the settings are about a project in which the writer has this role. */
const onProject = (role: Role) => (subscribe: Subscribe) => {
  // No project means no, before any role is looked up. A record that isn't there passes undefined
  // on as the role.
  const projectId = subscribe('settings-project-id')
  return projectId !== undefined && roleAtLeast(subscribe('project-record', projectId)?.role, role)
}

/**
 * The prefix covers 'desk' as well as 'desk/project-folder'. Elsewhere the role isn't asked for.
 */
const onDesk = (subscribe: Subscribe) => subscribe('topic')[0].startsWith('desk') && onProject('admin')(subscribe)

/**
 * `satisfies` checks the entries against the registry and keeps their own narrower types.
 */
export const settingsPages = {
  'project/general': {
    section: 'project',
    for: 'all',
    label: 'General Settings',
    order: 10,
    view: ProjectGeneralPage,
    when: onDesk,
  },
  'project/export': {
    section: 'project',
    for: 'all',
    label: 'Export and Security',
    order: 20,
    view: ProjectExportPage,
    when: onProject('owner'),
  },
  'statuses/project': {
    section: 'project',
    for: 'all',
    label: 'Statuses',
    order: 30,
    view: StatusListsPage,
    when: onProject('readonly'),
  },
  'project/api-keys': {
    section: 'project',
    for: 'all',
    label: 'API',
    order: 40,
    view: ProjectApiPage,
    when: onProject('admin'),
  },
  statuses: {
    section: 'document',
    label: 'Statuses',
    order: 50,
    view: StatusListsPage,
    // Needs an open script but no project or role, unlike the entry above that shows the same
    // view.
    when: (subscribe) => subscribe('current-script-id') !== undefined,
  },
} satisfies Registries['settingsPages']
