import type { Category } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import type { Entity, ResourceUse } from '#domain/schedule'
import type { AppEvent, NoParams } from '#page/core'
import type { ContactFields } from '#protocol'

/** Which of them the list shows: those of a category, the deleted ones, or all. */
export type ResourcePlace = Id | 'deleted' | undefined

export interface NewResourceInfo {
  categoryId?: Id
  /** A strip, a scene, a day or another resource that needs it. */
  linkTo?: Id
  /** Gets its `resourceId`. */
  onCreated?: AppEvent
}

/** What the dialog asks of somebody or something new. */
export interface NewResourceForm {
  categoryId: Id
  name: string
  department?: string
  address?: string
  /** Of the project; or somebody who becomes one. */
  contactId?: Id
  newContact?: { name?: string; email?: string; description?: string; phoneNumber?: string }
  linkToAll?: boolean
}

declare module '#page/core' {
  interface UiState {
    resources?: {
      /** Only what is needed together with these: days, strips, sets or cast. */
      within?: Readonly<Record<Id, true>>
    }
  }
  interface Modals {
    'new-resource': NewResourceInfo
    'split-resource': { resourceId: Id }
  }
  interface Events {
    'open-resources': { place?: ResourcePlace }
    'open-new-resource': NewResourceInfo
    'create-resource': { form: NewResourceForm } & Pick<NewResourceInfo, 'linkTo' | 'onCreated'>
    'rename-resource': { resourceId: Id; name: string }
    'change-resources-category': { resourceIds: readonly Id[]; categoryId: Id }
    /** Asks first; the menu sends this one. */
    'confirm-delete-resources': { resourceIds: readonly Id[] }
    'delete-resources': { resourceIds: readonly Id[] }
    'undelete-resources': { resourceIds: readonly Id[] }
    'link-resource-to-all-sheets': { resourceId: Id }
    'assign-resources-to-strip': { resourceIds: readonly Id[]; stripId: Id }
    /** A new place, which is where the strip or the scene is shot from now on. */
    'create-main-set': { entityId: Id; name: string; onCreated?: AppEvent }
    'mark-unknown-always-available': NoParams
    'merge-resources': { resourceIds: readonly Id[]; targetId: Id; onMerged?: AppEvent }
    /** Nothing: all strips. */
    'set-resource-filter': { id?: Id }
    'step-resource-filter': { by: 1 | -1 }
    'assign-resource-contact': { resourceId: Id; contactId?: Id }
    'new-resource-contact': { resourceId: Id }
    /** From one contact to another; none: nobody plays it. */
    'hand-on-role': { resourceId: Id; from?: Id; to?: Id }
    /** `open`: its page in the settings follows, where the rest of it is written. */
    'add-resource-contact': { resourceId: Id; fields: ContactFields; open?: boolean }
    'resource-contact-made': { resourceId: Id; contactId: Id; open?: boolean }
  }
  interface Subscriptions {
    resource: (id: Id) => Entity<'production/resource'> | undefined
    resources: () => readonly Entity<'production/resource'>[]
    /** As one of the two views has them, deleted ones too. */
    'resources-in-order': (kind: 'resource' | 'dood', boardId: Id) => readonly Entity<'production/resource'>[]
    'resource-categories': () => readonly Category[]
    'resources-state': () => UiState['resources']
    'resource-place': () => ResourcePlace
    'resource-filter': () => Readonly<Record<Id, true>>
    /** What the list can be narrowed to: days with their strips, then sets, then cast. */
    'resource-filter-choices': (boardId: Id) => readonly Id[]
    'resource-use': (boardId: Id) => ReadonlyMap<Id, ResourceUse>
    /** Of the days from the first date on, as many as are scheduled, those on which it can come: 12/20. Nothing: always. */
    'covered-dates': (boardId: Id, resourceId: Id) => string
    /** In their order on the screen. */
    'shown-resources': (boardId: Id) => readonly Id[]
    /** The rows that are chosen there, or the one that is looked at. */
    'chosen-resources': () => readonly Id[]
    'merge-targets': () => readonly Id[]
    'strip-numbers': (ids: readonly Id[]) => readonly string[]
  }
}
