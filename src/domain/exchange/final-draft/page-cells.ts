/*
 * Turns the one line of a header or footer into texts for its left, center and right, and such
 * texts back into XML. For reading, the line is cut at its tabs, its tab stops tell which side a
 * part belongs to, and labels become placeholders in double braces within the text. Writing goes
 * the same way backwards: tabs, tab stops and alignment have to agree, or reading puts a text on
 * another side.
 */
import { childOf, childrenOf, element, textOf, type XmlElement } from '../xml'

// Headers and footers: up to three texts in one line, parted by tabs, with labels where a page fills something in.

export interface CellText {
  text: string
  bold?: boolean
  italic?: boolean
  underline?: boolean
}

export type CellTexts = Partial<Record<'left' | 'center' | 'right', CellText>>

const labels: Readonly<Record<string, string>> = {
  'Page #': '{{ pg }}',
  'Collated Revisions': '{{ collated-revision }}',
}
/**
 * Not an exact reverse of the labels: two names lead to one label, so `{{
 * collated-revision-with-date }}` comes back as `{{ collated-revision }}`.
 */
const variables: Readonly<Record<string, string>> = {
  pg: 'Page #',
  'collated-revision': 'Collated Revisions',
  'collated-revision-with-date': 'Collated Revisions',
}

function cellOf(children: readonly XmlElement[]): CellText | undefined {
  const text = children
    .map((child, index) => {
      if (child.tag === 'DynamicLabel') return labels[child.attributes['Type'] ?? ''] ?? ''
      // "Page #" followed by "." reads as `{{ pg }}` alone. For other texts the pattern `/^$/`
      // matches nothing but an empty one, so they stay as they are.
      const followsNumber = children[index - 1]?.attributes['Type'] === 'Page #'
      // Ours comes with its full stop.
      return child.tag === 'Text' ? textOf(child).replace(followsNumber ? /^\./ : /^$/, '') : ''
    })
    .join('')
    .trim()
  if (!text) return undefined
  // A cell has one style for all its text: the first child that names one decides.
  const style = children.find(({ attributes }) => attributes['Style'])?.attributes['Style'] ?? ''
  return {
    text,
    ...(style.includes('Bold') && { bold: true }),
    ...(style.includes('Italic') && { italic: true }),
    ...(style.includes('Underline') && { underline: true }),
  }
}

const sideOf = (name = ''): keyof CellTexts => {
  const lower = name.toLowerCase()
  return lower === 'right' || lower === 'center' ? lower : 'left'
}

/** Parts of the line between its tabs; a text may hold several. */
function tabbed(children: readonly XmlElement[]): XmlElement[][] {
  // The first part is there before any tab. With a leading tab it stays empty, so the text behind
  // it still falls on the first tab stop.
  const parts: XmlElement[][] = [[]]
  for (const child of children)
    if (child.tag !== 'Text') parts.at(-1)!.push(child)
    else
      textOf(child)
        .split('\t')
        .forEach((text, index) => {
          if (index > 0) parts.push([])
          if (text) parts.at(-1)!.push({ ...child, children: [text] })
        })
  return parts
}

export function readCells(holder: XmlElement | undefined): CellTexts | undefined {
  const line = childOf(holder, 'Paragraph')
  if (!line) return undefined
  const stops = childrenOf(childOf(line, 'Tabstops'), 'Tabstop').map(({ attributes }) => sideOf(attributes['Type']))
  const parts = tabbed(childrenOf(line).filter(({ tag }) => tag !== 'Tabstops'))
  // With the stops Center and Right, the parts "A", nothing and "B" become left "A" and right "B".
  // Parts beyond the last stop share its side, where the first one with text stays.
  const places =
    stops.length && parts.length > 1 ? (['left', ...stops] as const) : [sideOf(line.attributes['Alignment'])]
  const cells: CellTexts = {}
  parts.forEach((part, index) => {
    const cell = cellOf(part)
    const place = places[index] ?? places.at(-1)!
    if (cell && !cells[place]) cells[place] = cell
  })
  return Object.keys(cells).length ? cells : undefined
}

const run = { AdornmentStyle: 0, Font: 'Courier Final Draft', RevisionID: 0, Size: 12 }

function writeCell(cell: CellText | undefined): XmlElement[] {
  if (!cell) return []
  const { bold, italic, underline } = cell
  const attributes = {
    ...run,
    Style: [bold && 'Bold', italic && 'Italic', underline && 'Underline'].filter(Boolean).join('+'),
  }
  // The group in the pattern keeps the placeholders among the pieces: "Page {{ pg }}" gives "Page
  // ", "{{ pg }}" and "". A placeholder without a label is written as plain text.
  return cell.text.split(/(\{\{[^{}]*\}\})/).flatMap((piece) => {
    const label = variables[/^\{\{(.*)\}\}$/.exec(piece)?.[1]?.trim() ?? '']
    if (label) return element('DynamicLabel', { ...attributes, Type: label })
    return piece ? element('Text', attributes, [piece]) : []
  })
}

const tab = element('Text', { ...run, Style: '' }, ['\t'])

export function writeCells(tag: 'Header' | 'Footer', { left, center, right }: CellTexts = {}): XmlElement {
  const several = [left, center, right].filter(Boolean).length > 1
  // A missing center or right gets neither tab nor tab stop, so both stay equal in number: left
  // and right alone have one tab and the one stop Right.
  const content = several
    ? [
        ...writeCell(left),
        ...(center ? [tab, ...writeCell(center)] : []),
        ...(right ? [tab, ...writeCell(right)] : []),
        element('Tabstops', {}, [
          ...(center ? [element('Tabstop', { Position: '4.25', Type: 'Center' })] : []),
          ...(right ? [element('Tabstop', { Position: '7.25', Type: 'Right' })] : []),
        ]),
      ]
    : writeCell(right ?? center ?? left)
  // A single cell has no tabs, so its side is told by the alignment, where readCells looks for it.
  // A line without cells gets one space, which reads back as no cell.
  const line = element(
    'Paragraph',
    {
      Alignment: several ? 'Left' : right ? 'Right' : center ? 'Center' : 'Left',
      FirstIndent: '0.00',
      Leading: 'Regular',
      LeftIndent: '1.25',
      RightIndent: '-1.00',
      SpaceBefore: 0,
      Spacing: 1,
      StartsNewPage: 'No',
    },
    content.length ? content : [element('Text', { ...run, Style: '' }, [' '])],
  )
  return element(tag, {}, [line])
}
