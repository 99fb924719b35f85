import { expect, test } from 'vitest'
import { pageLength } from './page-length'

test.each([
  [0, '', ''],
  [1, '', '⅛'],
  [13, '', '¼'],
  [47, '', '⅞'],
  [48, '1', ''],
  [54, '1', ''],
  [55, '1', '⅛'],
  [81, '1', '½'],
  [107, '2', ''],
])('%i lines are %s%s pages', (lines, pages, eighth) => expect(pageLength(lines)).toEqual({ pages, eighth }))
