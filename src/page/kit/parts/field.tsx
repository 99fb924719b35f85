/*
 * Lays out form fields: a label, a control, a hint and an error, alone or in groups. The parts
 * share no state in code; they find each other in CSS, through group names, a container name and
 * data-slot values, so renaming one of these quietly breaks the look of another part. FieldGroup
 * is the container whose width a responsive Field follows, and a Field passes its disabled look
 * down to its Label. FieldError alone has logic: it boils errors down to what is worth showing, or
 * renders nothing.
 */
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'

/** Whatever people type into: its edge, its own focus and how it says that something is wrong. */
export const fieldBox = cva([
  'tw:w-full tw:min-w-0 tw:rounded-md tw:bg-page tw:text-foreground tw:inset-ring tw:inset-ring-input tw:outline-none tw:transition-shadow',
  'tw:focus-visible:inset-ring-ring tw:focus-visible:ring-3 tw:focus-visible:ring-ring/28',
  'tw:disabled:bg-transparent tw:disabled:inset-ring-dark-ui-off tw:disabled:text-faint-foreground tw:disabled:[&_svg]:opacity-50',
  'tw:aria-invalid:inset-ring-destructive tw:aria-invalid:focus-visible:ring-destructive/28',
])

/** What people write stands in the typewriter face. */
export const typedText = 'tw:written tw:text-base tw:leading-5'

/** The frame of a small rich text that people write; it grows with it, and then scrolls. */
export const RichTextBox = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="rich-text-box"
    className={cn(
      'tw:max-h-24 tw:min-h-(--field-height) tw:min-w-0 tw:flex-1 tw:overflow-y-auto tw:rounded-md tw:bg-page tw:px-2.5 tw:py-1.5 tw:inset-ring tw:inset-ring-input tw:transition-shadow tw:focus-within:inset-ring-ring tw:focus-within:ring-3 tw:focus-within:ring-ring/28 tw:[&_[contenteditable]]:outline-none',
      typedText,
      className,
    )}
    {...props}
  />
)

/**
 * Turns faint in two cases: a disabled peer stands before it among its siblings, or an ancestor
 * with the group class, such as Field, has data-disabled set to true.
 */
export const Label = ({ className, ...props }: ComponentProps<'label'>) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: callers bind it by `htmlFor`
  <label
    data-slot="label"
    className={cn(
      'tw:flex tw:items-center tw:gap-2 tw:text-sm tw:font-medium tw:select-none tw:peer-disabled:text-faint-foreground tw:group-data-[disabled=true]:text-faint-foreground',
      className,
    )}
    {...props}
  />
)

/**
 * Browsers keep a fieldset at least as wide as its content; min-w-0 lifts that, so long content
 * can shrink.
 */
export const FieldSet = ({ className, ...props }: ComponentProps<'fieldset'>) => (
  <fieldset data-slot="field-set" className={cn('tw:flex tw:min-w-0 tw:flex-col tw:gap-3', className)} {...props} />
)

/**
 * A legend is no flex item of its fieldset, so the gap of FieldSet doesn't reach it and the space
 * below is its own margin. The variant changes only the text size.
 */
export const FieldLegend = ({
  variant = 'legend',
  className,
  ...props
}: ComponentProps<'legend'> & { variant?: 'legend' | 'label' }) => (
  <legend
    data-slot="field-legend"
    data-variant={variant}
    className={cn('tw:mb-2 tw:font-medium', variant === 'legend' ? 'tw:text-base' : 'tw:text-sm', className)}
    {...props}
  />
)

/**
 * Without this container around it, a responsive Field stays a column at any width.
 */
export const FieldGroup = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="field-group"
    className={cn(
      'tw:group/field-group tw:@container/field-group tw:flex tw:w-full tw:flex-col tw:gap-4 tw:data-[slot=checkbox-group]:gap-3',
      className,
    )}
    {...props}
  />
)

/**
 * A horizontal field centres its parts, but aligns them at the top once it holds a FieldContent,
 * which may be several lines high. The responsive one becomes a row when its FieldGroup, not the
 * window, is at least 28rem wide.
 */
const fieldVariants = cva('tw:group/field tw:group tw:flex tw:w-full tw:min-w-0', {
  variants: {
    orientation: {
      vertical: 'tw:flex-col tw:gap-1.5',
      horizontal: 'tw:items-center tw:gap-2.5 tw:has-data-[slot=field-content]:items-start',
      responsive:
        'tw:flex-col tw:gap-1.5 tw:@md/field-group:flex-row tw:@md/field-group:items-center tw:@md/field-group:gap-3',
    },
  },
  defaultVariants: { orientation: 'vertical' },
})

/**
 * The default is repeated here because the one in fieldVariants reaches only the classes, not
 * data-orientation.
 */
export const Field = ({
  orientation = 'vertical',
  className,
  ...props
}: ComponentProps<'div'> & VariantProps<typeof fieldVariants>) => (
  <div
    role="group"
    data-slot="field"
    data-orientation={orientation}
    className={cn(fieldVariants({ orientation }), className)}
    {...props}
  />
)

export const FieldContent = ({ className, ...props }: ComponentProps<'div'>) => (
  <div data-slot="field-content" className={cn('tw:flex tw:min-w-0 tw:flex-1 tw:flex-col', className)} {...props} />
)

/**
 * Label spreads its props after its own data-slot, so the slot given here wins. The fitted width
 * keeps the empty rest of the row from being clickable.
 */
export const FieldLabel = ({ className, ...props }: ComponentProps<'label'>) => (
  <Label data-slot="field-label" className={cn('tw:w-fit', className)} {...props} />
)

/**
 * Shares the slot of FieldLabel but is a div, so a click on it reaches no control.
 */
export const FieldTitle = ({ className, ...props }: ComponentProps<'div'>) => (
  <div data-slot="field-label" className={cn('tw:flex tw:w-fit tw:gap-2 tw:font-medium', className)} {...props} />
)

export const FieldDescription = ({ className, ...props }: ComponentProps<'p'>) => (
  <p
    data-slot="field-description"
    className={cn(
      'tw:text-xs tw:font-normal tw:text-faint-foreground tw:[&>a]:underline tw:[&>a]:underline-offset-3 tw:[&>a:hover]:text-foreground',
      className,
    )}
    {...props}
  />
)

interface FieldErrorProps extends ComponentProps<'div'> {
  errors?: readonly ({ message?: string } | undefined)[]
  children?: ReactNode
}

/** What is wrong and what to do, beside its cause. Several errors make a list; one that repeats is said once. */
export const FieldError = ({ errors = [], children, className, ...props }: FieldErrorProps) => {
  // The set keeps the first of equal messages in their order, and the filter drops missing and
  // empty ones: Required, undefined, Required, Too short becomes Required, Too short. Being
  // unique, they can serve as keys below.
  const messages = [...new Set(errors.map((error) => error?.message))].filter((message) => message)
  // Only null or undefined children fall back to the errors; children that are false or an empty
  // string hide them. Without any message this is undefined.
  const content =
    children ??
    (messages.length > 1 ? (
      <ul className="tw:ml-4 tw:flex tw:list-disc tw:flex-col tw:gap-1">
        {messages.map((message) => (
          <li key={message}>{message}</li>
        ))}
      </ul>
    ) : (
      messages[0]
    ))
  // Keeps an empty alert box out of the page. The empty values are named one by one, so a 0 is
  // still shown.
  if (content === undefined || content === null || content === '' || content === false) return null
  return (
    <div role="alert" data-slot="field-error" className={cn('tw:text-xs tw:text-destructive', className)} {...props}>
      {content}
    </div>
  )
}
