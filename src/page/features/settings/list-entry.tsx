import { type ReactNode, useEffect, useRef } from 'react'
import { type AppEvent, useViewContext } from '#page/core'
import { cn } from '#page/kit'

interface ListEntryProps {
  current: boolean
  event: AppEvent
  className?: string
  children: ReactNode
}

/** A page in the list at the left of the settings; the mark lies on the edge that faces what it opens. */
export function ListEntry({ current, event, className, children }: ListEntryProps) {
  const { dispatch } = useViewContext()
  const shown = useRef<HTMLButtonElement>(null)
  // Chromium 156 answers with a promise, which isn't a way to clean up.
  useEffect(() => {
    if (current) shown.current?.scrollIntoView({ block: 'nearest', inline: 'center' })
  }, [current])
  return (
    <button
      ref={shown}
      type="button"
      aria-current={current ? 'page' : undefined}
      data-autofocus={current || undefined}
      className={cn(
        'tw:relative tw:flex tw:min-h-8 tw:shrink-0 tw:items-center tw:gap-2.5 tw:rounded-md tw:px-3 tw:text-left tw:font-medium tw:max-md:whitespace-nowrap tw:text-muted-foreground tw:transition-colors tw:hover:bg-light-ui-off tw:hover:text-foreground tw:aria-[current]:text-foreground tw:touch:min-h-11',
        'tw:aria-[current]:after:absolute tw:aria-[current]:after:bg-mark tw:md:aria-[current]:after:inset-y-2 tw:md:aria-[current]:after:-right-3 tw:md:aria-[current]:after:w-0.75 tw:max-md:aria-[current]:after:inset-x-3 tw:max-md:aria-[current]:after:bottom-0 tw:max-md:aria-[current]:after:h-0.5',
        className,
      )}
      onClick={() => dispatch(event)}
    >
      {children}
    </button>
  )
}
