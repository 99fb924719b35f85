import { type RichText, richTextRuns } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import type { TextDecoration } from '#page/editor'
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

/** A run of a text, cut where something is marked in it. `at`: where in the text it begins. */
function cutAtMarks(words: string, at: number, marks: readonly TextDecoration[]) {
  const edges = marks
    .flatMap(({ start, end }) => [start - at, end - at])
    .filter((edge) => edge > 0 && edge < words.length)
  const cuts = [...new Set([0, ...edges, words.length])].toSorted((a, b) => a - b)
  return cuts.slice(0, -1).map((from, index) => ({
    piece: words.slice(from, cuts[index + 1]),
    className: marks
      .filter(({ start, end }) => start - at <= from && from < end - at)
      .map((mark) => mark.className)
      .join(' '),
  }))
}

export interface CommentTextProps {
  text: RichText
  /** Shows what is found in this comment. */
  commentId?: Id
  className?: string
}

/** What somebody said, with the people and tags that they named. */
export const CommentText = view<CommentTextProps>(
  'comments/comment-text',
  ({ text, commentId, className }, { subscribe }) => {
    const marks = commentId === undefined ? [] : subscribe('text-decorations', commentId)
    let end = 0
    return (
      <p className={cn('tw:written tw:wrap-anywhere tw:whitespace-pre-wrap tw:select-text', className)}>
        {richTextRuns(text).map(({ text: words, attrs }, index) => {
          const at = end
          end += words.length
          if (attrs.mention) return <Mention key={index} accountId={attrs.mention} />
          if (typeof attrs['container-ref'] === 'string')
            return <ContainerLink key={index} id={attrs['container-ref']} />
          if (attrs.tag) return <TagBadge key={index} tagId={attrs.tag} />
          return cutAtMarks(words, at, marks).map(({ piece, className }, part) => (
            <RichTextView
              key={`${index} ${part}`}
              text={{ text: piece, ranges: [{ start: 0, end: piece.length, attrs }] }}
              className={className}
            />
          ))
        })}
      </p>
    )
  },
)
