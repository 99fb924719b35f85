import { type ReactNode, useEffect, useId, useRef } from 'react'
import { event, view } from '#page/core'
import { hideTip, showTip, type TooltipOptions } from './tip'

/** Its child with a tip that the state knows of, so that others can hide it. */
export const UiHoverTip = view<Partial<TooltipOptions> & { children: ReactNode }>(
  'kit/ui-hover-tip',
  ({ children, label, ...options }, { subscribe, dispatch }) => {
    const key = ['hover-tip', useId()]
    const anchor = useRef<HTMLSpanElement>(null)
    const { visible, suppressed } = subscribe('hover-tip-state', key) ?? {}
    const shown = visible === true && !suppressed && label !== undefined
    useEffect(() => {
      const element = anchor.current?.firstElementChild
      if (!shown || !element) return
      showTip(element, { ...options, label, immediate: true })
      return hideTip
    }, [shown])
    if (label === undefined) return children
    const leave = (suppress: boolean) => () => dispatch(event('hover-tip-leave', { key, suppress }))
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: it only watches the pointer pass
      <span
        ref={anchor}
        className="tw:contents"
        onPointerEnter={() => dispatch(event('hover-tip-enter', { key, immediate: options.immediate ?? false }))}
        onPointerLeave={leave(false)}
        onPointerDown={leave(true)}
        onContextMenu={leave(true)}
      >
        {children}
      </span>
    )
  },
)
