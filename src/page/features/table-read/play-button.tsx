/*
 * Shows a small button next to a paragraph that starts the table read there, or stops it while
 * that paragraph has a reading status. That status picks icon, tooltip and event together, so the
 * three agree.
 */
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { cn, UiKitButton } from '#page/kit'
import './table-read.css'

const silentKinds: ReadonlySet<string | undefined> = new Set(['image', 'start-act', 'end-act'])

/** Beside a paragraph: reads the script from there, or stops. */
export const PlayButton = view<ParagraphPartProps>('table-read/play-button', ({ paragraphId }, context) => {
  const { subscribe, translate } = context
  const status = subscribe('table-read-paragraph', paragraphId)
  // The status is checked first: a paragraph that is being read keeps its stop button even with
  // the table read closed, as when a single line is read aloud.
  if (!status && (!subscribe('table-read-open?') || silentKinds.has(subscribe('paragraph-kind', paragraphId))))
    return null
  return (
    <span className={cn('play-button', status && 'read-now')}>
      <UiKitButton
        variant={status ? 'primary' : 'outline'}
        size="xs"
        className="tw:rounded-full"
        icon={status ? 'phosphor/stop' : 'phosphor/play'}
        filledIcon
        keepFocus
        spinning={status === 'loading'}
        tooltip={
          status ? translate('table-read.stop', 'Stop reading') : translate('table-read.from-here', 'Read from here')
        }
        event={status ? event('stop-table-read', {}) : event('start-table-read', { paragraphId })}
      />
    </span>
  )
})
