import { documentTitle } from '#domain/document'
import { topicPath, view } from '#page/core'
import { TopicLink } from '#page/features/account'
import type { Script } from '#protocol'
import { draftToOpen } from './draft-to-open'
import { ScriptMenu } from './menu'
import { CommentCount, ScriptPlace } from './script-facts'
import { timeAgo } from './time-ago'

/** A script as its first page, seen from above. */
export const ScriptCard = view<{ script: Script }>('editor.components.desk/script-card', ({ script }, context) => {
  const { subscribe, translate } = context
  const title = documentTitle(script, { withSubtitle: false, translate })
  const topic = ['drafts', draftToOpen(script, subscribe('user-setting', ['lastEditedDraft']) as string)] as const
  const face = 'tw:written tw:line-clamp-3 tw:text-base tw:text-balance'
  return (
    <li className="tw:relative tw:flex tw:h-48 tw:flex-col tw:rounded-sheet tw:bg-popover tw:p-4 tw:shadow-page">
      <span className="tw:flex tw:h-7 tw:items-center tw:gap-2">
        <ScriptPlace script={script} />
        <span className="tw:relative tw:z-1 tw:-mr-2 tw:ml-auto">
          <ScriptMenu script={script} />
        </span>
      </span>
      <span className="tw:grid tw:flex-1 tw:place-items-center tw:px-4 tw:pb-4 tw:text-center">
        {script.archived ? (
          <span className={face}>{title}</span>
        ) : (
          <TopicLink
            topic={topic}
            href={topicPath(topic)}
            title={title}
            className={`${face} tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-sheet tw:hover:after:bg-light-ui-off tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring`}
          >
            {title}
          </TopicLink>
        )}
      </span>
      <span className="tw:flex tw:items-center tw:justify-between tw:text-xs tw:text-faint-foreground">
        {translate('desk.updated', 'Last updated %1', [timeAgo(script.lastUpdated)])}
        <CommentCount script={script} />
      </span>
    </li>
  )
})
