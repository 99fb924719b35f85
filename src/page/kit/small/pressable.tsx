import type { ComponentProps, MouseEvent } from 'react'
import { view } from '#page/core'
import { type Action, press } from '../action'
import { cn } from '../class-names'

type UiPressableProps = Omit<ComponentProps<'button'>, 'onClick'> & Action<MouseEvent<HTMLButtonElement>>

/** Anything that can be pressed and brings its own look; keyboard and focus are there. */
export const UiPressable = view<UiPressableProps>(
  'kit/ui-pressable',
  ({ event, onClick, className, ...props }, context) => (
    <button
      type="button"
      className={cn('tw:rounded-md tw:text-left tw:transition-colors', className)}
      onClick={(click) => press(context, { event, onClick }, click)}
      {...props}
    />
  ),
)
