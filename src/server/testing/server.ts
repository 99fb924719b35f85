import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, onTestFinished } from 'vitest'
import { type RunningServer, type ServerOptions, startServer } from '../main'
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

/** One with limits of its own, and somebody who has just signed up there; both are gone after the test. */
export async function limitedServer(limits: Omit<ServerOptions, 'dataFolder'>, email = 'ida@example.org') {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-limits-'))
  const running = await startServer({ dataFolder, ...limits })
  onTestFinished(async () => {
    await running.close()
    rmSync(dataFolder, { recursive: true })
  })
  return { dataFolder, url: running.url, client: await new TestClient(running.url).signUp(email) }
}

/** Matches the refusal of this code. */
export const refusal = (code: string) => ({ body: { code } })
