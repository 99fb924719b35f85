/*
 * Shows either the page's whole state as a tree or its newest log lines, in a floating panel. Two
 * interface flags decide which: one for the state, and one below it for the log. The tree is built
 * from nested branches that draw their children only while they are open.
 */
import { useState } from 'react'
import { recentLog, view } from '#page/core'
import { Panel } from './panel'

export const inspectorFlag = 'state-inspector'

/**
 * Null needs its own test, as typeof null is 'object'.
 */
const isLeaf = (value: unknown) => typeof value !== 'object' || value === null

/** A branch is drawn when it is opened: the whole state at once would be tens of thousands of lines. */
function Branch({ name, value }: { name: string; value: unknown }) {
  // Follows the details element. Closing a branch removes its children, so whatever was open
  // inside is closed when it is opened again.
  const [open, setOpen] = useState(false)
  if (isLeaf(value))
    return (
      <div className="tw:pl-4">
        {name}: <span className="tw:text-muted-foreground">{JSON.stringify(value) ?? String(value)}</span>
      </div>
    )
  // A Set has no enumerable properties for Object.entries to find, so its items are numbered by
  // their position: a Set of 'a' and 'b' gives the entries 0 and 1.
  const entries =
    value instanceof Set ? [...value].map((item, index) => [index, item]) : Object.entries(value as object)
  return (
    <details className="tw:pl-4" onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary className="tw:-ml-4">
        {name} <span className="tw:text-faint-foreground">{entries.length}</span>
      </summary>
      {open && entries.map(([key, inner]) => <Branch key={String(key)} name={String(key)} value={inner} />)}
    </details>
  )
}

/**
 * The copy made by toReversed leaves the shared log in its order. The slice keeps the time of day
 * from the ISO text, in UTC and with milliseconds, such as 03:04:05.678.
 */
const Log = () => (
  <ol>
    {recentLog.toReversed().map(({ time, level, area, message }, index) => (
      <li key={`${time} ${index}`}>
        <time className="tw:text-faint-foreground">{new Date(time).toISOString().slice(11, 23)}</time> {level} {area}:{' '}
        {message}
      </li>
    ))}
  </ol>
)

/** The page's state as it is now, and its newest log lines. */
export const StateInspector = view('state-inspector/inspector', (_props, { subscribe }) => {
  const log = subscribe('ui-flag-open?', [inspectorFlag, 'log'])
  if (!log && !subscribe('ui-flag-open?', inspectorFlag)) return null
  // The close button must clear the same flag that opened the panel, and the log wins when both
  // are set.
  const flag = log ? [inspectorFlag, 'log'] : inspectorFlag
  return (
    <Panel name="State inspector" title={log ? 'Console' : 'State'} flag={flag} className="tw:right-2 tw:w-112">
      {log ? (
        <Log />
      ) : (
        <div>
          {Object.entries(subscribe('whole-state')).map(([key, value]) => (
            <Branch key={key} name={key} value={value} />
          ))}
        </div>
      )}
    </Panel>
  )
})
