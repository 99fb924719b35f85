import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

declare module '#page/core' {
  interface UiValues {
    'new-project-name': string
    'new-project-kind': string
    'project-name': string
    'delete-project-confirmation': string
  }
  interface Subscriptions {
    'pinned-project-ids': () => ReadonlySet<Id>
  }
  interface Events {
    'open-new-project': NoParams
    'submit-new-project': NoParams
    'project-created': { projectId: Id }
    'ask-rename-project': { projectId: Id }
    'rename-project': { projectId: Id }
    'toggle-pin-project': { projectId: Id }
    'archive-project': { projectId: Id }
    'unarchive-project': { projectId: Id }
    'leave-project': { projectId: Id }
    'ask-delete-project': { projectId: Id }
    'delete-project': { projectId: Id }
    'project-deleted': NoParams
  }
}
