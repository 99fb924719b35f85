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
  /** Headers that have it keep it. It isn't offered beside the one that it is called like. */
  isNotOffered?: true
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
  { token: '{{ snapshot.date }}', sample: date, description: 'Date of edits', color: 'orange', isNotOffered: true },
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

export type HeaderTexts = readonly [left: string, center: string, right: string]

/** Short texts have what they need, and the others share the rest. */
function shareWidth(width: number, lengths: readonly number[]): number[] {
  const widths: number[] = []
  let left = width
  const byLength = lengths.map((length, index) => ({ length, index })).sort((a, b) => a.length - b.length)
  byLength.forEach(({ length, index }, place) => {
    widths[index] = Math.min(length, Math.floor(left / (lengths.length - place)))
    left -= widths[index]
  })
  return widths
}

/**
 * The three texts of a header with their widths, in characters: the middle one stays in the middle while there is room.
 * Where they need more than a line, the longest of them end with an ellipsis.
 */
export function fitHeaderFooter(width: number, texts: HeaderTexts): { text: string; width: number; isCut: boolean }[] {
  const lengths = texts.map(({ length }) => length)
  const [left = 0, center = 0, right = 0] = lengths
  const side = Math.max(left, right)
  const blanks = Math.max(0, lengths.filter(Boolean).length - 1)
  const widths = 2 * side + center <= width ? [side, center, side] : shareWidth(width - blanks, lengths)
  return texts.map((text, index) => {
    const own = widths[index]!
    const isCut = text.length > own
    return { text: isCut ? `${text.slice(0, own - 1).trimEnd()}…` : text, width: own, isCut }
  })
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
