import { core, type Feature, uiState } from '#page/core'

/** Everything that the page consists of. Who comes later lies above in `overlays`. */
export const features: readonly Feature[] = [core, uiState]
