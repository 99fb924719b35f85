import { valueAt } from '#domain/paths'
import { type AppEvent, anyPlace, defineEvents, event, set } from '#page/core'
import type { ConnectionEffects } from '#page/sync'
import { scriptOf } from './change-script'

/** A desk that the server couldn't be asked for shows what this machine had. Now it can be brought up to date. */
export const deskOnline: ConnectionEffects = ({ read }) =>
  read('fetch-state', 'desk')?.failed ? { dispatch: [event('fetch-desk', { force: true })] } : undefined

export const events = defineEvents({
  /** The copy of an earlier visit only says which scripts there are. Their records lie beside it. */
  'look-for-desk-records': ({ db, read }) => {
    const { deskData, offlineDrafts } = db
    const branches = [
      ...(offlineDrafts ? [] : ['offlineDrafts']),
      ...(deskData?.scriptIds.some((id) => !scriptOf(db, id)) ? ['deskScriptEntries'] : []),
      // Old rights may have ended. They count only where the server can't be asked.
      ...(read('fetch-state', 'desk')?.failed ? ['projects', 'folders', 'memberships'] : []),
    ]
    const onSuccess: AppEvent = event('desk-records-found', {})
    return branches.length === 0 ? undefined : { localDb: [{ query: ['db/hydrate-cache', { branches }], onSuccess }] }
  },
  'desk-records-found': ({ db }, { value = [] }) => ({
    dbUpdates: [
      ...(db.offlineDrafts ? [] : [set(['offlineDrafts'], {})]),
      ...value.filter(([path]) => valueAt(db, path) === undefined).map(([path, record]) => set(anyPlace(path), record)),
    ],
  }),
})
