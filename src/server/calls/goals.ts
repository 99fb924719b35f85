/*
 * Begins the caller's writing month with a script they are an author of, telling that account
 * alone, and answers what the month has come to so far.
 */
import { id, record, tuple } from '#protocol/shape'
import { onScript } from '../access'
import { call, query } from '../call'
import { beginMonth, writingMonth } from '../scripts/writing-days'

export const goalCalls = [
  call('mark-writing-month-document', {
    params: record({ scriptId: id }),
    right: onScript('author'),
    run(context, _params, script) {
      beginMonth(context, script)
      context.changed([context.accountId], ['currentAccount'])
    },
  }),
]

export const goalQueries = [query('writing-month', tuple(), (context) => writingMonth(context))]
