/*
 * Checks what the filler writes in place of each variable. Both tables share one request whose
 * clock stands at 23:30 UTC on 31 January while its zone is Berlin, so each date taken from `now`
 * has to come out as 1 February.
 */
import { expect, test } from 'vitest'
import type { PdfRequest } from './request'
import { templateFiller } from './template'

const request: PdfRequest = {
  document: { order: [], paragraphs: {} },
  edition: 'velmorapro',
  script: { id: '', title: 'Tom & Jerry' },
  settings: {},
  options: {},
  now: Date.UTC(2026, 0, 31, 23, 30),
  timeZone: 'Europe/Berlin',
}

// A known variable without a value leaves an empty text, while `{{pg}}`, without its blanks,
// counts as unknown.
test.each([
  ['{{ script.title }}, page {{ pg }}', 'Tom & Jerry, page 2A.'],
  ['{{ current-date }}', 'Feb 01, 2026'],
  ['{{ collated-revision }}', ''],
  ['{{ collated-revision-with-date }}', ''],
  ['{{ nobody.knows }} {{pg}}', '{{ nobody.knows }} {{pg}}'],
])('%s', (text, expected) => expect(templateFiller(request)(text, { pageNumber: '2A' })).toBe(expected))

test.each([
  [undefined, ''],
  [{ color: 'blue', date: Date.UTC(2026, 0, 5) }, 'Blue Rev. (05/01/2026)'],
  [{ color: 'pink' }, 'Pink Rev. (01/02/2026)'],
  [{ color: 'blue', label: '2nd Blue' }, '2nd Blue Rev. (01/02/2026)'],
  // As other programs name them.
  [{ color: 'blue', label: 'Blue Rev. (mm/dd/yy)' }, 'Blue Rev. (01/02/2026)'],
  [{ color: 'blue', label: 'Blue Rev. (5/4/26)' }, 'Blue Rev. (01/02/2026)'],
])('a page that was handed out last in %j', (revision, expected) => {
  // The request's own revision is pink, so the first row shows that a page without a revision
  // doesn't borrow it.
  const fill = templateFiller({ ...request, revision: { color: 'pink' } })
  expect(fill('{{ collated-revision-with-date }}', { pageNumber: '1', revision })).toBe(expected)
})
