import type { Queries } from '#protocol'

export type HelpView = 'search' | 'support-form' | 'feature-request' | 'debug'

export interface HelpInfo {
  view?: HelpView
  subject?: string
  details?: string
}

declare module '../commands' {
  interface CommandContexts {
    'help-open': true
  }
}

declare module '#page/core' {
  interface Events {
    'help/toggle': HelpInfo
    /** All guides by their names, in the palette. `asked`: the server has been asked for them. */
    'open-knowledge-base': { query?: string; asked?: true }
  }
  interface Forms {
    /** What somebody wants to ask the support, until it has arrived. */
    support: { details: string }
  }
  interface Modals {
    help: HelpInfo
  }
  interface Subscriptions {
    'help-articles': () => Queries['help-articles']['value'] | undefined
  }
}
