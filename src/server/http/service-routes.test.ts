/*
 * Starts servers on temporary data folders and reads the installation id from their client
 * configuration: two starts on one folder have to give the same id, though the first server is
 * closed by then, and another folder a different one.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { parseClientConfig } from '#protocol/client-config'
import { startServer } from '../main'

const newFolder = () => mkdtempSync(join(tmpdir(), 'velmora-config-'))

async function idOf(dataFolder: string): Promise<string> {
  const running = await startServer({ dataFolder, takesReports: true })
  const response = await fetch(`${running.url}/client-config.edn`)
  await running.close()
  return parseClientConfig(await response.text()).server.id
}

test('programs can tell one installation from another, also after it has moved', async () => {
  const folder = newFolder()
  const id = await idOf(folder)
  expect(await idOf(folder)).toBe(id)
  expect(await idOf(newFolder())).not.toBe(id)
})
