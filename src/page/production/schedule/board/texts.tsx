import type { Day } from '#domain/ids'
import type { DateRange } from '#domain/schedule'

/** Pages and eighths, which the trade never reduces: 1 4/8. */
export const Eighths = ({ eighths }: { eighths: number }) =>
  eighths > 0 && (
    <>
      {Math.floor(eighths / 8) || ''}
      {/* Without it "5 2/8" is read as "52/8". */}
      <span className="tw:text-[0px]"> </span>
      <b className="tw:ml-0.75 tw:inline-block tw:w-5 tw:text-left tw:font-[inherit] tw:diagonal-fractions">
        {eighths % 8 ? `${eighths % 8}/8` : ''}
      </b>
    </>
  )

/** Mon, May 4, 2026; Mon, May 4; May 4; the same short, and with its year; Mon; May 2026. */
const looks = {
  whole: { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' },
  thisYear: { weekday: 'short', month: 'short', day: 'numeric' },
  day: { month: 'long', day: 'numeric' },
  brief: { month: 'short', day: 'numeric' },
  dated: { month: 'short', day: 'numeric', year: 'numeric' },
  weekday: { weekday: 'short' },
  month: { month: 'long', year: 'numeric' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>

const formats = new Map<string, Intl.DateTimeFormat>()

function formatOf(look: keyof typeof looks): Intl.DateTimeFormat {
  const language = document.documentElement.lang === 'fr' ? 'fr' : 'en-US'
  const key = `${language} ${look}`
  const format = formats.get(key) ?? new Intl.DateTimeFormat(language, { ...looks[look], timeZone: 'UTC' })
  formats.set(key, format)
  return format
}

/** A date in the language of the page. */
export const dateText = (date: Day, look: keyof typeof looks = 'whole'): string =>
  formatOf(look).format(Date.parse(date))

/** May 4 – 10: the dates below say the rest. */
export const weekText = ({ from, to }: DateRange): string =>
  formatOf('brief').formatRange(Date.parse(from), Date.parse(to))

/** May 4 – 29; their year, if it isn't this one. */
export function datesText({ from, to }: DateRange): string {
  const year = String(new Date().getFullYear())
  const format = formatOf(from.startsWith(year) && to.startsWith(year) ? 'brief' : 'dated')
  return format.formatRange(Date.parse(from), Date.parse(to))
}

const endings: Readonly<Partial<Record<Intl.LDMLPluralRule, string>>> = { one: 'st', two: 'nd', few: 'rd' }
const ordinals = new Intl.PluralRules('en', { type: 'ordinal' })

/** May 4th, 2026. */
export function ordinalDateText(date: Day): string {
  if (document.documentElement.lang === 'fr') return dateText(date)
  const [year, , day] = date.split('-').map(Number)
  const name = new Date(date).toLocaleDateString('en-US', { month: 'short', timeZone: 'UTC' })
  return `${name} ${day}${endings[ordinals.select(day!)] ?? 'th'}, ${year}`
}
