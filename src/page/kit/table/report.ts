import type { CSSProperties, ReactNode } from 'react'

type Data = Readonly<Record<string, unknown>>

export interface ReportColumn<D = Data> {
  /** For each level: under which key a node of it holds its children. */
  keys?: readonly string[]
  /** Whose rows it fills; the number of its keys, unless told. */
  level?: number
  render: (value: D) => ReactNode
  label: ReactNode | ((data: readonly D[]) => ReactNode)
  /** A number after the label. */
  count?: (data: readonly D[]) => number
  className?: string
  /** Of its cells, not of its head. */
  cellClassName?: string
  style?: CSSProperties
}

export interface ReportSpec<D = Data> {
  columns: readonly ReportColumn<D>[]
  /** The first row below a node shares the node's own, as far as its cells are free. */
  joinChildRows?: boolean
}

interface ReportNode<D> {
  value: D
  level: number
  /** Its places in the tree, from the top: what tells its row from all others. */
  key: string
  group: number
}

export interface ReportRow {
  key: string
  /** The place of the whole group that it belongs to. */
  group: number
  cells: readonly ReactNode[]
}

const columnLevel = <D>({ level, keys = [] }: ReportColumn<D>) => level ?? keys.length

function childrenOf<D>({ columns }: ReportSpec<D>, { value, level }: ReportNode<D>): readonly D[] {
  const keys = [...columns.flatMap(({ keys = [] }) => keys[level] ?? []), 'children']
  const key = keys.find((name) => Array.isArray((value as Data)[name]))
  return key === undefined ? [] : ((value as Data)[key] as readonly D[])
}

const joined = (above: ReportRow, below: ReportRow): ReportRow | undefined =>
  below.cells.every((cell, index) => cell === undefined || above.cells[index] === undefined)
    ? { ...above, cells: above.cells.map((cell, index) => cell ?? below.cells[index]) }
    : undefined

/** The tree as rows: each node, then what belongs to it. */
export function reportRows<D>(spec: ReportSpec<D>, data: readonly D[]): ReportRow[] {
  const rows: ReportRow[] = []
  let lastLevel = 0
  const visit = (node: ReportNode<D>): void => {
    const row = {
      key: node.key,
      group: node.group,
      cells: spec.columns.map((column) => (columnLevel(column) === node.level ? column.render(node.value) : undefined)),
    }
    const above = rows.at(-1)
    const shared = spec.joinChildRows && above && node.level > lastLevel ? joined(above, row) : undefined
    if (shared) rows[rows.length - 1] = shared
    else rows.push(row)
    lastLevel = node.level
    for (const [index, value] of childrenOf(spec, node).entries())
      visit({ value, level: node.level + 1, group: node.group, key: `${node.key}.${index}` })
  }
  for (const [index, value] of data.entries()) visit({ value, level: 0, group: index, key: String(index) })
  return rows
}
