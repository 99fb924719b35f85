/*
 * Lays out small sheets by hand, draws them with drawSheets and reads the PDF back to compare
 * sizes, text, fonts, colours and edges. No script or pagination is involved, so a failure points
 * to the drawing or to the typefaces.
 */
import { expect, test } from 'vitest'
import { emptySheet, papers, type Sheet, textWidth } from '#domain/layout'
import { gothic } from '#domain/layout/typefaces/gothic'
import { drawSheets } from './draw'
import { readPdf } from './testing/read-pdf'

/**
 * Width and height are swapped to lay the letter sheet on its side.
 */
const { width: height, height: width } = papers.letter

/** A strip of a board: what people wrote in the typewriter's face, the rest in gothic, its end at the right edge. */
function strip(time: string): Sheet {
  const sheet = emptySheet({ width, height })
  const size = 9
  // The start is reckoned back from the right edge by the measured bold width. If the drawn
  // letters were wider or narrower than measured, the end would miss width - 40, which the test
  // checks.
  const x = width - 40 - size * textWidth(time, gothic, { bold: true })
  sheet.boxes.push({ x: 40, y: 40, width: width - 80, height: 16, fill: '#ffec99', border: '#adb5bd' })
  sheet.texts.push(
    { x: 46, y: 43, size, runs: [{ text: 'Toll House' }] },
    { x, y: 43, size, typeface: 'Public Sans', runs: [{ text: time, bold: true, color: '#e03131' }] },
  )
  return sheet
}

test('pages of any size are written as they were laid out, in two typefaces', async () => {
  const file = await drawSheets([strip('11:45'), emptySheet(papers.a4)], { title: 'Board', creator: 'Velmora' })
  const [board, empty] = await readPdf(file)
  expect([board!.width, board!.height]).toEqual([width, height])
  expect(Math.round(empty!.height)).toBe(Math.round(papers.a4.height))
  expect(board!.text).toBe('Toll House 11:45')
  // Bold Public Sans is drawn at weight 600, not 700, and the font's name in the PDF shows it.
  expect(board!.fonts).toEqual(['courier-prime-latin-400-normal', 'public-sans-latin-600-normal'])
  expect(board!.inks).toEqual(['#000000', '#e03131'])
  expect(board!.right).toBeCloseTo(width - 40, 1)
})

test('a digit in a key is drawn by the typeface that has it', async () => {
  const sheet = emptySheet(papers.a4)
  // The digit is followed by a variation selector and the enclosing keycap. All three belong to
  // one sign, so the 1 must not be left to the typewriter's face.
  sheet.texts.push({ x: 72, y: 72, size: 12, runs: [{ text: 'Gate 1\ufe0f\u20e3 opens.' }] })
  const [page] = await readPdf(await drawSheets([sheet], { title: 'Tides', creator: 'Velmora' }))
  expect(page!.fonts).toEqual(['courier-prime-latin-400-normal', expect.stringContaining('noto-emoji')])
})

test('small figures that the typeface lacks are drawn as plain ones beside their line', async () => {
  const sheet = emptySheet(papers.a4)
  sheet.texts.push({ x: 72, y: 72, size: 12, typeface: 'Inter', runs: [{ text: 'H₂O, 10⁴ m³' }] })
  const [page] = await readPdf(await drawSheets([sheet], { title: 'Tides', creator: 'Quorvel' }))
  // Only the lowered ₂ is replaced by a plain 2; the raised ⁴ and ³ come back as they were.
  expect(page!.text).toBe('H2O, 10⁴ m³')
})

test('marks at the end of a line from the right stand at its left', async () => {
  const sheet = emptySheet(papers.a4)
  sheet.texts.push({ x: 400, y: 72, size: 12, fromTheRight: true, runs: [{ text: 'הוא הולך (לאט).' }] })
  const [page] = await readPdf(await drawSheets([sheet], { title: 'Tides', creator: 'Velmora' }))
  // The full stop that ends the sentence comes first and the opening word last, while the brackets
  // still enclose their word.
  expect(page!.text).toBe('.(לאט) הולך הוא')
})
