import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { pageOfEdition } from './pages'

const page = readFileSync(fileURLToPath(new URL('../../page/index.html', import.meta.url)), 'utf8')

test('the one built page starts as the edition that the server is set up for', () => {
  const prose = pageOfEdition(page, 'quorvel')
  expect(prose).toContain('data-edition="quorvel"')
  expect(prose).toContain('<title>Quorvel</title>')
  expect(prose).toContain('href="/img/quorvel.svg"')
  expect(pageOfEdition(page, 'velmorapro')).toBe(page)
})
