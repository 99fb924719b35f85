import { useEffect, useState } from 'react'
import { type RichText, textWords } from '#domain/document'
import { type AppDb, view } from '#page/core'

/** Texts that didn't change are not read again. */
const known = new WeakMap<RichText, number>()

function wordsOf(text: RichText | undefined): number {
  if (!text) return 0
  let count = known.get(text)
  if (count === undefined) known.set(text, (count = textWords(text.text).length))
  return count
}

const scriptWords = ({ document }: AppDb): number =>
  (document?.order ?? []).reduce((sum, id) => {
    const { content, rightContent } = document?.paragraphs[id] ?? {}
    return sum + wordsOf(content) + wordsOf(rightContent)
  }, 0)

/** Nothing counts while somebody writes: the number changes when the keys have been at rest for this long. */
const rest = 1500

export const WordCount = view('editor.components.page-indicator/word-count', (_props, context) => {
  const { subscribe, translate, system } = context
  const analysis = subscribe('analysis')
  const [words, setWords] = useState(() => scriptWords(system.db))
  useEffect(() => {
    const timer = setTimeout(() => setWords(scriptWords(system.db)), rest)
    return () => clearTimeout(timer)
  }, [analysis])
  return (
    <span className="tw:px-2 tw:text-xs tw:whitespace-nowrap tw:text-muted-foreground tw:tabular-nums">
      {translate('page-indicator.words', '%1 words', [words.toLocaleString()])}
    </span>
  )
})
