/*
 * Gives a text input in two forms: alone with its own edge, or bare within a row that draws the
 * edge for it. InputGroup watches its inner control through has-selectors and takes over its focus
 * ring, its invalid edge and its disabled look, so the input inside needs none of these.
 */
import type { ComponentProps } from 'react'
import { cn } from '../class-names'
import { fieldBox, typedText } from './field'

export const Input = ({ className, ...props }: ComponentProps<'input'>) => (
  <input
    data-slot="input"
    className={cn(fieldBox(), 'tw:h-(--field-height) tw:px-2.5', typedText, className)}
    {...props}
  />
)

/** A field with something beside its text: an icon, a button. The whole row is the field. */
export const InputGroup = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    role="group"
    data-slot="input-group"
    className={cn(
      'tw:group/input-group tw:relative tw:flex tw:h-(--field-height) tw:w-full tw:min-w-0 tw:items-center tw:rounded-md tw:bg-page tw:inset-ring tw:inset-ring-input tw:transition-shadow',
      'tw:has-[[data-slot=input-group-control]:focus-visible]:inset-ring-ring tw:has-[[data-slot=input-group-control]:focus-visible]:ring-3 tw:has-[[data-slot=input-group-control]:focus-visible]:ring-ring/28',
      'tw:has-[[data-slot=input-group-control][aria-invalid=true]]:inset-ring-destructive',
      'tw:has-[[data-slot=input-group-control]:disabled]:bg-transparent tw:has-[[data-slot=input-group-control]:disabled]:text-faint-foreground tw:has-[[data-slot=input-group-control]:disabled]:inset-ring-dark-ui-off',
      className,
    )}
    {...props}
  />
)

/**
 * InputGroup finds it by this data-slot; a caller who passes another one loses the focus, invalid
 * and disabled looks of the row.
 */
export const InputGroupInput = ({ className, ...props }: ComponentProps<'input'>) => (
  <input
    data-slot="input-group-control"
    className={cn('tw:h-full tw:min-w-0 tw:flex-1 tw:bg-transparent tw:px-2.5 tw:outline-none', typedText, className)}
    {...props}
  />
)

/**
 * The order classes put it first or last wherever it stands in the markup, but the Tab key still
 * follows the markup.
 */
export const InputGroupAddon = ({
  align = 'inline-start',
  className,
  ...props
}: ComponentProps<'div'> & { align?: 'inline-start' | 'inline-end' }) => (
  <div
    data-slot="input-group-addon"
    data-align={align}
    className={cn(
      'tw:flex tw:shrink-0 tw:items-center tw:gap-1 tw:text-icon',
      align === 'inline-start' ? 'tw:order-first tw:-mr-1 tw:pl-2.5' : 'tw:order-last tw:pr-1',
      className,
    )}
    {...props}
  />
)
