import './row.css'
import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { view } from '#page/core'
import { carryName, cn, dragSource, type IconId, isDragged, timeAgo, UiIcon } from '#page/kit'
import type { Script } from '#protocol'
import { Assigned } from '../status/assigned'
import { StatusBadge } from '../status/badge'
import { DueDate } from '../status/due-date'
import { ScriptMenu } from './menu'
import { OpenScript } from './open-script'
import { CommentCount, OfflineMark, ReturnKeys, ScriptPlace } from './script-facts'

/** Series bibles and schedules are told apart by their picture; the prose edition knows neither. */
function picture({ archived, settings }: Script, prose: boolean): [icon: IconId, color: string] {
  if (archived) return ['phosphor/archive', 'tw:text-icon']
  if (!prose && settings.schedule) return ['phosphor/calendar', 'tw:text-info']
  if (!prose && settings.seriesBible) return ['phosphor/books', 'tw:text-primary-text']
  return ['phosphor/file-text', 'tw:text-icon']
}

/** One script of the list: a dotted line leads from its title to its facts. The whole row opens it. */
export const ScriptRow = view<{ script: Script; draftId?: Id }>('desk/script-row', ({ script, draftId }, context) => {
  const [icon, color] = picture(script, context.appId === 'quorvel')
  const inProject = context.subscribe('desk-section') === 'projects'
  const project = script.projectId === undefined ? undefined : context.subscribe('project-record', script.projectId)
  const name = documentTitle(script, { withSubtitle: false, translate: context.translate })
  // In a project whoever writes there takes scripts to its folders.
  const movable = inProject && roleAtLeast(project?.role, 'author')
  return (
    <li
      className={cn(
        'script-row tw:relative tw:-mx-3 tw:rounded-lg tw:px-3 tw:py-2.5 tw:transition-colors tw:hover:bg-light-ui-off',
        inProject && 'in-project',
        isDragged(script.id) && 'tw:opacity-40',
      )}
      {...(movable && dragSource(context, { kind: 'script', id: script.id, name, picture: carryName }))}
    >
      <UiIcon icon={icon} className={cn('tw:mt-0.5 tw:self-start tw:[grid-area:icon]', color)} />
      <span className="title tw:flex tw:flex-col">
        <span className="tw:flex tw:items-baseline tw:gap-3">
          <OpenScript
            script={script}
            draftId={draftId}
            className="tw:truncate tw:text-base tw:leading-5 tw:after:rounded-lg tw:phone:line-clamp-2 tw:phone:whitespace-normal"
          >
            {name}
          </OpenScript>
          <OfflineMark script={script} />
          <ReturnKeys script={script} />
          <span className="tw:min-w-4 tw:flex-1 tw:border-b tw:border-dotted tw:border-dark-ui-off tw:phone:hidden" />
        </span>
        <ScriptPlace script={script} />
      </span>
      <StatusBadge script={script} />
      {inProject && <DueDate script={script} />}
      {inProject && <Assigned script={script} />}
      <time
        className="tw:truncate tw:text-muted-foreground tw:[grid-area:time]"
        dateTime={new Date(script.lastUpdated).toISOString()}
      >
        {timeAgo(script.lastUpdated, { translate: context.translate })}
      </time>
      {!inProject && <CommentCount script={script} />}
      <span className="tw:relative tw:-my-1 tw:self-start tw:[grid-area:menu]">
        <ScriptMenu script={script} />
      </span>
    </li>
  )
})
