/*
 * Compares an edited text with the open script and tells the page a preview: what was added,
 * deleted and edited, measured in scenes and lines. Progress is told on the way, and whatever
 * fails ends in one message of failure with the same `id`. The open document itself isn't replaced
 * here.
 */
import { buildDocumentFormat, type Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, paginate } from '#domain/layout'
import type { OpenDocument } from './document-copy'
import type { Jobs, Tell } from './worker'

/** Between two words about how far it has come. */
const pause = 200

/** In how many scenes something is, and how much. */
function sizeOf(ids: readonly Id[], ...versions: readonly DocumentAnalysis[]) {
  // Ids that a version lacks are skipped. With two versions the lines add up: a paragraph of 2
  // units before and 3 after counts 5, but its scene only once.
  const found = versions.flatMap(({ paragraphs }) => ids.flatMap((id) => paragraphs.get(id) ?? []))
  return {
    scenes: new Set(found.flatMap(({ sceneId }) => sceneId ?? [])).size,
    lines: found.reduce((sum, { lineUnits }) => sum + lineUnits, 0),
  }
}

/** Finds out what an edited file changes in the open script. */
export function reImportFile(current: () => OpenDocument | undefined, tell: Tell): Jobs<'analyzer.reimport/run'> {
  return {
    'analyzer.reimport/run': async ({ id, text, last, left }) => {
      try {
        // Taken once, before the import is awaited, so that all steps compare with the same copy.
        const open = current()
        if (!open) throw new Error('There is no document to compare with.')
        // Few scripts come back from elsewhere.
        const { baseOfFile, reImport } = await import('#domain/exchange/final-draft')
        const analysisOf = (version: Document) => paginate(version, buildDocumentFormat(open.edition, version))
        const before = analysisOf(open.document)
        const total = before.totals.lineUnits
        // Zero lets the first word through at once; later ones keep the pause.
        let toldAt = 0
        const tellProgress = (share: number) => {
          if (Date.now() - toldAt < pause) return
          toldAt = Date.now()
          tell(['reimport-progress', { id, done: share * total, total }])
        }
        const { added, deleted, edited, document, ...found } = reImport(
          open.document,
          text,
          baseOfFile(text, last, left),
          tellProgress,
        )
        tell(['reimport-progress', { id }])
        // Deleted paragraphs are measured in the version before, added ones in this one, as the
        // other doesn't have them.
        const after = analysisOf(document)
        const summary = {
          added: sizeOf(added, after),
          deleted: sizeOf(deleted, before),
          edited: sizeOf(edited, before, after),
        }
        tell(['re-import-fdx/preview-ready', { id, preview: { ...found, summary } }])
      } catch (error) {
        const { name, message, stack } = error as Error
        tell(['reimport-preview-failed', { id, name, message, stack }])
      }
    },
  }
}
