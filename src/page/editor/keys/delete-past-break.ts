import { Plugin } from 'prosemirror-state'
import { nextGrapheme, previousGrapheme } from '../caret/graphemes'
import { lineSpans } from '../caret/lines'
import { wordEnd, wordStart } from '../caret/words'
import { fieldLayout } from '../fields/layout-plugin'

/** How far each kind of deletion goes from the caret. */
const reaches: Readonly<Record<string, (text: string, offset: number) => number>> = {
  deleteContentBackward: previousGrapheme,
  deleteContentForward: nextGrapheme,
  deleteWordBackward: wordStart,
  deleteWordForward: wordEnd,
}

/**
 * The end of a drawn line is no character, but Chromium 156 takes it for one and deletes it in place of the letter
 * beside the caret: Backspace did nothing there. So the letter or the word goes without the browser's help.
 */
export const deletePastBreak = (): Plugin =>
  new Plugin({
    props: {
      handleDOMEvents: {
        beforeinput(view, event) {
          const { doc, selection, tr } = view.state
          const reach = reaches[event.inputType]
          if (!reach || view.composing || !selection.empty) return false
          const { head } = selection
          const end = reach(doc.textBetween(0, doc.content.size), head)
          const [from, to] = [Math.min(head, end), Math.max(head, end)]
          const [, ...starts] = lineSpans(fieldLayout(view.state)?.lines ?? [])
          if (!starts.some(({ start }) => from <= start && start <= to)) return false
          event.preventDefault()
          if (from < to) view.dispatch(tr.delete(from, to).scrollIntoView())
          return true
        },
      },
    },
  })
