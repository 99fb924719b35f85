import { useState } from 'react'
import { roleAtLeast } from '#domain/roles'
import { event, type Topic, view } from '#page/core'
import {
  type IconId,
  InTime,
  stepThrough,
  TopicLink,
  UiAvatarStack,
  UiEmptyState,
  UiIcon,
  UiKitButton,
} from '#page/kit'
import type { AccountTeam, Project } from '#protocol'
import { FolderPanel } from '../folders/folder-panel'
import { deskPath } from '../routes'
import { ScriptFilter } from '../scripts-page/filter'
import { LoadingRows } from '../scripts-page/loading-rows'
import { Scripts } from '../scripts-page/scripts'
import { FileTabs } from '../scripts-page/tabs'
import { ProjectMenu } from './menu'

const projectTopic = ({ id }: Project): Topic => ['desk', 'projects', id]

const mostFaces = 4

/** Who shares the project. Whoever works alone knows that. */
const Members = view<{ project: Project }>('desk/members', ({ project }, { subscribe }) => {
  const accountIds = project.membershipIds.flatMap((id) => subscribe('membership', id)?.accountId ?? [])
  if (accountIds.length < 2) return null
  const names = accountIds.map((id) => subscribe('account-by-id', id)?.name ?? '').join(', ')
  return (
    <span role="img" aria-label={names} title={names} className="tw:-my-1 tw:max-lg:hidden">
      <UiAvatarStack accountIds={accountIds} max={mostFaces} />
    </span>
  )
})

function picture({ archived, seriesBible }: Project): [icon: IconId, color: string] {
  if (archived) return ['phosphor/archive', 'tw:text-icon']
  return seriesBible ? ['phosphor/books', 'tw:text-primary-text'] : ['phosphor/folder', 'tw:text-icon']
}

const ProjectRow = view<{ project: Project }>('desk/project-row', ({ project }, context) => {
  const { subscribe, translate } = context
  const [icon, color] = picture(project)
  const team = subscribe('working-teams').find(({ teamId }) => teamId === project.teamId)
  const scripts = project.scriptIds.filter((id) => subscribe('known-script', id)?.archived !== true).length
  return (
    <li className="tw:relative tw:-mx-3 tw:flex tw:items-center tw:gap-4 tw:rounded-lg tw:px-3 tw:py-1.5 tw:transition-colors tw:hover:bg-light-ui-off">
      <UiIcon icon={icon} className={color} />
      <span className="tw:flex tw:min-w-0 tw:flex-1 tw:items-baseline tw:gap-3">
        <TopicLink
          topic={projectTopic(project)}
          href={deskPath('projects', project.id)}
          title={project.name}
          className="tw:written tw:truncate tw:text-base tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-lg tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring"
        >
          {project.name}
        </TopicLink>
        {project.student && <span className="tw:truncate tw:text-faint-foreground">{project.student}</span>}
        {team && subscribe('desk-section') === 'projects' && (
          <span className="tw:truncate tw:text-faint-foreground">{team.name}</span>
        )}
        {subscribe('pinned-project-ids').has(project.id) && (
          <UiIcon
            icon="phosphor/push-pin"
            size={12}
            label={translate('desk.is-pinned', 'Pinned')}
            className="tw:text-icon"
          />
        )}
        <span className="tw:min-w-4 tw:flex-1 tw:border-b tw:border-dotted tw:border-dark-ui-off tw:max-md:hidden" />
      </span>
      <Members project={project} />
      <span className="tw:min-w-20 tw:text-right tw:text-muted-foreground">
        {scripts === 1
          ? translate('projects.one-script', '1 script')
          : translate('projects.scripts', '%1 scripts', [scripts])}
      </span>
      <span className="tw:relative">
        <ProjectMenu project={project} />
      </span>
    </li>
  )
})

const ProjectRows = ({ projects }: { projects: readonly Project[] }) => (
  <ul onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
    <InTime items={projects}>
      {(drawn) => drawn.map((project) => <ProjectRow key={project.id} project={project} />)}
    </InTime>
  </ul>
)

const ProjectList = view('desk/project-list', (_props, { subscribe, translate }) => {
  const [showsArchive, setShowsArchive] = useState(false)
  const ids = subscribe('desk-data')?.projectIds
  const projects = (ids ?? [])
    .map((id) => subscribe('project-record', id))
    .filter((project) => project !== undefined)
    .toSorted((a, b) => b.createdAt - a.createdAt)
  const archived = projects.filter((project) => project.archived)
  const create = (
    <UiKitButton
      variant={projects.length > 0 ? 'outline' : 'primary'}
      label={translate('projects.new', 'New Project')}
      event={event('open-new-project')}
    />
  )
  return (
    <>
      <header className="tw:flex tw:items-center tw:justify-between">
        <h1 className="tw:text-xl tw:font-semibold tw:tracking-tight">{translate('desk.projects', 'Projects')}</h1>
        {projects.length > 0 && create}
      </header>
      {ids && projects.length === 0 ? (
        <UiEmptyState
          className="tw:pt-24"
          title={translate('projects.none', 'No projects yet')}
          label={translate(
            'projects.none-hint',
            'A project holds scripts that belong together, and the people who share them.',
          )}
          content={create}
        />
      ) : (
        <div className="tw:mt-4 tw:border-t tw:border-border tw:pt-1">
          {ids ? <ProjectRows projects={projects.filter((project) => !project.archived)} /> : <LoadingRows />}
          {archived.length > 0 && (
            <>
              <UiKitButton
                variant="quiet"
                className="tw:-ml-2 tw:mt-2"
                icon={showsArchive ? 'phosphor/caret-down' : 'phosphor/caret-right'}
                aria-expanded={showsArchive}
                aria-controls="desk-projects-archive"
                label={`${translate('projects.archive', 'Archive')} ${archived.length}`}
                onClick={() => setShowsArchive(!showsArchive)}
              />
              <div id="desk-projects-archive">{showsArchive && <ProjectRows projects={archived} />}</div>
            </>
          )}
        </div>
      )}
    </>
  )
})

/** Those of one team, below what else it has. */
export const TeamProjects = view<{ team?: AccountTeam }>('desk/team-projects', ({ team }, context) => {
  const { subscribe, translate } = context
  const { teamId } = team ?? {}
  const ids = subscribe('desk-data')?.projectIds ?? []
  if (!teamId || !ids.some((id) => subscribe('project-record', id)?.teamId === teamId)) return null
  return (
    <section className="tw:pt-6">
      <h2 className="tw:pb-2 tw:text-base tw:font-semibold">{translate('desk.projects', 'Projects')}</h2>
      <div className="tw:border-t tw:border-border tw:pt-1">
        <ProjectRows projects={subscribe('open-projects').filter((project) => project.teamId === teamId)} />
      </div>
    </section>
  )
})

const ProjectPage = view<{ project: Project }>('desk/project-page', ({ project }, context) => {
  const { subscribe, translate } = context
  const showsFolders = subscribe('folder-panel-open?')
  const count = project.scriptIds.filter((id) => subscribe('known-script', id)?.archived !== true).length
  return (
    <>
      <header className="tw:flex tw:items-center tw:gap-2">
        <h1 className="tw:written tw:min-w-0 tw:flex-1 tw:truncate tw:text-xl tw:phone:line-clamp-3 tw:phone:whitespace-normal">
          {project.name}
          <span className="tw:ml-2 tw:font-ui tw:text-lg tw:text-faint-foreground">{count}</span>
        </h1>
        <UiKitButton
          variant="quiet"
          icon="phosphor/users"
          className="tw:phone:hidden"
          tooltip={translate('projects.manage', 'Manage Members')}
          event={event('open-share-dialog', { projectId: project.id })}
        />
        {roleAtLeast(project.role, 'admin') && (
          <UiKitButton
            variant="quiet"
            icon="phosphor/gear-six"
            tooltip={translate('projects.settings', 'Project Settings')}
            event={event('open-settings', { page: 'statuses/project' })}
          />
        )}
        <ProjectMenu project={project} />
      </header>
      <FileTabs />
      <ScriptFilter />
      <div className={showsFolders ? 'project-page' : undefined}>
        {showsFolders && <FolderPanel project={project} />}
        <div className="tw:min-w-0">
          <Scripts />
        </div>
      </div>
    </>
  )
})

/** All projects, or the one that the address names with its scripts. */
export const ProjectsPage = view('desk/projects-page', (_props, { subscribe }) => {
  const { projectId } = subscribe('desk-ui') ?? {}
  const project = projectId === undefined ? undefined : subscribe('project-record', projectId)
  if (projectId !== undefined && !project) return <LoadingRows />
  return project ? <ProjectPage project={project} /> : <ProjectList />
})
