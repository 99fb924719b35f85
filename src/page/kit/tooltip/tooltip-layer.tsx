import { Tooltip } from '@base-ui/react/tooltip'
import { useEffect } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'
import { layerOf } from '../layer'
import { UiShortcutKeys } from '../shortcut/shortcut-keys'
import { hideTip, shownTip, type TooltipOptions } from './tip'

const UiTooltipContent = view<TooltipOptions>('kit/ui-tooltip-content', ({ label, shortcut, maxWidth }) => (
  <div
    data-slot="tooltip-content"
    style={{ maxWidth }}
    className={cn(
      'tw:flex tw:items-center tw:gap-2 tw:rounded-md tw:bg-popover tw:px-2 tw:py-1 tw:text-xs tw:font-medium tw:text-foreground tw:shadow-tool',
      maxWidth === undefined && 'tw:whitespace-nowrap',
    )}
  >
    {label}
    {shortcut && <UiShortcutKeys shortcut={shortcut} variant="plain" className="tw:-my-0.5" />}
  </div>
))

/** The page's one tooltip, beside whatever asks for it. */
export const TooltipLayer = view('kit/tooltip-layer', () => {
  const tip = shownTip.value
  useEffect(() => {
    if (!tip) return
    window.addEventListener('keydown', hideTip, true)
    window.addEventListener('wheel', hideTip, { capture: true, passive: true })
    return () => {
      window.removeEventListener('keydown', hideTip, true)
      window.removeEventListener('wheel', hideTip, true)
    }
  }, [tip])
  if (!tip) return null
  const { anchor, side = 'top', offset = 0, light, ...content } = tip
  return (
    <Tooltip.Root open disableHoverablePopup>
      <Tooltip.Portal container={layerOf(anchor)}>
        <Tooltip.Positioner
          anchor={anchor}
          side={side}
          sideOffset={6 + offset}
          collisionPadding={8}
          className="tw:pointer-events-none tw:z-(--z-tooltip)"
        >
          <Tooltip.Popup className={cn('tw:pop', !light && 'dark-mode')}>
            <UiTooltipContent {...content} />
          </Tooltip.Popup>
        </Tooltip.Positioner>
      </Tooltip.Portal>
    </Tooltip.Root>
  )
})
