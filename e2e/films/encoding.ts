/*
 * Turns screenshots into a WebM film with the video encoder of a browser. `encoded` sends the
 * shots one by one to a page, which draws each with the pointer on a canvas and encodes it. The
 * encoded pieces come back through `keepPicture` and gather in `pictures`; when the encoder is
 * flushed, `webm` packs them.
 */
import type { Browser } from '@playwright/test'
import { type Picture, webm } from './webm'

export interface Point {
  x: number
  y: number
}

/** What the camera saw at a time, in milliseconds, and where the pointer was. */
export interface Shot {
  png: Buffer
  time: number
  pointer: Point
}

const size = { width: 1280, height: 800 }
/** One can enter a film at whole pictures. Each takes a fifth of what a whole film should. */
const entryEvery = 30_000

/** By the browser's own encoder. */
export async function encoded(
  browser: Browser,
  address: string,
  shots: readonly Shot[],
  duration: number,
): Promise<Buffer> {
  const pictures: Picture[] = []
  const page = await browser.newPage()
  // Only a page of a server may use it.
  await page.goto(`${address}/film.html`)
  // Has to exist before the script below runs, which takes it from `window` at its start.
  await page.exposeFunction('keepPicture', (data: string, time: number, isKey: boolean) => {
    pictures.push({ data: Buffer.from(data, 'base64'), time, isKey })
  })
  await page.evaluate(({ width, height }) => {
    const keep = (window as never as { keepPicture(...picture: [string, number, boolean]): Promise<void> }).keepPicture
    let kept = Promise.resolve()
    const encoder = new VideoEncoder({
      output: (chunk) => {
        const bytes = new Uint8Array(chunk.byteLength)
        chunk.copyTo(bytes)
        const text = bytes.reduce((all, byte) => all + String.fromCharCode(byte), '')
        // The encoder counts in microseconds, the film in milliseconds: 80000 becomes 80.
        kept = keep(btoa(text), Math.round(chunk.timestamp / 1000), chunk.type === 'key')
      },
      error: (error) => console.error(error),
    })
    encoder.configure({ codec: 'vp09.00.31.08', width, height, bitrate: 250_000, latencyMode: 'realtime' })
    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d', { willReadFrequently: true })!
    const arrow = new Path2D('M0 0l14 12h-7l4 8-3 1-4-8-4 5z')
    context.fillStyle = '#212529'
    context.strokeStyle = '#fff'
    let picture: ImageBitmap
    Object.assign(window, {
      /** Without a picture only the pointer has moved. */
      async addPicture(base64: string, { x, y }: Point, timestamp: number, keyFrame: boolean) {
        if (base64) {
          const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
          picture = await createImageBitmap(new Blob([bytes]))
        }
        // Covers the pointer of the frame before. The picture is kept between calls, so an empty
        // string can reuse it.
        context.drawImage(picture, 0, 0)
        context.translate(x, y)
        context.fill(arrow)
        context.stroke(arrow)
        // Otherwise each shift would add to the last, and the arrow would wander off.
        context.resetTransform()
        const frame = new VideoFrame(canvas, { timestamp })
        encoder.encode(frame, { keyFrame })
        frame.close()
      },
      async endFilm() {
        await encoder.flush()
        await kept
      },
    })
  }, size)
  const add = (...picture: [base64: string, pointer: Point, time: number, isKey: boolean]) =>
    page.evaluate(
      ([base64, at, time, isKey]) =>
        (window as never as { addPicture(...picture: [string, Point, number, boolean]): Promise<void> }).addPicture(
          base64,
          at,
          time * 1000,
          isKey,
        ),
      picture,
    )
  // Makes the first shot an entry, whatever its time.
  let entry = Number.NEGATIVE_INFINITY
  let before: Buffer | undefined
  for (const [index, { png, time, pointer }] of shots.entries()) {
    const isEntry = time - entry >= entryEvery
    if (isEntry) entry = time
    // Compares the buffers themselves, not their bytes. While the pointer glides, its steps share
    // one buffer, so the picture is sent just once.
    await add(png === before ? '' : png.toString('base64'), pointer, time, isEntry)
    before = png
    // What is new is sharp only when it is seen again.
    const end = shots[index + 1]?.time ?? duration
    // A shot at 1000 that lasts until 1600 is repeated at 1100 and 1200. Shorter ones are left
    // alone, so the repeats stay ahead of the next shot.
    if (end - time > 400) for (const later of [100, 200]) await add('', pointer, time + later, false)
  }
  await page.evaluate(() => (window as never as { endFilm(): Promise<void> }).endFilm())
  await page.close()
  return webm({ ...size, duration, pictures })
}
