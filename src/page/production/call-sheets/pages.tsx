import { type KeyboardEvent, type MouseEvent, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { Id } from '#domain/ids'
import {
  type ComposedPages,
  canHold,
  composePages,
  type Filling,
  isBody,
  isCanvas,
  isMovable,
  keptPages,
  type Layout,
  nameOf,
  type PageBreak,
  type Place,
  pageBreaks,
  printedPages,
  rootId,
} from '#domain/reports/call-sheet'
import type { BoxPlace } from '#domain/reports/pages'
import { event, view } from '#page/core'
import { cn, type Dragged, type DropPlace, dragSource, dropArea, isDragged, takeTypedAhead, UiIcon } from '#page/kit'
import { PaperSheet } from '../reports'
import { DoubtfulCalls } from './doubtful-calls'
import { type Frame, nameOfPiece, placeBehind, styleIn } from './placing'
import { type TileKey, tileKind, tiles, widgetKind, widgetName } from './tiles'
import { WrittenCell } from './written-cell'

const around = (places: readonly Frame[]): Frame | undefined => {
  const [first, ...others] = places
  return others.reduce<Frame | undefined>((frame, { x, y, width, height }) => {
    if (!frame) return undefined
    const [left, top] = [Math.min(frame.x, x), Math.min(frame.y, y)]
    const right = Math.max(frame.x + frame.width, x + width)
    const bottom = Math.max(frame.y + frame.height, y + height)
    return { x: left, y: top, width: right - left, height: bottom - top }
  }, first)
}

type SheetFrame = Frame & { sheet: number }

/** Where a widget lies: a row of a table is as wide as its cells, and what holds rows as long as these. */
function placeOfWidget(composed: ComposedPages, layout: Layout, id: Id): SheetFrame | undefined {
  const { places, writables } = composed
  const own = places.find((place) => place.id === id)
  if (own) return own
  const cells: readonly SheetFrame[] = places.filter((place) => writables.get(place.id)?.widget === id)
  const rows =
    cells.length > 0 ? cells : (layout[id]?.nodes ?? []).flatMap((row) => placeOfWidget(composed, layout, row) ?? [])
  const frame = around(rows)
  return frame && { ...frame, sheet: rows[0]!.sheet }
}

const isWithin = ({ x, y, width, height }: Frame, left: number, top: number) =>
  left >= x && left <= x + width && top >= y && top <= y + height

interface OverlayProps {
  composed: ComposedPages
  layout: Layout
  sheet: number
  onWrite: (id: string | undefined) => void
}

/** What the pointer meets over a page: its widgets, by the places that take others. */
const Overlay = view<OverlayProps>('production/call-sheet-overlay', (props, context) => {
  const { composed, layout, sheet, onWrite } = props
  const { subscribe, dispatch, translate } = context
  const { width, height } = composed.sheets[sheet]!
  const whole: Frame = { x: 0, y: 0, width, height }
  const press = (pressed: MouseEvent<HTMLElement>, id: Id) => {
    pressed.stopPropagation()
    const page = pressed.currentTarget.closest('article')!.getBoundingClientRect()
    const x = ((pressed.clientX - page.left) / page.width) * width
    const y = ((pressed.clientY - page.top) / page.height) * height
    const cell = composed.places.find(
      (place) => place.sheet === sheet && composed.writables.has(place.id) && isWithin(place, x, y),
    )
    const widget = cell ? composed.writables.get(cell.id)!.widget : id
    dispatch(event('select-call-sheet-widget', { id: widget }))
    onWrite(cell?.id)
  }
  const pageId = layout[rootId]!.nodes[sheet]!
  const canvases: Id[] = []
  const collect = (id: Id) => {
    const name = nameOf(layout, id)!
    if (isCanvas(name) && !isBody(name)) canvases.push(id)
    for (const child of layout[id]!.nodes) collect(child)
  }
  collect(pageId)
  // A table takes its rows, and nothing else: it stands in nobody's way until one of them is on its way.
  const selectedId = subscribe('call-sheet-work')?.selectedId
  const holder = selectedId === undefined ? undefined : layout[selectedId]?.parent
  if (selectedId !== undefined && holder && isBody(nameOf(layout, holder)!) && isDragged(selectedId))
    canvases.push(holder)
  return canvases.map((canvas) => {
    const frame = canvas === pageId ? whole : placeOfWidget(composed, layout, canvas)
    return (
      frame && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: texts are reached by Tab, widgets by their texts
        // biome-ignore lint/a11y/noStaticElementInteractions: see above
        <div
          key={canvas}
          data-column={canvas}
          data-name={widgetName(translate, nameOf(layout, canvas)!)}
          className="tw:absolute"
          style={styleIn(frame, whole)}
          onClick={(pressed) => press(pressed, canvas)}
        >
          {layout[canvas]!.nodes.map((id) => {
            const place = placeOfWidget(composed, layout, id)
            const name = widgetName(translate, nameOf(layout, id)!)
            return (
              place && (
                // biome-ignore lint/a11y/useKeyWithClickEvents: see above
                // biome-ignore lint/a11y/noStaticElementInteractions: see above
                <div
                  key={id}
                  data-widget={id}
                  data-name={name}
                  {...dragSource(context, { kind: widgetKind, id, name })}
                  className="tw:absolute tw:cursor-text tw:outline-mark/40 tw:hover:outline"
                  style={styleIn(place, frame)}
                  onClick={(pressed) => press(pressed, id)}
                />
              )
            )
          })}
        </div>
      )
    )
  })
})

const inSight = 24

/** What was put on a page farther down is shown; what can be seen in part stays where it is. */
function bringIntoSight(element: HTMLElement | null) {
  const list = element?.closest('[role=group]')?.getBoundingClientRect()
  const { top = 0, bottom = 0 } = element?.getBoundingClientRect() ?? {}
  if (list && (top > list.bottom - inSight || bottom < list.top + inSight))
    element?.scrollIntoView({ block: 'nearest' })
}

/** An outline around what is selected, with what it can be moved by, and the way to what it belongs to. */
const Selection = view<OverlayProps & { id: Id }>('production/call-sheet-selection', (props, context) => {
  const { composed, layout, sheet, id, onWrite } = props
  const { dispatch, translate } = context
  const place = placeOfWidget(composed, layout, id)
  const name = nameOf(layout, id)
  if (!place || place.sheet !== sheet || name === undefined || name === 'SheetPage') return null
  const isRow = name === 'CustomTableRow' || name === 'TableRow'
  const parentId = layout[id]!.parent ?? rootId
  const above = isRow ? (layout[parentId]!.parent ?? rootId) : parentId
  const table = isRow ? placeOfWidget(composed, layout, above) : undefined
  const whole: Frame = { x: 0, y: 0, ...composed.sheets[sheet]! }
  const index = layout[parentId]!.nodes.indexOf(id)
  const move = (to: number) =>
    dispatch(event('edit-call-sheet', { edit: ['move', id, { parent: parentId, index: to }] }))
  const handle = 'tw:pointer-events-auto tw:grid tw:h-6 tw:w-4.5 tw:place-items-center tw:bg-mark tw:text-page'
  return (
    <>
      {table && (
        <div
          className="tw:pointer-events-none tw:absolute tw:outline tw:outline-dashed tw:outline-mark"
          style={styleIn(table, whole)}
        />
      )}
      <div
        key={id}
        ref={bringIntoSight}
        className="tw:pointer-events-none tw:absolute tw:scroll-m-4 tw:outline-2 tw:outline-mark"
        style={styleIn(place, whole)}
      >
        {isMovable(layout, id) && (
          <button
            type="button"
            data-grip
            aria-label={translate('call-sheet.move', 'Move %1', [widgetName(translate, name)])}
            className={cn(handle, 'tw:absolute tw:right-[calc(100%+2px)] tw:bottom-0 tw:cursor-grab')}
            {...dragSource(context, { kind: widgetKind, id, name: widgetName(translate, name) })}
            onKeyDown={({ key }) => {
              if (key === 'ArrowUp' && index > 0) move(index - 1)
              if (key === 'ArrowDown') move(index + 2)
            }}
          >
            <UiIcon icon="phosphor/dots-six-vertical" size={14} />
          </button>
        )}
        {above !== rootId && nameOf(layout, above) !== 'SheetPage' && (
          <button
            type="button"
            aria-label={translate('call-sheet.select-parent', 'Select the %1', [
              widgetName(translate, nameOf(layout, above)!),
            ])}
            className={cn(handle, 'tw:absolute tw:bottom-0 tw:left-[calc(100%+2px)]')}
            onClick={() => {
              onWrite(undefined)
              dispatch(event('select-call-sheet-widget', { id: above }))
            }}
          >
            <UiIcon icon="phosphor/arrow-up" size={14} />
          </button>
        )}
      </div>
    </>
  )
})

interface BreaksProps {
  layout: Layout
  filling: Filling
  places: readonly BoxPlace[]
  sheet: number
  height: number
}

/** Found once for all sheets. */
const knownBreaks = new WeakMap<readonly BoxPlace[], readonly PageBreak[]>()

/** Where paper begins another page. Whoever types doesn't wait for it. */
const PageBreaks = view<BreaksProps>('production/call-sheet-breaks', (props, { translate }) => {
  const { layout, filling, places, sheet, height } = useDeferredValue(props)
  const breaks = knownBreaks.get(places) ?? pageBreaks(layout, filling, places)
  knownBreaks.set(places, breaks)
  return breaks
    .filter((each) => each.sheet === sheet)
    .map(({ y, page }) => (
      <p
        key={page}
        className="tw:pointer-events-none tw:absolute tw:inset-x-0 tw:border-t tw:border-dashed tw:border-mark tw:text-right tw:text-xs tw:text-mark"
        style={{ top: `${(100 * y) / height}%` }}
      >
        <span className="tw:bg-page tw:px-1">{translate('call-sheet.page-starts', 'Page %1 starts here', [page])}</span>
      </p>
    ))
})

/** Where something would go that is dragged to this place. */
function placeAt(
  layout: Layout,
  { side, rowId, columnId }: Omit<DropPlace, 'side'> & Partial<DropPlace>,
): Place | undefined {
  if (columnId === undefined) return undefined
  const { nodes } = layout[columnId]!
  const index = rowId === undefined ? nodes.length : nodes.indexOf(rowId) + (side === 'after' ? 1 : 0)
  return { parent: columnId, index }
}

/** The composed pages, to be looked at or to be changed. */
export const Pages = view('production/call-sheet-pages', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const layout = subscribe('shown-call-sheet-layout')
  const filling = subscribe('call-sheet-filling')
  const work = subscribe('call-sheet-work')
  const [writing, setWriting] = useState<string>()
  const isDesigned = work !== undefined || filling.day === undefined
  const last = useRef<ComposedPages>(undefined)
  const composed = useMemo(() => {
    const pages = (isDesigned ? composePages : printedPages)(layout, filling)
    last.current = keptPages(last.current, pages)
    return last.current
  }, [isDesigned, layout, filling])
  const { sheets, places, writables } = composed
  const [begunId, setBegunId] = useState(work?.begunId)
  if (work?.begunId !== begunId) {
    setBegunId(work?.begunId)
    const begun = [...writables].find(([, { widget }]) => widget === work?.begunId)
    if (begun) setWriting(begun[0])
  }

  const step = (to: 'next' | 'previous' | 'below') => {
    const ids = [...writables.keys()]
    const at = ids.indexOf(writing ?? '')
    const keyOf = (id: string) => writables.get(id)?.place.path.at(-1)
    const next =
      to === 'below'
        ? ids.slice(at + 1).find((id) => keyOf(id) === keyOf(writing ?? ''))
        : ids.at((at + (to === 'next' ? 1 : -1)) % ids.length)
    setWriting(next)
    dispatch(event('select-call-sheet-widget', { id: writables.get(next ?? '')?.widget }))
  }
  const nameOfDragged = ({ kind, ids: [id = ''] }: Dragged) =>
    kind === tileKind ? nameOfPiece(tiles[id as TileKey].make()) : nameOf(system.read('shown-call-sheet-layout'), id)
  const takesWidgets = dropArea({
    takes: [tileKind, widgetKind],
    rows: 'widget',
    sides: (dragged, place) => {
      const current = system.read('shown-call-sheet-layout')
      const name = nameOfDragged(dragged)
      const parent = place.columnId === undefined ? undefined : nameOf(current, place.columnId)
      if (!name || !parent || !(canHold(parent, name) || name === 'SheetPage')) return []
      return place.rowId === undefined ? ['inside'] : ['before', 'after']
    },
    drop: ({ kind, ids: [id = ''] }, place) => {
      const current = system.read('shown-call-sheet-layout')
      const target = placeAt(current, place)
      if (!target) return
      if (kind === widgetKind) return dispatch(event('edit-call-sheet', { edit: ['move', id, target], select: id }))
      const piece = tiles[id as TileKey].make()
      const name = nameOfPiece(piece)
      const where = name === 'SheetPage' ? placeBehind(current, place.columnId, name) : target
      dispatch(event('edit-call-sheet', { edit: ['insert', piece, where], select: piece.id }))
    },
  })
  const list = useRef<HTMLDivElement>(null)
  const isEdited = work !== undefined
  useEffect(() => {
    // The button that began it is gone.
    if (isEdited && document.activeElement === document.body) list.current?.focus({ preventScroll: true })
  }, [isEdited])
  const press = (pressed: KeyboardEvent<HTMLDivElement>) => {
    const { key, target, currentTarget, ctrlKey, metaKey, altKey } = pressed
    const id = work?.selectedId
    if (target !== currentTarget) return
    if (key === 'Escape' && id !== undefined) dispatch(event('select-call-sheet-widget', {}))
    else if (key === 'Enter' || (key.length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey)) {
      const ids = [...writables.keys()]
      const own = id === undefined ? ids[0] : ids.find((each) => writables.get(each)!.widget === id)
      if (own === undefined) return
      // The browser puts the letter into the field that opens.
      takeTypedAhead()
      flushSync(() => setWriting(own))
      if (key !== 'Enter') return pressed.stopPropagation()
    } else if ((key === 'Delete' || key === 'Backspace') && id !== undefined && isMovable(layout, id))
      dispatch(event('edit-call-sheet', { edit: ['delete', id] }))
    else return
    pressed.preventDefault()
    pressed.stopPropagation()
  }
  const written = work && writing !== undefined ? writables.get(writing) : undefined
  const writtenAt = places.find(({ id }) => id === writing)
  const selected = work?.selectedId === undefined ? undefined : nameOf(layout, work.selectedId)
  return (
    <div
      ref={list}
      role="group"
      aria-label={translate('call-sheet.pages', 'Pages')}
      tabIndex={work ? 0 : undefined}
      className="tw:min-h-0 tw:flex-1 tw:overflow-auto tw:px-4 tw:pt-2 tw:pb-6 tw:outline-none"
      onKeyDown={press}
    >
      {work && (
        <p role="status" className="tw:sr-only">
          {selected && translate('call-sheet.chosen', 'Chosen: %1', [widgetName(translate, selected)])}
        </p>
      )}
      <div ref={work && takesWidgets} className="tw:grid tw:min-w-192 tw:gap-4 tw:phone:min-w-0">
        {sheets.map((sheet, index) => {
          const whole: Frame = { x: 0, y: 0, ...sheet }
          return (
            <article
              key={index}
              aria-label={translate('call-sheet.page-number', 'Call sheet, page %1', [index + 1])}
              className="tw:@container tw:relative tw:shadow-page tw:forced-colors:outline"
              style={{ aspectRatio: `${sheet.width} / ${sheet.height}` }}
            >
              <PaperSheet sheet={sheet} />
              {work && <PageBreaks {...{ layout, filling, places }} sheet={index} height={sheet.height} />}
              {work && <Overlay {...{ composed, layout }} sheet={index} onWrite={setWriting} />}
              <DoubtfulCalls composed={composed} sheet={index} />
              {work?.selectedId !== undefined && (
                <Selection {...{ composed, layout }} sheet={index} id={work.selectedId} onWrite={setWriting} />
              )}
              {written && writtenAt?.sheet === index && (
                <WrittenCell
                  key={writing}
                  writable={written}
                  place={writtenAt}
                  width={sheet.width}
                  style={styleIn(writtenAt, whole)}
                  onStep={step}
                  onLeave={(byKey) => {
                    setWriting((current) => (current === writing ? undefined : current))
                    if (byKey) list.current?.focus({ preventScroll: true })
                  }}
                />
              )}
            </article>
          )
        })}
      </div>
    </div>
  )
})
