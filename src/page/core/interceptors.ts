import { equal } from '#domain/equal'
import { compileOps } from '#domain/operations'
import type { Path } from '#domain/paths'
import { type AppEvent, type EffectsMap, type EventContext, event, type Interceptor } from './types'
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
  for (const { event: next } of due) if (!events.some((other) => equal(other, next))) events.push(next)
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

/** What comes in place of an edit that can't be made. Nobody is told of a repair that the page tried by itself. */
export function withoutEdit({ event: [name], translate }: EventContext, asked: EffectsMap, error: unknown): EffectsMap {
  const ops = localOps(asked)
  const text = translate('core.edit-failed', 'This could not be done. Your text is as it was.')
  return {
    reportError: { kind: 'edit--failed', error, data: { event: name, ops } },
    dispatch: ops.some(([, { noUndo }]) => !noUndo)
      ? [event('add-toast', { kind: 'error', text, duration: 5000 })]
      : [],
  }
}
