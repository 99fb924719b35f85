/*
 * Draws a thin line across or down its parent, on top of Base UI's separator.
 */
import { Separator as Primitive } from '@base-ui/react/separator'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'

/**
 * Base UI also takes a function as className; here only a string may reach cn.
 */
type SeparatorProps = Omit<ComponentProps<typeof Primitive>, 'className'> & { className?: string | undefined }

export const Separator = ({ orientation = 'horizontal', className, ...props }: SeparatorProps) => (
  <Primitive
    data-slot="separator"
    orientation={orientation}
    className={cn(
      'tw:shrink-0 tw:bg-border',
      orientation === 'horizontal' ? 'tw:h-px tw:w-full' : 'tw:w-px tw:self-stretch',
      className,
    )}
    {...props}
  />
)
