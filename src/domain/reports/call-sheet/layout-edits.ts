/*
 * Changes a composed page by building a new layout each time, so whoever holds the old one still
 * has it unchanged. Widgets lie flat by id, and an edit of the tree has to keep two links in step:
 * the child's `parent` and the `nodes` of its parent. New widgets are made apart as pieces whose
 * top has no parent yet, and `insertPiece` hangs them in. Settings pass through `setCustom`, and
 * `editLayout` picks an edit by its name.
 */
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { newId } from '#domain/ids'
import { columnsOf, mostColumns, ownStyleOf, usualStyleOf } from './custom'
import { childrenOf, customOf, type Layout, type LayoutNode, nameOf, newNode, rootId } from './layout'
import {
  type Custom,
  canHold,
  customTableBody,
  type TableKey,
  type TextStyle,
  type WidgetName,
  type WidgetProps,
} from './widgets'

/** Between the children of a widget. */
export interface Place {
  parent: Id
  index: number
}

/** A widget with all that it holds. */
export interface Piece {
  id: Id
  nodes: Layout
}

/**
 * An unknown id gives back the same layout object, so no half-made node comes about.
 */
const change = (layout: Layout, id: Id, fields: Partial<LayoutNode>): Layout =>
  layout[id] ? { ...layout, [id]: { ...layout[id], ...fields } } : layout

/**
 * The widget itself comes first, then what it holds, linked bodies included. It relies on a tree:
 * a loop would never end.
 */
const subtree = (layout: Layout, id: Id): Id[] => [
  id,
  ...childrenOf(layout, id).flatMap((child) => subtree(layout, child)),
]

/**
 * Whether the parent may hold the piece isn't checked here; `moveWidget` does that first. An index
 * behind the last sibling appends. Ids in the piece replace equal ones in the layout, so they have
 * to be new or already removed.
 */
export const insertPiece = (layout: Layout, { id, nodes }: Piece, { parent, index }: Place): Layout => {
  const siblings = layout[parent]?.nodes ?? []
  const added = { ...layout, ...nodes, [id]: { ...nodes[id]!, parent } }
  return change(added, parent, { nodes: siblings.toSpliced(index, 0, id) })
}

/** Those that people can take away or drag elsewhere: not the sheet itself, nor the place that a table keeps for its rows. */
export const isMovable = (layout: Layout, id: Id): boolean => {
  // A linked body names its table as parent but isn't among the table's `nodes`, which is why
  // `includes` rules it out.
  const parent = layout[id]?.parent
  return (
    id !== rootId &&
    typeof parent === 'string' &&
    layout[parent]?.nodes.includes(id) === true &&
    nameOf(layout, id) !== 'Column'
  )
}

/** Rows of the day that people took out of a table. */
export const leftOutOf = (layout: Layout, tableId: Id): ReadonlySet<Id> => {
  const ids = customOf(layout, tableId)['left-out']
  return new Set(Array.isArray(ids) ? (ids as Id[]) : [])
}

/** The row of a table of the day: it doesn't come back with the next change of the schedule. */
export function deleteWidget(layout: Layout, id: Id): Layout {
  // Both ids are read before the removal, as the row is gone afterwards. The table is two steps
  // up: the row stands in a body, and the body in the table. A widget without `item-id` is just
  // removed.
  const itemId = layout[id]?.props['item-id']
  const tableId = layout[layout[id]?.parent ?? '']?.parent
  const left = removeWidget(layout, id)
  return itemId === undefined || typeof tableId !== 'string'
    ? left
    : setCustom(left, tableId, { 'left-out': [...leftOutOf(layout, tableId), itemId] })
}

function removeWidget(layout: Layout, id: Id): Layout {
  const parent = layout[id]?.parent
  if (typeof parent !== 'string') return layout
  // Everything below goes too; otherwise `checkNesting` would refuse the layout for widgets that
  // stand nowhere.
  const gone = new Set(subtree(layout, id))
  const left = Object.fromEntries(Object.entries(layout).filter(([each]) => !gone.has(each)))
  return change(left, parent, { nodes: left[parent]!.nodes.filter((each) => each !== id) })
}

/**
 * The subtree begins with the widget itself, so this also refuses a move into itself. Both ids
 * have to exist.
 */
const canStand = (layout: Layout, id: Id, { parent }: Place): boolean =>
  canHold(nameOf(layout, parent)!, nameOf(layout, id)!) && !subtree(layout, id).includes(parent)

/** The place counts as it is before the move. */
export function moveWidget(layout: Layout, id: Id, place: Place): Layout {
  const node = layout[id]
  if (!node || !canStand(layout, id, place) || !isMovable(layout, id)) return layout
  // Gathered before the removal, so that the widget and all it holds keep their ids and settings.
  const nodes = Object.fromEntries(subtree(layout, id).map((each) => [each, layout[each]!]))
  const before = layout[place.parent]!.nodes.indexOf(id)
  // Taking the widget out shifts later siblings down by one. From index 1 to place 3 it goes in at
  // 2, right behind the sibling that was at 2. In another parent `before` is -1 and the index
  // stays.
  const index = before >= 0 && before < place.index ? place.index - 1 : place.index
  return insertPiece(removeWidget(layout, id), { id, nodes }, { ...place, index })
}

/** Nothing takes a setting away. */
export function setCustom(layout: Layout, id: Id, changes: Custom): Layout {
  const node = layout[id]
  if (!node) return layout
  // An undefined value drops its key, while false and an empty text are kept as settings.
  const kept = Object.entries({ ...customOf(layout, id), ...changes }).filter(([, value]) => value !== undefined)
  return change(layout, id, { props: { ...node.props, custom: Object.fromEntries(kept) } })
}

/** What is as usual isn't kept. */
export function setTextStyle(layout: Layout, id: Id, changes: TextStyle): Layout {
  // These two defaults hold where `usualStyleOf` names no others. A false counts as usual if the
  // key has no usual value, so `i: false` is dropped there, but it is kept where the usual is
  // true. With nothing left, `text-style` itself goes.
  const usual: Readonly<Record<string, unknown>> = { align: 'left', 'font-size': 1, ...usualStyleOf(layout, id) }
  const own = Object.entries({ ...ownStyleOf(layout, id), ...changes }).filter(
    ([key, value]) => value !== undefined && !equal(value, usual[key] ?? (value === false ? false : undefined)),
  )
  return setCustom(layout, id, { 'text-style': own.length > 0 ? Object.fromEntries(own) : undefined })
}

/**
 * Has to ask about the same settings that `resetWidget` clears: for a text only its style,
 * otherwise any.
 */
export const canReset = (layout: Layout, id: Id): boolean =>
  nameOf(layout, id) === 'Text'
    ? Object.keys(ownStyleOf(layout, id)).length > 0
    : Object.keys(customOf(layout, id)).length > 0

/** The opposite of `makeRowsOwn`. */
const showDayRows = (layout: Layout, tableId: Id): Layout =>
  setCustom((layout[tableId]?.nodes ?? []).reduce(removeWidget, layout), tableId, {
    'custom-rows': undefined,
    'left-out': undefined,
  })

/** A text keeps its words, a table shows the day's own rows again. */
export function resetWidget(layout: Layout, id: Id): Layout {
  // Other settings of the text stay.
  if (nameOf(layout, id) === 'Text') return setCustom(layout, id, { 'text-style': undefined })
  // Only a `Table` loses its children here; other widgets keep theirs and lose just their
  // settings.
  const without = nameOf(layout, id) === 'Table' ? showDayRows(layout, id) : layout
  const node = without[id]
  return node ? change(without, id, { props: { ...node.props, custom: {} } }) : layout
}

/**
 * The null parent lasts until `insertPiece` sets it.
 */
const single = (name: WidgetName, props: WidgetProps = {}): Piece => {
  const id = newId()
  return { id, nodes: { [id]: newNode(name, null, { props }) } }
}

/**
 * Children go in one after the other, each at its own index, so their order stays.
 */
const joined = (piece: Piece, children: readonly Piece[]): Piece => ({
  id: piece.id,
  nodes: children.reduce((nodes, child, index) => insertPiece(nodes, child, { parent: piece.id, index }), piece.nodes),
})

export const column = (...children: Piece[]): Piece => joined(single('Column'), children)

/**
 * Any number but three gives a `TwoColumn`.
 */
export const columns = (...all: Piece[]): Piece => joined(single(all.length === 3 ? 'ThreeColumn' : 'TwoColumn'), all)

export const page = (...children: Piece[]): Piece => joined(single('SheetPage'), children)

export const presetTable = (key: TableKey): Piece => single('Table', { 'data-key': key })

/**
 * Gets its parent at once, because `customTable` lists the rows in the body itself rather than
 * through `insertPiece`.
 */
const rowNode = (cells: Custom, parent: Id): [Id, LayoutNode] => [
  newId(),
  newNode('CustomTableRow', parent, { props: { custom: cells } }),
]

/** Its rows' cells, column by column. */
export function customTable(rows: readonly (readonly string[])[], custom: Custom = {}): Piece {
  const id = newId()
  const bodyId = newId()
  // The first row sets how many columns there are, so later rows may be shorter but not longer.
  const columnIds = (rows[0] ?? []).map(() => newId())
  const made = rows.map((cells) => {
    // Cells are kept by column id, and empty ones not at all: `['Base', '']` leaves a single
    // entry.
    const filled = cells.flatMap((text, index) => (text ? [[columnIds[index], text]] : []))
    return rowNode(Object.fromEntries(filled), bodyId)
  })
  return {
    id,
    nodes: {
      [id]: newNode('CustomTable', null, {
        props: { custom: { columns: columnIds, ...custom } },
        linkedNodes: { [customTableBody]: bodyId },
      }),
      [bodyId]: newNode('CustomTableBody', id, { nodes: made.map(([rowId]) => rowId) }),
      ...Object.fromEntries(made),
    },
  }
}

export const widget = (name: WidgetName, custom?: Custom): Piece => single(name, custom ? { custom } : {})

export const bodyOf = (layout: Layout, tableId: Id): Id | undefined => layout[tableId]?.linkedNodes[customTableBody]

export const addTableRow = (layout: Layout, tableId: Id): Layout => {
  // A widget without a linked body is left as it is.
  const parent = bodyOf(layout, tableId)
  const body = parent === undefined ? undefined : layout[parent]
  if (parent === undefined || !body) return layout
  const [id, node] = rowNode({}, parent)
  return insertPiece(layout, { id, nodes: { [id]: node } }, { parent, index: body.nodes.length })
}

/** Rows keep what stands in a column that is taken away. */
export function setColumnCount(layout: Layout, tableId: Id, count: number): Layout {
  const own = columnsOf(layout, tableId)
  // At least one column stays: 0 becomes 1, and more than `mostColumns` becomes that.
  const wanted = Math.min(mostColumns, Math.max(1, count))
  // With 3 columns and 5 wanted, two new ids are added on the right. A column added after one was
  // taken away has a new id, so the old cells don't show up in it.
  const added = Array.from({ length: Math.max(0, wanted - own.length) }, newId)
  return setCustom(layout, tableId, { columns: [...own.slice(0, wanted), ...added] })
}

/** The rows that a table shows of the day become its own, to be typed over, sorted and added to. */
export function makeRowsOwn(layout: Layout, tableId: Id, itemIds: readonly Id[]): Layout {
  const key = layout[tableId]?.props['data-key']
  // Rows already made are not made again, which would lose what was typed.
  if (!key || layout[tableId]!.nodes.length > 0) return layout
  const rows = itemIds.map((itemId) => single('TableRow', { 'item-id': itemId, 'data-key': key, customized: true }))
  // The rows stand in a `TableBody` within the table, the depth on which `deleteWidget` counts to
  // find the table.
  const body = joined(single('TableBody'), rows)
  return setCustom(insertPiece(layout, body, { parent: tableId, index: 0 }), tableId, { 'custom-rows': true })
}

/**
 * Each takes the layout first, as `editLayout` hands it over and `Tail` cuts it off. A new entry
 * widens `LayoutEdit` by itself.
 */
const layoutEdits = {
  insert: insertPiece,
  move: moveWidget,
  delete: deleteWidget,
  reset: resetWidget,
  set: setCustom,
  style: setTextStyle,
  'add-row': addTableRow,
  columns: setColumnCount,
  'own-rows': makeRowsOwn,
  'day-rows': showDayRows,
}

type LayoutEdits = typeof layoutEdits
type Tail<T extends readonly unknown[]> = T extends readonly [unknown, ...infer Rest] ? Rest : never

/** One change of a composed page, as it is asked for. */
export type LayoutEdit = {
  /**
   * One tuple for each name, such as `['columns', tableId, 6]`.
   */
  [K in keyof LayoutEdits]: readonly [edit: K, ...Tail<Parameters<LayoutEdits[K]>>]
}[keyof LayoutEdits]

/**
 * The cast is needed because the compiler loses which params belong to which name; `LayoutEdit`
 * has paired them already.
 */
export const editLayout = (layout: Layout, [edit, ...params]: LayoutEdit): Layout =>
  (layoutEdits[edit] as (layout: Layout, ...params: readonly unknown[]) => Layout)(layout, ...params)
