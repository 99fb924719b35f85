import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { type AppDb, type AppEvent, at, defineEvents, type EffectsMap, event, setFields } from '#page/core'
import type { DataRequest } from '#page/sync'
import type { Script } from '#protocol'

/** The same script may stand among those that the desk lists and among those that were opened. */
const places = ['scripts', 'deskScriptEntries'] as const

export const scriptOf = (db: AppDb, scriptId: Id): Script | undefined =>
  db.scripts?.[scriptId] ?? db.deskScriptEntries?.[scriptId]

const changeFields = (db: AppDb, scriptId: Id, fields: Partial<Script>): PathOp[] =>
  places.filter((place) => db[place]?.[scriptId]).flatMap((place) => setFields(at(place, scriptId), fields))

/** Shows a change at once and asks the server for it. Should it refuse, the old values come back with the reason. */
export function changeScript(
  db: AppDb,
  scriptId: Id,
  changes: Partial<Script>,
  request: DataRequest['request'],
  failure: string,
  next?: AppEvent,
): EffectsMap {
  const script = scriptOf(db, scriptId)
  if (!script) return {}
  const before = Object.fromEntries(Object.keys(changes).map((field) => [field, script[field as keyof Script]]))
  return {
    dbUpdates: changeFields(db, scriptId, changes),
    backendRequests: [
      {
        request,
        requestKey: `${request[0]} ${scriptId}`,
        ...(next && { onSuccess: next }),
        onFailure: event('script-change-refused', { scriptId, before, failure }),
      } as DataRequest,
    ],
  }
}

export const events = defineEvents({
  'script-change-refused': ({ db }, { scriptId, before, failure, error, told }) => ({
    dbUpdates: changeFields(db, scriptId, before),
    dispatch: told ? [] : [event('add-toast', { kind: 'error', text: error?.message ?? failure })],
  }),
})
