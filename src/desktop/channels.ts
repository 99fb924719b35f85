/*
 * Answers requests from the application's own pages: reading and changing the client
 * configuration, removing session cookies and archiving snapshots. answerPage checks the sender,
 * finds the handler by channel name and passes it the untyped arguments, whose shape is checked
 * before they are used. A handler may throw at once or return a promise, so a caller has to cope
 * with both.
 */
import { earlierSessionCookie, sessionCookie } from '#protocol'
import { check, object, oneOf, optional, record, text, textUpTo, tuple } from '#protocol/shape'
import type { Snapshots } from './backups'
import type { ClientConfigFile } from './client-config'
import type { Sender, ShellHost } from './host/types'

export interface ChannelContext {
  host: Pick<ShellHost, 'removeCookie' | 'pageOrigin'>
  config: ClientConfigFile
  snapshots: Pick<Snapshots, 'archive'>
}

const server = record({ id: textUpTo(300), name: textUpTo(300) })
const identities = record({ current: server, next: server })
const operation = tuple(oneOf('read', 'write', 'remove', 'client-config/clear-auth'), optional(text))

async function clearAuth({ host, config: { effective } }: ChannelContext): Promise<true> {
  // Both addresses may be the same; the set then leaves one, and its cookie is not asked about
  // twice.
  const urls = [...new Set([effective.apiUrl, effective.webUrl])]
  const left: string[] = []
  for (const name of new Set([earlierSessionCookie, ...urls.map(sessionCookie)]))
    left.push(...(await host.removeCookie(urls, name)))
  if (left.length > 0) throw new Error('Authentication cookies remain')
  return true
}

/** What a page can ask for and wait for. */
const channels: Record<string, (context: ChannelContext, args: readonly unknown[]) => unknown> = {
  'client-config': ({ config: { base, effective } }) => ({ base, effective }),
  'client-config-storage': (context, args) => {
    const [name, value = ''] = check(operation, args)
    if (name === 'client-config/clear-auth') return clearAuth(context)
    // The three names left here are method names of ClientConfigFile, so a new name in the
    // operation tuple needs a method there or a branch above.
    return context.config[name](value)
  },
  'preserve-backups': async ({ snapshots }, [given]) => {
    const { current, next } = check(identities, check(object, given))
    await snapshots.archive(current, next)
    return true
  },
}

/** Whether a message comes from a page of the application, and not from one that a window came to show. */
export const isFromOwnPage = ({ pageOrigin }: Pick<ShellHost, 'pageOrigin'>, { url }: Sender): boolean =>
  url === pageOrigin || url.startsWith(`${pageOrigin}/`)

export function answerPage(context: ChannelContext, sender: Sender, channel: string, args: readonly unknown[]) {
  if (!isFromOwnPage(context.host, sender)) throw new Error('Only pages of the application are answered')
  // An inherited name such as "toString" would otherwise be found in the table and called.
  const answer = Object.hasOwn(channels, channel) ? channels[channel] : undefined
  if (!answer) throw new Error(`No matching channel: ${channel}`)
  return answer(context, args)
}
