import type { CSSProperties, ReactNode } from 'react'
import { view } from '#page/core'
import { type ReportSpec, reportRows } from './report'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from './table'

export interface ReportTableProps<D = Readonly<Record<string, unknown>>> extends ReportSpec<D> {
  data: readonly D[]
  caption?: ReactNode
  rowClassName?: string
  rowStyle?: CSSProperties
  className?: string
}

const ReportView = view<ReportTableProps>('kit/report-view', (props) => {
  const { data, columns, caption, rowClassName, rowStyle, className } = props
  return (
    <Table className={className}>
      {caption && <caption className="tw:sr-only">{caption}</caption>}
      <TableHeader>
        <TableRow>
          {columns.map(({ label, count, className: cellClass, style }, index) => (
            <TableHead key={index} className={cellClass} style={style}>
              {typeof label === 'function' ? label(data) : label}
              {count && <span className="tw:font-normal"> ({count(data)})</span>}
            </TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody>
        {reportRows(props, data).map((row) => (
          <TableRow key={row.key} className={rowClassName} style={rowStyle}>
            {row.cells.map((cell, index) => (
              <TableCell key={index} className={columns[index]?.className} style={columns[index]?.style}>
                {cell}
              </TableCell>
            ))}
          </TableRow>
        ))}
      </TableBody>
    </Table>
  )
})

/** A tree of data as a table: each column fills the rows of its level. */
export const ReportTable = ReportView as unknown as <D>(props: ReportTableProps<D>) => ReactNode
