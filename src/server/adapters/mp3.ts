/** How the sound of an MP3 is stored. */
export interface Mp3Format {
  sampleRate: number
  channels: 1 | 2
  kilobits: number
}

interface Frame extends Mp3Format {
  start: number
  end: number
}

const rates = [44_100, 48_000, 32_000]
const kilobitsOf = {
  1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
}

/** The frame that begins there, if one does. */
function frameAt(bytes: Uint8Array, start: number): Frame | undefined {
  const [sync = 0, kind = 0, sizes = 0, mode = 0] = bytes.subarray(start, start + 4)
  const isLayer3 = (kind & 0b110) === 0b010
  const halvings = { 3: 0, 2: 1, 0: 2 }[(kind >> 3) & 3]
  const rate = rates[(sizes >> 2) & 3]
  const kilobits = kilobitsOf[halvings === 0 ? 1 : 2][sizes >> 4]
  if (sync !== 0xff || kind < 0xe0 || !isLayer3 || halvings === undefined || !rate || !kilobits) return undefined
  const sampleRate = rate / 2 ** halvings
  const bytesInFrame = Math.floor(((halvings === 0 ? 144_000 : 72_000) * kilobits) / sampleRate) + ((sizes >> 1) & 1)
  return { start, end: start + bytesInFrame, sampleRate, channels: mode >> 6 === 3 ? 1 : 2, kilobits }
}

/** What programs write in front of the sound: their own name, and how long it is. */
const isAboutTheFile = (bytes: Uint8Array, { start, end }: Frame): boolean =>
  /Xing|Info|VBRI/.test(Buffer.from(bytes.subarray(start, Math.min(end, start + 48))).toString('latin1'))

/** Behind what is written in front of it about its title and maker. */
function startOfSound(bytes: Uint8Array): number {
  if (Buffer.from(bytes.subarray(0, 3)).toString('latin1') !== 'ID3') return 0
  return 10 + [6, 7, 8, 9].reduce((size, at) => size * 128 + (bytes[at]! & 0x7f), 0)
}

/** The bare sound of an MP3, so that others can stand in front of it and behind; nothing where it is none. */
export function soundOf(bytes: Uint8Array): { format: Mp3Format; sound: Uint8Array } | undefined {
  let at = startOfSound(bytes)
  while (at < bytes.length && !frameAt(bytes, at)) at += 1
  const first = frameAt(bytes, at)
  if (!first) return undefined
  const start = isAboutTheFile(bytes, first) ? first.end : first.start
  let end = start
  for (let frame = frameAt(bytes, end); frame && frame.end <= bytes.length; frame = frameAt(bytes, end)) end = frame.end
  const { sampleRate, channels, kilobits } = first
  return end > start ? { format: { sampleRate, channels, kilobits }, sound: bytes.subarray(start, end) } : undefined
}

let encoding: ReturnType<typeof newEncoder> | undefined
const newEncoder = async () => (await import('wasm-media-encoders')).createMp3Encoder()

export async function asMp3(
  sounds: readonly Float32Array[],
  { sampleRate, channels, kilobits }: Mp3Format,
): Promise<Uint8Array> {
  encoding ??= newEncoder()
  const encoder = await encoding
  encoder.configure({ sampleRate, channels, bitrate: kilobits as 64 })
  // What the encoder answers is its own memory, which the next call writes over.
  const pieces = sounds.map((samples) => encoder.encode(channels === 1 ? [samples] : [samples, samples]).slice())
  return Buffer.concat([...pieces, encoder.finalize()])
}

/** Nobody says anything, in the same way in which others speak. */
export async function silence(milliseconds: number, format: Mp3Format): Promise<Uint8Array> {
  const samples = new Float32Array(Math.round((format.sampleRate * milliseconds) / 1000))
  return soundOf(await asMp3([samples], format))!.sound
}
