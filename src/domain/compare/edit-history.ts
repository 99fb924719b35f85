import { type Document, type Paragraph, paragraphPlainText, richtextKeys, textWords } from '#domain/document'
import type { Id } from '#domain/ids'
import { type LayoutFormat, lines } from '#domain/layout'
import type { HunkKind } from './history'
import { type RecordedChanges, type RecordedEdit, recordedChanges } from './recorded-changes'

/** Changes of one kind that stand close to each other. */
export interface ChangeBlock {
  kind: HunkKind
  lines: number
  /** Of blocks that came or moved. */
  words?: number
  paragraphId: Id
  /** Scene headings that were taken out. */
  headings?: readonly string[]
}

/** What the edits between two versions amount to. */
export interface EditHistorySummary {
  authors: ReadonlySet<Id>
  entryCount: number
  /** Of the newer version. */
  totals: { lines: number; words: number; characters: number }
  timeSpan?: readonly [first: number, last: number]
  /** Lines by what happened to them. */
  sizeByKind?: Partial<Readonly<Record<HunkKind, number>>>
}

/** The same with all that it was made of. */
export interface EditHistory {
  summary: EditHistorySummary
  changes: RecordedChanges
  outlineChanges: { added: ReadonlySet<Id>; removed: ReadonlySet<Id> }
  blocks: readonly ChangeBlock[]
}

/** Changes with more unchanged lines between them are told apart. */
const longestGap = 12

/** Joins neighbours of one kind while the list is walked from the top. */
class Blocks {
  readonly done: ChangeBlock[] = []
  private pending?: ChangeBlock
  private gap = 0

  pass(lineCount: number): void {
    this.gap += lineCount
    if (this.gap > longestGap) this.close()
  }

  add(block: ChangeBlock): void {
    this.gap = 0
    const { pending } = this
    if (pending?.kind !== block.kind) {
      this.close()
      this.pending = block
    } else
      this.pending = {
        ...pending,
        lines: pending.lines + block.lines,
        ...(block.words !== undefined && { words: (pending.words ?? 0) + block.words }),
      }
  }

  /** What was taken out stands for itself. */
  addRemoved(block: ChangeBlock): void {
    this.close()
    this.done.push(block)
  }

  close(): void {
    if (this.pending) this.done.push(this.pending)
    delete this.pending
    this.gap = 0
  }
}

/** The removed paragraphs of the older order, under the one that they followed; the empty text stands for the front. */
function removedRuns(older: Document, removed: ReadonlySet<Id>): Map<Id, Paragraph[]> {
  const runs = new Map<Id, Paragraph[]>()
  let before = ''
  for (const id of older.order) {
    const paragraph = older.paragraphs[id]
    if (!removed.has(id) || !paragraph) before = id
    else runs.set(before, [...(runs.get(before) ?? []), paragraph])
  }
  return runs
}

const outlineIds = ({ outline = {} }: Document) => new Set(Object.values(outline).flat())

const without = <T>(items: Iterable<T>, others: ReadonlySet<T>) =>
  new Set([...items].filter((item) => !others.has(item)))

/** What was done between two versions, in numbers and blocks. `edits`: oldest first. */
export function editHistory(
  older: Document | undefined,
  newer: Document,
  edits: readonly RecordedEdit[],
  format: LayoutFormat,
): EditHistory {
  const changes = recordedChanges(edits)
  const heightOf = (paragraph: Paragraph) => lines(paragraph, format).length
  const runs = older ? removedRuns(older, changes.removed) : new Map<Id, Paragraph[]>()
  const blocks = new Blocks()
  const takenOut = (after: Id, paragraphId = after) => {
    const run = runs.get(after)
    if (!run) return
    const headings = run.filter(({ kind }) => kind === 'scene').map((heading) => paragraphPlainText(heading))
    blocks.addRemoved({
      kind: 'remove',
      lines: run.reduce((sum, paragraph) => sum + heightOf(paragraph), 0),
      paragraphId,
      ...(headings.length > 0 && { headings }),
    })
  }
  takenOut('', newer.order[0])
  const totals = { lines: 0, words: 0, characters: 0 }
  for (const id of newer.order) {
    const paragraph = newer.paragraphs[id]
    if (!paragraph) continue
    const texts = richtextKeys(paragraph).map((field) => paragraphPlainText(paragraph, field))
    const height = heightOf(paragraph)
    const words = texts.reduce((sum, text) => sum + textWords(text).length, 0)
    totals.lines += height
    totals.words += words
    totals.characters += texts.reduce((sum, text) => sum + text.length, 0)
    if (changes.added.has(id)) blocks.add({ kind: 'insert', lines: height, words, paragraphId: id })
    else if (changes.contentChanged.has(id)) blocks.add({ kind: 'change', lines: 1, paragraphId: id })
    else if (changes.moved.has(id)) blocks.add({ kind: 'move', lines: height, words, paragraphId: id })
    else blocks.pass(height)
    takenOut(id)
  }
  blocks.close()
  const sizeByKind: Partial<Record<HunkKind, number>> = {}
  for (const { kind, lines: size } of blocks.done) sizeByKind[kind] = (sizeByKind[kind] ?? 0) + size
  const [before, now] = [outlineIds(older ?? newer), outlineIds(newer)]
  const [first, last] = [edits[0], edits.at(-1)]
  return {
    summary: {
      authors: new Set(edits.map(({ accountId }) => accountId)),
      entryCount: edits.length,
      totals,
      sizeByKind,
      ...(first && last && { timeSpan: [first.time, last.time] as const }),
    },
    changes,
    outlineChanges: { added: without(now, before), removed: without(before, now) },
    blocks: blocks.done,
  }
}
