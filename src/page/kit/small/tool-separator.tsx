import { cn } from '../class-names'

/** Between two groups of tools. */
export const ToolSeparator = ({ className }: { className?: string }) => (
  <span aria-hidden className={cn('tw:mx-1 tw:h-4 tw:w-px tw:shrink-0 tw:bg-border', className)} />
)
