import type { NoParams, Topic } from '#page/core'
import type { Answered, Refused } from '#page/sync'

/** Where in a topic the writer is, as far as another program can go there too. */
export interface PlaceInTopic {
  view?: string
  paragraphId?: string
  commentId?: string
}

/** What a link to the installed program says. */
export interface LinkParams {
  loginToken?: string
  serverId?: string
  accountId?: string
  topic?: Topic
  extra?: PlaceInTopic
}

interface HandOff {
  /** Absent: the one that is open. */
  topic?: Topic
  extra?: PlaceInTopic
  /** Only signs in there. */
  login?: boolean
}

declare module '#page/core' {
  interface Effects {
    /** Leads to the installed program, if there is one. */
    openProgram: { path: 'signin' | 'open' | 'configure'; params?: LinkParams; configUrl?: string }
  }
  interface Events {
    'open-in-desktop-app': HandOff
    'login-token-received': HandOff & Answered<{ loginToken: string }>
    'login-token-refused': HandOff & Refused
    'explain-desktop-app': HandOff
    'configure-installed-app': NoParams
    'download-app': NoParams
  }
}
