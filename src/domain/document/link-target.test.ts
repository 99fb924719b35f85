/*
 * Checks which typed links become addresses and which stay text.
 */
import { expect, test } from 'vitest'
import { linkTarget } from './link-target'

// In `localhost:3000` a digit follows the colon, so it isn't read as a scheme. Tabs and line
// breaks are dropped before anything is matched.
test.each([
  ['https://a.b/c?d', 'https://a.b/c?d'],
  ['mailto:a@b.c', 'mailto:a@b.c'],
  [' a.b/c ', 'https://a.b/c'],
  ['localhost:3000/x', 'https://localhost:3000/x'],
  ['/drafts/1', '/drafts/1'],
  ['The tides', undefined],
  ['https://The tides/x', undefined],
  ['a.b/c d', 'https://a.b/c d'],
  ['//a.b', undefined],
  ['/\t/a.b', undefined],
  ['/\\a.b', undefined],
  ['JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['file:///etc/passwd', undefined],
  ['data:text/html,x', undefined],
  ['', undefined],
])('%j opens %s', (link, target) => expect(linkTarget(link)).toBe(target))
