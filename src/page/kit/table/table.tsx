/*
 * Thin wrappers around the native table elements, each tagged with a `data-slot` and handing its
 * remaining props to the element. Default classes go into `cn` ahead of the caller's `className`.
 * The parts affect each other through CSS alone: the header draws the borders of its rows, and a
 * row checks whether it lies in the header's slot.
 */
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

interface TableProps extends ComponentProps<'table'> {
  containerClassName?: string
}

/**
 * `className` reaches the table, `containerClassName` the box that scrolls sideways.
 */
export const Table = ({ className, containerClassName, ...props }: TableProps) => (
  <div data-slot="table-container" className={cn('tw:relative tw:w-full tw:overflow-x-auto', containerClassName)}>
    <table data-slot="table" className={cn('tw:w-full tw:caption-bottom tw:text-sm', className)} {...props} />
  </div>
)

export const TableHeader = ({ className, ...props }: ComponentProps<'thead'>) => (
  <thead data-slot="table-header" className={cn('tw:[&_tr]:border-b tw:[&_tr]:border-border', className)} {...props} />
)

export const TableBody = (props: ComponentProps<'tbody'>) => <tbody data-slot="table-body" {...props} />

/**
 * The selected tint needs `data-state="selected"` from the caller.
 */
export const TableRow = ({ className, ...props }: ComponentProps<'tr'>) => (
  <tr
    data-slot="table-row"
    className={cn(
      'tw:transition-colors tw:hover:bg-light-ui-off tw:in-data-[slot=table-header]:hover:bg-transparent tw:data-[state=selected]:bg-primary-wash',
      className,
    )}
    {...props}
  />
)

export const TableHead = ({ className, ...props }: ComponentProps<'th'>) => (
  <th
    data-slot="table-head"
    className={cn(
      'tw:h-8 tw:px-2 tw:text-left tw:align-middle tw:text-xs tw:font-medium tw:whitespace-nowrap tw:text-faint-foreground',
      className,
    )}
    {...props}
  />
)

export const TableCell = ({ className, ...props }: ComponentProps<'td'>) => (
  <td data-slot="table-cell" className={cn('tw:px-2 tw:py-1.5 tw:align-baseline', className)} {...props} />
)
