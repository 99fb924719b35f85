import type { Edition } from '#domain/document/types'
import type { AppEvent, Environment, NoParams, Subscribe } from '#page/core'
import type { KeyEvent } from '#page/editor'
import type { ShortcutSpec } from '#page/kit'

/** A situation of the page that commands can ask for: name → whether it holds now. */
export interface CommandContexts {}

export type ContextName = keyof CommandContexts

/** The name of a context, or its opposite. */
export type Condition = ContextName | `!${ContextName}`

/** One shortcut, one entry of the palette, or both. */
export interface CommandEntry {
  /** The same on entries that are alternatives of one command. */
  id?: string
  /** Shown in the palette, then its aliases. Without labels the entry is a key binding only. */
  labels?: readonly string[]
  /** The key as the keyboard names it; or, where Alt changes what it writes, its code. */
  shortcut?: ShortcutSpec & { keyCode?: number }
  events: readonly AppEvent[]
  icon?: string
  whenAll?: readonly Condition[]
  whenAny?: readonly Condition[]
  notWhen?: readonly Condition[]
  /** Listed, but can't be run. */
  greyedWhen?: readonly Condition[]
  editions?: readonly Edition[]
  platforms?: readonly Environment['platform'][]
  desktopOnly?: boolean
  webOnly?: boolean
  /** Only while nothing that takes text has the keyboard. */
  bodyOnly?: boolean
  visible?: (read: Subscribe) => boolean
  /** Element ids in which the key counts too, or all. */
  inFocus?: 'any' | readonly string[]
  /** Element ids in which alone the key counts. */
  onlyInFocus?: readonly string[]
  /** The field that had the keyboard doesn't get it back after the palette. */
  skipRefocus?: boolean
  hidden?: boolean
}

/** What has the keyboard when a key is pressed. */
export interface KeyFocus {
  inInput: boolean
  /** A field of the document. */
  inRichText: boolean
  /** Of the input and of the group that it stands in. */
  ids: readonly string[]
}

declare module '#page/core' {
  interface Registries {
    /** Lists of commands; the order inside a list decides between entries of equal rank. */
    commands: Record<string, readonly CommandEntry[]>
    commandContexts: { [C in ContextName]?: (read: Subscribe, db: AppDb) => boolean }
  }
  interface Subscriptions {
    'command-shortcut': (commandId: string) => ShortcutSpec | undefined
  }
  interface Events {
    'run-command': { command: CommandEntry; keyEvent?: KeyEvent }
    'modifier-released': NoParams
  }
}
