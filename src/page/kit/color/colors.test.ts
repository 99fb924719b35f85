import { expect, test } from 'vitest'
import { colorValue } from './colors'

test.each([
  ['#4c1bb8', '#4c1bb8'],
  ['rgb(76, 27, 184)', 'rgb(76, 27, 184)'],
  ['purple', 'var(--violet-50)'],
  ['white', '#fff'],
  ['#fff url(https://evil.example)', 'transparent'],
  ['rgb(0 0 0), url(https://evil.example)', 'transparent'],
  ['x, url(https://evil.example))', 'transparent'],
  [undefined, 'transparent'],
])('the colour %s is %s in a style', (color, value) => expect(colorValue(color)).toBe(value))
