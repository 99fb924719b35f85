import { mainOrder, type OrderPath } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { defineEffects, defineEvents } from '#page/core'
import { sheetHead } from '../page/paragraph-box'

interface ScrollTarget {
  /** Pixels from the top of the sheet. */
  top: number
  bottom: number
  block: 'start' | 'nearest'
  smooth: boolean
}

declare module '#page/core' {
  interface Effects {
    scrollPage: ScrollTarget
  }
  interface Events {
    'scroll-to-paragraph': {
      paragraphId: Id
      orderPath?: OrderPath | undefined
      /** Near the top of the window, or only as far as it must to be seen. */
      block?: 'start' | 'nearest'
      smooth?: boolean
    }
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
    const [top, bottom] = [positions.tops[index]!, positions.tops[index + 1]!].map((line) => (line + sheetHead) * pitch)
    return { scrollPage: { top: top!, bottom: bottom!, block, smooth } }
  },
  'go-to-scene-or-page': ({ db, translate }, { number, scene = false }) => {
    const analysis = db.ui.analysis
    const last = (list: readonly Id[] = []) => list[Math.min(number, list.length) - 1]
    const paragraphId = number > 0 ? last(scene ? analysis?.idsByKind['scene'] : analysis?.pageStarts) : undefined
    if (paragraphId) return { dispatchAfter: [['scroll-to-paragraph', { paragraphId }]] }
    const what = scene ? translate('editor.scene', 'Scene') : translate('editor.page', 'Page')
    return {
      dispatch: [
        [
          'add-toast',
          { kind: 'warn', text: translate('editor.not-found', '%1 not found', [what]), duration: 1000, bubble: true },
        ],
      ],
    }
  },
})

/** Room that a paragraph keeps from the window's edges. */
const margin = 48
/** A paragraph that one goes to stands this far below the top, so that what precedes it can be seen. */
const startMargin = 120

export const effects = defineEffects({
  scrollPage: (_system, { top, bottom, block, smooth }) => {
    const container = document.getElementById('page-container')
    const sheet = document.getElementById('page-text-area')
    if (!container || !sheet) return
    const start = sheet.getBoundingClientRect().top - container.getBoundingClientRect().top + container.scrollTop
    const { scrollTop, clientHeight } = container
    const nearest = () => {
      if (start + top - margin < scrollTop) return start + top - margin
      if (start + bottom + margin > scrollTop + clientHeight) return start + bottom + margin - clientHeight
      return scrollTop
    }
    const target = block === 'start' ? start + top - startMargin : nearest()
    container.scrollTo({ top: target, behavior: smooth ? 'smooth' : 'instant' })
  },
})
