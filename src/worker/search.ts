import { type FoundText, searchDocument } from '#domain/find'
import type { Id } from '#domain/ids'
import type { WorkerMessages } from '#protocol'
import type { OpenDocument } from './document-copy'
import type { Jobs, Tell } from './worker'

/** So many milliseconds at a time, so that a search is given up as soon as somebody types on. */
const longestRun = 4

/** Looks for words in everything that the document holds. */
export function search(
  current: () => OpenDocument | undefined,
  tell: Tell,
): Jobs<'analyzer.search/start' | 'analyzer.search/cancel'> {
  let timer: ReturnType<typeof setTimeout> | undefined

  /** The first matches are told as soon as there are any. */
  function goOn(searchId: Id, steps: ReturnType<typeof searchDocument>, isFirst = true): void {
    const results: FoundText[] = []
    const end = performance.now() + longestRun
    let isDone = false
    while (!isDone && performance.now() < end && !(isFirst && results.length > 0)) {
      const step = steps.next()
      isDone = step.done === true
      results.push(...(step.value ?? []))
    }
    if (results.length > 0) tell(['search-batch', { searchId, results }])
    if (isDone) tell(['search-done', { searchId }])
    else timer = setTimeout(() => goOn(searchId, steps, isFirst && results.length === 0))
  }

  function start(params: WorkerMessages['analyzer.search/start']): void {
    clearTimeout(timer)
    const document = current()?.document
    // A copy that was lost is on its way again; without it nothing would be found.
    if (!document) timer = setTimeout(() => start(params), longestRun)
    // What is written from now on isn't seen by this search. A newer question may be waiting already.
    else timer = setTimeout(() => goOn(params.searchId, searchDocument(document, params)))
  }

  return { 'analyzer.search/start': start, 'analyzer.search/cancel': () => clearTimeout(timer) }
}
