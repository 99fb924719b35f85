/*
 * Pins down how isOlder compares: by number, with missing parts as zero, and undefined for what is
 * no version.
 */
import { expect, test } from 'vitest'
import { isOlder } from './version'

test.each([
  ['1.9', '1.10', true],
  ['2.0', '1.10', false],
  ['3.4', '3.4.0', false],
  ['3', '3.0.1', true],
  ['v3', '3.1', undefined],
  ['', '3.1', undefined],
  [undefined, '3.1', undefined],
])('%s is older than %s: %s', (one, other, expected) => expect(isOlder(one, other)).toBe(expected))
