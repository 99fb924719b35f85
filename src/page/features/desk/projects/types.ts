/*
 * Declares the state, forms, dialogs, subscriptions and events with which projects are managed on
 * the desk. These are types alone, merged into the core's interfaces; the handlers have to match
 * them.
 */
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Project } from '#protocol'

/**
 * The imports above make this a module, and so the block extends '#page/core' instead of declaring
 * it anew.
 */
declare module '#page/core' {
  interface UiValues {
    'project-name': string
    'delete-project-confirmation': string
    'team-choice': Id
  }
  // The fields of a form by its name; `kind` follows the Project type.
  interface Forms {
    'new-project': { name: string; kind: Project['kind']; teamId: Id }
  }
  // Undefined: this dialog takes no parameters.
  interface Modals {
    'new-project': undefined
  }
  interface Subscriptions {
    'pinned-project-ids': () => ReadonlySet<Id>
  }
  // Events with NoParams carry no project id.
  interface Events {
    'open-new-project': NoParams
    'submit-new-project': NoParams
    'project-created': { projectId: Id }
    'ask-rename-project': { projectId: Id }
    /** Without a name the one that was typed into the question. */
    'rename-project': { projectId: Id; name?: string }
    'toggle-pin-project': { projectId: Id }
    /** Which team, then whether it shall really belong to it. */
    'ask-transfer-project': { projectId: Id }
    'transfer-project': { projectId: Id }
    'give-project-to-team': { projectId: Id; teamId: Id }
    'archive-project': { projectId: Id }
    'unarchive-project': { projectId: Id }
    'leave-project': { projectId: Id }
    'ask-delete-project': { projectId: Id }
    'delete-project': { projectId: Id }
    'project-deleted': NoParams
  }
}
