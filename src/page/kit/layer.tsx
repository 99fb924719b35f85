import { createContext, useContext } from 'react'

const Layer = createContext<HTMLElement | undefined>(undefined)

/** Around the content of a modal dialog: the dialog makes everything outside itself unreachable. */
export const LayerProvider = Layer.Provider

/** The element in which menus, selects and popovers of this place are drawn: the innermost dialog, or the page. */
export const useLayer = (): HTMLElement => useContext(Layer) ?? document.body

/** The same for an element that is known only when something happens to it. */
export const layerOf = (anchor: Element): HTMLElement => anchor.closest('dialog') ?? document.body
