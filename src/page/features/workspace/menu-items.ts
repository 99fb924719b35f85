import { entriesHere, type ViewContext } from '#page/core'
import type { MenuItems } from '#page/kit'

/** What one of the menus on the document screen offers for the open document. */
export const menuItems = (
  context: ViewContext,
  menu: 'documentMenu' | 'productionMenu' | 'moreMenu' | 'navBarTools',
): MenuItems => entriesHere(context.system.registry(menu), context.subscribe).map(([, { item }]) => item(context))
