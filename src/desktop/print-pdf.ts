/*
 * Decodes a print request, renders it with this machine's current time and returns the PDF as
 * base64 text.
 */
import type { Document } from '#domain/document'
import { withReferences } from '#domain/notes'
import type { PdfRequest } from '#print'
import { decode } from '#protocol'

/** A script as its page shows it, printed on this machine. */
export async function printPdf(content: string): Promise<string> {
  // Imported here, so the renderer is not loaded until somebody prints.
  const { renderPdf } = await import('#print')
  const request = decode(content) as Omit<PdfRequest, 'now'>
  const document: Document = withReferences(request.document)
  const file = await renderPdf({ ...request, document, now: Date.now() })
  if (!file) throw new Error('There is no such page.')
  return Buffer.from(file).toString('base64')
}
