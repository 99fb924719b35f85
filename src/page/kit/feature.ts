/*
 * Registers the kit feature with one overlay, the tooltip layer.
 */
import { defineFeature } from '#page/core'
import { TooltipLayer } from './tooltip/tooltip-layer'

export const kit = defineFeature({
  name: 'kit',
  overlays: { tooltip: TooltipLayer },
})
