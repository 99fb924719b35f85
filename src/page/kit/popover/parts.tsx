import { Popover } from '@base-ui/react/popover'
import type { ComponentProps, CSSProperties, ReactElement, ReactNode } from 'react'
import { Fragment, useId, useState } from 'react'
import { cn } from '../class-names'
import { isWriting } from '../keyboard'
import { useLayer } from '../layer'
import { popupFrame } from '../menu/look'
import { topDialog } from '../modal/dialog-stack'

type Positioner = ComponentProps<typeof Popover.Positioner>

export interface PopoverLook
  extends Pick<Positioner, 'side' | 'align' | 'sideOffset' | 'alignOffset' | 'collisionBoundary'>,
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

type InitialFocus = PopoverLook['initialFocus']

const startOf = (focus: InitialFocus, ...type: Parameters<Extract<InitialFocus, (...args: never) => unknown>>) => {
  if (typeof focus === 'function') return focus(...type)
  return typeof focus === 'object' ? focus.current : (focus ?? true)
}

/** How often it was opened. */
function useOpenings(open: boolean): number {
  const [last, setLast] = useState({ open, openings: 0 })
  if (open !== last.open) setLast({ open, openings: last.openings + Number(open) })
  return last.openings
}

interface PopoverBoxProps extends PopoverLook {
  open: boolean
  anchor?: Positioner['anchor']
  label?: string
  /** The element that names it, where it has no label. */
  labelledBy?: string
}

function PopoverBox({ open, anchor, label, labelledBy, ...look }: PopoverBoxProps) {
  const openings = useOpenings(open)
  const { sameWidth = false, keepFocus = false, framed = true, className, style, children, ...place } = look
  const {
    side = 'bottom',
    align = 'start',
    sideOffset = 4,
    alignOffset = 0,
    initialFocus,
    finalFocus,
    collisionBoundary,
  } = place
  return (
    <Popover.Portal container={useLayer()}>
      <Popover.Positioner
        {...{ anchor, side, align, sideOffset, alignOffset, collisionBoundary }}
        collisionPadding={8}
        className="tw:z-(--z-menu)"
      >
        <Popover.Popup
          data-uncovered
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
          {/* It begins anew each time, also where it is opened again while it still fades. */}
          <Fragment key={openings}>{children}</Fragment>
        </Popover.Popup>
      </Popover.Positioner>
    </Popover.Portal>
  )
}

/** What a popover belongs to is no place outside it: pressing a field again doesn't close its list and open it anew. */
function goesToAnchor(event: Event, anchor: Positioner['anchor']): boolean {
  const found = anchor && 'current' in anchor ? anchor.current : anchor
  const element = found && 'contextElement' in found ? found.contextElement : found
  const place = (event as FocusEvent).relatedTarget ?? event.target
  return element instanceof Element && place instanceof Node && element.contains(place)
}

export interface AnchoredPopoverProps extends PopoverLook {
  open: boolean
  /** An element, a reference to one, or something that tells its box. */
  anchor: Positioner['anchor']
  label: string | undefined
  onClose: () => void
}

export function AnchoredPopover({ open, onClose, ...box }: AnchoredPopoverProps) {
  const layer = useLayer()
  return (
    <Popover.Root
      open={open}
      onOpenChange={(next, { reason, event, cancel, allowPropagation }) => {
        const isKey = reason === 'escape-key'
        // The key belongs to a dialog that lies over it.
        if (isKey && (topDialog() ?? document.body) !== layer) {
          cancel()
          allowPropagation()
        } else if (!next && (isKey || !goesToAnchor(event, box.anchor))) onClose()
      }}
    >
      <PopoverBox open={open} {...box} />
    </Popover.Root>
  )
}

interface PopoverToggleProps extends PopoverLook {
  opener: ReactElement
  open: boolean
  onOpenChange: (open: boolean) => void
  disabled: boolean
  label: string | undefined
}

export function PopoverToggle({ opener, open, onOpenChange, disabled, ...box }: PopoverToggleProps) {
  const ownId = useId()
  const id = (opener.props as { id?: string }).id ?? ownId
  return (
    <Popover.Root open={open} onOpenChange={onOpenChange}>
      <Popover.Trigger id={id} render={opener} disabled={disabled} />
      <PopoverBox open={open} labelledBy={id} {...box} />
    </Popover.Root>
  )
}
