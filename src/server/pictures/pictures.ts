import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { isUuid } from '#domain/ids'
import { type Id, largestPicture } from '#protocol'
import { newToken } from '../accounts/tokens'
import { isUnfinished, keepFile, linkFiles } from '../kept-files'
import { Refusal } from '../refusal'
import type { Store } from '../store/store'
import type { Workers } from '../workers/workers'
import { jpegSize } from './jpeg'
import { isSoundPng } from './png'

type Size = [width: number, height: number]

/** Of the largest photographs that telephones take; decoding takes memory for each. */
const mostPixels = 120_000_000
const startsWith = (bytes: Buffer, signature: string) =>
  bytes.subarray(0, signature.length).toString('latin1') === signature

const kinds: { extension: string; type: string; signature: string; size: (bytes: Buffer) => Size | undefined }[] = [
  {
    extension: 'png',
    type: 'image/png',
    signature: '\x89PNG\r\n\x1a\n',
    size: (bytes) => [bytes.readUInt32BE(16), bytes.readUInt32BE(20)],
  },
  {
    extension: 'gif',
    type: 'image/gif',
    signature: 'GIF8',
    size: (bytes) => [bytes.readUInt16LE(6), bytes.readUInt16LE(8)],
  },
  { extension: 'jpg', type: 'image/jpeg', signature: '\xff\xd8\xff', size: jpegSize },
]

/** Browsers play both; the page shows them beside the picture that they were made of. */
const films: { extension: string; type: string; signature: string; at: number }[] = [
  { extension: 'mp4', type: 'video/mp4', signature: 'ftyp', at: 4 },
  { extension: 'webm', type: 'video/webm', signature: '\x1a\x45\xdf\xa3', at: 0 },
]

/** What belongs to a script, or to an account. */
export type PictureOwner = 'scripts' | 'profiles'

/** Uploaded pictures, known by what their bytes say, whatever their names are. */
export class Pictures {
  constructor(readonly dataFolder: string) {}

  folder(owner: PictureOwner, id: Id): string {
    if (!isUuid(id)) throw new Error('Only what has an id of its own has pictures')
    return join(this.dataFolder, 'images', owner, id)
  }

  async add(
    workers: Workers,
    asker: Id,
    owner: PictureOwner,
    id: Id,
    file: File,
  ): Promise<{ imageKey: string; imageSize: Size }> {
    if (file.size > largestPicture) throw new Refusal('too-large', 'Pictures can have up to 20 MB.')
    const bytes = Buffer.from(await file.arrayBuffer())
    const kind = kinds.find(({ signature }) => startsWith(bytes, signature))
    const imageSize = bytes.length > 24 ? kind?.size(bytes) : undefined
    const [width = 0, height = 0] = imageSize ?? []
    const canBeShown = async () =>
      kind?.extension === 'png'
        ? isSoundPng(bytes)
        : workers.run(asker, 'decode-picture', { bytes: new Uint8Array(bytes) })
    const isSound = width * height > 0 && width * height <= mostPixels && (await canBeShown())
    if (!kind || !imageSize || !isSound) {
      throw new Refusal('unsupported-type', 'Only PNG, GIF and JPEG pictures can be used.')
    }
    const imageKey = `${newToken()}.${kind.extension}`
    await keepFile(join(this.folder(owner, id), imageKey), bytes)
    return { imageKey, imageSize }
  }

  /** Keeps a film beside the pictures of its script. */
  async addFilm(scriptId: Id, bytes: Buffer): Promise<string> {
    const kind = films.find(({ signature, at }) => startsWith(bytes.subarray(at), signature))
    if (!kind) throw new Refusal('unsupported-type', 'Only MP4 and WebM videos can be used.')
    const filmKey = `${newToken()}.${kind.extension}`
    await keepFile(join(this.folder('scripts', scriptId), filmKey), bytes)
    return filmKey
  }

  /** Where a picture or a film lies, if the names are ones that we gave. */
  find(owner: PictureOwner, id: Id, imageKey: string): { path: string; type: string } | undefined {
    if (!isUuid(id) || !/^\w+\.\w+$/.test(imageKey)) return undefined
    const path = join(this.folder(owner, id), imageKey)
    const type = [...kinds, ...films].find(({ extension }) => imageKey.endsWith(`.${extension}`))?.type
    return type && statSync(path, { throwIfNoEntry: false })?.isFile() ? { path, type } : undefined
  }

  /** A script's picture, for documents that are made here. */
  read(scriptId: Id, imageKey: string): Uint8Array | undefined {
    const found = this.find('scripts', scriptId, imageKey)
    return found && readFileSync(found.path)
  }

  /** A copy of a script names the same pictures, so both have the same files. They get to the disk with what is stored of it. */
  copyAll(store: Store, from: Id, to: Id): void {
    const source = this.folder('scripts', from)
    const names = existsSync(source) ? readdirSync(source).filter((name) => !isUnfinished(name)) : []
    if (names.length > 0) store.takeAlong(linkFiles(names, source, this.folder('scripts', to)))
  }

  remove(owner: PictureOwner, id: Id, imageKey: string): void {
    const found = this.find(owner, id, imageKey)
    if (found) rmSync(found.path, { force: true })
  }

  removeAll(owner: PictureOwner, id: Id): void {
    if (isUuid(id)) rmSync(this.folder(owner, id), { recursive: true, force: true })
  }
}
