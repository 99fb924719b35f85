import type { Queries } from '#protocol'

export type HelpView = 'search' | 'support-form'

export interface HelpInfo {
  view?: HelpView
  subject?: string
  details?: string
}

declare module '#page/core' {
  interface Events {
    'help/toggle': HelpInfo
  }
  interface Modals {
    help: HelpInfo
  }
  interface Subscriptions {
    'help-articles': () => Queries['help-articles']['value'] | undefined
  }
}
