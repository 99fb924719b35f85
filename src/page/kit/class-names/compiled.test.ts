/*
 * Holds the merging that the page uses against its configuration in two ways. Random class lists
 * must come out of `cn` exactly as out of a merger made from `kitConfig`, and the stored tables
 * must equal what that configuration compiles to now. The second test therefore fails when the
 * configuration was changed without writing the tables anew.
 */
import { transformWithOxc } from 'vite'
import { expect, test } from 'vitest'
import { cn } from '.'
import { kitConfig } from './kit-config'
import kitTables from './kit-tables'
import { compileToSource } from './source'
import { plainMerger } from './testing/plain-merge'

/** The same numbers for the same seed. */
const random = (seed: number) => () => {
  // `Math.imul` keeps the low 32 bits exact where a plain product would be rounded, and `>>> 0`
  // makes them unsigned, so the result lies from 0 up to but not including 1.
  seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0
  return seed / 2 ** 32
}

const words =
  `flex grid hidden block inline-flex p-1 px-2 py-0.5 pt-[3px] -mx-1 mx-auto m-0 gap-2 gap-x-px w-full w-fit w-1/2
size-4 h-8 h-(--field-height) max-w-96 max-w-[min(24rem,100%)] min-w-0 text-xs text-sm/relaxed text-foreground text-center
text-(--who) text-[13px] text-[color:red] text-balance font-medium font-ui font-[450] leading-5 leading-none tracking-[-0.01em]
bg-page bg-primary/10 bg-[url(/img/a.png)] bg-transparent bg-center bg-(image:--x) border border-b border-border border-x-2
border-dashed rounded-lg rounded-t-none rounded-sheet shadow-tool shadow-none shadow-[0_1px_2px_red] ring-3 ring-ring/28
inset-ring inset-ring-input outline-none opacity-50 z-10 z-(--z-menu) absolute relative inset-0 top-1/2 -left-px
overflow-hidden overflow-y-auto truncate underline uppercase written tint-strong translate-x-4 rotate-90 scale-97 origin-top
transition-colors duration-100 ease-out animate-spin cursor-default select-none flex-1 flex-col grow shrink-0 basis-0 order-first
grid-cols-2 col-span-2 row-start-1 self-end justify-between items-center content-center place-items-center tabular-nums
line-clamp-2 whitespace-nowrap break-words unknown-thing [mask-type:luminance] @container/field-group stroke-2 stroke-mark fill-current`.split(
    /\s+/,
  )
/**
 * Three of ten are empty, so many classes share a modifier and really conflict. Pairs come in both
 * orders to test where order counts.
 */
const modifiers = [
  '',
  '',
  '',
  'hover:',
  'focus:hover:',
  'hover:focus:',
  'before:hover:',
  'hover:before:',
  'data-[a=b:c]:',
  '[&>svg]:',
]

test('compiled and plain merging agree on thousands of class lists', () => {
  const plain = plainMerger(kitConfig)
  // With a fixed seed a failing list comes back on the next run. One more draw anywhere below
  // changes all lists after it.
  const next = random(7)
  const pick = <T>(list: readonly T[]) => list[Math.floor(next() * list.length)]!
  for (let round = 0; round < 10_000; round++) {
    // One to twelve classes, about a tenth of them without the prefix and a tenth marked
    // important.
    const classes = Array.from({ length: 1 + Math.floor(next() * 12) }, () => {
      const prefix = next() < 0.9 ? 'tw:' : ''
      return `${prefix}${pick(modifiers)}${pick(words)}${next() < 0.1 ? '!' : ''}`
    }).join(' ')
    // The second argument names the list when the test fails.
    expect(cn(classes), classes).toBe(plain(classes))
  }
})

test('what the page merges by is up to date', async () => {
  // The compiled source is TypeScript; without its types it can be imported from a data address,
  // with no file written.
  const { code } = await transformWithOxc(compileToSource(kitConfig), 'kit-tables.ts')
  const module = await import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(code)}`)
  expect({ ...module.default }).toEqual({ ...kitTables })
})
