import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { decode, encode, transitType } from '#protocol'
import { type RunningServer, startServer } from '../main'

let running: RunningServer
const folder = mkdtempSync(join(tmpdir(), 'velmora-reports-'))

afterEach(async () => {
  await running.close()
  rmSync(folder, { recursive: true, force: true })
})

const send = (headers: Record<string, string> = {}) =>
  fetch(`${running.url}/crash-reports`, {
    method: 'POST',
    headers: { 'content-type': transitType, ...headers },
    body: encode({ kind: 'startup--error', error: { message: 'no way' }, password: 'six-oh-four' }),
  })

test('a page that could not start can say why, and no other site can say it for it', async () => {
  running = await startServer({ dataFolder: folder })
  expect((await send()).status).toBe(200)
  expect((await send({ origin: 'https://elsewhere.example' })).ok).toBe(false)
  const [name, ...others] = readdirSync(join(folder, 'reports'))
  expect(others).toEqual([])
  expect(decode(readFileSync(join(folder, 'reports', name!), 'utf8'))).toEqual({
    kind: 'startup--error',
    error: { message: 'no way' },
    password: '[removed]',
  })
})

test('whoever wants no reports gets none', async () => {
  running = await startServer({ dataFolder: folder, takesReports: false })
  expect(await (await fetch(`${running.url}/client-config.edn`)).text()).toContain(':enabled false')
  expect((await send()).ok).toBe(false)
})
