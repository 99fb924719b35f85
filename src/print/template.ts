/*
 * Turns a text with variables into the text that is printed. `templateFiller` runs once for a
 * request and builds a table from token to function; the function it returns is then called for
 * each text, with the page's place if there is one, and looks up every variable there. The page
 * number and the collated revision come from that place, the other values from the request.
 */
import { revisionTitle } from '#domain/history'
import type { Time } from '#domain/ids'
import { renderHeaderFooterTemplate } from '#domain/layout'
import type { PdfRequest, Revision } from './request'

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const longDate = { locale: 'en-US', month: 'short', day: '2-digit', year: 'numeric' } as const
/**
 * The British locale puts the day first: 5 January 2026 becomes 05/01/2026.
 */
const shortDate = { locale: 'en-GB', day: '2-digit', month: '2-digit', year: 'numeric' } as const

/** What some variables stand for depends on the page. */
export interface TemplatePlace {
  pageNumber: string
  /** In which it was handed out last; none for a page that never changed. */
  revision?: Revision
}

/** Fills the variables of headers, footers and the title page. One that nobody knows stays as it is written. */
export function templateFiller({ script, draft, revision, now, timeZone }: PdfRequest) {
  const dateText = (time: Time | undefined, { locale, ...format }: typeof longDate | typeof shortDate = longDate) =>
    time === undefined ? '' : new Intl.DateTimeFormat(locale, { ...format, timeZone }).format(time)
  // An empty label counts as none, so the colour steps in: `blue` gives "Blue".
  const nameOf = ({ color, label }: Revision = {}) => label || (color ? capitalized(color) : '')

  // Looks at the page's revision, not at the request's. Without a name there is no text, not even
  // a date; with a name but no date, `now` is printed.
  function collated({ revision: own }: Partial<TemplatePlace> = {}, withDate: boolean): string {
    const name = nameOf(own)
    if (!name) return ''
    return revisionTitle(name, withDate ? dateText(own?.date ?? now, shortDate) : undefined)
  }

  const values: Readonly<Record<string, (place?: TemplatePlace) => string>> = {
    '{{ pg }}': (place) => (place?.pageNumber ? `${place.pageNumber}.` : ''),
    '{{ script.title }}': () => script.title,
    '{{ script.subtitle }}': () => script.subtitle ?? '',
    '{{ revision.revision-color }}': () => nameOf(revision),
    '{{ revision.description }}': () => revision?.description ?? '',
    '{{ revision.date }}': () => dateText(revision?.date),
    '{{ snapshot.date }}': () => dateText(revision?.date),
    '{{ collated-revision }}': (place) => collated(place, false),
    '{{ collated-revision-with-date }}': (place) => collated(place, true),
    '{{ draft.description }}': () => draft?.description ?? '',
    '{{ current-date }}': () => dateText(now),
    '{{ last-edit-date }}': () => dateText(revision?.date ?? draft?.editedAt),
  }

  return (text: string | undefined, place?: TemplatePlace): string =>
    renderHeaderFooterTemplate(
      text,
      (variable) => {
        const token = typeof variable === 'string' ? variable : variable.token
        // `??` keeps the empty text of a known variable; only a token that is missing from the
        // table is put back as written.
        return values[token]?.(place) ?? token
      },
      (plain) => plain,
    ).join('')
}

export type FillTemplate = ReturnType<typeof templateFiller>
