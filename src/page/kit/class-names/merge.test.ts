/*
 * Runs `cn` on one string of classes at a time and compares the whole result, so the order of the
 * surviving classes counts as much as their choice. A later class drops an earlier one only where
 * it covers it: `tw:p-0` removes `tw:px-2`, but in the reverse order both stay. Classes without
 * `tw:` pass through untouched, even beside a prefixed class of the same name.
 */
import { expect, test } from 'vitest'
import { cn } from '.'

// Modifiers must agree before classes conflict: `hover:focus` equals `focus:hover`, but
// `before:hover` differs from `hover:before`, and a trailing `!` sets a class apart.
test.each([
  ['tw:text-xs tw:text-lg', 'tw:text-lg'],
  ['tw:text-xs tw:text-muted-foreground', 'tw:text-xs tw:text-muted-foreground'],
  ['tw:text-foreground tw:hover:text-foreground', 'tw:text-foreground tw:hover:text-foreground'],
  ['tw:bg-primary/10 tw:bg-page', 'tw:bg-page'],
  ['tw:leading-5 tw:text-sm', 'tw:leading-5 tw:text-sm'],
  ['tw:leading-5 tw:text-sm/relaxed', 'tw:text-sm/relaxed'],
  ['tw:hover:focus:p-1 tw:focus:hover:p-2', 'tw:focus:hover:p-2'],
  ['tw:before:hover:p-1 tw:hover:before:p-2', 'tw:before:hover:p-1 tw:hover:before:p-2'],
  ['tw:h-8! tw:h-7', 'tw:h-8! tw:h-7'],
  ['tw:-mx-1 tw:mx-2', 'tw:mx-2'],
  ['tw:px-2 tw:py-1 tw:p-0', 'tw:p-0'],
  ['tw:p-0 tw:px-2', 'tw:p-0 tw:px-2'],
  ['flex items-center tw:flex tw:grid hidden', 'flex items-center tw:grid hidden'],
  ['tw:w-full tw:w-fit', 'tw:w-fit'],
  ['tw:inset-ring tw:inset-ring-input tw:inset-ring-ring', 'tw:inset-ring tw:inset-ring-ring'],
  ['tw:shadow-tool tw:shadow-none', 'tw:shadow-none'],
  ['tw:z-(--z-menu) tw:z-10', 'tw:z-10'],
  ['tw:written tw:font-ui tw:font-medium', 'tw:font-ui tw:font-medium'],
  ['tw:text-(--who) tw:text-foreground', 'tw:text-foreground'],
  ['tw:h-(--field-height) tw:h-10', 'tw:h-10'],
  ['tw:flex-1 tw:flex-col tw:flex', 'tw:flex-1 tw:flex-col tw:flex'],
  ['tw:rounded-lg tw:rounded-t-none tw:rounded-sheet', 'tw:rounded-sheet'],
  ['tw:max-w-[min(24rem,100%)] tw:max-w-96', 'tw:max-w-96'],
  ['tw:border tw:border-b tw:border-border', 'tw:border tw:border-b tw:border-border'],
  ['tw:hover:tint tw:hover:tint-strong tw:hover:bg-page', 'tw:hover:tint-strong tw:hover:bg-page'],
])('%s → %s', (classes, merged) => {
  expect(cn(classes)).toBe(merged)
})
