import { scriptFont, zoomFontSizes } from '#domain/document'
import {
  type AppDb,
  at,
  defineEvents,
  defineSubscriptions,
  event,
  type NoParams,
  set,
  setting,
  userSetting,
} from '#page/core'
import {
  type PageBox,
  type SidePanelBox,
  type SpaceBeside,
  type WorkspaceLayoutInput,
  workspaceLayout,
} from '../page/workspace-layout'
import { anchorLine } from './anchor'

export interface ScriptFontState {
  font: string
  fontClass: string
  /** Width of a character in em. */
  widthFactor: number
}

/** How a sidebar stands in the window; the workspace opens and pins them. */
export interface SidebarState {
  open?: boolean
  unpinned?: boolean
  width?: number
}

/** What stands between the sheet and the right sidebar: which panel, and how wide it is. */
export interface SidePanelState extends Partial<SidePanelBox> {
  open?: boolean
  panel?: string
  /** How wide the writer drew it; the window may have less room. */
  wanted?: number
}

declare module '#page/core' {
  interface UiState {
    pageRenderParams?: PageBox
    leftSpace?: SpaceBeside
    rightSpace?: SpaceBeside
    sidePanelState?: SidePanelState
    scriptFontState?: ScriptFontState
    leftSidebar?: SidebarState
    rightSidebar?: SidebarState
    /** Comments want to stand beside the lines that they are about. */
    commentMarginWanted?: boolean
  }
  interface Events {
    /** The window or what stands beside the page changed: everything is measured again. */
    'layout-change': { zoom?: number; force?: boolean }
    /** The writer chose another typeface for the script. */
    'script-font-change': NoParams
  }
  interface Subscriptions {
    'page-render-params': () => PageBox | undefined
    'script-font-state': () => ScriptFontState | undefined
    'left-space': () => SpaceBeside | undefined
    'right-space': () => SpaceBeside | undefined
  }
}

const countedFonts: Readonly<Record<string, number>> = {
  'soehne-mono': 0.614,
  'polar-mono': 0.635,
  'suisse-intl-mono': 0.645,
  'courier-prime': 0.602,
  'courier-prime-sans': 0.602,
  'courier-system': 0.602,
}

export function scriptFontState(db: AppDb): ScriptFontState {
  const font = scriptFont(userSetting(db, setting('display', 'font')), db.appId)
  const widthFactor = countedFonts[font]
  const group = widthFactor === undefined ? 'script' : 'mono'
  return { font, fontClass: `${group}-${font}`, widthFactor: widthFactor ?? 0.602 }
}

/** Of a page on a narrow window that keeps its lines and shrinks instead. */
const narrowFontSize = 0.023

function pageFontSize(db: AppDb, zoom = userSetting(db, setting('display', 'zoom')) ?? 0): number {
  const { size, narrow } = db.env.window ?? {}
  if (size && narrow && db.appId !== 'quorvel' && userSetting(db, setting('display', 'smartZoom')) === true)
    return narrowFontSize * size[0]
  return zoomFontSizes[String(zoom)] ?? zoomFontSizes['0']!
}

const isReflowing = (db: AppDb) =>
  db.env.window?.narrow === true &&
  (db.appId === 'quorvel' || userSetting(db, setting('display', 'smartZoom')) !== true)

const sidebar = (state: SidebarState | undefined) => ({
  width: state?.width ?? 320,
  collapsed: !state?.open || state.unpinned === true,
})

/** `panelCovers`: on a phone, what is open lies over the page and takes no room beside it. */
function layoutInput(db: AppDb, zoom: number | undefined, panelCovers: boolean): WorkspaceLayoutInput {
  const { ui, env, appId } = db
  const prose = appId === 'quorvel'
  const page = db.document?.format?.page
  return {
    windowWidth: env.window?.size[0] ?? 1440,
    narrow: env.window?.narrow ?? false,
    reflow: isReflowing(db),
    fontSize: pageFontSize(db, zoom),
    widthFactor: (ui.scriptFontState ?? scriptFontState(db)).widthFactor,
    textChars: page?.width ?? (prose ? 65 : 60),
    marginChars: page?.marginLeft ?? (prose ? 10 : 15),
    leftSidebar: sidebar(ui.leftSidebar),
    rightSidebar: sidebar(ui.rightSidebar),
    commentMarginWanted: ui.commentMarginWanted ?? false,
    sidePanel: { open: !panelCovers && ui.sidePanelState?.open === true, wanted: ui.sidePanelState?.wanted },
  }
}

/** Pixels from one line to the next. */
const linePitch = ({ fontSize, lineFactor }: PageBox): number => fontSize * lineFactor

export const events = defineEvents({
  'script-font-change': ({ db }) => {
    const before = db.ui.scriptFontState
    const state = scriptFontState(db)
    return {
      dbUpdates: [set(['ui', 'scriptFontState'], state)],
      // A script that has just been opened was laid out for this typeface already.
      dispatch: [event('layout-change', { force: before !== undefined && before.font !== state.font })],
    }
  },
  'layout-change': ({ db, read }, { force, zoom }) => {
    const { page, leftSpace, rightSpace, sidePanel } = workspaceLayout(layoutInput(db, zoom, read('narrow-screen?')))
    const before = db.ui.pageRenderParams
    const { pagePositions, viewportState } = db.ui
    const pitch = read('line-pitch')
    // Zoomed in or out, the page shows the same place.
    const shift =
      page && pagePositions?.ids.length ? anchorLine(db, pagePositions, pitch) * (linePitch(page) - pitch) : 0
    const measureAgain = force || before?.lineFactor !== page?.lineFactor || before?.reflowChars !== page?.reflowChars
    return {
      dbUpdates: [
        // A window too narrow for anything keeps the page that it had.
        ...(page ? [set(['ui', 'pageRenderParams'], page)] : []),
        set(['ui', 'rightSpace'], rightSpace),
        set(['ui', 'leftSpace'], leftSpace),
        set(['ui', 'sidePanelState'], { ...db.ui.sidePanelState, ...sidePanel }),
      ],
      ...(shift !== 0 && { scrollPageBy: shift }),
      dispatch: [
        event('update-viewport', { force: true, scrollTop: (viewportState?.scrollTop ?? 0) + shift }),
        ...(measureAgain ? [event('request-analysis', {})] : []),
      ],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'page-render-params': () => at('ui', 'pageRenderParams'),
  'script-font-state': () => at('ui', 'scriptFontState'),
  'left-space': () => at('ui', 'leftSpace'),
  'right-space': () => at('ui', 'rightSpace'),
})
