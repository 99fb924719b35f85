import { useLayoutEffect, useRef, useState } from 'react'
import { event, view } from '#page/core'
import { cn, modalTitleId, UiIcon, UiShortcutKeys } from '#page/kit'
import { shortcutGroups } from './groups'

/** Whether something lies below what is seen of a box. */
function useMoreBelow() {
  const box = useRef<HTMLDivElement>(null)
  const [hasMore, setHasMore] = useState(false)
  const look = () => {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = box.current ?? {}
    setHasMore(scrollHeight - scrollTop - clientHeight > 8)
  }
  useLayoutEffect(() => {
    const observer = new ResizeObserver(look)
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [])
  return { box, look, hasMore }
}

/** All keys at a glance. One press anywhere, or Escape, and the writer is back. */
export const ShortcutSheet = view('commands/shortcut-sheet', (_props, context) => {
  const { subscribe, dispatch, translate, system, appId } = context
  const groups = shortcutGroups({
    db: system.db,
    registry: system.registry,
    subscribe,
    translate,
    edition: appId,
    platform: subscribe('platform'),
    elements: subscribe('document-elements'),
  })
  const { box, look, hasMore } = useMoreBelow()
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: Escape closes it too
    <div
      className="tw:-mt-4 tw:max-h-dvh tw:w-full tw:max-w-240 tw:self-start tw:overflow-y-auto tw:rounded-b-xl tw:bg-popover tw:px-8 tw:pt-6 tw:pb-4 tw:text-popover-foreground tw:shadow-dialog"
      ref={box}
      onScroll={look}
      onClick={() => dispatch(event('toggle-shortcut-sheet'))}
    >
      <h2 id={modalTitleId} className="tw:sr-only">
        {translate('shortcuts.title', 'Keyboard shortcuts')}
      </h2>
      {/* Columns of limited height would go on beside the sheet. */}
      <div className="tw:columns-3 tw:gap-8 tw:max-lg:columns-2 tw:max-md:columns-1">
        {groups.map(({ title, rows }) => (
          <section key={title} className="tw:mb-4 tw:break-inside-avoid">
            <h3 className="tw:h-6 tw:text-xs tw:font-medium tw:text-faint-foreground">{title}</h3>
            <ul>
              {rows.map(({ label, shortcut }) => (
                <li
                  key={`${label} ${JSON.stringify(shortcut)}`}
                  className="tw:flex tw:h-6.5 tw:items-center tw:justify-between tw:gap-2 tw:whitespace-nowrap tw:text-muted-foreground"
                >
                  <span className="tw:truncate">{label}</span>
                  <UiShortcutKeys shortcut={shortcut} />
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
      <div
        aria-hidden
        className={cn(
          'tw:sticky tw:-bottom-4 tw:-mx-8 tw:-mb-4 tw:grid tw:h-7 tw:place-items-center tw:border-t tw:border-border tw:bg-popover',
          !hasMore && 'tw:invisible',
        )}
      >
        <UiIcon icon="phosphor/caret-down" className="tw:text-icon" />
      </div>
    </div>
  )
})
