import type { Id } from '#domain/ids'
import { setting, topicPath, view } from '#page/core'
import { cn, TopicLink } from '#page/kit'
import type { Script } from '#protocol'
import { draftToOpen } from '../script-actions/draft-to-open'

interface OpenScriptProps {
  script: Script
  /** The draft that it opens, unless that is the usual one. */
  draftId?: Id
  className: string
  children: string
}

/** The title as a link that reaches over all of its row or card. An archived script has to come back first. */
export const OpenScript = view<OpenScriptProps>('desk/open-script', (props, { subscribe }) => {
  const { script, draftId, className, children } = props
  const lastEdited = subscribe('user-setting', setting('lastEditedDraft'))
  if (script.archived) return <span className={cn('tw:written', className)}>{children}</span>
  const topic = ['drafts', draftId ?? draftToOpen(script, lastEdited)] as const
  return (
    <TopicLink
      topic={topic}
      href={topicPath(topic)}
      title={children}
      className={cn(
        'tw:written tw:outline-none tw:after:absolute tw:after:inset-0 tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring',
        className,
      )}
    >
      {children}
    </TopicLink>
  )
})
