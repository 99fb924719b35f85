/*
 * Gives decodeText raw bytes in several encodings, and the start of a picture, and compares the
 * text that comes out.
 */
import { expect, test } from 'vitest'
import { decodeText } from './decode-text'

test.each([
  ['Windows', [0x93, 0x35, 0x20, 0x80, 0x94, 0x20, 0x97, 0x20, 0x63, 0x61, 0x66, 0xe9], '“5 €” — café'],
  ['UTF-8 with old line ends', [...Buffer.from('\uFEFFé\r\nb\rc')], 'é\nb\nc'],
  ['UTF-16', [0xff, 0xfe, 0x61, 0, 0x14, 0x20], 'a—'],
  ['a picture', [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 0x0d], undefined],
])('%s', (_from, bytes, text) => expect(decodeText(new Uint8Array(bytes))).toBe(text))

// The slice keeps "a" and the first of the two bytes of "é". Without isCut the strict UTF-8
// decoder would throw, and the bytes would be read as Windows' Latin, "aÃ".
test('the beginning of a file may end inside a letter', () =>
  expect(decodeText(new Uint8Array([...Buffer.from('aé')].slice(0, 2)), { isCut: true })).toBe('a'))
