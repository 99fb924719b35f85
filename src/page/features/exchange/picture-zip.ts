import { strToU8, zipSync } from 'fflate'
import type { PicturedText } from './types'

const pieceLength = 0x8000

function toBase64(bytes: Uint8Array): string {
  let text = ''
  for (let at = 0; at < bytes.length; at += pieceLength)
    text += String.fromCharCode(...bytes.subarray(at, at + pieceLength))
  return btoa(text)
}

/** A text and the pictures that it names, as one file; says whether all of them came. The desktop program takes text. */
export async function zipWithPictures({ fileName, content, pictures }: PicturedText) {
  const files: Record<string, Uint8Array> = { [fileName]: strToU8(content) }
  for (const [path, url] of Object.entries(pictures)) {
    const answer = await fetch(url, { credentials: 'include' }).catch(() => undefined)
    if (answer?.ok) files[path] = new Uint8Array(await answer.arrayBuffer())
  }
  const zip = zipSync(files, { level: 0 })
  const isWhole = Object.keys(files).length === Object.keys(pictures).length + 1
  return { content: window.electronBridge ? toBase64(zip) : zip, isWhole }
}
