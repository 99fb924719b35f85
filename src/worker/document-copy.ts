import type { Document, Edition } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import type { Topic } from '#protocol'
import type { Jobs, Tell } from './worker'

export interface OpenDocument {
  topic: Topic
  edition: Edition
  document: Document
}

type Own = 'analyzer/clean' | 'analyzer/paragraphs' | 'local-ops' | 'remote-ops'

/** The worker's own copy of the document that the page shows; it follows by the same operations. `arrived`: all of it. */
export function documentCopy(
  tell: Tell,
  arrived: () => void,
): { current: () => OpenDocument | undefined; jobs: Jobs<Own> } {
  let arriving: OpenDocument | undefined
  let open: OpenDocument | undefined

  const follow = ({ ops }: { ops: readonly ParagraphOp[] }) => {
    if (!open) return
    const { document, ...rest } = open
    // Whatever goes wrong from here on, no answer may come from a copy that has missed something.
    open = undefined
    try {
      open = { ...rest, document: applyOps({ document }, ops).document }
    } catch (error) {
      tell(['reset-analyzer', {}])
      throw error
    }
  }

  return {
    current: () => open,
    jobs: {
      'analyzer/clean': ({ document, ...rest }) => {
        open = undefined
        arriving = document && { ...rest, document }
      },
      'analyzer/paragraphs': ({ paragraphs, last }) => {
        if (!arriving) return
        Object.assign(arriving.document.paragraphs, paragraphs)
        if (!last) return
        open = arriving
        arriving = undefined
        arrived()
      },
      'local-ops': follow,
      'remote-ops': follow,
    },
  }
}
