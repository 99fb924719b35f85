import { mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newId } from '#domain/ids'
import { anything, matches, oneOf, optional, record, textUpTo } from '#protocol/shape'
import { Tries } from '../accounts/tries'
import type { Context } from '../context'
import { encodeLong, isLongText } from '../long-transit'
import { checked, Refusal } from '../refusal'
import { withoutSecrets } from '../workers/redact'
import { data } from './replies'
import type { Route, RouteRequest } from './routes'

const supportMessage = record({ message: textUpTo(20_000), about: optional(textUpTo(1000)) })

/** Whoever runs the server hears that somebody has a question, and whom to answer. */
function tellSupport({ services, store, visitor }: Context, to: string, { data }: { data?: unknown }, name: string) {
  const asker = visitor.session && store.find('accounts', visitor.session.accountId)
  const isMessage = matches(supportMessage, data)
  services.mailer.send({
    to,
    subject: `Support: ${isMessage && data.about ? data.about : 'a message'}`,
    text: [
      `${asker ? `${asker.name ?? ''} <${asker.email}>` : 'Somebody without an account'} writes:`,
      isMessage ? data.message : '…',
      `What their page was doing stands in the file “${name}” among the reports.`,
    ].join('\n\n'),
  })
}

const stateReport = record({ reason: oneOf('sync', 'user_debug', 'reauth'), state: anything, events: anything })

/** Reports are there to be read soon; a fault that returns every day must not fill the disk. */
const mostKept = 200

/** What pages tell when something went wrong: files apart from the works, which only the server's owner can read. */
export function reportRoutes(dataFolder: string, room = 200_000_000, support?: string): Route[] {
  const folder = join(dataFolder, 'reports')
  const tries = new Tries(10, 3_600_000)

  const keep = async (kind: 'state' | 'crash' | 'support', { context }: RouteRequest, content: object) => {
    // What people want to say isn't shut out by a page that fails again and again.
    const from = `${kind} ${context.network}`
    tries.ask(from)
    tries.count(from)
    const written = await encodeLong(content)
    const { workers } = context.services
    const text = isLongText(written) ? await workers.run(from, 'redact', written) : withoutSecrets(written)
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const reference = newId().slice(0, 8)
    const name = `${new Date().toISOString().slice(0, 10)}-${kind}-${reference}.json`
    // Their names begin with the day.
    const kept = readdirSync(folder).sort()
    for (const old of kept.splice(0, kept.length + 1 - mostKept)) rmSync(join(folder, old))
    const used = kept.reduce((sum, old) => sum + statSync(join(folder, old)).size, 0)
    if (used + text.length > room) {
      throw new Refusal('not-available', 'There is no more room for reports. Please tell whoever runs this server.')
    }
    writeFileSync(join(folder, name), text, { mode: 0o600 })
    if (kind === 'support' && support) tellSupport(context, support, content, name)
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
