import { Plugin, PluginKey } from 'prosemirror-state'
import { Decoration, DecorationSet } from 'prosemirror-view'

/** Something drawn over a span of text without being part of it: a selection, a search hit, someone's change. */
export interface TextDecoration {
  start: number
  end: number
  className: string
}

export const decorationsKey = new PluginKey<DecorationSet>('decorations')

/** Draws what it was last given; while the text is typed in, the decorations move along with it. */
export const decorationsPlugin = (initial: readonly TextDecoration[] = []): Plugin<DecorationSet> =>
  new Plugin<DecorationSet>({
    key: decorationsKey,
    state: {
      init: (_config, { doc }) => create(doc, initial),
      apply(tr, before) {
        const next = tr.getMeta(decorationsKey) as readonly TextDecoration[] | undefined
        return next ? create(tr.doc, next) : before.map(tr.mapping, tr.doc)
      },
    },
    props: { decorations: (state) => decorationsKey.getState(state) },
  })

function create(doc: Parameters<typeof DecorationSet.create>[0], decorations: readonly TextDecoration[]) {
  const end = doc.content.size
  const inline = decorations.flatMap(({ start, end: stop, className }) =>
    start < Math.min(stop, end) ? [Decoration.inline(start, Math.min(stop, end), { class: className })] : [],
  )
  return inline.length ? DecorationSet.create(doc, inline) : DecorationSet.empty
}
