/*
 * Dresses the parts of Base UI's select in the look of this kit, without any state of its own. The
 * trigger's classes stand apart from its component, so that a plain button can wear them too. The
 * content puts portal, positioner, popup and scrolling list around its children, which are rows,
 * labels and separators. Each part merges the caller's classes with its own and hands the other
 * props on.
 */
import { Select } from '@base-ui/react/select'
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { afterMenu } from '../keyboard'
import { useLayer } from '../layer'
import { menuRow, popupFrame } from '../menu/look'
import { fieldBox } from '../parts/field'

/**
 * Root and Group need no dressing and are used straight from here.
 */
export { Select }

/**
 * Base UI also takes a function of the state as className. Here it has to be a string, since it is
 * joined with the part's own classes.
 */
type Styled<C extends React.ElementType> = Omit<ComponentProps<C>, 'className'> & { className?: string }

/** As a field, or as a word in a bar. */
export const selectTrigger = cva(
  'tw:finger-y tw:inline-flex tw:items-center tw:justify-between tw:gap-1.5 tw:whitespace-nowrap tw:select-none tw:cursor-default',
  {
    variants: {
      look: {
        field: [
          fieldBox(),
          'tw:w-fit tw:min-w-24 tw:pr-2 tw:pl-2.5 tw:hover:tint tw:data-placeholder:text-faint-foreground',
        ],
        bare: 'tw:rounded-md tw:px-2 tw:font-medium tw:hover:bg-light-ui-off tw:data-popup-open:bg-light-ui-off tw:disabled:text-faint-foreground',
      },
      size: {
        xs: 'tw:h-6 tw:text-xs tw:touch:h-11',
        sm: 'tw:h-7 tw:touch:h-11',
        default: 'tw:h-(--field-height)',
        lg: 'tw:h-10 tw:touch:h-11',
      },
    },
    defaultVariants: { look: 'field', size: 'default' },
  },
)

export type SelectLook = VariantProps<typeof selectTrigger>

/**
 * The default size is named again for the data attribute, because the defaults of the variants
 * reach only the classes.
 */
export const SelectTrigger = ({
  look,
  size,
  className,
  children,
  ...props
}: Styled<typeof Select.Trigger> & SelectLook) => (
  <Select.Trigger
    data-slot="select-trigger"
    data-size={size ?? 'default'}
    className={cn(selectTrigger({ look, size }), className)}
    {...props}
  >
    {children}
    <Select.Icon className="tw:flex tw:text-icon">
      <UiIcon icon="phosphor/caret-down" size={12} />
    </Select.Icon>
  </Select.Trigger>
)

export const SelectValueText = ({ className, ...props }: Styled<typeof Select.Value>) => (
  <Select.Value
    data-slot="select-value"
    className={cn('tw:flex tw:min-w-0 tw:flex-1 tw:items-center tw:gap-1.5 tw:truncate tw:text-left', className)}
    {...props}
  />
)

/**
 * Only these four props of the positioner can be set from outside; the others belong to the popup.
 */
type ContentProps = Styled<typeof Select.Popup> &
  Pick<ComponentProps<typeof Select.Positioner>, 'side' | 'align' | 'sideOffset' | 'alignOffset'>

/**
 * An arrow lies over the end of the list and is as high as the list's scroll padding, both 6
 * steps. Change them together, or a row scrolled into view may end up beneath an arrow.
 */
const scrollArrow =
  'tw:absolute tw:inset-x-0 tw:z-10 tw:flex tw:h-6 tw:items-center tw:justify-center tw:bg-popover tw:text-icon'

/**
 * The popup is at least as wide as its trigger or 8rem, and at most 24rem or the trigger,
 * whichever is more; the room on the page caps both. With 16px to the rem, a trigger of 100px
 * gives 128 to 384px, and one of 500px gives just 500px.
 */
export const SelectContent = ({ className, children, ...props }: ContentProps) => {
  const { side = 'bottom', align = 'start', sideOffset = 4, alignOffset = 0, ...popup } = props
  // Base UI would lay the chosen row over the trigger by default, and side and offsets would then
  // not count; hence alignItemWithTrigger is off.
  return (
    <Select.Portal container={useLayer()}>
      <Select.Positioner
        {...{ side, align, sideOffset, alignOffset }}
        alignItemWithTrigger={false}
        collisionPadding={8}
        className="tw:z-(--z-menu) tw:outline-none"
      >
        <Select.Popup
          data-uncovered
          data-slot="select-content"
          finalFocus={afterMenu}
          className={cn(
            popupFrame,
            'tw:relative tw:w-max tw:max-w-[min(max(24rem,var(--anchor-width)),var(--available-width))] tw:min-w-[min(max(var(--anchor-width),8rem),var(--available-width))] tw:overflow-hidden',
            className,
          )}
          {...popup}
        >
          <Select.ScrollUpArrow className={cn(scrollArrow, 'tw:top-0 tw:rounded-t-lg')}>
            <UiIcon icon="phosphor/caret-up" size={12} />
          </Select.ScrollUpArrow>
          <Select.List className="tw:max-h-[min(24rem,var(--available-height))] tw:scroll-py-6 tw:overflow-y-auto tw:overscroll-contain tw:p-1">
            {children}
          </Select.List>
          <Select.ScrollDownArrow className={cn(scrollArrow, 'tw:bottom-0 tw:rounded-b-lg')}>
            <UiIcon icon="phosphor/caret-down" size={12} />
          </Select.ScrollDownArrow>
        </Select.Popup>
      </Select.Positioner>
    </Select.Portal>
  )
}

/**
 * Has to stand within a Select.Group, from which Base UI ties the label to its rows.
 */
export const SelectLabel = ({ className, ...props }: Styled<typeof Select.GroupLabel>) => (
  <Select.GroupLabel
    data-slot="select-label"
    className={cn('tw:px-1.5 tw:py-1.5 tw:text-xs tw:font-medium tw:text-faint-foreground', className)}
    {...props}
  />
)

/**
 * The check mark stays mounted and is merely invisible on rows that are not chosen, so the text
 * has the same room in each row.
 */
export const SelectItemRow = ({ className, children, ...props }: Styled<typeof Select.Item>) => (
  <Select.Item data-slot="select-item" className={cn(menuRow, className)} {...props}>
    <Select.ItemText className="tw:flex tw:min-w-0 tw:flex-1 tw:items-center">{children}</Select.ItemText>
    <Select.ItemIndicator keepMounted className="tw:flex tw:pl-2 tw:text-mark tw:not-data-selected:invisible">
      <UiIcon icon="phosphor/check" />
    </Select.ItemIndicator>
  </Select.Item>
)

/**
 * The negative margin undoes the padding of the list, so the line runs from edge to edge.
 */
export const SelectSeparator = () => (
  <Select.Separator data-slot="select-separator" className="tw:-mx-1 tw:my-1 tw:h-px tw:bg-border" />
)
