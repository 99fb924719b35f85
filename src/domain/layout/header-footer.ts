/** A value that can stand in headers, footers and on the title page, as settings offer it. */
export interface HeaderFooterVariable {
  /** As it is written in the text. */
  token: string
  sample: string
  /** English; views translate it. */
  description: string
  color?: 'gray' | 'yellow' | 'orange' | 'pink'
  /** Field of the script that it stands for. */
  scriptField?: 'title' | 'subtitle'
  isRevisionColor?: true
  isCollatedRevision?: true
}

const date = 'Jan 01, 2021'

const variables: readonly HeaderFooterVariable[] = [
  { token: '{{ pg }}', sample: '23.', description: 'Current page number', color: 'gray' },
  { token: '{{ script.title }}', sample: '[[Title]]', description: 'Script title', scriptField: 'title' },
  { token: '{{ script.subtitle }}', sample: '[[Subtitle]]', description: 'Script subtitle', scriptField: 'subtitle' },
  { token: '{{ revision.revision-color }}', sample: 'Green', description: 'Revision Color', isRevisionColor: true },
  { token: '{{ revision.description }}', sample: '[[Revision description]]', description: 'Description of revision' },
  { token: '{{ collated-revision }}', sample: 'Blue Rev.', description: 'Collated revision', isCollatedRevision: true },
  {
    token: '{{ collated-revision-with-date }}',
    sample: 'Blue Rev. (01/01/2022)',
    description: 'Collated revision with date',
    isCollatedRevision: true,
  },
  { token: '{{ draft.description }}', sample: '[[Draft description]]', description: 'Description of this draft' },
  { token: '{{ current-date }}', sample: date, description: 'Date of export', color: 'yellow' },
  { token: '{{ last-edit-date }}', sample: date, description: 'Date of edits', color: 'orange' },
  { token: '{{ snapshot.date }}', sample: date, description: 'Date of edits', color: 'orange' },
  { token: '{{ revision.date }}', sample: date, description: 'Date of revision', color: 'pink' },
]

export const headerFooterVariables: ReadonlyMap<string, HeaderFooterVariable> = new Map(
  variables.map((variable) => [variable.token, variable]),
)

const piece = /(\{\{[^{}\n\r]+\}\})|\{+|[^{]+/g

/**
 * A text cut into plain pieces and variables, in order. What looks like a variable but is none is handed on as it is
 * written.
 */
export function renderHeaderFooterTemplate<T>(
  text: string | undefined,
  renderVariable: (variable: HeaderFooterVariable | string) => T,
  renderText: (text: string) => T,
): T[] {
  return Array.from((text ?? '').matchAll(piece), ([found, token]) =>
    token ? renderVariable(headerFooterVariables.get(token) ?? token) : renderText(found),
  )
}

/** Widths for the three texts of a header, in characters: the middle one stays in the middle while there is room. */
export function fitHeaderFooter(
  width: number,
  left: number,
  center: number,
  right: number,
): [left: number, center: number, right: number] {
  const side = Math.max(left, right)
  return 2 * side + center <= width ? [side, center, side] : [left, center, right]
}

type Cell = { text: string }

/** What stands above a page's text. The right cell holds the page's number until somebody writes another text there. */
export const headerCells = <C extends Cell>(header: { left?: C; center?: C; right?: C } = {}) => ({
  right: { text: '{{ pg }}' } as C,
  ...header,
})

interface PageNumbering {
  firstPageSkip?: 0 | 1
  introPages?: number
}

/** The printed number of a page, counted from 0, behind the pages that don't count; nothing on those. */
export function countedPage(page: number, { introPages = 0 }: PageNumbering = {}): number | undefined {
  return page < introPages ? undefined : page - introPages + 1
}

/** Whether a page, counted from 0, has its header and footer. */
export const showsHeaderFooter = (page: number, settings: PageNumbering = {}): boolean =>
  countedPage(page, settings) !== undefined && page >= (settings.firstPageSkip ?? 1)
