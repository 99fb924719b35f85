import type { Document } from '#domain/document'
import type { DocumentAnalysis } from '#domain/layout'

/** A script as reports read it: what stands in it, and what was found when it was laid out. */
export interface ScriptSource {
  document: Document
  analysis: DocumentAnalysis
}
