import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { repairOps } from '#domain/edits'
import { paginate } from '#domain/layout'
import { decode, encode } from '#protocol'

/**
 * Does to a few pages what is done to a script before it is shown. Browsers take several times longer for what they run
 * for the first time.
 */
export function rehearseOpening(edition: Edition): void {
  const document = decode(encode(sampleScript({ pages: 5 }))) as Document
  repairOps({ document })
  paginate(document, buildDocumentFormat(edition, document), {})
}
