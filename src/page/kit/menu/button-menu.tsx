import type { ComponentProps, KeyboardEvent, ReactElement, SyntheticEvent } from 'react'
import { cn } from '../class-names'
import { afterMenu, leaveMenu } from '../keyboard'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from './menu-parts'

/** What is chosen in a menu is nothing to the row or card that its button stands in. */
const quiet = {
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
  onKeyDown: (event: KeyboardEvent) => (event.key === 'Enter' || event.key === ' ') && event.stopPropagation(),
}

interface ButtonMenuProps extends ComponentProps<typeof DropdownMenuContent> {
  opener: ReactElement
  /** Undefined: the menu itself knows. */
  open: boolean | undefined
  onOpenChange: (open: boolean) => void
  disabled: boolean
  modal: boolean
  framed: boolean
  /** Keeps presses from what the button stands in. */
  isQuiet: boolean
}

/** A button and the menu beside it. */
export function ButtonMenu(props: ButtonMenuProps) {
  const { opener, open, onOpenChange, disabled, modal, framed, isQuiet, className, ...content } = props
  const { finalFocus = afterMenu, ...rest } = content
  return (
    <DropdownMenu
      {...{ modal, disabled }}
      {...(open !== undefined && { open })}
      onOpenChange={(next) => {
        if (!next) leaveMenu()
        onOpenChange(next)
      }}
    >
      <DropdownMenuTrigger render={opener} />
      <DropdownMenuContent
        finalFocus={finalFocus}
        {...rest}
        {...(isQuiet && quiet)}
        className={cn(!framed && 'tw:overflow-visible tw:bg-transparent tw:p-0 tw:shadow-none', className)}
      />
    </DropdownMenu>
  )
}
