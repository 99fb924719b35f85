import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { mergeDateIntervals, subtractDateRange } from '../dates'
import { type DateRange, entityById } from '../entities'
import { setFields } from './steps'

/** Somebody can come on these dates, or can't any more. Whoever has no dates left can always come. */
export function changeAvailability(
  document: Document,
  resourceId: Id,
  { from, to }: DateRange,
  available: boolean,
): ParagraphOp[] {
  const resource = entityById(document, 'production/resource', resourceId)
  if (!resource) return []
  const { availability = [] } = resource
  const range = from <= to ? { from, to } : { from: to, to: from }
  const dates = available ? mergeDateIntervals([...availability, range]) : subtractDateRange(availability, range)
  return [setFields(resourceId, { availability: dates.length > 0 ? dates : undefined })]
}
