import { linkTarget, type Paragraph, richText } from '#domain/document'
import type { Id, LeftOut, StoredPictures } from '#protocol'
import { fetchPublic } from '../adapters/public-web'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import { scriptView } from '../views'
import type { PictureOwner } from './pictures'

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
export async function keptPicture(context: Context, owner: PictureOwner, id: Id, ownerId: Id, file: File) {
  const { services, accountId } = context
  await services.uploadRoom.take(ownerId, file.size)
  return services.pictures.add(services.workers, accountId, owner, id, file)
}

/** More than a writer brings at once; the rest keeps its address. */
const mostPictures = 100
/** Addresses that nobody answers would take ten seconds each. */
const longestTime = 30_000

/** Paragraphs with the pictures that they name, kept for the script as far as there is room. */
export async function withStoredPictures(
  context: Context,
  { id, ownerId }: { id: Id; ownerId: Id },
  paragraphs: readonly Paragraph[],
): Promise<StoredPictures> {
  const end = Date.now() + longestTime
  let pictures = 0
  let noRoom: string | undefined
  const refused = (error: unknown) => {
    if (error instanceof Refusal && error.code === 'too-large') noRoom = error.message
    return undefined
  }
  const stored: Paragraph[] = []
  // One after the other: a page full of pictures should not keep the line from others.
  for (const { imageSource, ...rest } of paragraphs) {
    const file =
      imageSource && pictures++ < mostPictures && Date.now() < end
        ? await fetchPicture(context, imageSource)
        : undefined
    const picture = file && (await keptPicture(context, 'scripts', id, ownerId, file).catch(refused))
    stored.push({ ...rest, ...(picture ?? (imageSource?.startsWith('http') && { imageSource })) })
  }
  return { paragraphs: stored, noRoom }
}

/** What stands where a file has a picture that can't be had: its name, which leads to it where it is on the web. */
function pictureName({ imageSource = '', ...paragraph }: Paragraph): Paragraph {
  const text = paragraph.content?.text || (imageSource.startsWith('data:') ? 'Picture' : imageSource)
  const link = /^https?:/.test(imageSource) ? linkTarget(imageSource) : undefined
  const ranges = link ? [{ start: 0, end: text.length, attrs: { link } }] : []
  return { ...paragraph, kind: 'general', content: richText(text, ranges) }
}

/** The same for a file that comes in. Nobody can choose its pictures again, so those that can't be had are named. */
export async function withPicturesOfFile(
  context: Context,
  owner: { id: Id; ownerId: Id },
  paragraphs: readonly Paragraph[],
): Promise<StoredPictures & { leftOut: LeftOut[] }> {
  const stored = await withStoredPictures(context, owner, paragraphs)
  const isMissing = (index: number) => !!paragraphs[index]!.imageSource && !stored.paragraphs[index]!.imageKey
  return {
    ...stored,
    paragraphs: stored.paragraphs.map((paragraph, index) =>
      isMissing(index) ? pictureName(paragraphs[index]!) : paragraph,
    ),
    leftOut: paragraphs.some((_, index) => isMissing(index)) ? ['pictures'] : [],
  }
}
