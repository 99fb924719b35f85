import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newId } from '#domain/ids'
import { encode, redact } from '#protocol'
import { anything, oneOf, record } from '#protocol/shape'
import { checked } from '../refusal'
import { Tries } from '../tries'
import { data } from './replies'
import type { Route, RouteRequest } from './routes'

const stateReport = record({ reason: oneOf('sync', 'user_debug', 'reauth'), state: anything, events: anything })

/** Reports are there to be read soon; a fault that returns every day must not fill the disk. */
const mostKept = 200

/** What pages tell when something went wrong: files apart from the works, which only the server's owner can read. */
export function reportRoutes(dataFolder: string): Route[] {
  const folder = join(dataFolder, 'reports')
  const tries = new Tries(10, 3_600_000)

  const keep = (kind: 'state' | 'crash' | 'support', { context }: RouteRequest, content: unknown) => {
    // What people want to say isn't shut out by a page that fails again and again.
    const from = `${kind} ${context.network}`
    tries.ask(from)
    tries.count(from)
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const reference = newId().slice(0, 8)
    const name = `${new Date().toISOString().slice(0, 10)}-${kind}-${reference}.json`
    writeFileSync(join(folder, name), encode(redact(content)), { mode: 0o600 })
    // Their names begin with the day.
    for (const old of readdirSync(folder).sort().slice(0, -mostKept)) rmSync(join(folder, old))
    return data({ reference })
  }

  return [
    {
      method: 'POST',
      path: '/debug/state',
      bodyLimit: 8 * 1024 * 1024,
      handle: (request) => keep('state', request, checked(stateReport, request.params)),
    },
    {
      method: 'POST',
      path: '/crash-reports',
      needsNoToken: true,
      bodyLimit: 256 * 1024,
      handle: (request) =>
        keep(request.params['kind'] === 'support--message' ? 'support' : 'crash', request, request.params),
    },
  ]
}
