import { documentTitle } from '#domain/document'
import { topicPath, view } from '#page/core'
import { TopicLink } from '#page/features/account'
import { cn, type IconId, UiIcon } from '#page/kit'
import type { Script } from '#protocol'
import { draftToOpen } from './draft-to-open'
import { ScriptMenu } from './menu'
import { CommentCount, ScriptPlace } from './script-facts'
import { timeAgo } from './time-ago'

/** Series bibles and schedules are told apart by their picture; the prose edition knows neither. */
function picture({ archived, settings }: Script, prose: boolean): [icon: IconId, color: string] {
  if (archived) return ['phosphor/archive', 'tw:text-icon']
  if (!prose && settings.schedule) return ['phosphor/calendar', 'tw:text-info']
  if (!prose && settings.seriesBible) return ['phosphor/books', 'tw:text-primary-text']
  return ['phosphor/file-text', 'tw:text-icon']
}

/** One script of the list: its title leads by a dotted line to its facts. The whole row opens it. */
export const ScriptRow = view<{ script: Script }>('editor.components.desk/script-row', ({ script }, context) => {
  const { subscribe, translate, appId } = context
  const [icon, color] = picture(script, appId === 'quorvel')
  const title = documentTitle(script, { withSubtitle: false, translate })
  const topic = ['drafts', draftToOpen(script, subscribe('user-setting', ['lastEditedDraft']) as string)] as const
  return (
    <li className="tw:relative tw:-mx-3 tw:grid tw:grid-cols-[16px_1fr_112px_48px_28px] tw:items-baseline tw:gap-4 tw:rounded-lg tw:px-3 tw:py-2.5 tw:transition-colors tw:hover:bg-light-ui-off">
      <UiIcon icon={icon} className={cn('tw:mt-0.5 tw:self-start', color)} />
      <span className="tw:grid tw:min-w-0">
        <span className="tw:flex tw:items-baseline tw:gap-3">
          {script.archived ? (
            <span className="tw:written tw:truncate tw:text-base tw:leading-5">{title}</span>
          ) : (
            <TopicLink
              topic={topic}
              href={topicPath(topic)}
              title={title}
              className="tw:written tw:truncate tw:text-base tw:leading-5 tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-lg tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring"
            >
              {title}
            </TopicLink>
          )}
          <span className="tw:min-w-4 tw:flex-1 tw:border-b tw:border-dotted tw:border-dark-ui-off" />
        </span>
        <ScriptPlace script={script} />
      </span>
      <time className="tw:truncate tw:text-muted-foreground" dateTime={new Date(script.lastUpdated).toISOString()}>
        {timeAgo(script.lastUpdated)}
      </time>
      <CommentCount script={script} />
      <span className="tw:relative tw:col-start-5 tw:-my-1 tw:self-start">
        <ScriptMenu script={script} />
      </span>
    </li>
  )
})
