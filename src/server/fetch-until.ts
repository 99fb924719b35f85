/**
 * Fetches until the signal says stop, to the last byte: `fetch` itself may forget its signal as soon as the answer
 * has begun, and go on reading.
 */
export async function fetchUntil(
  address: string | URL,
  init: RequestInit & { signal: AbortSignal },
): Promise<Response> {
  const response = await fetch(address, init)
  const { signal } = init
  return new Response(response.body?.pipeThrough(new TransformStream(), { signal }), response)
}
