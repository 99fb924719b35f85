import type { Node } from 'prosemirror-model'
import { type EditorState, Plugin, PluginKey } from 'prosemirror-state'
import { Decoration, DecorationSet } from 'prosemirror-view'
import type { PageBreak } from '#domain/layout'
import { type Deletion, deletedLines } from './deletions'
import { blanksAtEnds, forcedBreaks } from './forced-breaks'
import { unusualLetters } from './unusual-letters'

/** Where a field's lines and pages end. */
export interface FieldLayout {
  lines: readonly string[]
  /** Their letters differ in width. */
  areMeasured?: boolean
  /** They end at the right or keep to the middle, so that nothing may stand behind their words. */
  areAligned?: boolean
  pageBreaks: readonly PageBreak[]
  /** Where each line is drawn, when others stand between them. */
  rows?: readonly number[]
  /** Offsets at which a line has to begin, where they don't follow from the lines alone. */
  breaks?: readonly number[]
  deletions?: readonly Deletion[]
}

export interface PageGap {
  pageBreak: PageBreak
  /** Its height is set before it is drawn into, so that nothing moves when that happens. */
  element: HTMLElement
}

interface LayoutOptions {
  layout: (doc: Node) => FieldLayout
  /** Whether the lines stay as they are drawn until the field is laid out again. */
  waits: (state: EditorState) => boolean
  gapHeight: (pageBreak: PageBreak) => string
  /** Called with the gaps on show whenever they change. */
  onGaps: (gaps: readonly PageGap[]) => void
}

interface LayoutState {
  layout: FieldLayout
  decorations: DecorationSet
}

const key = new PluginKey<LayoutState>('layout')

export const fieldLayout = (state: EditorState): FieldLayout | undefined => key.getState(state)?.layout

const lineBreak = (offset: number) =>
  Decoration.widget(offset, () => document.createElement('br'), { side: -1, key: 'line', ignoreSelection: true })

function deletion(deleted: Deletion, isLast: boolean): Decoration {
  const { offset, className } = deleted
  const lines = deletedLines(deleted)
  const draw = () => {
    const element = document.createElement('del')
    element.className = `${className} no-sel`
    element.append(...lines.flatMap((line, index) => (index > 0 ? [document.createElement('br'), line] : line)))
    return element
  }
  // Behind the last word one writes on, and not behind what was taken out there.
  const side = isLast ? 1 : -2
  const key = `deletion ${className} ${lines.join('\n')}`
  return Decoration.widget(offset, draw, { side, key, ignoreSelection: true, stopEvent: () => true })
}

/** A break before the paragraph is no business of its text. */
export const innerBreaks = (pageBreaks: readonly PageBreak[]) => pageBreaks.filter(({ splitOffset }) => splitOffset > 0)

/**
 * Keeps a field's lines and page ends where the layout has them while it is typed in. They are drawn around the text
 * and are no part of it, so positions always count characters.
 */
export function layoutPlugin({ layout, waits, gapHeight, onGaps }: LayoutOptions): Plugin<LayoutState> {
  const gaps = new Map<HTMLElement, PageGap>()
  const announce = () => onGaps([...gaps.values()])

  const pageGap = (pageBreak: PageBreak) =>
    Decoration.widget(
      pageBreak.splitOffset + 1,
      () => {
        const element = document.createElement('span')
        element.className = 'page-break no-sel'
        element.style.height = gapHeight(pageBreak)
        gaps.set(element, { pageBreak, element })
        announce()
        return element
      },
      {
        side: -1,
        key: `page ${pageBreak.page} ${gapHeight(pageBreak)}`,
        ignoreSelection: true,
        stopEvent: () => true,
        destroy: (element) => {
          gaps.delete(element as HTMLElement)
          announce()
        },
      },
    )

  const layOut = (doc: Node): LayoutState => {
    const found = layout(doc)
    const pages = innerBreaks(found.pageBreaks)
    const pageStarts = new Set(pages.map(({ splitOffset }) => splitOffset + 1))
    const breaks = found.breaks ?? forcedBreaks(found.lines, found.areMeasured || found.areAligned)
    const lines = breaks.filter((offset) => !pageStarts.has(offset))
    const deletions = (found.deletions ?? []).map((each) => deletion(each, each.offset === doc.content.size))
    const hidden = found.areAligned ? blanksAtEnds(found.lines) : []
    const letters = [...unusualLetters(found.lines), ...hidden].map(({ start, end, className }) =>
      Decoration.inline(start, end, { class: className }),
    )
    const decorations = [...deletions, ...lines.map(lineBreak), ...pages.map(pageGap), ...letters]
    return {
      layout: found,
      decorations: decorations.length ? DecorationSet.create(doc, decorations) : DecorationSet.empty,
    }
  }

  return new Plugin<LayoutState>({
    key,
    state: {
      init: (_config, state) => layOut(state.doc),
      apply(tr, before, _last, state) {
        if (!tr.docChanged && !tr.getMeta(key)) return before
        return waits(state) ? { ...before, decorations: before.decorations.map(tr.mapping, tr.doc) } : layOut(tr.doc)
      },
    },
    props: { decorations: (state) => key.getState(state)?.decorations },
  })
}

/** Marks a transaction after which the lines are laid out again although the text stayed. */
export const layOutAgain = key
