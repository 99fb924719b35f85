import { expect, test } from 'vitest'
import { newDocument } from '#domain/document/builders'
import { fountainToParagraphs, textToParagraphs, withAsidesInPlace } from '.'

// Whoever pastes a text has the page wait for it, and whoever sends a file a worker of the server.

const length = 150_000
/** Milliseconds of work. What looks through the rest of the line for each sign takes several times as long. */
const longest = 2500

const readers = {
  fountain: (text: string) => withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(text))),
  text: (text: string) => textToParagraphs(text),
}
const signs = ['/*', '[[a]] ', '[[', '[a](', '*a* ', '\\', '`a', '<quotation id="">a</quotation>']

test.each(signs)('a line full of "%s" is read as fast as any other', (sign) => {
  const text = `A ${sign.repeat(length / sign.length)}!`
  const slow = Object.entries(readers).flatMap(([name, read]) => {
    const isSlow = [1, 2, 3].every(() => {
      const before = process.cpuUsage()
      read(text)
      return process.cpuUsage(before).user > longest * 1000
    })
    return isSlow ? name : []
  })
  expect(slow).toEqual([])
})
