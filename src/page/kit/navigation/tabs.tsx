import { type CSSProperties, type FunctionComponent, type ReactNode, useEffect, useRef } from 'react'
import { view } from '#page/core'
import { type Action, run } from '../action'
import { cn } from '../class-names'
import { type Tooltip, useTooltip } from '../tooltip/tip'
import { goAlong } from './arrow-keys'

export interface TabItem<V extends string = string> extends Action {
  value: V
  label: ReactNode
  /** After the words, pale. */
  count?: number
  /** Of the element that it shows. */
  panelId?: string
  id?: string
  disabled?: boolean
  tooltip?: Tooltip
  className?: string
}

export interface UiTabsProps<V extends string = string> {
  value: V | undefined
  /** Called besides what the tab itself does. */
  onChange?: (value: V) => void
  items: readonly (TabItem<V> | false | null | undefined)[]
  'aria-label': string
  className?: string
  style?: CSSProperties
  /** A press leaves the keyboard where it is. */
  keepFocus?: boolean
}

const Tab = view<{ item: TabItem; current: boolean; first: boolean; choose: () => void }>(
  'kit/tab',
  ({ item, current, first, choose }) => (
    <button
      type="button"
      role="tab"
      id={item.id}
      aria-selected={current}
      aria-controls={item.panelId}
      aria-disabled={item.disabled || undefined}
      tabIndex={current || first ? 0 : -1}
      className={cn(
        'tw:relative tw:flex tw:h-full tw:shrink-0 tw:items-center tw:gap-1.5 tw:px-3 tw:font-medium tw:whitespace-nowrap tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground tw:rounded-lg tw:focus-visible:-outline-offset-4 tw:touch:min-w-11 tw:phone:justify-center',
        'tw:aria-selected:text-foreground tw:aria-selected:after:absolute tw:aria-selected:after:inset-x-3 tw:aria-selected:after:bottom-0 tw:aria-selected:after:h-0.5 tw:aria-selected:after:bg-mark',
        'tw:aria-disabled:text-faint-foreground',
        item.className,
      )}
      {...useTooltip(item.tooltip)}
      onClick={() => !item.disabled && choose()}
    >
      {item.label}
      {item.count !== undefined && <span className="tw:font-normal tw:text-faint-foreground">{item.count}</span>}
    </button>
  ),
)

/** Where there isn't room for all, the one that is shown is among those that one sees. */
function scrollToCurrent(list: HTMLElement): void {
  const current = list.scrollWidth > list.clientWidth && list.querySelector('[aria-selected=true]')
  if (!current) return
  const { left, right } = list.getBoundingClientRect()
  const tab = current.getBoundingClientRect()
  list.scrollLeft += Math.min(0, tab.left - left) + Math.max(0, tab.right - right)
}

const TabsView = view<UiTabsProps>('kit/tabs-view', (props, { dispatch }) => {
  const { value, onChange, items, className, style, keepFocus = false, 'aria-label': label } = props
  const list = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const element = list.current!
    // A dialog has no size before it opens.
    const observer = new ResizeObserver(() => scrollToCurrent(element))
    observer.observe(element)
    return () => observer.disconnect()
  }, [value])
  const tabs = items.filter((item): item is TabItem => Boolean(item))
  const hasCurrent = tabs.some((item) => item.value === value)
  return (
    <div
      ref={list}
      role="tablist"
      aria-label={label}
      className={cn('tw:no-scrollbar tw:flex tw:h-10 tw:overflow-x-auto tw:touch:h-11', className)}
      style={style}
      onMouseDown={(press) => keepFocus && press.preventDefault()}
      onKeyDown={goAlong('[role=tab]:not([aria-disabled=true])')}
    >
      {tabs.map((item, index) => (
        <Tab
          key={item.value}
          item={item}
          current={item.value === value}
          first={!hasCurrent && index === 0}
          choose={() => {
            run(dispatch, item, undefined)
            onChange?.(item.value)
          }}
        />
      ))}
    </div>
  )
})

/** Words that switch a view; the mark lies under the one that is shown. */
export const UiTabs = TabsView as unknown as <V extends string>(props: UiTabsProps<V>) => ReturnType<FunctionComponent>
