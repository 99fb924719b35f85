import { isGif, readGif } from '#print/gif'
import { isWholeJpeg } from '../pictures/jpeg'

/** Whether a GIF or a JPEG shows something. A few bytes at the start are easily made, and the rest could be anything. */
export async function isDecodable({ bytes }: { bytes: Uint8Array }): Promise<boolean> {
  // Only those wait for it to load who bring a picture.
  const decoders = await import('pdfjs-dist/legacy/image_decoders/pdf.image_decoders.mjs')
  decoders.setVerbosityLevel(decoders.VerbosityLevel.ERRORS)
  try {
    if (isGif(bytes)) return readGif(bytes).pixels.length > 0
    new decoders.JpegImage().parse(bytes)
    return isWholeJpeg(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength))
  } catch {
    return false
  }
}
