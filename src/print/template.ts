import type { Time } from '#domain/ids'
import { renderHeaderFooterTemplate } from '#domain/layout'
import type { PdfRequest } from './request'

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const longDate = { locale: 'en-US', month: 'short', day: '2-digit', year: 'numeric' } as const
const shortDate = { locale: 'en-GB', day: '2-digit', month: '2-digit', year: 'numeric' } as const

/** Fills the variables of headers, footers and the title page. One that nobody knows stays as it is written. */
export function templateFiller({ script, draft, revision, now, timeZone }: PdfRequest) {
  const dateText = (time: Time | undefined, { locale, ...format }: typeof longDate | typeof shortDate = longDate) =>
    time === undefined ? '' : new Intl.DateTimeFormat(locale, { ...format, timeZone }).format(time)
  const collated = revision?.color ? `${capitalized(revision.color)} Rev.` : ''

  const values: Readonly<Record<string, (pageNumber?: string) => string>> = {
    '{{ pg }}': (pageNumber) => (pageNumber ? `${pageNumber}.` : ''),
    '{{ script.title }}': () => script.title,
    '{{ script.subtitle }}': () => script.subtitle ?? '',
    '{{ revision.revision-color }}': () => (revision?.color ? capitalized(revision.color) : ''),
    '{{ revision.description }}': () => revision?.description ?? '',
    '{{ revision.date }}': () => dateText(revision?.date),
    '{{ snapshot.date }}': () => dateText(revision?.date),
    '{{ collated-revision }}': () => collated,
    '{{ collated-revision-with-date }}': () => collated && `${collated} (${dateText(now, shortDate)})`,
    '{{ draft.description }}': () => draft?.description ?? '',
    '{{ current-date }}': () => dateText(now),
    '{{ last-edit-date }}': () => dateText(revision?.date ?? draft?.editedAt),
  }

  return (text: string | undefined, pageNumber?: string): string =>
    renderHeaderFooterTemplate(
      text,
      (variable) => {
        const token = typeof variable === 'string' ? variable : variable.token
        return values[token]?.(pageNumber) ?? token
      },
      (plain) => plain,
    ).join('')
}

export type FillTemplate = ReturnType<typeof templateFiller>
