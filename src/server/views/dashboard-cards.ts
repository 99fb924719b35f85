import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DashboardCard, DeskData } from '#protocol'
import { list, number, oneOf, optional, record, type Shape, text } from '#protocol/shape'
import { logger } from '../log'

const log = logger('dashboard')

/** Addresses of this server, or of the web. */
const url: Shape<string> = {
  fault: (value) =>
    text.fault(value) ?? (/^(https?:\/)?\/[^/]/.test(value as string) ? undefined : ': an address expected'),
}

const featured = record({
  kind: oneOf('featured'),
  title: text,
  subtitle: optional(text),
  icon: optional(text),
  label: optional(text),
  cardKind: optional(oneOf('error', 'warn', 'primary', 'info')),
  url: optional(url),
})

const listing = record({
  kind: oneOf('featured', 'buttons', 'links'),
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
})

const card: Shape<DashboardCard> = {
  fault: (value) => ((value as DashboardCard | null)?.kind === 'featured' ? featured : listing).fault(value),
}

const block: Shape<NonNullable<DeskData['dashboardCards']>> = record({
  id: text,
  title: text,
  cards: list(card),
  notice: optional(record({ title: text, text: optional(text), label: optional(text), url: optional(url) })),
})

/** The reader counts letters; people count lines. Without a place it has come to the end. */
function mistake(content: string, message: string): string {
  const place = Number(/ at position (\d+)/.exec(message)?.[1] ?? content.length)
  const [what] = message.split(/ in JSON| at position/)
  return `${what} in line ${content.slice(0, place).split('\n').length}`
}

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
    log.warn(`nobody sees dashboard.json: ${fault.replace(/^\W+/, '')}`)
  } catch (error) {
    log.warn(`nobody sees dashboard.json: ${mistake(content, (error as Error).message)}`)
  }
  return undefined
}
