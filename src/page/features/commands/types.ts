import type { Edition } from '#domain/document/types'
import type { AppEvent, Environment, EventContext, ForDocuments, NoParams, Subscribe, System } from '#page/core'
import type { KeyEvent } from '#page/editor'
import type { IconId, SearchOptions, ShortcutSpec } from '#page/kit'

/** A situation of the page that commands can ask for: name → whether it holds now. */
export interface CommandContexts {}

export type ContextName = keyof CommandContexts

/** The name of a context, or its opposite. */
export type Condition = ContextName | `!${ContextName}`

export type CommandEvents = (read: Subscribe, key?: KeyEvent) => readonly AppEvent[]

/** Where the sheet of all shortcuts has a command. */
export type CommandGroup = 'go' | 'write' | 'talk' | 'document' | 'find' | 'board' | 'versions' | 'view' | 'help'

/** Stands among element ids for every field of the page that is in no dialog. */
export const pageField = 'page-field'

/** One shortcut, one entry of the palette, or both. */
export interface CommandEntry extends ForDocuments {
  /** The same on entries that are alternatives of one command. */
  id?: string
  /** Shown in the palette, then its aliases. Without labels the entry is a key binding only. */
  labels?: readonly string[]
  /** The key as the keyboard names it; or, where Alt changes what it writes, its code. */
  shortcut?: ShortcutSpec & { keyCode?: number }
  /** A function where they depend on what is open, or on what was pressed. */
  events: readonly AppEvent[] | CommandEvents
  icon?: IconId
  /** Absent: 'document'. */
  group?: CommandGroup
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
  visible?: (read: Subscribe, registry: System['registry']) => boolean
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
  inDialog?: boolean
  /** A field of the document. */
  inRichText: boolean
  /** Of the input and of the group that it stands in. */
  ids: readonly string[]
}

/** A command as the palette lists it, or something else that can be chosen there. */
export interface PaletteItem {
  /** `%1` in it stands for the name. */
  label: string
  /** Somebody's own words: a title, or what was typed. */
  name?: string
  /** Another name of a command, by which it was found. */
  matched?: string
  /** Places of the typed letters: in the name, the other name or the label, whichever was searched. */
  indexes?: readonly number[]
  /** The whole label is somebody's own words. */
  written?: boolean
  /** What tells it from others of its name. */
  hint?: string
  icon?: IconId
  shortcut?: ShortcutSpec
  events: readonly AppEvent[]
  /** Items of a kind stand together, commands first. */
  kind?: PaletteFind['kind']
}

/** What decides which commands there are. */
export type CommandState = Pick<EventContext, 'db' | 'read' | 'translate' | 'registry'>

/** What the palette finds for typed words beside commands. */
export interface PaletteFind extends ForDocuments {
  /** Things are found by their names; with the words themselves something can be done wherever nothing is found. */
  kind: 'thing' | 'words'
  /** Lower ones come first. */
  order: number
  items: (state: CommandState, query: string, how?: SearchOptions) => readonly PaletteItem[]
}

/** A second list that a command opens in place of the first. */
export interface PaletteLevel {
  title: string
  placeholder: string
  items: readonly PaletteItem[]
  /** The items are what the desk has of these, also what comes while the list is open. */
  ofDesk?: 'scripts' | 'projects'
}

export interface PaletteState {
  query: string
  results: readonly PaletteItem[]
  selectedIndex: number
  level?: PaletteLevel
}

declare module '#page/core' {
  interface Registries {
    /** Lists of commands. Between entries of equal rank their order decides, and that of the features. */
    commands: Record<string, readonly CommandEntry[]>
    /** What can be found in the palette beside commands; features add what they have. */
    paletteFinds: Record<string, PaletteFind>
    commandContexts: { [C in ContextName]?: (read: Subscribe, db: AppDb) => boolean }
  }
  interface Environment {
    /** The keys of each command, as this platform has them. */
    shortcuts?: Readonly<Record<string, ShortcutSpec>>
  }
  interface UiState {
    palette?: PaletteState
  }
  interface Modals {
    palette: undefined
    shortcuts: undefined
  }
  interface Subscriptions {
    palette: () => PaletteState | undefined
    'command-shortcut': (commandId: string) => ShortcutSpec | undefined
  }
  interface Effects {
    /** What has changed is drawn before the next event. */
    drawNow: true
  }
  interface Events {
    /** What the desk has came or changed while the palette was open. */
    'renew-palette': NoParams
    /** The palette is gone from the page: the text has its keyboard and its selection again. */
    'palette-left': NoParams
    'run-command': { command: CommandEntry; keyEvent?: KeyEvent }
    'shortcuts-read': { shortcuts: Readonly<Record<string, ShortcutSpec>> }

    'toggle-shortcut-sheet': NoParams

    'open-palette': { level?: PaletteLevel; query?: string }
    'close-palette': NoParams
    'change-palette-query': { query: string }
    'select-palette-item': { index: number }
    'move-palette-selection': { by: 1 | -1 }
    /** The chosen one, or the one at a place in the list. */
    'run-palette-item': { index?: number }
    /** The script that the palette's query fits best, or all scripts to choose from. */
    'open-script-search': NoParams
    'open-project-search': NoParams
  }
}
