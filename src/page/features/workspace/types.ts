import type { ComponentType } from 'react'
import type { ForDocuments, Subscribe, ViewContext } from '#page/core'
import type { BreadcrumbItem, MenuItem } from '#page/kit'

/** Where a feature can put something on the document screen. */
export type WorkspacePlace =
  /** In place of the whole navigation bar; one at a time. */
  | 'nav-bar'
  /** The navigation bar: after the home button, and before the settings. */
  | 'nav-bar-start'
  | 'nav-bar-end'
  /** Words in the middle of the navigation bar that change what the center shows. */
  | 'view-tabs'
  /** The row above the sheet, from the left and from the right. */
  | 'tool-row-start'
  | 'tool-row-end'
  /** Under that row, as wide as the sheet. */
  | 'above-sheet'
  /** After the last line of the text, as wide as the sheet. */
  | 'below-sheet'
  /** Floats over the upper edge of the sheet. */
  | 'page-head'
  /** On a phone, in place of the bar above or below the text; one at a time. */
  | 'phone-top'
  | 'phone-bottom'
  /** Over the lower left corner of the sheet's surroundings. */
  | 'page-tools'
  /** The pill at the lower right. */
  | 'page-indicator'
  /** Behind the marks in the formatting toolbar and in the bubble at a selection. */
  | 'text-tools'
  /** Above an open note. */
  | 'note-tools'
  /** In place of the sheet; one at a time. */
  | 'center'
  /** In place of the list of headings in the tab "Contents"; one at a time. */
  | 'contents'

export interface WorkspacePart extends ForDocuments {
  place: WorkspacePlace
  /** Lower ones come first. */
  order: number
  view: ComponentType
  /** Absent: always. */
  when?: (subscribe: Subscribe) => boolean
  /** Stands in the middle of a phone, too, which otherwise shows the text there. */
  onPhone?: true
}

export interface MenuEntry extends ForDocuments {
  /** Lower ones come first. */
  order: number
  item: (context: ViewContext) => MenuItem | undefined
}

declare module '#page/core' {
  interface Registries {
    /** What features add to the document screen beside the panels of its sidebars. */
    workspaceParts: Record<string, WorkspacePart>
    /** Buttons in the navigation bar, before the settings; `checked` while what they open is open. */
    navBarTools: Record<string, MenuEntry>
    /** Where somebody is in the open document, behind its name in the navigation bar. */
    documentCrumbs: Record<string, ForDocuments & { item: (context: ViewContext) => BreadcrumbItem | undefined }>
    /** What can be done with the whole document, behind the button that exports it. */
    documentMenu: Record<string, MenuEntry>
    /** Above the sheet: what a production office does with the script, and what else there is to do with it. */
    productionMenu: Record<string, MenuEntry>
    moreMenu: Record<string, MenuEntry>
  }
}
