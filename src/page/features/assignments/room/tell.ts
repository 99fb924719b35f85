import { type AppEvent, event, type Translate } from '#page/core'
import type { Refused } from '#page/sync'
import { namesOf } from '../../teams'

export const warn = (text: string): AppEvent => event('add-toast', { kind: 'warn', text })
export const fail = (text: string): AppEvent => event('add-toast', { kind: 'error', text })
export const done = (text: string): AppEvent =>
  event('add-toast', { bubble: true, icon: 'phosphor/check', text, duration: 3000 })

/** The server's own sentence, or ours where it has none. What the writer was told already isn't said again. */
export const failure = ({ error, told }: Refused, text: string): AppEvent[] =>
  told ? [] : [fail(error?.message ?? text)]

export const unknownAccounts = (translate: Translate, notFound: readonly string[] = []): AppEvent[] =>
  notFound.length === 0
    ? []
    : [fail(translate('assignments.unknown', 'No account found for: %1', [namesOf(notFound, translate)]))]
