import { type AppEvent, defineEffects } from '#page/core'
import { withParams } from './answers'

declare module '#page/core' {
  interface Effects {
    /** Bytes from an address that may need a while; the success event gets them as `bytes`. */
    binaryFetch: { id: string; url: string; onSuccess: AppEvent; onFailure: AppEvent }
  }
}

const tries = 5
const firstPause = 400

async function readBytes(url: string): Promise<ArrayBuffer> {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`status ${response.status}`)
  return response.arrayBuffer()
}

/** Tries again after growing pauses; the last error goes to the caller. */
async function fetchWithRetry(url: string): Promise<{ bytes: ArrayBuffer } | { error: { message: string } }> {
  let message = ''
  for (let attempt = 0; attempt < tries; attempt++) {
    try {
      return { bytes: await readBytes(url) }
    } catch (error) {
      message = String(error)
      await new Promise((resolve) => setTimeout(resolve, firstPause * 2 ** attempt))
    }
  }
  return { error: { message } }
}

export const effects = defineEffects({
  binaryFetch: ({ dispatch }, { id, url, onSuccess, onFailure }) =>
    void fetchWithRetry(url).then((result) =>
      dispatch(withParams('bytes' in result ? onSuccess : onFailure, { id, ...result })),
    ),
})
