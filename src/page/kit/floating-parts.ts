export { MenuAtPointer } from './menu/at-pointer'
export { ButtonMenu } from './menu/button-menu'
export { MenuEntries } from './menu/entries'
export { AnchoredPopover, PopoverToggle } from './popover/parts'
