import type { Attributes, RichText } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { dissoc, set } from '#domain/operations'
import { keyText, type Path } from '#domain/paths'
import { defineEvents, defineSubscriptions } from '#page/core'
import type { TextDecoration } from '../fields/decorations-plugin'
import { nobody, othersSelections } from './presence'

declare module '#page/core' {
  interface UiState {
    /** Paragraph and field → source → what it draws there. */
    decorations?: Readonly<Record<string, Readonly<Record<string, readonly TextDecoration[]>>>>
  }
  interface Events {
    /** Draws over a paragraph's text; each source (search, spelling …) replaces only what it drew before. */
    'decorate-text': {
      paragraphId: Id
      field?: string
      source: string
      decorations: readonly TextDecoration[]
    }
    /** The same for many paragraphs at once. */
    'decorate-texts': { source: string; texts: Readonly<Record<Id, readonly TextDecoration[]>> }
  }
  interface Subscriptions {
    'text-decorations': (paragraphId: Id, field?: string) => readonly TextDecoration[]
    'drawn-decorations': (place: string) => Readonly<Record<string, readonly TextDecoration[]>> | undefined
  }
}

const classPart = (value: unknown) => String(value).replace(/[^\w-]/g, '')

function changeClass({ ins, del, ...attrs }: Attributes): string {
  if (attrs['hidden-change'] || (!ins && !del)) return ''
  const revision = attrs['ins-revision'] ?? attrs['del-revision']
  return [
    ins && 'changemark-ins',
    del && 'changemark-del',
    `by-${classPart(ins ?? del)}`,
    revision && `revision-${classPart(revision)}`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** Who changed what, as the text itself remembers it. */
const changeMarks = ({ ranges = [] }: RichText): TextDecoration[] =>
  ranges.flatMap(({ start, end, attrs }) => {
    const className = changeClass(attrs)
    return className ? [{ start, end, className }] : []
  })

const place = (paragraphId: Id, field = 'content') => keyText([paragraphId, field])
const none: readonly TextDecoration[] = []

const draw = (path: Path, source: string, decorations: readonly TextDecoration[]) =>
  decorations.length ? set([...path, source], decorations) : dissoc(path, source)

export const events = defineEvents({
  'decorate-text': (_context, { paragraphId, field, source, decorations }) => ({
    dbUpdates: [draw(['ui', 'decorations', place(paragraphId, field)], source, decorations)],
  }),
  'decorate-texts': (_context, { source, texts }) => ({
    dbUpdates: Object.entries(texts).map(([id, decorations]) =>
      draw(['ui', 'decorations', place(id)], source, decorations),
    ),
  }),
})

export const subscriptions = defineSubscriptions({
  'text-decorations': (paragraphId, field = 'content') => {
    let last = none
    return (subscribe) => {
      const text = subscribe('paragraph-text', paragraphId, field)
      const drawn = subscribe('drawn-decorations', place(paragraphId, field))
      const selected = field === 'content' ? subscribe('selected-part', paragraphId) : undefined
      const others = field === 'content' ? subscribe('carets-in', paragraphId) : nobody
      if (!text?.ranges && !drawn && !selected && others === nobody) return (last = none)
      const next = [
        ...(text ? changeMarks(text) : none),
        ...Object.values(drawn ?? {}).flat(),
        ...othersSelections(others, (accountId) => subscribe('collaborator-color', accountId)),
        ...(selected ? [{ ...selected, className: 'page-text-selected' }] : none),
      ]
      if (!equal(last, next)) last = next
      return last
    }
  },
  'drawn-decorations': (key) => ['ui', 'decorations', key],
})
