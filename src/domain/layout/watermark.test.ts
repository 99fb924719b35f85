/*
 * Checks how placeholders are filled: without a recipient the exporter stands in, unknown ones
 * stay as typed, and blank text gives undefined.
 */
import { expect, test } from 'vitest'
import { fillWatermark } from './watermark'

test.each([
  ['{{ exporter.name }} - {{exporter.email}}', 'Ida & Bo - ida@example.org'],
  ['For {{ recipient.name }}\n{{ script.title }}', 'For Ida & Bo {{ script.title }}'],
  [' \n', undefined],
  [undefined, undefined],
])('a watermark %j', (template, text) =>
  expect(fillWatermark(template, { name: 'Ida & Bo', email: 'ida@example.org' })).toBe(text),
)
