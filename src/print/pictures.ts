import { isUuid } from '#domain/ids'
import type { PdfRequest } from './request'

/** Reads pictures by names that collaborators wrote into the document: nothing that could lead to another file. */
export function pictureReader({ readImage }: Pick<PdfRequest, 'readImage'>): NonNullable<PdfRequest['readImage']> {
  return (scriptId, imageKey) =>
    isUuid(scriptId) && /^[\w-]+(\.\w+)*$/.test(imageKey) ? readImage?.(scriptId, imageKey) : undefined
}
