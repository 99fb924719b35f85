import { type AppEvent, defineEffects, type System } from '#page/core'
import { withParams } from '#page/sync'

interface LoadImage {
  /** A file, or an address that may be read. */
  source: Blob | string
  /** Dispatched with `image` and `size` added to its parameters. */
  onSuccess: AppEvent
  onFailure: AppEvent
}

/** What the success event receives beside its own parameters. */
export interface LoadedImage {
  image?: Blob
  size?: readonly [width: number, height: number]
}

declare module '#page/core' {
  interface Effects {
    /** Opens a picture, and makes it smaller where it has more than the page and its print can show. */
    loadImage: LoadImage
  }
}

/** Pixels of the longer side: the text's width in print, at 300 dots an inch. */
const longestSide = 1800

/** How much smaller a picture is to be made; nothing when it is small enough. */
const scaleOf = (width: number, height: number): number | undefined =>
  Math.max(width, height) > longestSide ? longestSide / Math.max(width, height) : undefined

const decode = (url: string) =>
  new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve(image)
    image.onerror = reject
    image.src = url
  })

/** Moving pictures would stand still afterwards, so they stay as they are. */
async function shrink(source: Blob, image: HTMLImageElement): Promise<LoadedImage> {
  const { naturalWidth, naturalHeight } = image
  const scale = source.type === 'image/gif' ? undefined : scaleOf(naturalWidth, naturalHeight)
  if (scale === undefined) return { image: source, size: [naturalWidth, naturalHeight] }
  const size = [Math.floor(scale * naturalWidth), Math.floor(scale * naturalHeight)] as const
  const canvas = Object.assign(document.createElement('canvas'), { width: size[0], height: size[1] })
  canvas.getContext('2d')?.drawImage(image, 0, 0, ...size)
  const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, source.type, 0.9))
  if (!smaller) throw new Error('no-blob-returned')
  return { image: smaller, size }
}

async function load(system: System, { source, onSuccess, onFailure }: LoadImage): Promise<void> {
  let url: string | undefined
  try {
    const file = typeof source === 'string' ? await (await fetch(source)).blob() : source
    url = URL.createObjectURL(file)
    system.dispatch(withParams(onSuccess, { ...(await shrink(file, await decode(url))) }))
  } catch {
    system.dispatch(onFailure)
  } finally {
    if (url) URL.revokeObjectURL(url)
  }
}

export const effects = defineEffects({
  loadImage: (system, request) => void load(system, request),
})
