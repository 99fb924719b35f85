import { view } from '#page/core'
import { dayAt, relativeTimePhrase } from '#page/kit'
import type { Script } from '#protocol'
import { finished } from './statuses'

/** How long there is left to work on a script: "due in 8 days". Of one that is done nobody waits for more. */
export const DueDate = view<{ script: Script }>('editor.components.desk/due-date', ({ script }, context) => {
  const { subscribe, translate } = context
  const { dueDate, status } = script.workflow ?? {}
  if (dueDate === undefined || status === finished) return null
  const today = dayAt(Date.now(), subscribe('user-setting', ['timeZone']) as string | undefined)
  if (dueDate === today) return <span className="due">{translate('status.due-today', 'due today')}</span>
  // Both begin at midnight in one and the same zone: days that are an hour shorter count as whole ones.
  const distance = relativeTimePhrase(Date.parse(dueDate), { now: Date.parse(today), translate })
  return dueDate < today ? (
    <span className="due tw:text-destructive">{translate('status.late', '%1 late', [distance])}</span>
  ) : (
    <span className="due tw:text-muted-foreground">{translate('status.due-in', 'due in %1', [distance])}</span>
  )
})
