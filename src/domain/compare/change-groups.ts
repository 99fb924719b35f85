import {
  type Document,
  type ElementKind,
  headingKinds,
  mainOrder,
  type OrderPath,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { HunkKind } from './history'

/** Changed paragraphs that stand one behind the other and changed in the same way. */
export interface ChangeGroup {
  kind: HunkKind
  /** In their order; the first one names the group. */
  paragraphIds: readonly [Id, ...Id[]]
}

/** What the marks of a paragraph say. */
export function markedKind({ ins, del, moved, movedIn, movedOut, changed }: Paragraph): HunkKind | undefined {
  if (moved || movedIn || movedOut) return 'move'
  if (ins) return 'insert'
  if (del) return 'remove'
  return changed ? 'change' : undefined
}

const beginsSection: ReadonlySet<ElementKind> = new Set(['scene', ...headingKinds])

interface GroupOptions {
  orderPath?: OrderPath
  /** A paragraph with another key than the one before it begins a new group. */
  keyOf?: (paragraph: Paragraph) => unknown
  kindOf?: (paragraph: Paragraph) => HunkKind | undefined
}

/** The changes of a marked document as people step through them. No group runs over a heading. */
export function changeGroups(marked: Document, options: GroupOptions = {}): ChangeGroup[] {
  const { orderPath = mainOrder, keyOf = () => undefined, kindOf = markedKind } = options
  const groups: { kind: HunkKind; paragraphIds: [Id, ...Id[]] }[] = []
  let open: { kind: HunkKind; key: unknown } | undefined
  for (const paragraph of paragraphsOfOrder({ document: marked }, orderPath)) {
    const kind = kindOf(paragraph)
    const key = keyOf(paragraph)
    if (!kind) open = undefined
    else if (open?.kind === kind && open.key === key && !beginsSection.has(paragraph.kind))
      groups.at(-1)!.paragraphIds.push(paragraph.id)
    else {
      groups.push({ kind, paragraphIds: [paragraph.id] })
      open = { kind, key }
    }
  }
  return groups
}
