/*
 * Builds the header or footer line of one page. headerParts takes the three cells from the draft's
 * settings, fills in their variables through fill, and fits the texts into the page's width;
 * PageHeader then draws them with each cell's own marks. Nothing is drawn where the settings hide
 * the line or all three parts are blank.
 */
import { formatSceneNumber, type SceneNumber } from '#domain/document'
import {
  countedPage,
  fitHeaderFooter,
  headerCells,
  headerFooterVariables,
  renderHeaderFooterTemplate,
  showsHeaderFooter,
} from '#domain/layout'
import { type Subscribe, view } from '#page/core'
import { formatPrintedDate } from '#page/kit'
import type { Cells } from '#protocol'

interface PageHeaderProps {
  row: 'header' | 'footer'
  /** Counted from 0. */
  page: number
  /**
   * The page's own number, which may differ from the count in page. It is used only when
   * introPages is not set.
   */
  number: SceneNumber
}

/**
 * The order matters: the fitted texts come back as a list and are matched to these names by index.
 */
const positions = ['left', 'center', 'right'] as const

/** What a variable stands for on this page, now. One that nobody knows stays as it is written. */
function fill(subscribe: Subscribe, token: string, page: number, pageNumber: string): string {
  // An empty number stays empty, so that no lone full stop is printed.
  if (token === '{{ pg }}') return pageNumber && `${pageNumber}.`
  if (token === '{{ script.title }}') return subscribe('current-script')?.title ?? ''
  if (token === '{{ script.subtitle }}') return subscribe('current-script')?.subtitle ?? ''
  if (token === '{{ current-date }}' || token === '{{ last-edit-date }}') return formatPrintedDate(Date.now())
  return headerFooterVariables.has(token) ? subscribe('revision-text', token, page) : token
}

/** The line above or below a page's text, in three parts as they fit into it. */
export function headerParts(subscribe: Subscribe, { row, page, number }: PageHeaderProps) {
  const { page: settings = {} } = subscribe('draft-settings') ?? {}
  const cells: Cells = row === 'header' ? headerCells(settings.header) : (settings.footer ?? {})
  // With introPages the number is counted from the page's index, and a page that countedPage gives
  // nothing for gets an empty text.
  const pageNumber = settings.introPages ? String(countedPage(page, settings) ?? '') : formatSceneNumber(number)
  const textOf = (position: (typeof positions)[number]) =>
    renderHeaderFooterTemplate(
      cells[position]?.text,
      (variable) => fill(subscribe, typeof variable === 'string' ? variable : variable.token, page, pageNumber),
      (plain) => plain,
    ).join('')
  // All three texts are fitted in one call, since they share one width.
  const { width } = subscribe('document-format').page
  const fitted = fitHeaderFooter(width, [textOf('left'), textOf('center'), textOf('right')])
  return positions.map((position, index) => ({ position, marks: cells[position], ...fitted[index]! }))
}

export const PageHeader = view<PageHeaderProps>('editor/page-header', (props, { subscribe }) => {
  if (!showsHeaderFooter(props.page, subscribe('draft-settings')?.page)) return null
  const parts = headerParts(subscribe, props)
  if (parts.every(({ text }) => !text.trim())) return null
  // The parts share the line in proportion to their widths: 10, 20 and 30 take about a sixth, a
  // third and a half. A width of 0 becomes 0.001, so the part still has a share.
  return (
    <span className={`page-${props.row}`}>
      {parts.map(({ position, text, width, marks }) => (
        <span
          key={position}
          style={{
            flex: `${width || 0.001} 0 0`,
            textAlign: position,
            ...(marks?.bold && { fontWeight: 700 }),
            ...(marks?.italic && { fontStyle: 'italic' }),
            ...(marks?.underline && { textDecoration: 'underline' }),
          }}
        >
          {text}
        </span>
      ))}
    </span>
  )
})
