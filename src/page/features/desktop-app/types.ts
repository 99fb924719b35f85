import type { NoParams, Topic } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { InstallerKind, Queries } from '#protocol'

/** Where in a topic the writer is, as far as another program can go there too. */
export interface PlaceInTopic {
  view?: string
  paragraphId?: string
  commentId?: string
  boardId?: string
  paper?: string
}

/** What a link to the installed program says. */
export interface LinkParams {
  loginToken?: string
  /** That the program gave to the page which it opened to be signed in. */
  secret?: string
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
  /** Where the program has asked for it. */
  secret?: string
}

/** The flag that a download has begun: whoever has the program next wants to be signed in there. */
export const downloadStarted = 'app-download-started'

declare module '#page/core' {
  interface Modals {
    download: undefined
  }
  interface Subscriptions {
    installers: () => Queries['installers']['value'] | undefined
  }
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
    /** Shows what there is to install. */
    'offer-app': NoParams
    'download-app': { kind: InstallerKind }
  }
}
