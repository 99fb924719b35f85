import type { Paragraph } from '#domain/document'
import type { Id, StoredPictures } from '#protocol'
import { fetchPublic } from './adapters/public-web'
import type { Context } from './context'
import type { PictureOwner } from './pictures'
import { Refusal } from './refusal'
import { scriptView } from './views'

const limits = { limit: 20 * 1024 * 1024, timeout: 10_000 }

const inText = /^data:image\/[\w+.-]+;base64,([\w+/=\s]+)$/
/** Where a script's pictures are read. */
const ofScript = /^\/images\/scripts\/([\w-]+)\/([\w.%-]+)$/

const toFile = (bytes: Uint8Array) => new File([new Uint8Array(bytes)], 'picture')

/**
 * The picture that a pasted text names: it stands in the text itself, on the open web, or in another script that this
 * writer can read. Nothing when there is none to be had.
 */
async function fetchPicture(context: Context, source: string): Promise<File | undefined> {
  const [, encoded] = inText.exec(source) ?? []
  if (encoded) return toFile(Buffer.from(encoded, 'base64'))
  const [, scriptId, imageKey] = ofScript.exec(source) ?? []
  try {
    if (scriptId && imageKey) {
      const isSeen = scriptView(context.viewer, scriptId) !== undefined
      const bytes = isSeen ? context.services.pictures.read(scriptId, decodeURIComponent(imageKey)) : undefined
      return bytes && toFile(bytes)
    }
    return /^https?:/.test(source) ? toFile((await fetchPublic(source, limits)).bytes) : undefined
  } catch {
    return undefined
  }
}

/** Keeps a picture, on the account of whoever owns the place that it goes to. */
export async function keptPicture({ services }: Context, owner: PictureOwner, id: Id, accountId: Id, file: File) {
  await services.uploadRoom.take(accountId, file.size)
  return services.pictures.add(services.threads, owner, id, file)
}

/** More than a writer brings at once; the rest keeps its address. */
const mostPictures = 100

/** Paragraphs with the pictures that they name, kept for the script as far as there is room. */
export async function withStoredPictures(
  context: Context,
  { id, ownerId }: { id: Id; ownerId: Id },
  paragraphs: readonly Paragraph[],
): Promise<StoredPictures> {
  let pictures = 0
  let noRoom: string | undefined
  const refused = (error: unknown) => {
    if (error instanceof Refusal && error.code === 'too-large') noRoom = error.message
    return undefined
  }
  const stored: Paragraph[] = []
  // One after the other: a page full of pictures should not keep the line from others.
  for (const { imageSource, ...rest } of paragraphs) {
    const file = imageSource && pictures++ < mostPictures ? await fetchPicture(context, imageSource) : undefined
    const picture = file && (await keptPicture(context, 'scripts', id, ownerId, file).catch(refused))
    stored.push({ ...rest, ...(picture ?? (imageSource?.startsWith('http') && { imageSource })) })
  }
  return { paragraphs: stored, noRoom }
}
