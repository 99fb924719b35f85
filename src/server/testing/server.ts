import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach } from 'vitest'
import { type RunningServer, startServer } from '../main'
import { TestClient } from './client'

export interface TestServer {
  dataFolder: string
  running: RunningServer
  /** A browser in which somebody has just signed up. */
  signUp: (email: string) => Promise<TestClient>
}

/** A server of its own for each test, on a folder that is gone afterwards. */
export function testServer(): TestServer {
  const server = { signUp: (email: string) => new TestClient(server.running.url).signUp(email) } as TestServer
  beforeEach(async () => {
    server.dataFolder = mkdtempSync(join(tmpdir(), 'velmora-server-'))
    server.running = await startServer({ dataFolder: server.dataFolder })
  })
  afterEach(async () => {
    await server.running.close()
    rmSync(server.dataFolder, { recursive: true })
  })
  return server
}

/** Matches the refusal of this code. */
export const refusal = (code: string) => ({ body: { code } })
