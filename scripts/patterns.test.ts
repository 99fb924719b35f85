import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { parseSync } from 'vite'
import { expect, test } from 'vitest'

// A pattern may take very long to find that a text doesn't fit: two parts that both take the same signs try every way to
// share them, and one that can begin anywhere looks through the rest of the text from each place. Whoever types or sends
// such a text would hold up everybody else.

const source = fileURLToPath(new URL('../src/', import.meta.url))

/** All that is written as `/…/` in a file. */
function patternsIn(path: string): RegExp[] {
  const patterns: RegExp[] = []
  const look = (node: unknown): void => {
    if (typeof node !== 'object' || node === null) return
    const { regex } = node as { regex?: { pattern: string; flags: string } }
    if (regex) patterns.push(new RegExp(regex.pattern, regex.flags))
    else for (const inner of Object.values(node)) look(inner)
  }
  look(parseSync(path, readFileSync(source + path, 'utf8')).program)
  return patterns
}

const signs = [...'aAxé09 \n\t-_.,:;!?#/\\()[]{}<>"\'’|*+=~^$&%@`']
const token =
  /(?<open>\((?:\?(?:<?[=!]|:|<\w+>))?)|(?<close>\))|(?<or>\|)|(?<times>[*+?]|\{\d+(?:,\d*)?\})\??|(?<edge>[$^]|\\[bB\d])|\[(?:\\.|[^\]\\])*\]|\\(?:[pPu]\{[^}]*\}|u.{4}|x..|.)|./gsu

/** Where a pattern takes as much as there is: a text that leads there, and something that is taken. */
function greedyPlaces({ source, flags }: RegExp): [before: string, taken: string][] {
  const places: [string, string][] = []
  const groups: { start: string; first?: string }[] = []
  const fits = (one: string) => new RegExp(`^${one}$`, flags.replace(/[gy]/g, ''))
  let [text, start] = ['', '']
  for (const { 0: part, groups: { open, close, or, times, edge } = {} } of source.matchAll(token)) {
    if (open) groups.push({ start: text })
    else if (or) {
      const group = groups.at(-1)
      if (group) group.first ??= text
      text = group?.start ?? ''
    } else if (close) {
      const group = groups.pop()!
      ;[text, start] = [group.first ?? text, group.start]
    } else if (times) {
      const taken = text.slice(start.length)
      if (/[*+]|,\}/.test(times)) places.push([start, taken])
      text = start + taken.repeat(Number(/\d+/.exec(times)?.[0] ?? 1))
    } else if (!edge) {
      start = text
      text += signs.find((sign) => fits(part).test(sign)) ?? (/^[^\\[]/.test(part) ? part : '')
    }
  }
  return places
}

/** Whatever takes twice as long with each sign more is found by the first one, and doesn't get to see the others. */
const lengths = [25, 1000, 20_000]

function* hostileTexts(pattern: RegExp, length: number): Generator<string> {
  for (const [before, taken] of greedyPlaces(pattern)) {
    for (const many of [taken, ...signs]) {
      yield `${many.repeat(length)}\0`
      yield `${before}${many.repeat(length)}\0`
    }
    const whole = before + taken
    yield `${whole.repeat(Math.min(length, lengths.at(-1)! / whole.length))}\0`
  }
}

/** Milliseconds; a machine that is busy may take longer, but not again and again. */
const longest = 50
const isSlow = (pattern: RegExp, text: string) =>
  [1, 2, 3].every(() => {
    const begin = performance.now()
    text.replace(pattern, '')
    return performance.now() - begin > longest
  })

test('no pattern takes long to read any text', () => {
  const files = readdirSync(source, { recursive: true, encoding: 'utf8' })
  const slow = files
    .filter((path) => /(?<!\.test|\.d)\.tsx?$/.test(path) && !path.includes('/testing/'))
    .flatMap((path) => patternsIn(path).map((pattern) => [path, pattern] as const))
    .flatMap(([path, pattern]) => {
      for (const length of lengths)
        for (const text of hostileTexts(pattern, length))
          if (isSlow(pattern, text)) return [`${path}: ${pattern} with ${JSON.stringify(text.slice(0, 40))}`]
      return []
    })
  expect(slow).toEqual([])
})
