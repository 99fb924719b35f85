import { type CSSProperties, type PointerEvent, Suspense, useEffect, useState } from 'react'
import {
  type AppEvent,
  entriesHere,
  event,
  isForDocument,
  type Subscribe,
  type System,
  type ViewContext,
  ViewErrorBoundary,
  view,
} from '#page/core'
import { cn, UiKitButton, UiRetry, UiTabs } from '#page/kit'
import { AfterText } from '../after-text'
import { Coming } from '../parts'
import { tabId } from './state'
import type { Side, SidebarTab } from './types'

const names = {
  left: {
    id: 'sidebar',
    panel: 'sidebar-panel',
    button: 'sidebar-btn',
    show: 'show-left-sidebar-tab',
    select: 'select-left-sidebar-tab',
    close: 'close-left-sidebar',
    toggle: 'toggle-left-sidebar-pin',
  },
  right: {
    id: 'sidebar-right',
    panel: 'sidebar-right-panel',
    button: 'sidebar-right-btn',
    show: 'show-right-sidebar-tab',
    select: 'select-right-sidebar-tab',
    close: 'close-right-sidebar',
    toggle: 'toggle-right-sidebar-pin',
  },
} as const

/** The tabs of a side that the open document offers, from the left. */
function tabsOf(system: System, subscribe: Subscribe, side: Side): [string, SidebarTab][] {
  const all = system.registry('sidebarTabs')
  const list = subscribe(`${side}-sidebar`)?.tabList
  const entries = list
    ? list.flatMap((key): [string, SidebarTab][] => (all[key] ? [[key, all[key]]] : []))
    : entriesHere(all, subscribe).filter(([, tab]) => tab.side === side)
  const shown = subscribe(`${side}-sidebar`)?.tab
  return entries.filter(([key, { hidden, visiting }]) => !hidden?.(subscribe) && (!visiting || key === shown))
}

/** What a side shows: the chosen tab, also one that isn't in its row, else the first. */
function shownTab({ system, subscribe }: ViewContext, side: Side): [string, SidebarTab] | undefined {
  const { tab, lastTab } = subscribe(`${side}-sidebar`) ?? {}
  const all = system.registry('sidebarTabs')
  const chosen = [tab, lastTab].find((key) => key !== undefined && all[key] && isForDocument(all[key], subscribe))
  if (chosen) return [chosen, all[chosen]!]
  const offered = tabsOf(system, subscribe, side)
  return offered.find(([, { usual }]) => usual) ?? offered[0]
}

/** The words grow with what somebody has set for all type, as long as there is room for them beside the pin. */
function typeSize(labels: readonly string[]): CSSProperties {
  const letters = labels.join('').length
  const between = labels.length * (labels.length > 3 ? 8 : 24)
  return { fontSize: `min(1em, (var(--sidebar) - ${between + 36}px) / ${(0.56 * letters).toFixed(2)})` }
}

const TabBar = view<{ side: Side }>('workspace/tab-bar', ({ side }, context) => {
  const { subscribe, system, translate } = context
  const [current, { tools: Tools } = {}] = shownTab(context, side) ?? []
  const tabs = tabsOf(system, subscribe, side)
  const labelOf = ([name, { label }]: (typeof tabs)[number]) => translate(`sidebar.${name}`, label)
  const row = (
    <UiTabs
      keepFocus
      aria-label={
        side === 'left'
          ? translate('sidebar.left-tabs', 'Left sidebar tabs')
          : translate('sidebar.right-tabs', 'Right sidebar tabs')
      }
      className={cn(
        'tw:h-(--tool-row) tw:shrink-0',
        // A few stand over the column of what was written, more share the whole width.
        tabs.length < 3
          ? 'tw:px-9 tw:touch:px-11'
          : ['tw:justify-evenly', side === 'left' ? 'tw:pl-9 tw:touch:pl-11' : 'tw:pr-9 tw:touch:pr-11'],
      )}
      style={typeSize(tabs.map(labelOf))}
      value={current}
      items={tabs.map(([name, tab]) => ({
        value: name,
        id: tabId(name),
        panelId: names[side].panel,
        label: labelOf([name, tab]),
        count: tab.count?.(subscribe) || undefined,
        // Four words need all the room there is, and some languages have long ones.
        ...(tabs.length > 3 && {
          className:
            tabs.length > 4
              ? 'tw:px-0.5 tw:aria-selected:after:inset-x-0.5'
              : 'tw:px-1 tw:aria-selected:after:inset-x-1',
        }),
        disabled: tab.disabled?.(subscribe),
        event: tab.event ?? event(names[side].select, { tab: name }),
      }))}
    />
  )
  return Tools ? (
    <div className="tw:flex tw:items-center tw:[&>[role=tablist]]:pr-2">
      {row}
      <Tools />
    </div>
  ) : (
    row
  )
})

const PinButton = view<{ side: Side; floating: boolean }>('workspace/pin-button', (props, context) => {
  const { side, floating } = props
  const { subscribe, dispatch, translate, system } = context
  const { mode, open } = subscribe(`${side}-sidebar`) ?? {}
  const exit = mode === undefined ? undefined : system.registry('sidebarModes')[mode]?.exit
  const inFocus = subscribe('focus-mode?')
  const roomToPin = !subscribe('narrow-window?')
  const appEvent: AppEvent = exit
    ? exit({ close: true })
    : roomToPin
      ? event(names[side].toggle, {})
      : open
        ? event(names[side].close)
        : event(names[side].show, {})
  const label = exit
    ? translate('sidebar.exit', 'Exit')
    : floating
      ? translate('sidebar.pin', 'Pin Sidebar')
      : translate('sidebar.unpin', 'Unpin sidebar')
  return (
    <UiKitButton
      id={names[side].button}
      variant="quiet"
      size="sm"
      keepFocus
      icon={exit ? 'phosphor/x' : floating && open ? 'phosphor/push-pin' : 'phosphor/sidebar-simple'}
      tooltip={{ label, side: side === 'left' ? 'right' : 'left' }}
      aria-expanded={!floating || open === true}
      className={cn(
        'tw:pointer-events-auto tw:absolute tw:top-1.5 tw:z-1 tw:touch:top-0',
        side === 'left' ? 'tw:left-1.5 tw:touch:left-0' : 'tw:right-1.5 tw:touch:right-0',
        floating && !open && 'tw:bg-popover tw:shadow-small',
        inFocus && !open && 'tw:opacity-0 tw:hover:opacity-100 tw:focus-visible:opacity-100',
      )}
      event={appEvent}
      onPointerEnter={({ pointerType }: PointerEvent) => {
        if (floating && pointerType !== 'touch') dispatch(event(names[side].show, {}))
      }}
    />
  )
})

/** As `--time-slide`. Not every change of its place is a transition that ends. */
const slideMs = 300

/** A column of panels beside the page; it stands there, or it floats over the page while the pointer is in it. */
export const Sidebar = view<{ side: Side }>('workspace/sidebar', ({ side }, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { unpinned, open, mode } = subscribe(`${side}-sidebar`) ?? {}
  const floating = unpinned === true
  const shown = !floating || open === true
  // What goes away stays to be seen until it is gone, as it was.
  const [drawn, setDrawn] = useState(shown)
  if (shown && !drawn) setDrawn(true)
  const [hasFloated, setHasFloated] = useState(floating)
  if (shown && hasFloated !== floating) setHasFloated(floating)
  useEffect(() => {
    const timer = shown ? undefined : setTimeout(() => setDrawn(false), slideMs)
    return () => clearTimeout(timer)
  }, [shown])
  const [current, tab] = shownTab(context, side) ?? []
  const Panel = (mode && system.registry('sidebarModes')[mode]?.panel) || tab?.panel
  const left = side === 'left'
  return (
    <aside
      data-area
      id={names[side].id}
      aria-label={left ? translate('sidebar.left', 'Left sidebar') : translate('sidebar.right', 'Right sidebar')}
      className={cn(
        'tw:relative tw:z-(--z-panel) tw:shrink-0',
        // It stands there before what it shows has come, and only what people do makes it slide.
        subscribe('draft-ready?') && 'tw:transition-[width] tw:duration-(--time-slide)',
        floating ? 'tw:w-0' : 'tw:w-(--sidebar)',
        // A list of places needs no more room than on the desk.
        left && subscribe('document-kind') === 'schedule' && 'tw:[--sidebar:var(--desk-sidebar)]',
      )}
    >
      <div
        className={cn(
          'tw:pointer-events-none tw:absolute tw:bottom-0',
          left ? 'tw:left-0' : 'tw:right-0',
          // The bar comes down beside it.
          subscribe('focus-mode?') ? 'tw:top-(--top-bar)' : 'tw:top-0',
        )}
        onPointerLeave={() => floating && dispatch(event(names[side].close))}
      >
        {Panel && <PinButton side={side} floating={floating} />}
        <div
          inert={!shown}
          className={cn(
            'tw:flex tw:h-full tw:w-(--sidebar) tw:max-w-[calc(100vw-3rem)] tw:flex-col tw:transition-[translate,opacity] tw:duration-(--time-slide)',
            shown ? 'tw:pointer-events-auto' : ['tw:opacity-0', left ? 'tw:-translate-x-1/5' : 'tw:translate-x-1/5'],
            hasFloated && ['tw:bg-popover tw:shadow-tool', left ? 'tw:rounded-r-lg' : 'tw:rounded-l-lg'],
          )}
        >
          <AfterText>
            {drawn && Panel && !mode && <TabBar side={side} />}
            {drawn && Panel && (
              <div
                id={names[side].panel}
                role="tabpanel"
                aria-labelledby={current && tabId(current)}
                className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-3"
              >
                <ViewErrorBoundary
                  key={mode ?? current}
                  fallback={(retry) => (
                    <UiRetry text={translate('sidebar.failed', 'This panel could not be shown.')} onRetry={retry} />
                  )}
                >
                  <Suspense fallback={<Coming />}>
                    <Panel />
                  </Suspense>
                </ViewErrorBoundary>
              </div>
            )}
          </AfterText>
        </div>
      </div>
    </aside>
  )
})
