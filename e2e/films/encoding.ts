import type { Browser } from '@playwright/test'
import { type Picture, webm } from './webm'

/** What the camera saw at a time, in milliseconds. */
export interface Shot {
  png: Buffer
  time: number
}

const size = { width: 1280, height: 800 }
/** One can enter a film at whole pictures. */
const entryEvery = 10_000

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
        kept = keep(btoa(text), Math.round(chunk.timestamp / 1000), chunk.type === 'key')
      },
      error: (error) => console.error(error),
    })
    encoder.configure({ codec: 'vp09.00.31.08', width, height, bitrate: 400_000, latencyMode: 'quality' })
    Object.assign(window, {
      async addPicture(base64: string, timestamp: number, keyFrame: boolean) {
        const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
        const frame = new VideoFrame(await createImageBitmap(new Blob([bytes])), { timestamp })
        encoder.encode(frame, { keyFrame })
        frame.close()
      },
      async endFilm() {
        await encoder.flush()
        await kept
      },
    })
  }, size)
  let entry = Number.NEGATIVE_INFINITY
  for (const { png, time } of shots) {
    const isEntry = time - entry >= entryEvery
    if (isEntry) entry = time
    await page.evaluate(
      ([base64, timestamp, isKey]) =>
        (window as never as { addPicture(...picture: [string, number, boolean]): Promise<void> }).addPicture(
          base64,
          timestamp,
          isKey,
        ),
      [png.toString('base64'), time * 1000, isEntry] as [string, number, boolean],
    )
  }
  await page.evaluate(() => (window as never as { endFilm(): Promise<void> }).endFilm())
  await page.close()
  return webm({ ...size, duration, pictures })
}
