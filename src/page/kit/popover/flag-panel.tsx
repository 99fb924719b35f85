/*
 * Shows its children in the current layer while a flag in the state is open, and renders nothing
 * otherwise. Closing goes through the same flag: a press on the overlay or Escape dispatches the
 * event, and the panel disappears once the subscription says so.
 */
import { type ReactNode, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { event, type UiKey, view } from '#page/core'
import { useLayer } from '../layer'

interface UiFlagPanelProps {
  flagKey: UiKey
  /** Without one, only the flag closes the panel. */
  noOverlay?: boolean
  overlayClassName?: string
  children: ReactNode
}

/** A panel that places itself, over a layer that closes it when pressed. */
export const UiFlagPanel = view<UiFlagPanelProps>(
  'kit/ui-flag-panel',
  ({ flagKey, noOverlay, overlayClassName, children }, { subscribe, dispatch }) => {
    const layer = useLayer()
    const open = subscribe('ui-flag-open?', flagKey) === true
    useEffect(() => {
      // `noOverlay` takes away Escape too, not only the layer to press on.
      if (!open || noOverlay) return
      // Before a dialog around it hears the key.
      const press = (keyboardEvent: KeyboardEvent) => {
        // Escape during composition only cancels the unfinished character.
        if (keyboardEvent.key !== 'Escape' || keyboardEvent.isComposing) return
        keyboardEvent.preventDefault()
        dispatch(event('close-ui-flag', { key: flagKey }))
      }
      window.addEventListener('keydown', press, true)
      return () => window.removeEventListener('keydown', press, true)
    }, [open, noOverlay, flagKey, dispatch])
    if (!open) return null
    return createPortal(
      <>
        {!noOverlay && (
          <div
            aria-hidden
            className={`tw:fixed tw:inset-0 tw:z-(--z-menu) ${overlayClassName ?? ''}`}
            onPointerDown={(pointerEvent) => {
              // React events bubble out of a portal to the components around it, which would
              // otherwise get this press too.
              pointerEvent.stopPropagation()
              dispatch(event('close-ui-flag', { key: flagKey }))
            }}
          />
        )}
        <div className="tw:relative tw:z-(--z-menu)">{children}</div>
      </>,
      layer,
    )
  },
)
