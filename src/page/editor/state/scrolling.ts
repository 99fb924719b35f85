import { mainOrder, type OrderPath } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { pageOfNumber } from '#domain/layout'
import { defineEffects, defineEvents, event, type System, type Topic } from '#page/core'
import { coveredAbove, makeRoom, roomAbove, textMargin } from '../caret/covered'
import { lineAt, lineSpans } from '../caret/lines'
import { sheetHead } from '../page/paragraph-box'
import type { TextPlace } from './block-selection'
import { placeOfCaret } from './focus'
import { indexAtLine } from './positions'

interface ScrollTarget {
  /** Pixels from the top of the sheet. */
  top: number
  bottom: number
  /** Whatever isn't to be read yet comes `clear`, well into the window. */
  block: 'top' | 'start' | 'nearest' | 'clear'
  smooth: boolean
}

declare module '#page/core' {
  interface Effects {
    scrollPage: ScrollTarget
    /** Nothing lies over the page any more; the text stays where it is. */
    uncoverPage: true
    /** By so many pixels, once what changes with it has been drawn: the page may be longer then. */
    scrollPageBy: number
  }
  interface Events {
    'scroll-to-paragraph': {
      paragraphId: Id
      orderPath?: OrderPath
      /** Where the viewport has its top paragraph, near the top of the window, or only as far as it must to be seen. */
      block?: 'top' | 'start' | 'nearest'
      smooth?: boolean
    }
    /** Brings the line of a character into sight. */
    'scroll-to-text': { paragraphId: Id; offset: number }
    /** The caret goes on by as much as the window shows, and the window with it. With an anchor it selects from there. */
    'move-by-window': { backwards?: boolean; from?: TextPlace; anchor?: TextPlace }
    /** The n-th scene heading or the n-th page. */
    'go-to-scene-or-page': { number: number; scene?: boolean }
  }
}

export const events = defineEvents({
  'scroll-to-paragraph': ({ read }, { paragraphId, orderPath = mainOrder, block = 'start', smooth = false }) => {
    const positions = read('page-positions')
    const index = positions?.ids.indexOf(paragraphId) ?? -1
    if (!positions || index < 0 || !equal(orderPath, mainOrder)) return undefined
    const pitch = read('line-pitch')
    const head = sheetHead(read('condensed-pages?'))
    // The viewport counts from the top of a paragraph's box; who goes to its text doesn't want the end of a page above it.
    const first = (block === 'top' ? positions.tops : positions.textTops)[index]!
    const [top, bottom] = [first, positions.tops[index + 1]!].map((line) => (line + head) * pitch)
    return { scrollPage: { top: top!, bottom: bottom!, block, smooth } }
  },
  'scroll-to-text': ({ db, read }, { paragraphId, offset }) => {
    const positions = read('page-positions')
    const index = positions?.ids.indexOf(paragraphId) ?? -1
    if (!positions || index < 0) return undefined
    const spans = lineSpans(db.ui.analysis?.paragraphs.get(paragraphId)?.lines ?? [''])
    const start = positions.textTops[index]!
    const lineHeight = (positions.tops[index + 1]! - start) / spans.length
    const top = (start + lineAt(spans, offset) * lineHeight + positions.head) * read('line-pitch')
    const bottom = top + lineHeight * read('line-pitch')
    return { scrollPage: { top, bottom, block: 'clear', smooth: false } }
  },
  'move-by-window': ({ db, read }, { backwards = false, anchor, ...params }) => {
    const { focusState, analysis } = db.ui
    const positions = read('page-positions')
    const from = params.from ?? placeOfCaret(db)
    const index = positions?.ids.indexOf(from?.paragraphId ?? '') ?? -1
    if (!positions || !analysis || !from || index < 0) return undefined
    const { ids, tops } = positions
    const spansOf = (id: Id) => lineSpans(analysis.paragraphs.get(id)?.lines ?? [''])
    const indentOf = (id: Id) => read('paragraph-format', id).indent ?? 0
    /** Space and page ends stand above a paragraph's first line. */
    const firstLine = (place: number) => tops[place + 1]! - spansOf(ids[place]!).length
    const spans = spansOf(from.paragraphId)
    const line = lineAt(spans, from.offset)
    const column = from.offset - spans[line]!.start + indentOf(from.paragraphId)
    const pitch = read('line-pitch')
    const step = Math.floor(read('window-size')[1] / pitch) - keptLines
    const wanted = firstLine(index) + line + (backwards ? -step : step)
    const place = indexAtLine(positions, wanted)
    const id = ids[place]!
    const targets = spansOf(id)
    const targetLine = Math.max(0, Math.min(Math.round(wanted - firstLine(place)), targets.length - 1))
    const { start, end } = targets[targetLine]!
    const head = { paragraphId: id, offset: Math.max(start, Math.min(start + column - indentOf(id), end)) }
    const orderPath = focusState?.orderPath
    return {
      dispatchAfter: [
        anchor
          ? event('extend-pointer-selection', { ...head, orderPath, anchor })
          : event('focus-paragraph', { ...head, orderPath, scroll: false }),
      ],
      // The caret stays at its height in the window.
      scrollPageBy: (firstLine(place) + targetLine - firstLine(index) - line) * pitch,
    }
  },
  'go-to-scene-or-page': ({ db, translate }, { number, scene = false }) => {
    const analysis = db.ui.analysis
    const scenes = analysis?.idsByKind['scene'] ?? []
    const found = scene
      ? scenes[Math.min(number, scenes.length) - 1]
      : analysis?.pageStarts[pageOfNumber(analysis, number)]
    const paragraphId = number > 0 ? found : undefined
    if (paragraphId)
      return {
        dispatchAfter: [
          event('scroll-to-paragraph', { paragraphId }),
          event('focus-paragraph', { paragraphId, offset: 0, scroll: false }),
        ],
      }
    const what = scene ? translate('editor.scene', 'Scene') : translate('editor.page', 'Page')
    return {
      dispatch: [
        event('add-toast', {
          kind: 'warn',
          text: translate('editor.not-found', '%1 not found', [what]),
          duration: 1000,
          bubble: true,
        }),
      ],
    }
  },
})

/** Lines that stay in the window when one goes on by a windowful. */
const keptLines = 8
/** A paragraph that one goes to stands this far below the top, so that what precedes it can be seen. */
const startMargin = 120

/** Where the page was scrolled to when it left the screen. What changes above that place meanwhile takes it along. */
const placesLeft = new WeakMap<System, { topic: Topic; scrollTop: number }>()

export const leavePlace = (system: System, topic: Topic, scrollTop: number): void =>
  void placesLeft.set(system, { topic, scrollTop })

export function placeLeft(system: System): number | undefined {
  const left = placesLeft.get(system)
  return left && equal(left.topic, system.db.topic) ? left.scrollTop : undefined
}

export const effects = defineEffects({
  uncoverPage: () => {
    const container = document.getElementById('page-container')
    const room = container ? roomAbove(container) : 0
    if (!container || room === 0) return
    const top = container.scrollTop - room
    container.style.paddingTop = ''
    container.scrollTo({ top, behavior: 'instant' })
  },
  scrollPageBy: (system, by) =>
    queueMicrotask(() => {
      const container = document.getElementById('page-container')
      const left = placesLeft.get(system)
      // Its other tools may still be on their way when a tablet is turned.
      if (container?.clientHeight) container.scrollBy({ top: by, behavior: 'instant' })
      else if (left) left.scrollTop += by
    }),
  scrollPage: (system, { top, bottom, block, smooth }) => {
    const container = document.getElementById('page-container')
    const sheet = document.getElementById('page-text-area')
    if (!container || !sheet) return
    const start = sheet.getBoundingClientRect().top - container.getBoundingClientRect().top + container.scrollTop
    const { scrollTop, clientHeight } = container
    const goTo = (wanted: number) => {
      container.scrollTo({ top: wanted, behavior: smooth ? 'smooth' : 'instant' })
      // What stands there is drawn with what comes next, which may be a field beside it.
      if (!smooth) system.dispatch(event('update-viewport', { scrollTop: container.scrollTop }))
    }
    const covered = coveredAbove(container)
    const clear = start + top - covered
    const isBelow = start + bottom + textMargin > scrollTop + clientHeight
    const nearest = () => {
      if (clear - textMargin < scrollTop) return clear - textMargin
      return isBelow ? start + bottom + textMargin - clientHeight : scrollTop
    }
    const wanted = {
      top: () => top + 1,
      start: () => clear - startMargin,
      nearest,
      clear: () =>
        clear > scrollTop && !isBelow ? scrollTop : clear - Math.max(textMargin, (clientHeight - covered) / 3),
    }[block]()
    if (covered > 0 && wanted !== scrollTop) makeRoom(container, clear)
    goTo(wanted)
  },
})
