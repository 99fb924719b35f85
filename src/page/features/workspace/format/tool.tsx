import type { ComponentProps } from 'react'
import { type AppEvent, view } from '#page/core'
import { type IconId, UiKitButton } from '#page/kit'

export interface ToolProps {
  icon: IconId
  label: string
  /** Its shortcut shows in the tooltip. */
  command?: string
  event?: AppEvent
  selected?: boolean
  disabled?: boolean
  id?: string
}

/** One of the small buttons of the formatting bars; the caret stays where it is. */
export const Tool = view<ToolProps>('workspace/tool', (props, { subscribe }) => {
  const { icon, label, command, event, selected, disabled, id } = props
  const shortcut = command === undefined ? undefined : subscribe('command-shortcut', command)
  return (
    <UiKitButton
      {...(id && { id })}
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon={icon}
      tooltip={{ label, shortcut, side: 'top' }}
      pressed={selected}
      disabled={disabled}
      event={event}
      keepFocus
    />
  )
})

/** Around tools that float: pressing them leaves the caret and the selection where they are. */
export const KeepCaret = (props: ComponentProps<'fieldset'>) => (
  <fieldset onMouseDown={(event) => event.preventDefault()} {...props} />
)
