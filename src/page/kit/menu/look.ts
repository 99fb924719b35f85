/** The frame of everything that floats beside what opened it. */
export const popupFrame =
  'tw:pop tw:rounded-lg tw:bg-popover tw:text-sm tw:text-popover-foreground tw:shadow-tool tw:outline-none'

/** One row of a menu, a select or a list of suggestions. */
export const menuRow = [
  'tw:relative tw:flex tw:min-h-7 tw:items-center tw:gap-2 tw:rounded-md tw:px-1.5 tw:outline-none tw:select-none tw:cursor-default tw:touch:min-h-11',
  'tw:data-highlighted:bg-light-ui-off tw:data-disabled:text-faint-foreground tw:data-disabled:[&_svg]:opacity-50',
  'tw:[&>svg]:text-icon tw:data-highlighted:[&>svg]:text-foreground',
]
