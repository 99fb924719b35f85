/*
 * Builds a dialog as a column of header, body and footer inside one frame of limited height. For
 * header and footer, `UiDialogContent` takes either the caller's own node or one put together from
 * title, description and buttons. It only draws: opening and closing are left to what surrounds it
 * and to what the buttons do.
 */
import type { ComponentProps, ReactNode } from 'react'
import { useId } from 'react'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'
import { cn } from '../class-names'

/**
 * At most the visible height less 32px, so 768px of 800px; without `--visible-height` the dynamic
 * viewport height counts. The frame itself hides its overflow, so a long dialog needs a child with
 * `min-h-0` and `overflow-y-auto` to scroll.
 */
export const dialogFrame =
  'tw:flex tw:max-h-[calc(var(--visible-height,100dvh)-32px)] tw:min-h-0 tw:w-full tw:flex-col tw:overflow-hidden tw:rounded-xl tw:bg-popover tw:text-popover-foreground tw:shadow-dialog tw:outline-none'

export const DialogTitle = ({ className, children, ...props }: ComponentProps<'h2'>) => (
  <h2
    data-slot="dialog-title"
    className={cn('tw:text-lg tw:font-semibold tw:tracking-[-0.01em] tw:text-balance', className)}
    {...props}
  >
    {children}
  </h2>
)

export const DialogDescription = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="dialog-description"
    className={cn(
      'tw:text-muted-foreground tw:text-pretty tw:[&_a]:underline tw:[&_a]:underline-offset-3 tw:[&_a:hover]:text-foreground',
      className,
    )}
    {...props}
  />
)

/** Its buttons stand at the right, the one that most people came for last. */
export const DialogFooter = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="dialog-footer"
    data-uncovered
    className={cn(
      'tw:flex tw:shrink-0 tw:flex-wrap tw:justify-end tw:gap-2 tw:border-t tw:border-border tw:bg-light-ui-off/50 tw:px-6 tw:py-4',
      className,
    )}
    {...props}
  />
)

export interface UiDialogContentProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
  description?: ReactNode
  titleId?: string
  /**
   * Has no generated fallback, unlike `titleId`: an `aria-describedby` can point at the
   * description only if an id is passed.
   */
  descriptionId?: string
  /** In their order; absent ones are left out. */
  buttons?: readonly ((UiKitButtonProps & { key?: string }) | false | null | undefined)[]
  /** In place of title and description; `null` for none. */
  header?: ReactNode
  /** In place of the buttons; `null` for none. */
  footer?: ReactNode
  /** A question is narrow, a form wide. */
  width?: 'question' | 'form' | 'wide'
  bodyClassName?: string
}

/**
 * Upper limits, as the frame is `w-full`: 24, 32 and 50rem at Tailwind's default spacing, and less
 * where there is less room.
 */
const widths = { question: 'tw:max-w-96', form: 'tw:max-w-128', wide: 'tw:max-w-200' }

/** The frame of a dialog: what it is about, what there is to do, and the buttons. Only the middle scrolls. */
export function UiDialogContent(props: UiDialogContentProps) {
  const { title, description, titleId, descriptionId, buttons = [], header, footer, width = 'form', ...more } = props
  const { bodyClassName, className, children, ...rest } = more
  const ownId = useId()
  // Absent buttons go before places are counted, because the last one left becomes primary: of
  // `[cancel, false]` that is cancel, unless it brings its own `variant`. Without a `key` the
  // place serves as one, and it shifts when an earlier button comes or goes.
  const shown = buttons.filter((button): button is UiKitButtonProps & { key?: string } => Boolean(button))
  // `undefined` and `null` differ: without a `header` the title or description decides, while
  // `null` drops the header even if a title is given, and the body then gets the top padding.
  const hasHeader = header !== undefined ? header !== null : title !== undefined || description !== undefined
  return (
    <div data-slot="dialog-content" className={cn(dialogFrame, widths[width], className)} {...rest}>
      {hasHeader && (
        <div data-slot="dialog-header" className="tw:flex tw:shrink-0 tw:flex-col tw:gap-1 tw:px-6 tw:pt-5 tw:pb-4">
          {header ?? (
            <>
              {title && <DialogTitle id={titleId ?? `${ownId}-title`}>{title}</DialogTitle>}
              {description && <DialogDescription id={descriptionId}>{description}</DialogDescription>}
            </>
          )}
        </div>
      )}
      <div
        data-slot="dialog-body"
        className={cn(
          'tw:min-h-0 tw:flex-auto tw:overflow-y-auto tw:px-6 tw:pb-4',
          !hasHeader && 'tw:pt-5',
          bodyClassName,
        )}
      >
        {children}
      </div>
      {footer !== undefined
        ? footer && <DialogFooter>{footer}</DialogFooter>
        : shown.length > 0 && (
            <DialogFooter>
              {shown.map(({ key, ...button }, index) => (
                <UiKitButton
                  key={key ?? index}
                  variant={index === shown.length - 1 ? 'primary' : 'outline'}
                  {...button}
                />
              ))}
            </DialogFooter>
          )}
    </div>
  )
}
