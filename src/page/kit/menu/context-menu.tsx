import type { MouseEvent } from 'react'
import { type ContextMenuItem, type Dispatch, type Events, event, view } from '#page/core'
import { useFloating } from '../floating'

/** Below this share of the window's height a menu at the pointer opens upwards. */
const lowerPart = 0.65

/** Makes a right click open these entries where the pointer is. */
export const contextMenuHandler =
  (
    { dispatch }: { dispatch: Dispatch },
    items: readonly ContextMenuItem[],
    params: Partial<Events['open-context-menu']> = {},
  ) =>
  (mouseEvent: MouseEvent): void => {
    mouseEvent.stopPropagation()
    mouseEvent.preventDefault()
    const { clientX, clientY } = mouseEvent
    dispatch(
      event('open-context-menu', {
        position: [clientX, clientY],
        items,
        upward: clientY > lowerPart * innerHeight,
        ...params,
      }),
    )
  }

/** The menu at the pointer; the page has one. */
export const ContextMenu = view('kit/context-menu', (_props, { subscribe }) => {
  const menu = subscribe('context-menu')
  const floating = useFloating(menu !== undefined)
  return menu && floating && <floating.MenuAtPointer menu={menu} />
})
