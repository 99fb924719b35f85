import type { Time } from '#domain/ids'
import { renderHeaderFooterTemplate } from '#domain/layout'
import type { PdfRequest } from './request'

/** What a header says apart on each page. */
export interface PageFacts {
  /** As it is printed. */
  pageNumber: string
  /** Of the last revision that touched the page. */
  revision?: { color?: string | undefined; date?: Time | undefined } | undefined
}

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** Fills the variables of headers, footers and the title page. One that nobody knows stays as it is written. */
export function templateFiller({ script, draft, revision, now, timeZone }: PdfRequest) {
  const inZone = (options: Intl.DateTimeFormatOptions, locale: string) => {
    const format = new Intl.DateTimeFormat(locale, { ...options, timeZone })
    return (time: Time | undefined) => (time === undefined ? '' : format.format(time))
  }
  const longDate = inZone({ month: 'short', day: '2-digit', year: 'numeric' }, 'en-US')
  const shortDate = inZone({ day: '2-digit', month: '2-digit', year: 'numeric' }, 'en-GB')
  const revisionName = (color: string | undefined) => (color ? `${capitalized(color)} Rev.` : '')

  const values: Readonly<Record<string, string>> = {
    '{{ script.title }}': script.title,
    '{{ script.subtitle }}': script.subtitle ?? '',
    '{{ revision.revision-color }}': revision?.color ? capitalized(revision.color) : '',
    '{{ revision.description }}': revision?.description ?? '',
    '{{ revision.date }}': longDate(revision?.date),
    '{{ snapshot.date }}': longDate(revision?.date),
    '{{ draft.description }}': draft?.description ?? '',
    '{{ current-date }}': longDate(now),
    '{{ last-edit-date }}': longDate(revision?.date ?? draft?.editedAt),
  }

  return (text: string | undefined, page?: PageFacts): string => {
    const collated = revisionName(page?.revision?.color ?? revision?.color)
    const onPage: Readonly<Record<string, string>> = {
      '{{ pg }}': page?.pageNumber ? `${page.pageNumber}.` : '',
      '{{ collated-revision }}': collated,
      '{{ collated-revision-with-date }}': collated && `${collated} (${shortDate(page?.revision?.date ?? now)})`,
    }
    const fill = (token: string) => onPage[token] ?? values[token] ?? token
    return renderHeaderFooterTemplate(
      text,
      (variable) => fill(typeof variable === 'string' ? variable : variable.token),
      (plain) => plain,
    ).join('')
  }
}

export type FillTemplate = ReturnType<typeof templateFiller>
