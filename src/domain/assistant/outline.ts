import { type Document, type DocumentState, type Paragraph, paragraphById } from '#domain/document'
import { type Id, idMadeOf, type Time } from '#domain/ids'
import { applyOps, type ParagraphOp, textDifferences } from '#domain/operations'
import { newBeat, placeBeatOps, placedBeats, readBoard } from '#domain/outline'
import { keyText } from '#domain/paths'

/** `rewrite`: what happens in a beat, in other words. `add`: a beat that follows it. */
export interface BeatSuggestion {
  kind: 'rewrite' | 'add'
  title?: string
  text: string
  /** What a rewritten beat said when the assistant read it. */
  was?: string
}

/** What somebody asked about the outline, what the assistant asks back, or what it proposes for a beat. */
export interface OutlineItem {
  since: Time
  question?: string
  /** Without one, what it proposes comes before the first. */
  beatId?: Id
  /** Absent as long as the assistant is at work. Nothing of them is in the outline before somebody accepts it. */
  suggestions?: readonly BeatSuggestion[]
  status?: 'accepted' | 'rejected' | 'error'
  /** Why there are none. */
  error?: string
}

declare module '#domain/document/types' {
  interface Document {
    outlineAssist?: Readonly<Record<Id, OutlineItem | undefined>>
  }
}

export const outlineItems = ({ outlineAssist = {} }: Document): [Id, OutlineItem][] =>
  Object.entries(outlineAssist)
    .flatMap(([id, item]): [Id, OutlineItem][] => (item ? [[id, item]] : []))
    .sort(([, a], [, b]) => a.since - b.since)

export const setOutlineItems = (items: Readonly<Record<Id, OutlineItem | undefined>>): ParagraphOp => [
  'set-fields',
  {
    old: {},
    new: Object.fromEntries(Object.entries(items).map(([id, item]) => [keyText(['outlineAssist', id]), item])),
  },
]

/** `withId`: of a beat that is new. Two who accept it at once bring it in once. */
function accept(
  state: DocumentState,
  beat: Paragraph | undefined,
  suggestion: BeatSuggestion,
  withId: Id,
): ParagraphOp[] {
  const content = { text: suggestion.text }
  if (suggestion.kind === 'rewrite') return beat ? textDifferences(beat, { ...beat, content }) : []
  const first = placedBeats(readBoard(state))[0]
  const place = beat ? { afterId: beat.id } : first ? { beforeId: first } : ({ end: true } as const)
  return placeBeatOps(state, newBeat({ withId, title: { text: suggestion.title ?? '' }, content }), place)
}

/** Whether somebody has written in the beat since: the words that were made of it would take theirs away. */
export const isOutdated = ({ kind, was }: BeatSuggestion, text: string | undefined): boolean =>
  kind === 'rewrite' && was !== undefined && was !== (text ?? '')

/** Brings what is proposed for a beat into the outline. What is outdated stays a proposal. */
export function acceptSuggestions(document: Document, itemId: Id): ParagraphOp[] {
  const item = document.outlineAssist?.[itemId]
  if (!item) return []
  const { beatId, suggestions = [] } = item
  let state: DocumentState = { document }
  const text = paragraphById(state, beatId)?.content?.text
  const [outdated = [], sound = []] = [true, false].map((is) =>
    suggestions.filter((each) => isOutdated(each, text) === is),
  )
  // The last one of several that follow the same beat goes in first.
  const ops = sound.toReversed().flatMap((suggestion) => {
    const withId = idMadeOf(itemId, String(suggestions.indexOf(suggestion)))
    const ops = accept(state, paragraphById(state, beatId), suggestion, withId)
    state = applyOps(state, ops)
    return ops
  })
  const left: OutlineItem = outdated.length > 0 ? { ...item, suggestions: outdated } : { ...item, status: 'accepted' }
  return [...ops, setOutlineItems({ [itemId]: left })]
}
