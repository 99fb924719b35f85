import type { ComponentType } from 'react'

declare module './registries' {
  interface Registries {
    /** What the window shows for a kind of topic. */
    screens: Record<string, ComponentType>
    /** What stands along the upper edge of every screen, and comes first for whoever goes by Tab. */
    bars: Record<string, ComponentType>
    /**
     * What lies over every screen: dialogs, toasts, tooltips, menus at the pointer. Which lies over which is said by their
     * styles, in the steps of `--z-bar` to `--z-tooltip`.
     */
    overlays: Record<string, ComponentType>
  }
}
