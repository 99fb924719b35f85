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
import type { Cell, Cells } from '#protocol'

interface PageHeaderProps {
  row: 'header' | 'footer'
  /** Counted from 0. */
  page: number
  number: SceneNumber
}

const noCell: Cell = { text: '' }
const positions = ['left', 'center', 'right'] as const

/** What a variable stands for on this page, now. One that nobody knows stays as it is written. */
function fill(subscribe: Subscribe, token: string, page: number, pageNumber: string): string {
  if (token === '{{ pg }}') return pageNumber && `${pageNumber}.`
  if (token === '{{ script.title }}') return subscribe('current-script')?.title ?? ''
  if (token === '{{ script.subtitle }}') return subscribe('current-script')?.subtitle ?? ''
  if (token === '{{ current-date }}' || token === '{{ last-edit-date }}') return formatPrintedDate(Date.now())
  return headerFooterVariables.has(token) ? subscribe('revision-text', token, page) : token
}

/** The line above or below a page's text, in three parts. */
export const PageHeader = view<PageHeaderProps>('editor/page-header', ({ row, page, number }, { subscribe }) => {
  const { page: settings = {} } = subscribe('draft-settings') ?? {}
  if (!showsHeaderFooter(page, settings)) return null
  const cells: Cells = row === 'header' ? headerCells(settings.header) : (settings.footer ?? {})
  const pageNumber = settings.introPages ? String(countedPage(page, settings) ?? '') : formatSceneNumber(number)
  const parts = positions.map((position) => {
    const { text, ...marks } = cells[position] ?? noCell
    const shown = renderHeaderFooterTemplate(
      text,
      (variable) => fill(subscribe, typeof variable === 'string' ? variable : variable.token, page, pageNumber),
      (plain) => plain,
    ).join('')
    return { position, shown, marks }
  })
  if (parts.every(({ shown }) => !shown.trim())) return null
  const { width } = subscribe('document-format').page
  const [left, center, right] = parts.map(({ shown }) => shown.length) as [number, number, number]
  const widths = fitHeaderFooter(width, left, center, right)
  return (
    <span className={`page-${row}`}>
      {parts.map(({ position, shown, marks }, index) => (
        <span
          key={position}
          style={{
            flex: `${widths[index]! || 0.001} 0 0`,
            textAlign: position,
            ...(marks.bold && { fontWeight: 700 }),
            ...(marks.italic && { fontStyle: 'italic' }),
            ...(marks.underline && { textDecoration: 'underline' }),
          }}
        >
          {shown}
        </span>
      ))}
    </span>
  )
})
