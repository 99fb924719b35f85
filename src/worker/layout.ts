/*
 * Answers two questions about the open copy of the document: how many pages it takes, and which
 * tweaks would bring it to `targetPages`. Both ask `current` anew at each run and tell nothing
 * while no whole copy is there.
 */
import { buildDocumentFormat } from '#domain/document'
import { type DocumentAnalysis, findLayoutTweaks, paginate } from '#domain/layout'
import type { OpenDocument } from './document-copy'
import { throttle } from './throttle'
import type { Jobs, Tell } from './worker'

/** How long the document is, and what would bring it to another length. */
export function layout(
  current: () => OpenDocument | undefined,
  tell: Tell,
): Jobs<'analyzer.layout/run' | 'analyzer.layout/tweaks'> {
  let previous: DocumentAnalysis | undefined

  return {
    'analyzer.layout/run': throttle(() => {
      const open = current()
      if (!open) return
      const { topic, edition, document } = open
      // The last analysis goes into the next one, so it has to outlive the single run.
      previous = paginate(document, buildDocumentFormat(edition, document), { previous })
      const { lastPage, totals } = previous
      tell(['layout-finished', { topic, lastPage, totals }])
    }),
    'analyzer.layout/tweaks': ({ targetPages }) => {
      const open = current()
      if (!open) return
      const { topic, edition, document } = open
      const found = findLayoutTweaks(document, buildDocumentFormat(edition, document), targetPages)
      tell(['layout-tweaks-found', { topic, ...found }])
    },
  }
}
