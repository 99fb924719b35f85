import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DashboardCard, DeskData } from '#protocol'
import { either, list, number, oneOf, optional, record, type Shape, text } from '#protocol/shape'
import { logger } from '../log'

const log = logger('dashboard')

/** Addresses of this server, or of the web. */
const url: Shape<string> = {
  fault: (value) =>
    text.fault(value) ?? (/^(https?:\/)?\/[^/]/.test(value as string) ? undefined : ': an address expected'),
}

const card = either(
  record({
    kind: oneOf('featured'),
    title: text,
    subtitle: optional(text),
    icon: optional(text),
    label: optional(text),
    cardKind: optional(oneOf('error', 'warn', 'primary', 'info')),
    url: optional(url),
  }),
  record({
    kind: oneOf('buttons', 'links'),
    title: optional(text),
    icon: optional(text),
    items: list(
      record({
        kind: optional(text),
        icon: optional(text),
        label: text,
        url: optional(url),
        date: optional(number),
      }),
    ),
  }),
) as Shape<DashboardCard>

const block: Shape<NonNullable<DeskData['dashboardCards']>> = record({ id: text, title: text, cards: list(card) })

/** What the keeper of this server tells everybody on the desk: the file "dashboard.json" among its data, if there is one. */
export function dashboardCards(dataFolder: string): DeskData['dashboardCards'] {
  let content: string
  try {
    content = readFileSync(join(dataFolder, 'dashboard.json'), 'utf8')
  } catch {
    return undefined
  }
  try {
    const cards: unknown = JSON.parse(content)
    const fault = block.fault(cards)
    if (!fault) return cards as DeskData['dashboardCards']
    log.warn(`dashboard.json${fault}`)
  } catch (error) {
    log.warn('dashboard.json', String(error))
  }
  return undefined
}
