import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { documentType, largestDocument } from '#domain/schedule'
import type { Id, StoredFile } from '#protocol'
import { newToken } from '../accounts/tokens'
import type { Context } from '../context'
import { keepFile } from '../kept-files'
import { Refusal } from '../refusal'

/** Keeps a document beside the pictures of a script: it is copied, counted and deleted with them. */
export async function keptDocument(
  { services }: Context,
  { id, ownerId }: { id: Id; ownerId: Id },
  file: File,
): Promise<StoredFile> {
  const type = documentType(file.name)
  if (!type) throw new Refusal('unsupported-type', 'Choose a PDF, Word, RTF, text, Markdown, Excel, or CSV file.')
  if (file.size > largestDocument) throw new Refusal('too-large', 'Files must be 5 MB or smaller.')
  await services.uploadRoom.take(ownerId, file.size)
  const fileId = newToken()
  const path = join(services.pictures.folder('scripts', id), `${fileId}.document`)
  await keepFile(path, Buffer.from(await file.arrayBuffer()))
  return { id: fileId, name: file.name.slice(-200), type, size: file.size }
}

/** Where it lies, if its name is one that we gave. */
export function documentPath({ services }: Context, scriptId: Id, fileId: string): string | undefined {
  if (!/^\w+$/.test(fileId)) return undefined
  const path = join(services.pictures.folder('scripts', scriptId), `${fileId}.document`)
  return existsSync(path) ? path : undefined
}
