import type { CSSProperties, ReactNode } from 'react'
import { Suspense, useMemo, useRef } from 'react'
import type { Components, VirtuosoHandle } from 'react-virtuoso'
import { event, view } from '#page/core'
import { cn } from '../class-names'
import { Virtuoso } from './virtuoso'

export interface WindowedListProps<T = unknown> {
  items: readonly T[]
  renderItem: (index: number, item: T) => ReactNode
  itemKey?: (index: number, item: T) => string
  /** Under this id others can scroll the list and hear whether its end is in sight. */
  listId?: string
  /** Room above and below the items, as CSS lengths. */
  paddingTop?: string
  paddingBottom?: string
  /** Above and below the items, where there is no padding. */
  header?: ReactNode
  footer?: ReactNode
  style?: CSSProperties
  className?: string
  alignToBottom?: boolean
  /** So many of the first items stay in sight. */
  fixedItems?: number
  /** Its items are rows of the table around it. */
  ofTable?: boolean
  /** The element that scrolls, in place of the list's own. */
  scroller?: Components['Scroller']
  /** An element around the list that scrolls already. */
  scrollParent?: HTMLElement | null
}

interface Around {
  top: ReactNode
  bottom: ReactNode
}

const spacer = (height: string | undefined): ReactNode =>
  height === undefined ? undefined : <div aria-hidden style={{ height }} />

// The list calls its functions after the view has rendered; what they read is followed only inside a view of its own.
const Item = view<{ render: () => ReactNode }>('kit/item', ({ render }) => render())

const slots = {
  Header: ({ context }: { context?: Around }) => context?.top,
  Footer: ({ context }: { context?: Around }) => context?.bottom,
}

const ListView = view<WindowedListProps>('kit/list-view', (props, { dispatch }) => {
  const { items, renderItem, itemKey, listId, header, footer, style, className, alignToBottom, scroller } = props
  const handle = useRef<VirtuosoHandle>(null)
  const components = useMemo(
    (): Components<unknown, Around> => (scroller ? { ...slots, Scroller: scroller as never } : slots),
    [scroller],
  )
  const around: Around = { top: spacer(props.paddingTop) ?? header, bottom: spacer(props.paddingBottom) ?? footer }
  return (
    <Suspense>
      <Virtuoso
        ref={(list: VirtuosoHandle | null) => {
          if (list === handle.current) return
          handle.current = list
          if (listId !== undefined && list) dispatch(event('register-list-handle', { listId, handle: list }))
        }}
        data={items}
        context={around}
        components={components as Components<unknown, unknown>}
        {...(itemKey && { computeItemKey: itemKey })}
        {...(props.scrollParent && { customScrollParent: props.scrollParent })}
        itemContent={(index, item) => <Item render={() => renderItem(index, item)} />}
        alignToBottom={alignToBottom ?? false}
        topItemCount={props.fixedItems ?? 0}
        {...(props.ofTable && { role: 'rowgroup' })}
        atBottomStateChange={(atBottom) => {
          if (listId !== undefined) dispatch(event('list-at-bottom', { listId, atBottom }))
        }}
        // The package takes the ring away that shows where the keyboard scrolls.
        style={{ height: '100%', outline: undefined, ...style }}
        className={cn('tw:-outline-offset-2 tw:data-pressed:outline-none', className)}
        // Whoever pressed there needs no ring, also when a key follows.
        onFocus={({ target, currentTarget }) => {
          if (target === currentTarget) currentTarget.toggleAttribute('data-pressed', !target.matches(':focus-visible'))
        }}
      />
    </Suspense>
  )
})

/** A long list of which only what is near the visible part exists. */
export const WindowedList = ListView as unknown as <T>(props: WindowedListProps<T>) => ReactNode
