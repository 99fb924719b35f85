import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Template } from '#protocol'

declare module '#page/core' {
  interface Modals {
    'templates-modal': undefined
  }
  interface UiValues {
    'applied-template': Id
  }
  interface Components {
    /** Token of the link that the page was opened with, until there is an account to use it. */
    sharedTemplate?: string
  }
  interface Forms {
    /** What a new template keeps of the open script; at least one of the two. */
    'create-template': {
      name: string
      withoutScript: boolean
      withoutBeats: boolean
      withoutNotes: boolean
      withoutFormat: boolean
      error: string
    }
  }
  interface Subscriptions {
    'template-lists': () => { outline: readonly Id[]; format: readonly Id[] } | undefined
    'template-record': (id: Id) => Template | undefined
    'template-by-token': (token: string) => Template | undefined
  }
  interface Events {
    'open-create-template': NoParams
    'save-outline-template': NoParams
    'template-saved': NoParams
    'refresh-templates': NoParams
    'rename-template': { templateId: Id; name: string }
    'archive-template': { templateId: Id }
    'template-archived': NoParams
    'open-apply-template-prompt': NoParams
    'apply-template': NoParams
    /** Asks whose text, plan and notes come into the open script. */
    'open-import-template-prompt': NoParams
    'import-template': NoParams
    /** Somebody has opened the link to a template. */
    'open-shared-template': { token: string }
    'shared-template-found': { token: string }
    'adopt-template': { token: string }
    'template-adopted': { templateId: Id }
  }
}
