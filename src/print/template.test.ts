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

test.each([
  ['{{ script.title }}, page {{ pg }}', 'Tom & Jerry, page 2A.'],
  ['{{ current-date }}', 'Feb 01, 2026'],
  ['{{ collated-revision }}', ''],
  ['{{ collated-revision-with-date }}', ''],
  ['{{ nobody.knows }} {{pg}}', '{{ nobody.knows }} {{pg}}'],
])('%s', (text, expected) =>
  expect(templateFiller(request)(text, { pageNumber: '2A', revisions: new Set() })).toBe(expected),
)

test.each([
  [[], 'Pink Rev. (01/02/2026)'],
  [['white', 'blue'], 'Blue Rev. (05/01/2026)'],
  [['blue', 'pink'], 'Pink Rev. (01/02/2026)'],
])('the revision of a page that changed in %j', (changes, expected) => {
  const { document } = request
  const revisions = ['white', 'blue'].map((color) => ({ color, date: Date.UTC(2026, 0, 5), document }))
  const fill = templateFiller({ ...request, revision: { color: 'pink' }, revisions })
  const place = { pageNumber: '1', revisions: new Set(changes) }
  expect(fill('{{ collated-revision-with-date }}', place)).toBe(expected)
})
