import { defineEvents, type NoParams, saveSetting, setting, userSetting } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** One press opens it again in this script. */
    'remember-production-mode': NoParams
  }
}

export const events = defineEvents({
  'remember-production-mode': ({ db, read, registry }) => {
    const { mode } = db.ui.rightSidebar ?? {}
    const scriptId = read('current-script-id')
    if (mode === undefined || scriptId === undefined || !registry('productionMenu')[mode]) return undefined
    const place = setting('scripts', scriptId, 'productionMode')
    return userSetting(db, place) === mode ? undefined : { dispatch: [saveSetting(place, mode)] }
  },
})
