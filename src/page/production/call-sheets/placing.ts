import type { CSSProperties } from 'react'
import type { Id } from '#domain/ids'
import {
  canHold,
  isCanvas,
  type Layout,
  nameOf,
  type Piece,
  type Place,
  rootId,
  type WidgetName,
} from '#domain/reports/call-sheet'
import type { BoxPlace } from '#domain/reports/pages'

export type Frame = Pick<BoxPlace, 'x' | 'y' | 'width' | 'height'>

/** Where a piece of the sheet lies in another one that is drawn at any size. */
export const styleIn = (place: Frame, frame: Frame): CSSProperties => ({
  left: `${(100 * (place.x - frame.x)) / frame.width}%`,
  top: `${(100 * (place.y - frame.y)) / frame.height}%`,
  width: `${(100 * place.width) / frame.width}%`,
  height: `${(100 * place.height) / frame.height}%`,
})

/** The widgets around one, itself first. */
function widgetsAround(layout: Layout, id: Id | undefined): Id[] {
  const found: Id[] = []
  for (let at = id; at !== undefined && layout[at]; at = layout[at]!.parent ?? undefined) found.push(at)
  return found
}

/** The nearest place behind something that takes a widget of this kind. */
export function placeBehind(layout: Layout, id: Id | undefined, name: WidgetName): Place {
  const around = widgetsAround(layout, id)
  for (const [index, parent] of around.entries()) {
    const within = nameOf(layout, parent)!
    if (!isCanvas(within) || !canHold(within, name)) continue
    const { nodes } = layout[parent]!
    const child = around[index - 1]
    return { parent, index: child === undefined ? nodes.length : nodes.indexOf(child) + 1 }
  }
  const pages = layout[rootId]!.nodes
  const lastPage = pages.at(-1)
  return name === 'SheetPage' || lastPage === undefined
    ? { parent: rootId, index: pages.length }
    : { parent: lastPage, index: layout[lastPage]!.nodes.length }
}

export const nameOfPiece = ({ id, nodes }: Piece): WidgetName => nodes[id]!.type.resolvedName
