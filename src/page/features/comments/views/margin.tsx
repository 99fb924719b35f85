import { Suspense, type SyntheticEvent } from 'react'
import { richTextRuns } from '#domain/document'
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { cn, lazyPart } from '#page/kit'
import type { MarkedLine } from '../types'
import { Teller } from './teller'

const OpenThread = lazyPart(async () => (await import('./thread')).OpenThread)

/** Columns from the text's left edge to the markers. */
const markerColumn = 65
const beside = 16

/** A press here is none on the text. */
const ownPress = {
  onMouseDown: (event: SyntheticEvent) => event.stopPropagation(),
  onPointerDown: (event: SyntheticEvent) => event.stopPropagation(),
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
}

interface PreviewProps {
  threadId: string
  left: number
  width: number
  /** Where several are about one line, each has one of its own. */
  place?: number
}

const Preview = view<PreviewProps>('comments/preview', ({ threadId, left, width, place }, { subscribe }) => {
  const root = subscribe('comment-thread', threadId)?.root
  return (
    <span
      aria-hidden
      style={{ left, width, top: 16 * (place ?? 0) }}
      className={cn(
        place === undefined ? 'tw:line-clamp-2' : 'tw:line-clamp-1',
        'tw:absolute tw:written tw:text-xs tw:leading-4 tw:text-muted-foreground',
        root?.resolvedAt !== undefined && 'tw:text-faint-foreground',
      )}
    >
      {root &&
        richTextRuns(root.content).map(({ text, attrs: { mention } }) =>
          mention ? `@${subscribe('account-by-id', mention)?.name ?? '…'}` : text,
        )}
    </span>
  )
})

/** The markers of one line, and the thread that is open there. */
const LineMarker = view<MarkedLine>('comments/line-marker', ({ line, threadIds }, context) => {
  const { subscribe, dispatch, translate } = context
  const { openThread, pointed = [] } = subscribe('comments-ui') ?? {}
  const page = subscribe('page-render-params')
  const margin = subscribe('right-space')?.commentMargin
  const open = threadIds.find((id) => id === openThread)
  const cell = (page?.fontSize ?? 16) * (subscribe('script-font-state')?.widthFactor ?? 0.6)
  const left = (page?.pageWidth ?? 0) - (page?.leftMargin ?? 0) + beside - markerColumn * cell
  const shown = open !== undefined && subscribe('thread-shown-in', open) === 'margin'
  const width = Math.min(328, margin?.width ?? 320)
  return (
    <div
      // What stands alone is painted once, and not with every letter that is typed anywhere on the page.
      className={cn(
        'tw:absolute tw:flex tw:items-center tw:gap-1 tw:phone:gap-0',
        shown ? 'tw:z-(--z-bar)' : 'tw:isolate',
      )}
      style={{
        left: subscribe('narrow-window?') ? 'var(--page-text)' : `calc(${markerColumn} * var(--cell))`,
        top: `calc(${line} * var(--line) + (var(--line) - 24px) / 2)`,
      }}
      {...ownPress}
    >
      {threadIds.map((threadId) => (
        <button
          key={threadId}
          type="button"
          data-thread={threadId}
          aria-expanded={threadId === openThread}
          className="tw:finger tw:rounded-full"
          onPointerEnter={() => dispatch(event('point-at-threads', { threadIds: [threadId] }))}
          onPointerLeave={() => dispatch(event('point-at-threads', {}))}
          onClick={() => dispatch(event('open-comment-thread', { threadId }))}
        >
          <span className="tw:sr-only">{translate('comments.open', 'Open comment')} </span>
          <Teller
            threadId={threadId}
            current={threadId === openThread || pointed.includes(threadId)}
            small={threadIds.length > 1}
          />
        </button>
      ))}
      {shown ? (
        <div
          style={{ left, width }}
          className="tw:absolute tw:-top-1 tw:rounded-lg tw:bg-popover tw:font-ui tw:indent-0 tw:normal-case tw:shadow-tool"
        >
          <Suspense>
            <OpenThread threadId={open} />
          </Suspense>
        </div>
      ) : (
        margin?.shown &&
        subscribe('comments-shown?') &&
        threadIds
          .slice(0, 2)
          .map((threadId, index) => (
            <Preview
              key={threadId}
              threadId={threadId}
              left={left}
              width={width - 24}
              place={threadIds.length > 1 ? index : undefined}
            />
          ))
      )}
    </div>
  )
})

const ComposerMarker = view('comments/composer-marker', (_props, { subscribe }) => {
  const page = subscribe('page-render-params')
  const margin = subscribe('right-space')?.commentMargin
  return (
    <div
      style={{
        left: (page?.pageWidth ?? 0) - (page?.leftMargin ?? 0) + beside,
        width: Math.min(328, margin?.width ?? 320),
      }}
      className="tw:absolute tw:-top-1 tw:z-(--z-bar) tw:rounded-lg tw:bg-popover tw:font-ui tw:indent-0 tw:normal-case tw:shadow-tool"
      {...ownPress}
    >
      <Suspense>
        <OpenThread />
      </Suspense>
    </div>
  )
})

/** What people say about a paragraph, beside the lines that they mean. */
export const CommentMargin = view<ParagraphPartProps>('comments/comment-margin', (props, { subscribe }) => {
  const { paragraphId } = props
  const composer = subscribe('comments-ui')?.composer
  const writes =
    composer !== undefined &&
    subscribe('composer-places')[0]?.paragraphId === paragraphId &&
    subscribe('thread-shown-in', composer.id) === 'margin'
  return (
    <>
      {subscribe('marked-lines', paragraphId).map((marked) => (
        <LineMarker key={marked.threadIds[0]} {...marked} />
      ))}
      {writes && <ComposerMarker />}
    </>
  )
})
