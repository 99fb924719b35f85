import { set } from '#domain/operations'
import { valueAt } from '#domain/paths'
import { type AppEvent, defineEvents } from '#page/core'
import { scriptOf } from './change-script'

export const events = defineEvents({
  /** The copy of an earlier visit only says which scripts there are. Their records lie beside it. */
  'look-for-desk-records': ({ db }) => {
    const { deskData, offlineDrafts } = db
    const branches = [
      ...(offlineDrafts ? [] : ['offlineDrafts']),
      ...(deskData?.scriptIds?.some((id) => !scriptOf(db, id)) ? ['deskScriptEntries'] : []),
      // Old rights may have ended. They count only where the server can't be asked.
      ...(deskData?.failed ? ['projects', 'folders', 'memberships'] : []),
    ]
    const onSuccess: AppEvent = ['desk-records-found', {}]
    return branches.length === 0 ? undefined : { localDb: [{ query: ['db/hydrate-cache', { branches }], onSuccess }] }
  },
  'desk-records-found': ({ db }, { value = [] }) => ({
    dbUpdates: [
      ...(db.offlineDrafts ? [] : [set(['offlineDrafts'], {})]),
      ...value.filter(([path]) => valueAt(db, path) === undefined).map(([path, record]) => set(path, record)),
    ],
  }),
})
