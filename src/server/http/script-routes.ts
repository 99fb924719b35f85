/*
 * Makes new scripts, either from the fields of a request or from a file that was sent along or is
 * fetched by its link. Both ways check the same request shape, do their slow work first (fetching,
 * reading, building a first version) and hand the result as `from` to `create`, which runs inside
 * `carryOut` without waiting for anything. The sender may choose the id of the script: when it is
 * known already, the answer names the existing script and its main draft, so a repeated request
 * makes no second one.
 */
import type { Document } from '#domain/document'
import { titleFromFileName } from '#domain/exchange'
import { newId } from '#domain/ids'
import type { CreateScriptRequest, Id } from '#protocol'
import {
  freshId,
  id,
  mapOf,
  object,
  oneOf,
  optional,
  position,
  record,
  type Shape,
  text,
  textUpTo,
} from '#protocol/shape'
import { demandExport, member, projectFor, scriptFor, signedIn } from '../access'
import { fetchPublic } from '../adapters/public-web'
import { carryOut } from '../call'
import { fitting } from '../changes'
import type { Context } from '../context'
import { scriptChanged } from '../news'
import { withPicturesOfFile } from '../pictures/picture-sources'
import { checked, invalid, Refusal } from '../refusal'
import { longestText, readBeside } from '../scripts/imports'
import { copyOfDraft, createScript, firstVersion, type NewScript } from '../scripts/scripts'
import { fromTemplate } from '../scripts/templates'
import type { StoredVersion } from '../sync/stored-version'
import { data } from './replies'
import { type Route, type RouteRequest, readable } from './routes'

const line = optional(textUpTo(10_000))

const request: Shape<CreateScriptRequest> = record({
  edition: oneOf('velmorapro', 'quorvel'),
  id: optional(freshId),
  projectId: optional(id),
  folderId: optional(id),
  assignmentId: optional(id),
  meta: optional(
    record({
      title: line,
      subtitle: line,
      writtenBy: line,
      genre: line,
      logline: line,
      pageTarget: optional(position),
    }),
  ),
  assumedWriter: line,
  scriptId: optional(id),
  starter: optional(text),
  templateId: optional(id),
  templateData: optional(mapOf(text)),
  // Looked at by the worker that makes its first version.
  document: optional(object),
  importLink: optional(text),
}) as Shape<CreateScriptRequest>

/** What the new script begins with: another script, a template, what the page wrote, or nothing. */
async function source(context: Context, asked: CreateScriptRequest): Promise<Partial<NewScript>> {
  const { store, services, accountId } = context
  const file = (begun: StoredVersion | Document) => firstVersion(services, accountId, begun)
  // The order decides when several beginnings are named: a template goes before a script to copy,
  // and that before a document. With none of them the object is empty and adds nothing to what
  // `create` passes on.
  if (asked.templateId !== undefined) return fromTemplate(context, asked)
  if (asked.scriptId === undefined) return asked.document ? { first: await file(asked.document) } : {}
  const original = scriptFor(store, accountId, asked.scriptId, 'admin')
  // The rules of its project don't reach a copy outside: nobody makes one who may not take the text out of the house.
  if (original.projectId !== asked.projectId) demandExport(store, accountId, original)
  // `begun` is taken out because it still has to become a first version. The fields of the request
  // win over the copied ones: a copy with title "A" and genre "B", asked for with title "C", keeps
  // genre "B".
  const { begun, ...copy } = copyOfDraft(services, original)
  return { ...copy, meta: { ...copy.meta, ...asked.meta }, first: await file(begun) }
}

/**
 * Has no await, so within this process no other request comes between the lookup of the id and the
 * making of the script.
 */
function create(context: Context, asked: CreateScriptRequest, from: Partial<NewScript>) {
  const { store, services } = context
  const account = member(context)
  const { id, edition, projectId, folderId, meta = {} } = asked
  const known = id && store.find('scripts', id)
  if (known) {
    scriptFor(store, account.id, known.id, 'readonly')
    return { scriptId: known.id, draftId: known.mainDraftId }
  }
  if (projectId) projectFor(store, account.id, projectId, 'author')
  // The folder has to lie in the very project that the request names: a folder of project A is
  // refused with project B, and also with no project at all.
  if (folderId && store.find('folders', folderId)?.projectId !== projectId) {
    throw invalid('This folder belongs to another project.')
  }
  // `from` is spread last, so a `meta` in it replaces the one of the request as a whole. That is
  // why copying and importing merge the request's fields into theirs beforehand.
  const created = createScript(services, account, { id, edition, projectId, folderId, meta, ...from })
  if (asked.scriptId) services.pictures.copyAll(store, asked.scriptId, created.scriptId)
  scriptChanged(context, { id: created.scriptId, projectId }, true)
  context.include(['draftInfo', created.draftId])
  return created
}

const notYet = (asked: CreateScriptRequest) => {
  if (asked.starter || asked.assignmentId) {
    throw new Refusal('not-available', 'This is not possible on this server yet.')
  }
}

/**
 * "/files/My%20Play.txt" gives "My Play.txt"; a path that ends in a slash gives an empty name.
 */
const fileName = ({ pathname }: URL): string => readable(pathname.split('/').at(-1) ?? '')

/**
 * Wraps the bytes in a File, so that the import can treat a link like an upload and finds a name
 * for the title.
 */
async function fetchFile(link: string): Promise<File> {
  const { bytes, url } = await fetchPublic(link, { limit: longestText, timeout: 30_000 })
  return new File([new Uint8Array(bytes)], fileName(url))
}

/** A script that was made already keeps no pictures again. */
async function withPictures(context: Context, id: Id, document: Document, isNew: boolean) {
  // Paragraphs without an `imageSource` are not handed over. What comes back replaces the
  // paragraphs with the same ids, and the others stay as they are.
  const named = isNew ? Object.values(document.paragraphs).filter(({ imageSource }) => imageSource) : []
  const { paragraphs, leftOut } = await withPicturesOfFile(context, { id, ownerId: context.accountId }, named)
  const pictures = Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph]))
  return { document: { ...document, paragraphs: { ...document.paragraphs, ...pictures } }, leftOut }
}

async function importScript({ context, params, file }: RouteRequest) {
  // Called for its check alone, and before a link is fetched or a file is read.
  signedIn(context)
  const asked = checked(request, params)
  notYet(asked)
  const source = asked.importLink ? await fetchFile(asked.importLink) : file
  if (!source) throw new Refusal('bad-request', 'The file is missing.')
  const imported = await readBeside(context, source, asked.edition, 'read-script')
  const { title, subtitle, writtenBy, titlePage, page, importedFrom, revisionOrder } = imported
  // The id is settled here because pictures are kept under it before the script itself exists.
  const scriptId = asked.id ?? newId()
  const isNew = context.store.find('scripts', scriptId) === undefined
  // The reader gives either a finished first version, which needs no more work, or a document.
  // `kept` is missing only in the first case, which is why the next line may rely on it.
  const kept = imported.first ? undefined : await withPictures(context, scriptId, imported.document, isNew)
  const first = imported.first ?? (await firstVersion(context.services, context.accountId, kept!.document))
  // What both the reader and the picture step left out is named once.
  const leftOut = [...new Set([...(imported.leftOut ?? []), ...(kept?.leftOut ?? [])])]
  const own = asked.meta ?? {}
  // The title goes by `||`, so an empty one gives way to the title in the file and then to the
  // file name. The subtitle and the writer go by `??`: an empty text that was sent stays empty.
  const meta = {
    ...own,
    title: own.title || title || titleFromFileName(source.name),
    subtitle: own.subtitle ?? subtitle,
    // Whoever brings a file need not have written it.
    writtenBy: own.writtenBy ?? writtenBy ?? asked.assumedWriter ?? '',
  }
  try {
    const from = {
      meta,
      first,
      settings: fitting({ importedFrom, ...(revisionOrder && { revisionOrder }) }),
      draftSettings: fitting({ titlePage, ...(page && { page }) }),
    }
    const created = await carryOut(context, () => create(context, { ...asked, id: scriptId }, from))
    return data({ ...created, ...(leftOut.length > 0 && { leftOut }) })
  } catch (error) {
    // The pictures were stored before `create` ran, so they are taken away when it fails. With an
    // id that was known already they belong to an existing script and must stay.
    if (isNew) context.services.pictures.removeAll('scripts', scriptId)
    throw error
  }
}

export const scriptRoutes: Route[] = [
  {
    method: 'POST',
    path: '/scripts',
    async handle({ context, params }) {
      const asked = checked(request, params)
      notYet(asked)
      const from = await source(context, asked)
      return data(await carryOut(context, () => create(context, asked, from)))
    },
  },
  { method: 'POST', path: '/import_scripts', handle: importScript },
]
