/*
 * Gathers the `tw:` words from the page's sources, has Tailwind draw them with the kit's styles,
 * and fails with a list of those that give no CSS.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join, resolve } from 'node:path'
import { __unstable__loadDesignSystem } from 'tailwindcss'
import { expect, test } from 'vitest'

const page = resolve(import.meta.dirname, '../..')
const { resolve: fileOf } = createRequire(import.meta.url)

/** Names that only others refer to, as in "group-hover/image:…", and words that a quote within cuts short. */
const drawsNothing = (word: string) => /^tw:(?:dark$|group\b(?!-))|\[$/.test(word)

test('every class draws something', async () => {
  const styles = join(page, 'kit/styles')
  const loadStylesheet = async (id: string, base: string) => {
    // Tailwind's own name stands for its style sheet, a relative one starts at the importing
    // folder, and others are looked up as packages.
    const path =
      id === 'tailwindcss' ? fileOf('tailwindcss/index.css') : id.startsWith('.') ? join(base, id) : fileOf(id)
    return { path, base: dirname(path), content: readFileSync(path, 'utf8') }
  }
  const source = readFileSync(join(styles, 'index.css'), 'utf8')
  const system = await __unstable__loadDesignSystem(source, { base: styles, loadStylesheet })
  const files = readdirSync(page, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /(?<!\.test)\.tsx?$/.test(name),
  )
  // A word counts only behind a quote or white space, and ends before the next one.
  const used = files.flatMap((name) => readFileSync(join(page, name), 'utf8').match(/(?<=['"`\s])tw:[^\s'"`]+/g) ?? [])
  const words = [...new Set(used)].filter((word) => !drawsNothing(word))
  const drawn = system.candidatesToCss(words)
  // The answers come in the order of the words, so the index pairs them.
  expect(words.filter((_word, index) => drawn[index] === null)).toEqual([])
})
