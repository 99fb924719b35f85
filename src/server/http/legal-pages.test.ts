import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startServer } from '../main'

test('what is said of privacy names who gets something, and a file of the owner takes its place', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-legal-'))
  const model = { url: 'https://model.example/api', model: 'm', key: 'secret' }
  const mail = { server: 'smtps://name:password@mail.example:465', from: 'desk@example.org' }
  const running = await startServer({ dataFolder, model, mail, forecasts: 'http://127.0.0.1:9/v1/forecast' })
  const page = async (path: string) => (await fetch(running.url + path)).text()
  const own = await page('/privacy')
  expect(own.match(/<li>.*?<\/li>/g)).toHaveLength(2)
  expect(own).toContain('model.example')
  expect(own).toContain('mail.example:465')
  expect(own).not.toMatch(/nobody else|secret|password/)
  writeFileSync(
    join(dataFolder, 'privacy.md'),
    '# Who reads\nOnly **we** <do>.\r\n\r\n- See [us](https://us.example)\r\n- Ask',
  )
  expect(await page('/privacy')).toContain(
    '<h2>Who reads</h2><p>Only <b>we</b> &lt;do>.</p><ul><li>See <a href="https://us.example">us</a></li><li>Ask</li></ul>',
  )
  await running.close()
  rmSync(dataFolder, { recursive: true })
})
