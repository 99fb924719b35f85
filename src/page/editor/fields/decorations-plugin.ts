import type { Node } from 'prosemirror-model'
import { type EditorState, Plugin, PluginKey, type Transaction } from 'prosemirror-state'
import { Decoration, DecorationSet } from 'prosemirror-view'
import { equal } from '#domain/equal'

/** Something drawn over a span of text without being part of it: a selection, a search hit, someone's change. */
export interface TextDecoration {
  start: number
  end: number
  className: string
  /** Somebody's change is told apart by ear, too. */
  tag?: 'ins' | 'del'
  /** Says something of one word, and goes as soon as another one stands there. */
  ofWord?: boolean
  /** What is typed at its ends belongs to it. */
  grows?: boolean
}

/** What is said of a single word is that it is misspelled. */
export const wrongWord = { 'aria-invalid': 'spelling' } as const

interface WordSpec {
  word?: string
}

export const decorationsKey = new PluginKey<DecorationSet>('decorations')

/** Draws what it was last given; while the text is typed in, the decorations move along with it. */
export const decorationsPlugin = (initial: readonly TextDecoration[] = []): Plugin<DecorationSet> =>
  new Plugin<DecorationSet>({
    key: decorationsKey,
    state: {
      init: (_config, { doc }) => create(doc, initial),
      apply(tr, before) {
        const next = tr.getMeta(decorationsKey) as readonly TextDecoration[] | DecorationSet | undefined
        if (next) return next instanceof DecorationSet ? next : create(tr.doc, next)
        return tr.docChanged && before !== DecorationSet.empty ? moved(before, tr) : before
      },
    },
    props: { decorations: (state) => decorationsKey.getState(state) },
  })

function create(doc: Node, decorations: readonly TextDecoration[]) {
  const end = doc.content.size
  const text = textOf(doc)
  const inline = decorations.flatMap(({ start, end: stop, className, tag, ofWord, grows = false }) => {
    const to = Math.min(stop, end)
    // The word may have grown since it was looked at.
    if (ofWord && !isWholeWord(text, start, to)) return []
    const word: WordSpec = ofWord ? { word: text.slice(start, to) } : {}
    const spec = { ...word, className, inclusiveStart: grows, inclusiveEnd: grows }
    const attributes = { class: className, ...(tag && { nodeName: tag }), ...(ofWord && wrongWord) }
    return start < to ? [Decoration.inline(start, to, attributes, spec)] : []
  })
  return inline.length ? DecorationSet.create(doc, inline) : DecorationSet.empty
}

const places = (set: DecorationSet) =>
  set.find().map(({ from, to, spec }) => [from, to, (spec as { className: string }).className])

/** What a field drew has moved along with its text, and often that is all there was to do. */
export const isDrawn = (state: EditorState, decorations: readonly TextDecoration[]): boolean =>
  equal(places(decorationsKey.getState(state) ?? DecorationSet.empty), places(create(state.doc, decorations)))

/** Says nothing any more of the words that are selected, or that the caret is in; nothing where none are marked. */
export function leaveWordsAlone(state: EditorState): Transaction | undefined {
  const set = decorationsKey.getState(state)
  const { from, to } = state.selection
  const here = set?.find(from, to, (spec: WordSpec) => spec.word !== undefined) ?? []
  return set && here.length ? state.tr.setMeta(decorationsKey, set.remove(here)) : undefined
}

const isLetter = /^[\p{L}\p{M}]$/u
const isWholeWord = (text: string, from: number, to: number) =>
  !isLetter.test(text.charAt(from - 1)) && !isLetter.test(text.charAt(to))
const textOf = (doc: Node) => doc.textBetween(0, doc.content.size)

function moved(before: DecorationSet, { mapping, doc }: Transaction): DecorationSet {
  const after = before.map(mapping, doc)
  const words = after.find(undefined, undefined, (spec: WordSpec) => spec.word !== undefined)
  if (!words.length) return after
  const text = textOf(doc)
  const gone = words.filter(
    ({ from, to, spec }) => text.slice(from, to) !== (spec as WordSpec).word || !isWholeWord(text, from, to),
  )
  return gone.length ? after.remove(gone) : after
}
