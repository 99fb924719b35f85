import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { contentPolicy, pageOfEdition } from '#protocol/page-files'

const page = readFileSync(fileURLToPath(new URL('../../page/index.html', import.meta.url)), 'utf8')

test('the one built page starts as the edition that the server is set up for', () => {
  const prose = pageOfEdition(page, 'quorvel')
  expect(prose).toContain('data-edition="quorvel"')
  expect(prose).toContain('<title>Quorvel</title>')
  expect(prose).toContain('href="/img/quorvel.svg"')
  expect(pageOfEdition(page, 'velmorapro')).toBe(page)
})

test('the page runs its own scripts, and those of whoever tells people from programs', () => {
  const policy = contentPolicy(page, {
    captcha: 'https://js.captcha.example/api.js',
    analytics: 'https://errors.example/x',
  })
  const [, scripts = ''] = /script-src ([^;]*)/.exec(policy)!
  expect(scripts.match(/'sha256-/g)).toHaveLength(2)
  expect(scripts).toContain('https://js.captcha.example https://*.captcha.example')
  expect(scripts).not.toContain('unsafe')
  expect(policy).toContain("img-src 'self' data: blob:;")
  expect(policy).toContain('https://errors.example;')
  expect(contentPolicy(page)).toContain("frame-src 'none'")
  // Handlers in the text of the page would need to be let through, and all others with them.
  expect(page).not.toMatch(/\son\w+=/)
})
