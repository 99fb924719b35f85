import type { CSSProperties, ReactNode } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'
import { type ReportSpec, reportRows } from './report'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from './table'

export interface ReportTableProps<D = Readonly<Record<string, unknown>>> extends ReportSpec<D> {
  data: readonly D[]
  caption?: ReactNode
  rowClassName?: string
  rowStyle?: CSSProperties
  className?: string
  /** The table scrolls by itself, and its head stays. */
  scrolls?: boolean
  /** Every other group lies on a tint. */
  striped?: boolean
}

const ReportView = view<ReportTableProps>('kit/report-view', (props) => {
  const { data, columns, caption, rowClassName, rowStyle, className, scrolls = false, striped = false } = props
  return (
    <Table className={className} containerClassName={cn(scrolls && 'tw:h-full tw:overflow-auto')}>
      {caption && <caption className="tw:sr-only">{caption}</caption>}
      <TableHeader>
        <TableRow>
          {columns.map(({ label, count, className: cellClass, style }, index) => (
            <TableHead
              key={index}
              className={cn(scrolls && 'tw:sticky tw:top-0 tw:z-1 tw:bg-popover', cellClass)}
              style={style}
            >
              {typeof label === 'function' ? label(data) : label}
              {count && (
                <span className="tw:font-normal tw:text-faint-foreground"> ({count(data).toLocaleString()})</span>
              )}
            </TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody>
        {reportRows(props, data).map((row) => (
          <TableRow
            key={row.key}
            className={cn(striped && row.group % 2 === 0 && 'tw:bg-light-ui-off', rowClassName)}
            style={rowStyle}
          >
            {row.cells.map((cell, index) => (
              <TableCell
                key={index}
                // Where there is no room for a head, a cell can say itself what it is.
                data-label={typeof columns[index]?.label === 'string' ? columns[index].label : undefined}
                className={cn(columns[index]?.className, columns[index]?.cellClassName)}
                style={columns[index]?.style}
              >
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
