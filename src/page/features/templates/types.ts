import type { Id } from '#domain/ids'
import type { Cached, NoParams } from '#page/core'
import type { Template } from '#protocol'

declare module '#page/core' {
  interface Modals {
    'templates-modal': undefined
  }
  interface Forms {
    /** What a new template keeps of the open script; at least one of the two. */
    'create-template': { name: string; withoutScript: boolean; withoutFormat: boolean; error: string }
  }
  interface Subscriptions {
    'template-lists': () => Cached<{ outline: readonly Id[]; format: readonly Id[] }> | undefined
    'template-record': (id: Id) => Template | undefined
  }
  interface Events {
    'open-create-template': NoParams
    'save-outline-template': NoParams
    'template-saved': NoParams
    'refresh-templates': NoParams
    'rename-template': { templateId: Id; name: string }
    'archive-template': { templateId: Id }
  }
}
