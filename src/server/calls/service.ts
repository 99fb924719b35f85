/*
 * Logs usage events by name and raises an error on demand. Names are written as JSON, which
 * escapes line breaks, so an event can't spread over several log lines.
 */
import { object, optional, record, textUpTo } from '#protocol/shape'
import { anyone } from '../access'
import { call } from '../call'
import { logger } from '../log'
import { forbidden } from '../refusal'

const log = logger('usage')

export const serviceCalls = [
  call('track-event', {
    params: record({ name: textUpTo(100), properties: optional(object) }),
    right: anyone,
    // Only that it happened: who did it, and with what, is nobody's business.
    run: (_context, { name }) => log.debug(JSON.stringify(name)),
  }),
  call('provoke-failure', {
    params: record({}),
    // Either mark on the account is enough.
    right({ account }) {
      if (!account.info.staff && !account.info.developer) throw forbidden()
    },
    run() {
      throw new Error('Provoked')
    },
  }),
]
