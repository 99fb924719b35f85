import { type MouseEvent, useEffect, useState } from 'react'
import { event, view } from '#page/core'
import { cn, LoadingDots, UiIcon, useTooltip } from '#page/kit'
import { longWait, monitorFlag, type SyncStatusName, syncStatus, syncStatusText } from '../sync-status'

/** Draws again when a short wait has become a long one. */
function useNowAfter(time: number | undefined): number {
  const [, drawAgain] = useState(0)
  useEffect(() => {
    const left = time === undefined ? -1 : time - Date.now()
    if (left < 0) return undefined
    const timer = setTimeout(() => drawAgain((count) => count + 1), left)
    return () => clearTimeout(timer)
  }, [time])
  return Date.now()
}

/** Between two letters all is saved as well. Saying so would draw the page twice more for each of them. */
const typingPause = 300

function useSettledForGood(settled: boolean): boolean {
  const [forGood, setForGood] = useState(settled)
  if (forGood && !settled) setForGood(false)
  useEffect(() => {
    const timer = settled ? setTimeout(() => setForGood(true), typingPause) : undefined
    return () => clearTimeout(timer)
  }, [settled])
  return forGood && settled
}

function Picture({ status, size }: { status: SyncStatusName; size: number }) {
  if (status === 'offline' || status === 'unsaved') return <UiIcon icon="phosphor/cloud-slash" size={size} />
  if (status === 'inflight') return <LoadingDots size={size} />
  const check = <UiIcon icon="phosphor/check" size={size * 0.75} />
  // Only opacity fades without the page being painted for each step, and this happens at every key press.
  return (
    <span className="tw:relative tw:grid tw:size-full tw:place-items-center tw:rounded-full tw:bg-ui-off tw:text-muted-foreground">
      {check}
      <span
        className={cn(
          'tw:absolute tw:inset-0 tw:grid tw:place-items-center tw:text-success tw:transition-opacity tw:duration-3000',
          status !== 'ok' && 'tw:opacity-0',
        )}
      >
        {check}
      </span>
    </span>
  )
}

/** The writer's proof that the work is safe: a dot that says whether everything is saved and synced. */
export const SyncStatus = view<{ size?: number }>('drafts/sync-status', ({ size = 16 }, context) => {
  const { subscribe, dispatch, translate } = context
  const latest = subscribe('sync-state')
  const state = { ...latest, settled: useSettledForGood(latest.settled) }
  const now = useNowAfter(state.settled || state.since === undefined ? undefined : state.since + longWait)
  const status = syncStatus(state, now)
  const text = syncStatusText(status, translate)
  const tooltip = useTooltip(text)
  if (status === 'historic') return <span id="connection-status" />
  const openMonitor = (mouseEvent: MouseEvent) => {
    if (!mouseEvent.ctrlKey || !mouseEvent.altKey) return false
    mouseEvent.preventDefault()
    mouseEvent.stopPropagation()
    dispatch(event('open-ui-flag', { key: monitorFlag }))
    return true
  }
  return (
    <button
      type="button"
      id="connection-status"
      aria-label={text}
      className="tw:finger tw:grid tw:shrink-0 tw:place-items-center tw:text-muted-foreground"
      style={{ width: size, height: size }}
      {...tooltip}
      onContextMenu={openMonitor}
      onClick={(mouseEvent) => {
        if (openMonitor(mouseEvent)) return
        if (mouseEvent.altKey && mouseEvent.shiftKey)
          dispatch(event('upload-debug-state', { force: true, reason: 'user_debug' }))
        else dispatch(event('check-sync'))
      }}
    >
      <Picture status={status} size={size} />
    </button>
  )
})
