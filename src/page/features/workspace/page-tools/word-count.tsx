import { useEffect, useState } from 'react'
import { paragraphPlainText, selectedTexts, textWords, wordsIn } from '#domain/document'
import { type AppDb, view } from '#page/core'
import { selectedParts } from '#page/editor'

/** Also where nobody has turned the count on. */
export const scriptWords = ({ document }: AppDb): number => (document ? wordsIn(document, document.order) : 0)

/** Of what is selected in the script; nothing where only the caret is. */
function selectedWords(db: AppDb): number | undefined {
  const { blockSelection, focusState } = db.ui
  if (blockSelection)
    return selectedParts(db).reduce((sum, part) => {
      const words = () => selectedTexts(part).flatMap(({ text }) => textWords(text))
      return sum + (part.isWhole ? wordsIn(db.document!, [part.paragraph.id]) : words().length)
    }, 0)
  if (!focusState?.length || focusState.offset === 'end' || focusState.place !== 'document') return undefined
  const { paragraphId, field, offset, length } = focusState
  const paragraph = db.document?.paragraphs[paragraphId]
  return paragraph && textWords(paragraphPlainText(paragraph, field).slice(offset, offset + length)).length
}

/** Nothing counts while somebody writes: the number changes when the keys have been at rest for this long. */
const rest = 1500

export const WordCount = view('workspace/word-count', (_props, context) => {
  const { subscribe, translate, system } = context
  const analysis = subscribe('analysis')
  // Read for their own sake: the selection changes with them.
  subscribe('block-selection')
  subscribe('focus-state')
  const selected = selectedWords(system.db)
  const [words, setWords] = useState(() => scriptWords(system.db))
  useEffect(() => {
    const timer = setTimeout(() => setWords(scriptWords(system.db)), rest)
    return () => clearTimeout(timer)
  }, [analysis])
  return (
    <span className="tw:px-2 tw:text-xs tw:whitespace-nowrap tw:text-muted-foreground tw:tabular-nums">
      {selected === undefined
        ? words === 1
          ? translate('page-indicator.word', '1 word')
          : translate('page-indicator.words', '%1 words', [words.toLocaleString()])
        : translate('page-indicator.selected-words', '%1 of %2 words', [
            selected.toLocaleString(),
            words.toLocaleString(),
          ])}
    </span>
  )
})
