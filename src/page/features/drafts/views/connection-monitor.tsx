import { type ReactNode, useEffect, useState } from 'react'
import type { Time } from '#domain/ids'
import type { Batches } from '#domain/operations'
import { event, view } from '#page/core'
import { UiKitButton, UiTooltip } from '#page/kit'
import { monitorFlag } from '../sync-status'

const countOps = (batches: Batches = []) => batches.reduce((sum, ops) => sum + ops.length, 0)

function Moment({ time, now }: { time: Time | undefined; now: Time }) {
  if (time === undefined) return '—'
  const date = new Date(time)
  return (
    <UiTooltip label={date.toISOString()}>
      <span>
        {date.toLocaleTimeString()} {Math.max(0, now - time)} ms ago
      </span>
    </UiTooltip>
  )
}

/** For developers: where the open document stands between this page and the server. */
export const ConnectionMonitor = view('drafts/connection-monitor', (_props, { subscribe }) => {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 500)
    return () => clearInterval(timer)
  }, [])
  const { inFlight, pending, lastAckAt } = subscribe('sync-session') ?? {}
  const rows: [label: string, value: ReactNode][] = [
    ['connection', subscribe('online?') ? 'Connected' : 'Disconnected'],
    ['in-flight', String(inFlight !== undefined)],
    ['inflight-ops', countOps(inFlight?.ops)],
    ['buffered-ops', countOps(pending)],
    ['last-ack-at', <Moment key="ack" time={lastAckAt} now={now} />],
    ['in-flight-since', <Moment key="since" time={inFlight && subscribe('sync-mirror')?.inFlightSince} now={now} />],
  ]
  return (
    <section
      aria-label="Connection monitor"
      className="tw:fixed tw:bottom-4 tw:left-4 tw:z-(--z-menu) tw:rounded-md tw:bg-popover tw:p-3 tw:text-sm tw:inset-ring tw:inset-ring-border"
    >
      <header className="tw:mb-2 tw:flex tw:items-center tw:justify-between tw:gap-4">
        <h2 className="tw:font-semibold">Connection monitor</h2>
        <UiKitButton
          icon="phosphor/x"
          size="sm"
          variant="quiet"
          tooltip="Close connection monitor"
          event={event('close-ui-flag', { key: monitorFlag })}
        />
      </header>
      <table>
        <tbody>
          {rows.map(([label, value]) => (
            <tr key={label}>
              <th scope="row" className="tw:pr-4 tw:text-left tw:font-normal tw:text-muted-foreground">
                {label}
              </th>
              <td className="tw:tabular-nums">{value}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  )
})
