import { type RichText, richTextRuns } from '#domain/document'
import { event, view } from '#page/core'
import { cn, RichTextView } from '#page/kit'
import { TagBadge } from './tags'

const Mention = view<{ accountId: string }>('comments/mention', ({ accountId }, { subscribe }) => (
  <span className="tw:whitespace-nowrap tw:text-primary-text">
    @{subscribe('account-by-id', accountId)?.name ?? '…'}
  </span>
))

/** A note or a beat that a comment is about as well. */
const ContainerLink = view<{ id: string }>('comments/container-link', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const name =
    subscribe('containers').find((container) => container.id === id)?.name ?? subscribe('paragraph-text', id)?.text
  return (
    <button
      type="button"
      className="tw:text-primary-text tw:underline-offset-2 tw:hover:underline"
      onClick={(mouseEvent) => {
        mouseEvent.stopPropagation()
        dispatch(event('follow-paragraph-link', { paragraphId: id }))
      }}
    >
      {name || translate('editor.untitled', 'Untitled')}
    </button>
  )
})

/** In place of what somebody took back, while the answers to it stand. */
export const DeletedComment = view('comments/deleted-comment', (_props, { translate }) => (
  <p className="tw:text-faint-foreground">{translate('comments.deleted', 'Comment deleted')}</p>
))

export interface CommentTextProps {
  text: RichText
  className?: string
}

/** What somebody said, with the people and tags that they named. */
export const CommentText = ({ text, className }: CommentTextProps) => (
  <p className={cn('tw:written tw:wrap-anywhere tw:whitespace-pre-wrap tw:select-text', className)}>
    {richTextRuns(text).map(({ text: words, attrs }, index) => {
      if (attrs.mention) return <Mention key={index} accountId={attrs.mention} />
      if (typeof attrs['container-ref'] === 'string') return <ContainerLink key={index} id={attrs['container-ref']} />
      if (attrs.tag) return <TagBadge key={index} tagId={attrs.tag} />
      return <RichTextView key={index} text={{ text: words, ranges: [{ start: 0, end: words.length, attrs }] }} />
    })}
  </p>
)
