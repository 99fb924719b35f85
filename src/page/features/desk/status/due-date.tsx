import type { Day } from '#domain/ids'
import { setting, view } from '#page/core'
import { dayAt, formatDay, relativeTimePhrase } from '#page/kit'
import type { Script } from '#protocol'
import { finished } from './statuses'

/** How long there is left until a day: "due in 8 days". One that no longer holds is only named. */
export const DueDay = view<{ day: Day | undefined; isPresent: boolean }>(
  'desk/due-day',
  ({ day, isPresent }, { subscribe, translate }) => {
    if (day === undefined) return null
    if (!isPresent) return <span className="due tw:text-faint-foreground">{formatDay(day)}</span>
    const today = dayAt(Date.now(), subscribe('user-setting', setting('timeZone')))
    if (day === today) return <span className="due">{translate('status.due-today', 'due today')}</span>
    // Both begin at midnight in one and the same zone: days that are an hour shorter count as whole ones.
    const distance = relativeTimePhrase(Date.parse(day), { now: Date.parse(today), translate })
    return day < today ? (
      <span className="due tw:text-destructive">{translate('status.late', '%1 late', [distance])}</span>
    ) : (
      <span className="due tw:text-muted-foreground">{translate('status.due-in', 'due in %1', [distance])}</span>
    )
  },
)

/** Until when a script is worked on. Of one that is done nobody waits for more. */
export const DueDate = ({ script: { workflow } }: { script: Script }) =>
  workflow?.status === finished ? null : <DueDay day={workflow?.dueDate} isPresent />
