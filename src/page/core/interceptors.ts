import { equal } from '#domain/equal'
import { compileOps } from '#domain/operations'
import type { Path } from '#domain/paths'
import type { AppEvent, EffectsMap, EventContext, Interceptor } from './types'
import { completeEdits, localOps, recordEdits } from './undo'

function refusal(context: EventContext, effects: EffectsMap): EffectsMap | undefined {
  const ops = localOps(effects)
  if (ops.length === 0) return undefined
  for (const rule of Object.values(context.registry('editRules'))) {
    const instead = rule(context, ops)
    if (instead) return instead
  }
  return undefined
}

const agree = (a: Path, b: Path) => {
  const length = Math.min(a.length, b.length)
  for (let index = 0; index < length; index++) if (a[index] !== b[index]) return false
  return true
}

/** Lets events follow a change of the state, whoever makes it. */
const runPathWatchers: Interceptor = ({ db, registry }, effects) => {
  const watchers = Object.values(registry('pathWatchers'))
  if (watchers.length === 0) return effects
  const changes = [...(effects.dbUpdates ?? []), ...(effects.docOps?.length ? compileOps(db, effects.docOps) : [])]
  const due = watchers.filter(({ paths }) => paths.some((path) => changes.some((change) => agree(path, change.path))))
  const events: AppEvent[] = []
  for (const { event } of due) if (!events.some((other) => equal(other, event))) events.push(event)
  return events.length > 0 ? { ...effects, dispatchAfter: [...(effects.dispatchAfter ?? []), ...events] } : effects
}

/**
 * What an event brings about in the end. Rules look at what is asked for; what is added may rely on whole operations; all
 * of them can be taken back; and watchers see every change.
 */
export function intercept(context: EventContext, asked: EffectsMap): EffectsMap {
  let effects = completeEdits(context, refusal(context, asked) ?? asked)
  for (const add of Object.values(context.registry('interceptors'))) effects = add(context, effects)
  return runPathWatchers(context, recordEdits(context, effects))
}
