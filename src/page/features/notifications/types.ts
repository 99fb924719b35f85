import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Notification, NotificationLevels } from '#protocol'

/** Whose settings are changed: those of one document, or the account's own for all others. */
export type NotificationScope = { kind: 'projects' | 'scripts' | 'drafts'; id: Id } | undefined

export interface NotificationList {
  ids: readonly Id[]
  /** Of all documents, whatever the list shows. */
  unseen: number
}

export type MuteLength = 'indefinite' | 'until-app-closed' | 'one-hour'

declare module '#page/core' {
  interface UiState {
    notificationList?: { limit?: number; scope?: 'this-document' }
  }
  interface Environment {
    /** No other window was open when this one was, and it isn't a reload. */
    appReopened?: boolean
  }
  interface Modals {
    'notification-settings': { scope: NotificationScope }
  }
  interface Subscriptions {
    'notification-records': () => Readonly<Record<Id, Notification | undefined>> | undefined
    'notification-state': () => { ids: readonly Id[] } | undefined
    'notification-list-ui': () => UiState['notificationList']
    /** Bookmarked ones first, then the newest. */
    'notification-list': () => NotificationList
    'notifications-muted-until': () => number | undefined
    'notification-levels': (scope: NotificationScope) => NotificationLevels
    /** What the settings button of the panel leads to. */
    'notification-document': () => NotificationScope
  }
  interface Events {
    'toggle-notifications': { open?: boolean; close?: boolean }
    'open-notification': { notificationId: Id }
    'mark-notifications': { ids: readonly Id[]; changes: { seen?: true; bookmarked?: boolean; archived?: true } }
    'show-more-notifications': NoParams
    'set-notification-scope': { scope?: 'this-document' }
    'mute-notifications': { length?: MuteLength }
    /** What was muted until the app is closed is heard again. */
    'app-was-closed': NoParams
    'end-mute-of-last-visit': NoParams
    'set-notification-levels': { scope: NotificationScope; levels: NotificationLevels }
    'open-notification-settings': { scope: NotificationScope }
  }
}
