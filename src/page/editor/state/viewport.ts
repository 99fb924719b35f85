import type { OrderPath } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { at, defineEvents, defineSubscriptions, type EventContext, event, type NoParams, set } from '#page/core'
import { gapLines, sheetHead } from '../page/paragraph-box'
import { indexAtLine } from './positions'

/** Which part of a long script is drawn. All heights are lines. */
export interface ViewportState {
  renderedParagraphIds: readonly Id[]
  /** Above the first drawn paragraph, in the drawn ones, and in the whole document. */
  skippedLines: number
  renderedLines: number
  documentLines: number
  topParagraphId?: Id
  scrollTop: number
}

declare module '#page/core' {
  interface UiState {
    viewportState?: ViewportState
    textStands?: boolean
  }
  interface Events {
    'text-painted': NoParams
    'update-viewport': { orderPath?: OrderPath; scrollTop?: number; force?: boolean }
  }
  interface Subscriptions {
    'viewport-state': () => ViewportState | undefined
    /** Pixels from one line to the next. */
    'line-pitch': () => number
    /** The first lines of the open document have been painted. */
    'text-stands?': () => boolean | undefined
  }
}

/** A scroll shorter than this many pixels stays within what is drawn. */
const smallScroll = 150
/** Lines that are drawn above and below the window. */
const above = 60
const below = 90

function viewportAt({ read }: Pick<EventContext, 'read'>, scrollTop: number): ViewportState | undefined {
  const positions = read('page-positions')
  if (!positions) return undefined
  const { ids, tops } = positions
  const pitch = read('line-pitch')
  const pageLines = read('document-format').page.lines + gapLines
  const condensed = read('condensed-pages?')
  const pages = read('section-focus')
    ? Math.max(1, Math.ceil(tops[ids.length]! / pageLines))
    : (read('analysis')?.lastPage ?? 0) + 1
  const head = sheetHead(condensed)
  const line = scrollTop / pitch - head
  // What can be seen is painted first.
  const reach = read('text-stands?') ? 1 : 0
  const first = indexAtLine(positions, line - reach * above)
  const last = indexAtLine(positions, line + read('window-size')[1] / pitch + reach * below)
  return {
    renderedParagraphIds: ids.slice(first, last + 1),
    skippedLines: tops[first]!,
    renderedLines: tops[last + 1]! - tops[first]!,
    // The sheet ends with a whole page, however little stands on it.
    documentLines: Math.max(2 * head + tops[ids.length]!, condensed ? 0 : pages * pageLines),
    topParagraphId: ids[indexAtLine(positions, line)],
    scrollTop,
  }
}

export const events = defineEvents({
  'text-painted': () => ({
    dbUpdates: [set(['ui', 'textStands'], true)],
    dispatchAfter: [event('update-viewport', { force: true })],
  }),
  'update-viewport': (context, { scrollTop, force }) => {
    const before = context.db.ui.viewportState
    const top = scrollTop ?? before?.scrollTop ?? 0
    if (before && !force && Math.abs(top - before.scrollTop) <= smallScroll) return undefined
    const viewport = viewportAt(context, top)
    if (!viewport) return undefined
    if (equal(before?.renderedParagraphIds, viewport.renderedParagraphIds))
      viewport.renderedParagraphIds = before!.renderedParagraphIds
    return equal(before, viewport) ? undefined : { dbUpdates: [set(['ui', 'viewportState'], viewport)] }
  },
})

export const subscriptions = defineSubscriptions({
  'text-stands?': () => at('ui', 'textStands'),
  'viewport-state': () => at('ui', 'viewportState'),
  'line-pitch': () => (subscribe) => {
    const page = subscribe('page-render-params')
    return page ? page.fontSize * page.lineFactor : 16
  },
})
