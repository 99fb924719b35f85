import type { NoParams } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** Out of a document that can't go on: what isn't sent goes to the disk, and the page starts anew on the desk. */
    'leave-for-desk': NoParams
    'left-for-desk': NoParams
  }
  interface Subscriptions {
    'report-status': () => AppDb['ui']['reportStatus']
    /** Neither the server nor the disk takes what is typed. */
    'nowhere-to-save?': () => boolean
  }
}
