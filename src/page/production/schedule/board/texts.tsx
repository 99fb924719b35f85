import type { Day } from '#domain/ids'

/** Pages and eighths, which the trade never reduces: 1 4/8. */
export const Eighths = ({ eighths }: { eighths: number }) =>
  eighths > 0 && (
    <>
      {Math.floor(eighths / 8) || ''}
      <b className="tw:ml-0.75 tw:inline-block tw:w-5 tw:text-left tw:font-[inherit] tw:diagonal-fractions">
        {eighths % 8 ? `${eighths % 8}/8` : ''}
      </b>
    </>
  )

const formats = new Map<string, Intl.DateTimeFormat>()

/** Mon, May 4, 2026, in the language of the page. */
export function dateText(date: Day): string {
  const language = document.documentElement.lang === 'fr' ? 'fr' : 'en-US'
  const format =
    formats.get(language) ??
    new Intl.DateTimeFormat(language, {
      weekday: 'short',
      month: 'short',
      day: 'numeric',
      year: 'numeric',
      timeZone: 'UTC',
    })
  formats.set(language, format)
  return format.format(Date.parse(date))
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
