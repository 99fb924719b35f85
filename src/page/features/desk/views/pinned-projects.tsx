import { view } from '#page/core'
import { cn, TopicLink } from '#page/kit'
import { deskPath } from '../routes'

/** The projects that the writer keeps at hand, below the way to all of them. */
export const PinnedProjects = view('desk/pinned-projects', (_props, { subscribe }) => {
  const pinned = subscribe('pinned-project-ids')
  const { projectId } = subscribe('desk-ui') ?? {}
  const projects = subscribe('open-projects')
    .filter(({ id }) => pinned.has(id))
    .toSorted((a, b) => a.name.localeCompare(b.name))
  return projects.map(({ id, name }) => (
    <TopicLink
      key={id}
      topic={['desk', 'projects', id]}
      href={deskPath('projects', id)}
      aria-current={id === projectId ? 'page' : undefined}
      className={cn(
        'tw:written tw:block tw:truncate tw:rounded-md tw:py-1 tw:pr-3 tw:pl-9.5 tw:hover:text-foreground',
        id === projectId ? 'tw:bg-light-ui-off tw:text-foreground' : 'tw:text-muted-foreground',
      )}
    >
      {name}
    </TopicLink>
  ))
})
