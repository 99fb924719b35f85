/*
 * Dresses the Base UI menu primitives in the kit's look, while opening, highlighting and choosing
 * stay with Base UI. Root, trigger and groups pass through as they are; the other parts add
 * classes and a `data-slot`, then spread the caller's props, which override the defaults set
 * before them. A popup is portalled into what `useLayer` gives, and a submenu reuses the same
 * popup with another placement.
 */
import { Menu } from '@base-ui/react/menu'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { afterMenu } from '../keyboard'
import { useLayer } from '../layer'
import { menuRow, popupFrame } from './look'

/**
 * As wide as the longest row, between 8rem and 24rem, but not beyond the room Base UI measures:
 * with 6rem available both limits become 6rem.
 */
const listWidth = 'tw:w-max tw:min-w-[min(8rem,var(--available-width))] tw:max-w-[min(24rem,var(--available-width))]'

/**
 * Base UI also takes a function of the state as `className`; here it has to be a string, since
 * `cn` joins it with the fixed classes.
 */
type Styled<C extends React.ElementType> = Omit<ComponentProps<C>, 'className'> & { className?: string }

export const DropdownMenu = Menu.Root
export const DropdownMenuTrigger = Menu.Trigger
export const DropdownMenuSub = Menu.SubmenuRoot
export const DropdownMenuGroup = Menu.Group
export const DropdownMenuRadioGroup = Menu.RadioGroup

interface ContentProps
  extends Styled<typeof Menu.Popup>,
    Pick<ComponentProps<typeof Menu.Positioner>, 'anchor' | 'side' | 'align' | 'sideOffset' | 'alignOffset'> {
  children?: ReactNode
}

export function DropdownMenuContent({ className, ...props }: ContentProps) {
  // Placement belongs to the positioner and the rest to the popup, so these five are taken out
  // first. As `popup` is spread after the fixed attributes, a submenu's own `data-slot` replaces
  // the one set here.
  const { anchor, side = 'bottom', align = 'start', sideOffset = 4, alignOffset = 0, ...popup } = props
  return (
    <Menu.Portal container={useLayer()}>
      <Menu.Positioner
        {...{ anchor, side, align, sideOffset, alignOffset }}
        collisionPadding={8}
        className="tw:z-(--z-menu) tw:outline-none"
      >
        <Menu.Popup
          data-uncovered
          data-slot="dropdown-menu-content"
          className={cn(
            popupFrame,
            listWidth,
            'tw:max-h-(--available-height) tw:overflow-x-hidden tw:overflow-y-auto tw:overscroll-contain tw:p-1',
            className,
          )}
          {...popup}
        />
      </Menu.Positioner>
    </Menu.Portal>
  )
}

/**
 * The offset of -4 lifts the popup by its own padding (`p-1`, 4px at a 16px root), which puts its
 * first row level with the row that opened it.
 */
export const DropdownMenuSubContent = (props: ContentProps) => (
  <DropdownMenuContent
    data-slot="dropdown-menu-sub-content"
    side="right"
    align="start"
    sideOffset={2}
    alignOffset={-4}
    // What was chosen here may have begun something to write.
    finalFocus={() => afterMenu() !== false}
    {...props}
  />
)

export const DropdownMenuLabel = ({ className, ...props }: Styled<typeof Menu.GroupLabel>) => (
  <Menu.GroupLabel
    data-slot="dropdown-menu-label"
    className={cn('tw:truncate tw:px-1.5 tw:py-1.5 tw:text-xs tw:font-medium tw:text-faint-foreground', className)}
    {...props}
  />
)

export const DropdownMenuItem = ({
  destructive,
  className,
  ...props
}: Styled<typeof Menu.Item> & { destructive?: boolean }) => (
  <Menu.Item
    data-slot="dropdown-menu-item"
    data-variant={destructive ? 'destructive' : 'default'}
    className={cn(
      menuRow,
      destructive &&
        'tw:text-destructive tw:data-highlighted:bg-destructive-wash tw:[&>svg]:text-destructive tw:data-highlighted:[&>svg]:text-destructive',
      className,
    )}
    {...props}
  />
)

const Tick = () => <UiIcon icon="phosphor/check" className="tw:text-mark" />
const indicator = 'tw:ml-auto tw:flex tw:pl-2'

/**
 * The tick stays mounted and only turns invisible, so its room is kept and the row doesn't change
 * width when the entry is switched.
 */
export const DropdownMenuCheckboxItem = ({ className, children, ...props }: Styled<typeof Menu.CheckboxItem>) => (
  <Menu.CheckboxItem data-slot="dropdown-menu-checkbox-item" className={cn(menuRow, className)} {...props}>
    {children}
    <Menu.CheckboxItemIndicator keepMounted className={cn(indicator, 'tw:data-unchecked:invisible')}>
      <Tick />
    </Menu.CheckboxItemIndicator>
  </Menu.CheckboxItem>
)

/** The current one is told by the colour of its icon; without an icon, by a tick. */
export const DropdownMenuRadioItem = ({ className, children, ...props }: Styled<typeof Menu.RadioItem>) => (
  <Menu.RadioItem
    data-slot="dropdown-menu-radio-item"
    className={cn(
      menuRow,
      'tw:group/radio tw:data-checked:[&>svg]:text-mark tw:data-checked:data-highlighted:[&>svg]:text-mark',
      className,
    )}
    {...props}
  >
    {children}
    <Menu.RadioItemIndicator
      keepMounted
      className={cn(indicator, 'tw:data-unchecked:invisible tw:group-has-[>svg]/radio:hidden')}
    >
      <Tick />
    </Menu.RadioItemIndicator>
  </Menu.RadioItem>
)

/**
 * Stays highlighted while its submenu is open, also when the pointer has moved on to the entries
 * there.
 */
export const DropdownMenuSubTrigger = ({ className, children, ...props }: Styled<typeof Menu.SubmenuTrigger>) => (
  <Menu.SubmenuTrigger
    data-slot="dropdown-menu-sub-trigger"
    className={cn(menuRow, 'tw:data-popup-open:bg-light-ui-off', className)}
    {...props}
  >
    {children}
    <UiIcon icon="phosphor/caret-right" size={12} className="tw:ml-auto" />
  </Menu.SubmenuTrigger>
)

/**
 * The negative margin cancels the popup's `p-1`, so the line reaches both edges.
 */
export const DropdownMenuSeparator = ({ className, ...props }: Styled<typeof Menu.Separator>) => (
  <Menu.Separator
    data-slot="dropdown-menu-separator"
    className={cn('tw:-mx-1 tw:my-1 tw:h-px tw:bg-border', className)}
    {...props}
  />
)
