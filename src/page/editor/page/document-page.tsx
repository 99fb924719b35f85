import { type MouseEvent, type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import { flushSync } from 'react-dom'
import { mainOrder, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type System, view } from '#page/core'
import { cn, useReadingKeys } from '#page/kit'
import { useKeptKeyboard } from '../fields/keep-keyboard'
import '../editor.css'
import { leavePlace, placeLeft } from '../state/scrolling'
import { FootnoteRules } from './footnote-rules'
import { PageHeader } from './page-header'
import { PageNotes } from './page-notes'
import { sheetHead } from './paragraph-box'
import { ParagraphView } from './paragraph-view'
import { watermarkStyle } from './watermark'

export interface DocumentPageProps {
  orderPath?: OrderPath
  readOnly?: boolean
  /** What stands under the text, on the sheet's ground. */
  below?: ReactNode
}

const noIds: readonly Id[] = []

/** Also while one writes in something beside it, such as a comment. */
const paragraphWithKeyboard = (): Id | undefined =>
  document.activeElement?.closest('#page-text-area > .paragraph')?.id.slice(1)

/** Says when the first lines can be seen. A shortcut doesn't wait for that: it may lead to what stands beside them. */
function useTextPainted(system: System, hasLines: boolean): void {
  useEffect(() => {
    if (!hasLines || system.read('text-stands?')) return undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const say = () => {
      stop()
      system.dispatch(event('text-painted'))
    }
    const sayForShortcut = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => {
      if (!altKey && !ctrlKey && !metaKey) return
      say()
      flushSync(() => system.flush())
    }
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(say)
    })
    const stop = () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
      window.removeEventListener('keydown', sayForShortcut, { capture: true })
    }
    window.addEventListener('keydown', sayForShortcut, { capture: true })
    return stop
  }, [system, hasLines])
}

/** The paragraphs near the window, and those with caret and keyboard wherever they are: they must go on taking what is typed. */
const DrawnParagraphs = view<DocumentPageProps>(
  'editor/drawn-paragraphs',
  ({ orderPath = mainOrder, readOnly = false }, { subscribe, system }) => {
    useKeptKeyboard(system)
    const { renderedParagraphIds: near = noIds } = subscribe('viewport-state') ?? {}
    const focused = subscribe('focused-paragraph-id')
    useTextPainted(system, near.length > 0)
    const head = sheetHead(subscribe('condensed-pages?'))
    const positions = subscribe('page-positions')
    const places = [...new Set([focused, paragraphWithKeyboard()])]
      .flatMap((id) => (id === undefined || near.includes(id) ? [] : (positions?.ids.indexOf(id) ?? -1)))
      .filter((place) => place >= 0)
      .sort((a, b) => a - b)
    const first = positions?.ids.indexOf(near[0] ?? '') ?? 0
    const apart = new Map(places.map((place) => [positions!.ids[place]!, head + positions!.tops[place]!]))
    const [above, below] = [places.filter((place) => place < first), places.filter((place) => place >= first)]
    const idsAt = (some: readonly number[]) => some.map((place) => positions!.ids[place]!)
    // One list in the document's order: an element that keeps its place in it keeps the keyboard.
    return [...idsAt(above), ...near, ...idsAt(below)].map((id) => (
      <ParagraphView key={id} paragraphId={id} orderPath={orderPath} readOnly={readOnly} top={apart.get(id)} />
    ))
  },
)

/** A press on the sheet beyond all text means its end. */
const beyondTextHandlers = (system: System, orderPath: OrderPath | undefined) => ({
  onMouseDown: (mouseEvent: MouseEvent) => {
    if (mouseEvent.target !== mouseEvent.currentTarget) return
    mouseEvent.preventDefault()
    system.dispatch(event('focus-paragraph', { orderPath }))
    // The next letter belongs there, however busy the page is.
    flushSync(() => system.flush())
  },
})

/** The foot of the last page. Those of the others stand in the gaps behind them. */
const LastPageFoot = view('editor/last-page-foot', (_props, { subscribe }) => {
  const { lastPage = 0, pageStarts, paragraphs } = subscribe('analysis') ?? {}
  const pageBreak = paragraphs?.get(pageStarts?.at(-1) ?? '')?.pageBreaks?.at(-1)
  return (
    <>
      <span className="last-page-end">
        <PageNotes page={lastPage} />
      </span>
      <span className="last-page-foot">
        <PageHeader row="footer" page={lastPage} number={pageBreak?.nextPageNumber ?? subscribe('first-page-number')} />
      </span>
    </>
  )
})

/** The document as one continuous sheet, as high as all its pages; only what is near the window is drawn. */
const PageSheet = view<DocumentPageProps>('editor/page-sheet', (props, context) => {
  const { subscribe, system } = context
  const page = subscribe('page-render-params')
  const viewport = subscribe('viewport-state')
  const font = subscribe('script-font-state')
  if (!page || !viewport || !font) return null
  const line = page.fontSize * page.lineFactor
  const condensed = subscribe('condensed-pages?')
  const besideComments = subscribe('right-space')?.commentMargin?.shown === true
  return (
    <div
      className={cn(
        'page',
        font.fontClass,
        props.readOnly && 'page-read-only',
        subscribe('block-selected?') && 'page-block-selected',
        subscribe('narrow-window?') && 'page-narrow',
      )}
      style={{
        width: page.pageWidth,
        ...(besideComments && { marginLeft: subscribe('left-space')?.width }),
        fontSize: page.fontSize,
        ['--page-font-size' as string]: `${page.fontSize}px`,
        ['--line' as string]: `${line}px`,
        ['--line-factor' as string]: page.lineFactor,
        ['--cell' as string]: `${page.fontSize * font.widthFactor}px`,
        ['--page-margin' as string]: `${page.leftMargin}px`,
        ['--page-text' as string]: `${page.textWidth}px`,
      }}
    >
      <div
        id="page-text-area"
        style={{
          minHeight: viewport.documentLines * line,
          paddingTop: (sheetHead(condensed) + viewport.skippedLines) * line,
          ...watermarkStyle(context, line),
        }}
        {...beyondTextHandlers(system, props.orderPath)}
      >
        {viewport.skippedLines === 0 && !condensed && !subscribe('section-focus') && (
          <span className="first-page-head">
            <PageHeader row="header" page={0} number={subscribe('first-page-number')} />
          </span>
        )}
        <DrawnParagraphs {...props} />
        {!condensed && !subscribe('section-focus') && <LastPageFoot />}
      </div>
      {props.below}
    </div>
  )
})

/** Numbers stand on the sheet wherever a footnote is drawn, also in a field that somebody types in. */
const FootnoteNumbers = view('editor/footnote-numbers', (_props, { subscribe }) => (
  <FootnoteRules labels={subscribe('footnote-labels')} />
))

/** A page that comes back shows the same place, also when a turned tablet puts it among other tools. */
function useKeptPlace(system: System, container: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const page = container.current!
    const { topic } = system.db
    page.scrollTop = placeLeft(system) ?? page.scrollTop
    return () => leavePlace(system, topic, page.scrollTop)
  }, [system, container])
}

/** The scrolling centre of the document screen. */
export const DocumentPage = view<DocumentPageProps>('editor/document-page', (props, context) => {
  const { subscribe, dispatch, system, translate } = context
  const container = useRef<HTMLElement>(null)
  useKeptPlace(system, container)
  const isThere = subscribe('order-ids') !== undefined
  const topic = subscribe('topic')
  const isOld = topic[0] !== 'drafts'
  useReadingKeys(container, isThere && isOld ? topic.join(' ') : undefined)
  useEffect(() => {
    if (isThere) dispatch(event('script-font-change'))
  }, [isThere])
  return (
    <main
      id="page-container"
      ref={container}
      aria-label={translate('editor.document', 'Document')}
      tabIndex={isOld || props.readOnly ? 0 : undefined}
      onScroll={(uiEvent) => {
        if (uiEvent.target === container.current)
          dispatch(event('update-viewport', { orderPath: props.orderPath, scrollTop: container.current.scrollTop }))
      }}
    >
      <FootnoteNumbers />
      <PageSheet {...props} />
    </main>
  )
})
