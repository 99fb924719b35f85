import { ToggleGroup as Primitive } from '@base-ui/react/toggle-group'
import { type ComponentProps, createContext, useContext } from 'react'
import { cn } from '../class-names'
import { buttonGroupVariants } from '../parts/button-group'
import { Toggle, type ToggleLook } from './toggle'

interface GroupLook extends ToggleLook {
  /** Steps of 4 px between the toggles; 0 joins them. */
  spacing: number
}

const Look = createContext<GroupLook>({ spacing: 2 })

type ToggleGroupProps = Omit<ComponentProps<typeof Primitive<string>>, 'className'> &
  Partial<GroupLook> & { className?: string }

/** Toggles that belong together and look alike. */
export const ToggleGroup = ({ variant, size, spacing = 2, className, ...props }: ToggleGroupProps) => {
  const { orientation = 'horizontal' } = props
  return (
    <Primitive
      data-slot="toggle-group"
      data-spacing={spacing}
      className={cn(
        spacing === 0
          ? buttonGroupVariants({ orientation })
          : ['tw:flex tw:w-fit tw:items-center', orientation === 'vertical' && 'tw:flex-col tw:items-stretch'],
        className,
      )}
      style={{ gap: spacing * 4 }}
      {...props}
    >
      <Look value={{ variant, size, spacing }}>{props.children}</Look>
    </Primitive>
  )
}

/** One of them. What the group says about its look goes before what the toggle says itself. */
export const ToggleGroupItem = ({ variant, size, ...props }: ComponentProps<typeof Toggle>) => {
  const group = useContext(Look)
  return (
    <Toggle
      data-slot="toggle-group-item"
      data-spacing={group.spacing}
      variant={group.variant ?? variant}
      size={group.size ?? size}
      {...props}
    />
  )
}
