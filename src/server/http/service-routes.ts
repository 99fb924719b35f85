/*
 * Answers what clients ask of the server as a whole: its configuration, the captcha script, the
 * calls on its data and the files of an export. The settings are fixed when the table of routes is
 * built, while addresses and services are taken from the context of each request. Calls on data go
 * through the given call table, which reads a query or performs a named request.
 */
import { editionNames } from '#domain/document'
import type { CallTable } from '../call'
import { isLong } from '../long-transit'
import { Refusal } from '../refusal'
import type { Settings } from '../settings'
import { data, dataInTurn, file, plain, redirect } from './replies'
import type { Route } from './routes'

/**
 * Writes nested objects as EDN maps with keyword keys: `{ server: { id: 'a' } }` becomes `{:server
 * {:id "a"}}`. Strings and booleans are written as in JSON.
 */
const edn = (value: string | boolean | object): string =>
  typeof value === 'object'
    ? `{${Object.entries(value)
        .map(([key, inner]) => `:${key} ${edn(inner)}`)
        .join(' ')}}`
    : JSON.stringify(value)

export const serviceRoutes = (
  calls: CallTable,
  { edition, takesReports, analytics }: Pick<Settings, 'edition' | 'takesReports' | 'analytics'>,
): Route[] => [
  {
    method: 'GET',
    path: '/client-config.edn',
    handle({ context }) {
      const { url } = context.from
      // Replacing only the leading "http" keeps the encryption as it is: "http:" becomes "ws:" and
      // "https:" becomes "wss:".
      const config = {
        apiUrl: url,
        webUrl: url,
        socketUrl: url.replace(/^http/, 'ws'),
        filesUrl: url,
        // Programs that turn to another server put aside what belongs to this one.
        server: { id: context.services.seal.installationId, name: editionNames[edition] },
        crashReport: { enabled: takesReports, url: analytics?.url ?? `${url}/crash-reports` },
        analyticsKey: analytics?.key ?? 'none',
        captchaKey: context.services.captcha.siteKey,
      }
      return plain(edn(config), 'application/edn; charset=utf-8', { 'access-control-allow-origin': '*' })
    },
  },
  {
    method: 'GET',
    path: '/captcha.js',
    handle({ context }) {
      const { widget } = context.services.captcha
      return 'url' in widget ? redirect(widget.url) : plain(widget.code, 'text/javascript; charset=utf-8')
    },
  },
  {
    method: 'POST',
    path: '/data',
    async handle({ context, params: { request, query } }) {
      // A query goes first when both are sent. Otherwise `request` is a pair of name and
      // parameters, and missing parameters become an empty object.
      if (query !== undefined) return dataInTurn(context, () => calls.read(context, query))
      if (!Array.isArray(request)) throw new Refusal('bad-request', 'A request or a query is missing.')
      const answer = await calls.perform(context, request[0], request[1] ?? {})
      return isLong(answer) ? dataInTurn(context, () => answer) : data(answer)
    },
  },
  {
    method: 'GET',
    path: '/exports/:/:',
    handle: ({ context, parts: [token = '', name = ''] }) => file(context.services.exports.path(context, token), name),
  },
]
