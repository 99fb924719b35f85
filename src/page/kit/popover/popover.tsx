import { Popover } from '@base-ui/react/popover'
import type { ComponentProps, CSSProperties, ReactElement, ReactNode } from 'react'
import { useId } from 'react'
import { event, type UiKey, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { isWriting } from '../keyboard'
import { useLayer } from '../layer'
import { popupFrame } from '../menu/menu-parts'
import { isFlag, isOpen, type OpenValue } from '../open'

type Positioner = ComponentProps<typeof Popover.Positioner>

interface PopoverLook
  extends Pick<Positioner, 'side' | 'align' | 'sideOffset' | 'alignOffset'>,
    Pick<ComponentProps<typeof Popover.Popup>, 'initialFocus' | 'finalFocus'> {
  /** As wide as what it belongs to. */
  sameWidth?: boolean
  /** Leaves the keyboard where it is: for suggestions beside a field or the caret. */
  keepFocus?: boolean
  /** False: what is shown brings its own frame. */
  framed?: boolean
  className?: string
  style?: CSSProperties
  children?: ReactNode
}

export interface UiAnchoredPopoverProps extends PopoverLook {
  open: OpenValue
  /** An element, a reference to one, or something that tells its box. */
  anchor: Positioner['anchor']
  /** What a press outside and Escape ask for; a flag closes by itself. */
  closeEvent?: Events
  onClose?: () => void
  'aria-label'?: string
}

type InitialFocus = PopoverLook['initialFocus']

const startOf = (focus: InitialFocus, ...type: Parameters<Extract<InitialFocus, (...args: never) => unknown>>) => {
  if (typeof focus === 'function') return focus(...type)
  return typeof focus === 'object' ? focus.current : (focus ?? true)
}

interface PopoverBoxProps extends PopoverLook {
  anchor?: Positioner['anchor']
  label?: string | undefined
  /** The element that names it, where it has no label. */
  labelledBy?: string
}

function PopoverBox({ anchor, label, labelledBy, ...look }: PopoverBoxProps) {
  const { sameWidth = false, keepFocus = false, framed = true, className, style, children, ...place } = look
  const { side = 'bottom', align = 'start', sideOffset = 4, alignOffset = 0, initialFocus, finalFocus } = place
  return (
    <Popover.Portal container={useLayer()}>
      <Popover.Positioner
        {...{ anchor, side, align, sideOffset, alignOffset }}
        collisionPadding={8}
        className="tw:z-(--z-menu)"
      >
        <Popover.Popup
          aria-label={label}
          aria-labelledby={label ? undefined : labelledBy}
          // Suggestions belong to the field that keeps the keyboard; they are no place of their own.
          {...(keepFocus && !label && { role: 'presentation' })}
          {...(keepFocus
            ? { initialFocus: false, finalFocus: false }
            : { initialFocus: (type) => !isWriting() && startOf(initialFocus, type), finalFocus })}
          style={style}
          className={cn(
            framed ? popupFrame : 'tw:pop tw:outline-none',
            'tw:max-h-(--available-height) tw:max-w-(--available-width)',
            sameWidth && 'tw:w-(--anchor-width)',
            className,
          )}
        >
          {children}
        </Popover.Popup>
      </Popover.Positioner>
    </Popover.Portal>
  )
}

/** What a popover belongs to is no place outside it: pressing a field again doesn't close its list and open it anew. */
function goesToAnchor(event: Event, anchor: Positioner['anchor']): boolean {
  const element = anchor && 'current' in anchor ? anchor.current : anchor
  const place = (event as FocusEvent).relatedTarget ?? event.target
  return element instanceof Element && place instanceof Node && element.contains(place)
}

/** What lies beside an element while something says so; it finds its own side near the edges of the window. */
export const UiAnchoredPopover = view<UiAnchoredPopoverProps>(
  'kit/ui-anchored-popover',
  ({ open, anchor, closeEvent, onClose, 'aria-label': label, ...look }, { subscribe, dispatch }) => (
    <Popover.Root
      open={isOpen(subscribe, open)}
      onOpenChange={(next, { reason, event: domEvent }) => {
        if (next || (reason !== 'escape-key' && goesToAnchor(domEvent, anchor))) return
        onClose?.()
        dispatchAll(dispatch, closeEvent)
        if (isFlag(open)) dispatch(event('close-ui-flag', { key: open }))
      }}
    >
      <PopoverBox anchor={anchor} label={label} {...look} />
    </Popover.Root>
  ),
)

interface UiPopoverToggleProps extends PopoverLook {
  /** An element that takes the properties of a button, such as `UiKitButton`. */
  trigger: ReactElement
  /** What lies beside it, also as `children`. */
  content?: ReactNode
  flagKey?: UiKey
  /** Opens as soon as the pointer rests on the trigger. */
  openOnHover?: boolean
  disabled?: boolean
  'aria-label'?: string
}

/** A button and what it shows and hides. */
export const UiPopoverToggle = view<UiPopoverToggleProps>(
  'kit/ui-popover-toggle',
  ({ trigger, content, children, flagKey, openOnHover, disabled, 'aria-label': label, ...look }, context) => {
    const { subscribe, dispatch } = context
    const id = useId()
    const key = flagKey ?? ['popover', id]
    const triggerId = (trigger.props as { id?: string }).id ?? `${id}-trigger`
    return (
      <Popover.Root
        open={!disabled && isOpen(subscribe, key)}
        onOpenChange={(next) => dispatch(event(next ? 'open-ui-flag' : 'close-ui-flag', { key }))}
      >
        <Popover.Trigger
          id={triggerId}
          render={trigger}
          disabled={disabled ?? false}
          openOnHover={openOnHover ?? false}
        />
        <PopoverBox label={label} labelledBy={triggerId} {...look}>
          {content ?? children}
        </PopoverBox>
      </Popover.Root>
    )
  },
)
