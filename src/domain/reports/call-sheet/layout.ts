/*
 * Holds the shape of a composed page and reads one from text that can't be relied on.
 * `checkedLayout` parses the text, `readNode` rebuilds every record field by field, and
 * `checkNesting` walks from the root to see that they form one tree. A failed check throws, and
 * `readLayout` turns that into undefined while `layoutFault` gives its message. The small readers
 * above assume a layout but put up with unknown ids.
 */
import type { Id } from '#domain/ids'
import {
  type Custom,
  canHold,
  customTableBody,
  isCanvas,
  type WidgetName,
  type WidgetProps,
  widgetNames,
} from './widgets'

/** A widget where it stands. */
export interface LayoutNode {
  /**
   * Decides what the widget is; `displayName` is only a label.
   */
  type: { resolvedName: WidgetName }
  isCanvas: boolean
  props: WidgetProps
  displayName: string
  custom: Readonly<Record<string, unknown>>
  /**
   * Null for the root, and for a piece that isn't placed yet.
   */
  parent: Id | null
  hidden: boolean
  nodes: readonly Id[]
  /**
   * Children by the name of their place, apart from the ordered ones in `nodes`.
   */
  linkedNodes: Readonly<Record<string, Id>>
}

/** A composed page: its widgets by their ids. */
export type Layout = Readonly<Record<Id, LayoutNode>>

export const rootId = 'ROOT'

export const nameOf = (layout: Layout, id: Id): WidgetName | undefined => layout[id]?.type.resolvedName

export const customOf = (layout: Layout, id: Id): Custom => layout[id]?.props.custom ?? {}

/**
 * Whoever walks the tree by `nodes` alone misses the body of a custom table.
 */
export const childrenOf = (layout: Layout, id: Id): readonly Id[] => [
  ...(layout[id]?.nodes ?? []),
  ...Object.values(layout[id]?.linkedNodes ?? {}),
]

/**
 * `fields` come last and so win over the defaults.
 */
export const newNode = (name: WidgetName, parent: Id | null, fields: Partial<LayoutNode> = {}): LayoutNode => ({
  type: { resolvedName: name },
  isCanvas: isCanvas(name),
  props: {},
  displayName: name,
  custom: {},
  parent,
  hidden: false,
  nodes: [],
  linkedNodes: {},
  ...fields,
})

/** Nobody composes a page of more, or of columns within columns within columns. */
const mostNodes = 3000
/**
 * The root is at depth 0, so a widget at 16 still passes and one at 17 doesn't.
 */
const deepest = 16

type Fields = Readonly<Record<string, unknown>>

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

class Refused extends Error {}

/**
 * The written-out type is needed: TypeScript narrows after a call only if the assertion is
 * declared explicitly.
 */
const demand: (condition: unknown, problem: string) => asserts condition = (condition, problem) => {
  if (!condition) throw new Refused(problem)
}

function readNode(id: Id, record: unknown): LayoutNode {
  demand(isFields(record), `${id} is no widget`)
  // The defaults fill in what is absent; a null in `nodes` is refused further down.
  const { type, displayName, custom, parent, hidden, nodes = [], linkedNodes = {}, props = {} } = record
  const resolvedName = isFields(type) ? type['resolvedName'] : undefined
  demand(widgetNames.includes(resolvedName as WidgetName), `There is no widget ${JSON.stringify(type)}`)
  // Checks only that they are strings; whether such widgets exist comes out in `checkNesting`.
  const isIds = (value: unknown): value is Id[] =>
    Array.isArray(value) && value.every((each) => typeof each === 'string')
  demand(isIds(nodes) && isFields(linkedNodes) && isIds(Object.values(linkedNodes)), `${id} holds no widgets`)
  demand(isFields(props) && (props['custom'] === undefined || isFields(props['custom'])), `${id} has no settings`)
  const name = resolvedName as WidgetName
  return {
    type: { resolvedName: name },
    isCanvas: isCanvas(name),
    props: withoutNothing(props) as WidgetProps,
    displayName: typeof displayName === 'string' ? displayName : name,
    custom: isFields(custom) ? custom : {},
    parent: typeof parent === 'string' ? parent : null,
    hidden: hidden === true,
    nodes,
    linkedNodes: linkedNodes as Record<string, Id>,
  }
}

/**
 * Only the outermost fields are looked at, so a null within `custom` stays.
 */
const withoutNothing = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null && value !== undefined))

/** Every widget stands once, in one that may hold it. */
function checkNesting(layout: Layout): void {
  const seen = new Set<Id>()
  const visit = (id: Id, parent: Id | null, depth = 0) => {
    const node = layout[id]
    demand(depth <= deepest, 'Too many columns within each other')
    // A loop or a second holder meets an id already seen, which also makes sure that the walk
    // ends.
    demand(node && !seen.has(id) && node.parent === parent, `${id} isn't where it says`)
    seen.add(id)
    const name = node.type.resolvedName
    for (const child of node.nodes) {
      demand(canHold(name, nameOf(layout, child)!), `${nameOf(layout, child)} can't stand in ${name}`)
      visit(child, id, depth + 1)
    }
    for (const [place, child] of Object.entries(node.linkedNodes)) {
      // The body of a custom table is the only link allowed.
      const isBody = name === 'CustomTable' && place === customTableBody && nameOf(layout, child) === 'CustomTableBody'
      demand(isBody, `${name} has no place ${place}`)
      visit(child, id, depth + 1)
    }
  }
  demand(nameOf(layout, rootId) === 'PageRoot', 'There is no page')
  visit(rootId, null)
  // Catches widgets that the walk from the root never reached, such as a loop cut off from it.
  demand(seen.size === Object.keys(layout).length, 'Some widgets stand nowhere')
}

/** What is wrong with the text of a layout; nothing is. */
export function layoutFault(text: string): string | undefined {
  try {
    checkedLayout(text)
    return undefined
  } catch (error) {
    // Text that isn't JSON gives the parser's own message.
    return (error as Error).message
  }
}

function checkedLayout(text: string): Layout {
  const records: unknown = JSON.parse(text)
  demand(isFields(records), 'No layout')
  const entries = Object.entries(records)
  // Counted before any record is read, so that a huge layout costs no further work.
  demand(entries.length <= mostNodes, 'Too many widgets')
  const layout = Object.fromEntries(entries.map(([id, record]) => [id, readNode(id, record)]))
  checkNesting(layout)
  return layout
}

/** Nothing for a text that isn't sound: somebody else may have written it. */
export function readLayout(text: string): Layout | undefined {
  try {
    return checkedLayout(text)
  } catch {
    return undefined
  }
}

export const layoutText = (layout: Layout): string => JSON.stringify(layout)
