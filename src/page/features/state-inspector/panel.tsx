/*
 * Provides the frame for floating tools: a fixed section with a title, a close button and
 * scrolling content. It holds no open state itself; the button sends 'close-ui-flag' with the
 * given key, and whoever draws the panel must stop doing so when that flag is gone.
 */
import type { ReactNode } from 'react'
import { event, type UiKey, view } from '#page/core'
import { cn, UiKitButton } from '#page/kit'

interface PanelProps {
  name: string
  title: string
  /** Closed by its button. */
  flag: UiKey
  /**
   * Sets the side and the width, while top and bottom are fixed here.
   */
  className: string
  children: ReactNode
}

/** A tool that floats over the page, whatever the page shows. */
export const Panel = view<PanelProps>('state-inspector/panel', ({ name, title, flag, className, children }) => (
  <section
    aria-label={name}
    className={cn(
      'tw:fixed tw:top-13 tw:bottom-2 tw:z-(--z-menu) tw:flex tw:flex-col tw:gap-3 tw:overflow-auto tw:rounded-lg tw:bg-popover tw:p-4 tw:shadow-dialog',
      className,
    )}
  >
    <header className="tw:flex tw:items-center tw:justify-between">
      <h2 className="tw:font-semibold">{title}</h2>
      <UiKitButton
        icon="phosphor/x"
        size="sm"
        variant="quiet"
        tooltip="Close"
        event={event('close-ui-flag', { key: flag })}
      />
    </header>
    {children}
  </section>
))
