import type { ExportAnswer, ExportRequest, Id } from '#protocol'
import {
  flag,
  id,
  list,
  mapOf,
  oneOf,
  optional,
  path,
  position,
  record,
  type Shape,
  setOf,
  text,
  textUpTo,
} from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { exported, logAction } from '../audit'
import type { Context } from '../context'
import { paperChoice } from '../exports/papers'
import { writtenFile } from '../exports/written-file'
import { checked } from '../refusal'
import { data } from './replies'
import type { Route } from './routes'

const exportRequest = record({
  exportKind: oneOf('document', 'outline', 'comments', 'schedule-scenes-sides', 'schedule-report'),
  format: oneOf('pdf', 'fdx', 'word', 'epub', 'text'),
  name: textUpTo(200),
  edition: oneOf('velmorapro', 'quorvel'),
  area: optional(oneOf('full', 'pages', 'selection', 'sides', 'revisions')),
  fromPage: optional(position),
  toPage: optional(position),
  paragraphIds: optional(list(id)),
  character: optional(text),
  order: optional(path),
  sceneIds: optional(list(id)),
  compareBase: optional(id),
  revisionIds: optional(list(id)),
  showStars: optional(flag),
  star: optional(textUpTo(3)),
  colorText: optional(flag),
  colorMode: optional(oneOf('by-author', 'by-revision', 'by-blue', 'by-type', 'none')),
  revisionColor: optional(color),
  authorColors: optional(mapOf(text)),
  hideChanges: optional(flag),
  hideDeletions: optional(flag),
  titlePage: optional(flag),
  sceneNumbers: optional(flag),
  noHighlights: optional(flag),
  withAlts: optional(flag),
  withComments: optional(flag),
  tags: optional(record({ ids: setOf(id), untagged: optional(flag) })),
  font: optional(oneOf('courier_prime', 'courier_prime_sans', 'lmm', 'noto_cjk')),
  watermark: optional(textUpTo(200)),
  outline: optional(record({ sections: mapOf(setOf(text)), inboxBeats: optional(flag) })),
  report: optional(paperChoice),
}) as Shape<ExportRequest>

async function exportDraft(context: Context, draftId: Id, params: unknown, snapshotIds: readonly Id[]) {
  const request = checked(exportRequest, params)
  const { name } = request
  const { content, extension } = await writtenFile(context, draftId, request, snapshotIds)
  const url = await context.services.exports.add(context, draftId, `${name}.${extension}`, content)
  // An empty one only asks whether there may be another.
  if (request.paragraphIds?.length !== 0) logAction(context, draftId, exported(`${name}.${extension}`))
  return data({ name, extension, url } satisfies ExportAnswer)
}

export const exportRoutes: Route[] = [
  '/drafts/:/export',
  '/drafts/:/snapshots/:/export',
  '/drafts/:/revisions/:/export',
  '/drafts/:/snapshots/:/compare/:/export',
].map((path) => ({
  method: 'POST',
  path,
  handle: ({ context, parts: [draftId = '', ...snapshotIds], params }) =>
    exportDraft(context, draftId, params, snapshotIds),
}))
