import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { decode, encode, transitType } from '#protocol'
import { type RunningServer, startServer } from '../main'
import { TestClient } from '../testing/client'
import { mails } from '../testing/mail'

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

test('whoever runs the server gets a letter when somebody writes to the support', async () => {
  running = await startServer({ dataFolder: folder, support: 'kit@example.com' })
  const client = await new TestClient(running.url).signUp('mara@example.com')
  await client.post('/crash-reports', {
    kind: 'support--message',
    data: { message: 'Scene 20 prints as 20A.', about: 'Problem with my script' },
  })
  const letters = () => mails(folder).filter((mail) => mail.startsWith('To: kit@example.com'))
  await vi.waitFor(() => expect(letters()).toHaveLength(1), 10_000)
  for (const said of ['Problem with my script', 'mara@example.com', 'Scene 20 prints as 20A.'])
    expect(letters()[0]).toContain(said)
})

test('whoever wants no reports gets none', async () => {
  running = await startServer({ dataFolder: folder, takesReports: false })
  expect(await (await fetch(`${running.url}/client-config.edn`)).text()).toContain(':enabled false')
  expect((await send()).ok).toBe(false)
})
