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
])('%s', (text, expected) => expect(templateFiller(request)(text, '2A')).toBe(expected))

test('the revision that is printed', () => {
  const fill = templateFiller({ ...request, revision: { color: 'blue' } })
  expect(fill('{{ collated-revision-with-date }}')).toBe('Blue Rev. (01/02/2026)')
})
