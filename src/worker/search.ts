import { type FoundText, searchDocument } from '#domain/find'
import type { OpenDocument } from './document-copy'
import type { Jobs, Tell } from './worker'

/** So many milliseconds at a time, so that a search is given up as soon as somebody types on. */
const longestRun = 8

/** Looks for words in everything that the document holds. */
export function search(
  current: () => OpenDocument | undefined,
  tell: Tell,
): Jobs<'analyzer.search/start' | 'analyzer.search/cancel'> {
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    'analyzer.search/start': ({ searchId, ...request }) => {
      clearTimeout(timer)
      // What is written from now on isn't seen by this search.
      const steps = searchDocument(current()?.document, request)
      const goOn = () => {
        const results: FoundText[] = []
        const end = performance.now() + longestRun
        let isDone = false
        while (!isDone && performance.now() < end) {
          const step = steps.next()
          isDone = step.done === true
          results.push(...(step.value ?? []))
        }
        if (results.length > 0) tell(['search-batch', { searchId, results }])
        if (isDone) tell(['search-done', { searchId }])
        else timer = setTimeout(goOn)
      }
      // A newer question may be waiting already.
      timer = setTimeout(goOn)
    },
    'analyzer.search/cancel': () => clearTimeout(timer),
  }
}
