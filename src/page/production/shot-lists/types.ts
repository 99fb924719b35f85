import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NumberedShot, ShotGroup } from '#domain/shots'
import type { NoParams } from '#page/core'

export type ShotView = 'table' | 'storyboard'

/** What the dialog of all shots shows: one of them, a group, or all. */
export interface ShownShots {
  groupId?: Id
  shotId?: Id
}

/** Somebody who can be in a shot. */
export interface CastChoice {
  id: Id
  name: string
  isIn: boolean
}

/** What stands beside a line that shots cover. */
export interface ShotSign {
  /** The places of these shots in their scene. */
  numbers: readonly number[]
  /** The open one is among them. */
  isOpen: boolean
  firstId: Id
}

declare module '#page/core' {
  interface UiState {
    shotList?: {
      /** The one that is open beside the script. */
      openId?: Id
      shown?: ShownShots
    }
  }
  interface UiValues {
    'shot-view': ShotView | undefined
  }
  interface Modals {
    'shot-list': undefined
  }
  interface Events {
    /** Without an order it changes to the other state. */
    'toggle-shot-list-mode': { open?: boolean; close?: boolean; fromSidebar?: boolean }
    /** The days and scenes that they are sorted by are those of the board that is open now. */
    'shots-follow-board': NoParams
    /** Shots of a scene or a day of the schedule, or all. */
    'open-shot-list-dialog': { sheetId?: Id; dayId?: Id }
    /** In the dialog. */
    'show-shots': ShownShots
    /** Beside the script; without one the open one closes. */
    'open-shot': { shotId?: Id }
    /** Of a scene of the script or of the schedule; a line takes along all that is selected with it. */
    'add-shot': { sceneId: Id } | { sheetId: Id } | { paragraphId: Id }
    'shot-added': { shotId: Id }
    'move-shot': { shotId: Id; side: 'before' | 'after'; otherId: Id }
    'delete-shot': { shotId: Id }
    'set-shot-field': { shotId: Id; field: 'shotType' | 'angle'; value: string | undefined }
    'set-in-shot': { shotId: Id; castId: Id; isIn: boolean }
    /** It belongs to the scene in which its lines stand now. */
    'update-shot-scene': { shotId: Id }
    /** What the dialog shows, as a PDF. */
    'export-shot-list': NoParams
    'upload-shot-image': { shotId: Id; file: File }
  }
  interface Subscriptions {
    'shot-list-mode?': () => boolean
    'open-shot-id': () => Id | undefined
    'shown-shots': () => ShownShots | undefined
    'shot-view': () => ShotView
    /** In a script its scenes; in a schedule the days of the open board, then its scenes. */
    'shot-groups': () => readonly ShotGroup[]
    /** Where a shot stands, and as which. */
    'numbered-shot': (shotId: Id) => (NumberedShot & { group: ShotGroup; place: number }) | undefined
    /** The list in which its fields are edited. */
    'shot-order': (shotId: Id) => OrderPath | undefined
    'shot-cast': (shotId: Id) => readonly CastChoice[]
    /** The scene that one is in, or that of the shot about which one writes. */
    'shot-scene': () => Id | undefined
    /** The scene in which its lines stand, where that isn't its own. */
    'shot-scene-now': (shotId: Id) => Id | undefined
    'shot-signs': () => Readonly<Record<Id, ShotSign>>
    'sheets-of-day': (dayId: Id) => readonly Id[]
    'has-shots?': (sheetIds: readonly Id[]) => boolean
  }
}
