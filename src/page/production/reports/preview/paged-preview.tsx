/*
 * Shows printed pages in a scrolling column under a floating toolbar. usePages measures the area
 * and the page elements in the DOM, and from that derives the scale, the current page and the
 * range worth drawing. The toolbar changes the zoom or scrolls to a page; the scrolling is then
 * noticed by the listener, which updates the current page, so the page number is never set
 * directly. Each page keeps its full size even while its content isn't drawn, and the measuring
 * depends on that.
 */
import { type ComponentType, type FormEvent, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { equal } from '#domain/equal'
import type { Sheet } from '#domain/layout'
import { event, view } from '#page/core'
import { UiDropdown, UiKitButton, UiPopoverToggle, UiTextField } from '#page/kit'
import { PaperSheet } from './paper-sheet'

/** A point of paper on a screen. */
const pixels = 4 / 3
/**
 * Has to equal the side padding of the scrolling section, px-6, because clientWidth includes
 * padding.
 */
const margin = 24
const gap = 16
type Zoom = 'fit' | number

const zooms = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 2]

const percent = (factor: number) => `${Math.round(100 * factor)}%`

interface Pages {
  /** The one that lies at the upper third, from 0. */
  current: number
  /** Those in sight, and what comes into it next: no others are drawn. */
  first: number
  last: number
  scale: number
  show: (page: number) => void
}

/** How large the pages are drawn in this area, and which of them is looked at. */
function usePages(area: RefObject<HTMLElement | null>, sheets: readonly Sheet[], zoom: Zoom): Pages {
  // Stays 0 until the observer first reports, which makes the fitted scale fall back to its lower
  // bound of 0.1.
  const [room, setRoom] = useState(0)
  const [sight, setSight] = useState({ current: 0, first: 0, last: 0 })
  // The widest sheet decides for all, so pages of mixed width keep their proportions. A sheet of
  // 600 points is 800 pixels wide; in an area of 848 pixels the margins leave 800, and the scale
  // is 1.
  const widest = Math.max(...sheets.map(({ width }) => width)) * pixels
  const scale = zoom === 'fit' ? Math.max(0.1, (room - 2 * margin) / widest) : zoom
  useEffect(() => {
    const element = area.current
    if (!element) return undefined
    const observer = new ResizeObserver(() => setRoom(element.clientWidth))
    observer.observe(element)
    return () => observer.disconnect()
  }, [area])
  // Looked up anew on each call, since pages come and go with the sheets. The order in the
  // document is the page order, so an index here is an index into sheets.
  const pageElements = () => [...(area.current?.querySelectorAll<HTMLElement>('[data-page]') ?? [])]
  // Runs after every render, having no dependency list: a new scale or other sheets move the pages
  // without any scrolling. The comparison in look keeps this from looping, as an unchanged sight
  // returns the known object and React doesn't render again.
  useEffect(() => {
    const element = area.current
    const look = () => {
      const { top, height } = element!.getBoundingClientRect()
      const edges = pageElements().map((page) => page.getBoundingClientRect())
      // Finds the last page that starts at or above the line. findLastIndex gives -1 when the line
      // lies above the first page, and the 0 turns that into the first page.
      const last = (line: number) =>
        Math.max(
          0,
          edges.findLastIndex((page) => page.top <= line),
        )
      const next = { current: last(top + height / 3), first: last(top - height / 2), last: last(top + 1.5 * height) }
      setSight((known) => (equal(known, next) ? known : next))
    }
    look()
    element?.addEventListener('scroll', look, { passive: true })
    return () => element?.removeEventListener('scroll', look)
  })
  // After sheets were removed the sight is one render behind, so the current page is held within
  // the new count.
  return {
    ...sight,
    current: Math.min(sight.current, sheets.length - 1),
    scale,
    // Takes a page counted from 0 and holds it within range, so callers may pass what was typed.
    // The scroll margin of each page keeps its top clear of the toolbar.
    show: (page) =>
      pageElements()
        .at(Math.max(0, Math.min(sheets.length - 1, page)))
        ?.scrollIntoView({ block: 'start' }),
  }
}

interface ToolbarProps extends Pages {
  count: number
  zoom: Zoom
  onZoom: (zoom: Zoom) => void
}

/**
 * Shared by the popover and the form in it: closing this flag is how the form shuts its own
 * popover.
 */
const pickerKey = ['page-picker']

const PagePicker = view<Pages & { count: number }>('production/page-picker', (props, { dispatch, translate }) => {
  const { current, count, show } = props
  // Read once, when the form mounts; later scrolling doesn't overwrite what is being typed.
  const [typed, setTyped] = useState(String(current + 1))
  // The browser would otherwise send the form and leave the page. Its own validation is off, so
  // numbers out of range arrive here and are held in range by show: with 12 pages, 99 leads to the
  // last and 0 to the first. Text that is no number just closes the popover.
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    const page = Number.parseInt(typed, 10)
    dispatch(event('close-ui-flag', { key: pickerKey }))
    if (!Number.isNaN(page)) show(page - 1)
  }
  const label = translate('preview.go-to-page', 'Go to page')
  return (
    <form noValidate aria-label={label} className="tw:flex tw:items-center tw:gap-2 tw:p-2" onSubmit={submit}>
      <UiTextField
        type="number"
        min={1}
        max={count}
        aria-label={translate('preview.page-number', 'Page number')}
        value={typed}
        onChange={(value) => setTyped(String(value ?? ''))}
        onFocus={({ target }) => target.select()}
        autoFocus
      />
      <UiKitButton submit size="sm" label={translate('preview.go', 'Go')} />
    </form>
  )
})

const Toolbar = view<ToolbarProps>('production/preview-toolbar', (props, { translate }) => {
  const { current, count, scale, zoom, onZoom, show } = props
  return (
    <div
      role="toolbar"
      aria-label={translate('preview.controls', 'Preview controls')}
      className="tw:absolute tw:top-3 tw:left-1/2 tw:z-1 tw:flex tw:-translate-x-1/2 tw:items-center tw:rounded-lg tw:bg-popover tw:p-1 tw:tabular-nums tw:shadow-tool"
    >
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/caret-up"
        tooltip={translate('preview.previous-page', 'Previous page')}
        disabled={current === 0}
        onClick={() => show(current - 1)}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/caret-down"
        tooltip={translate('preview.next-page', 'Next page')}
        disabled={current >= count - 1}
        onClick={() => show(current + 1)}
      />
      <UiPopoverToggle
        flagKey={pickerKey}
        aria-label={translate('preview.go-to-page', 'Go to page')}
        trigger={<UiKitButton variant="quiet" size="sm" label={`${current + 1} / ${count}`} />}
      >
        <PagePicker {...props} />
      </UiPopoverToggle>
      <UiDropdown
        aria-label={`${translate('preview.zoom', 'Zoom')}: ${percent(scale)}`}
        label={percent(scale)}
        items={[
          {
            label: translate('preview.fit-width', 'Fit width'),
            checked: zoom === 'fit',
            radio: true,
            // Fit is kept as a word, not as the factor of the moment, so the scale goes on
            // following the width of the area.
            onClick: () => onZoom('fit'),
          },
          { separator: true },
          ...zooms.map((factor) => ({
            label: percent(factor),
            checked: zoom === factor,
            radio: true,
            onClick: () => onZoom(factor),
          })),
        ]}
      />
    </div>
  )
})

interface PagedPreviewProps {
  sheets: readonly Sheet[]
  /** Lies over each page. */
  over?: ComponentType<{ sheet: number }>
  /** What is said when there are no pages. */
  empty?: ReactNode
}

/** Pages as they will be printed, one below the other. */
export const PagedPreview = view<PagedPreviewProps>('production/paged-preview', (props, { translate }) => {
  // Renamed with a capital, since JSX takes a lowercase tag for a built-in element.
  const { sheets, over: Over, empty } = props
  const area = useRef<HTMLDivElement>(null)
  // Kept here because both usePages and the toolbar need it.
  const [zoom, setZoom] = useState<Zoom>('fit')
  const pages = usePages(area, sheets, zoom)
  // Every sheet gets its frame in full size, so the scroll height and the measured edges are right
  // before anything is drawn. Only frames between first and last are filled. The data-page
  // attribute is what usePages searches for.
  return (
    <div className="tw:relative tw:h-full tw:min-h-0">
      {sheets.length > 0 && <Toolbar {...pages} count={sheets.length} zoom={zoom} onZoom={setZoom} />}
      <section
        ref={area}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled by keys
        tabIndex={0}
        aria-label={translate('preview.pages', 'Preview pages')}
        className="tw:h-full tw:overflow-auto tw:px-6 tw:pt-16 tw:pb-6"
      >
        {sheets.length === 0 && (
          <div className="tw:grid tw:h-full tw:place-content-center tw:text-center tw:text-muted-foreground">
            {empty ?? <p role="status">{translate('preview.unavailable', 'Preview unavailable')}</p>}
          </div>
        )}
        {sheets.map((sheet, index) => (
          <div
            key={index}
            data-page
            className="tw:relative tw:mx-auto tw:scroll-mt-16 tw:rounded-sheet tw:bg-page tw:shadow-page"
            style={{
              width: sheet.width * pixels * pages.scale,
              height: sheet.height * pixels * pages.scale,
              marginBottom: index < sheets.length - 1 ? gap : 0,
            }}
          >
            {index >= pages.first && index <= pages.last && (
              <>
                <PaperSheet sheet={sheet} />
                {Over && <Over sheet={index} />}
              </>
            )}
          </div>
        ))}
      </section>
    </div>
  )
})
