import type { TitleBlock, TitleText } from '../title-block'
import { childOf, childrenOf, element, parseXml, textOf, type XmlElement } from './xml'

// A first page is drawn with lines: which of them is the title follows from where it stands.

const isCredit = (line: string) =>
  /^(?:(?:written|screenplay|teleplay|story|created|adapted|directed)\b.*\bby|(?:a |an |original )?(?:screenplay|teleplay|story|script) by|by):?$/i.test(
    line,
  )

interface Line {
  text: string
  style: string
  centered: boolean
  /** Empty lines above it. */
  above: number
}

function linesOf(page: XmlElement | undefined): Line[] {
  const lines: Line[] = []
  let above = 0
  for (const paragraph of childrenOf(childOf(page, 'Content'), 'Paragraph')) {
    const runs = childrenOf(paragraph, 'Text')
    const style = runs.find(({ attributes }) => attributes['Style'])?.attributes['Style'] ?? ''
    for (const text of runs
      .map(textOf)
      .join('')
      .split(/\r\n|[\r\n]/))
      if (text.trim()) {
        lines.push({ text: text.trim(), style, centered: paragraph.attributes['Alignment'] === 'Center', above })
        above = 0
      } else above += 1
  }
  return lines
}

const titleText = (lines: readonly Line[]): TitleText | undefined =>
  lines.length === 0
    ? undefined
    : {
        text: lines.map(({ text }) => text).join('\n'),
        ...(lines.every(({ style }) => style.includes('Bold')) && { bold: true }),
        ...(lines.every(({ style }) => style.includes('Underline')) && { underline: true }),
        ...(lines.every(({ style }) => style.includes('Italic')) && { italic: true }),
      }

/** Lines up to the next gap, or to one that says who wrote it. */
function groupFrom(lines: readonly Line[], start: number): Line[] {
  const rest = lines.slice(start)
  const end = rest.findIndex((line, index) => index > 0 && (line.above > 0 || isCredit(line.text)))
  return end < 0 ? rest : rest.slice(0, end)
}

export function readTitlePage(page: XmlElement | undefined): TitleBlock {
  const lines = linesOf(page)
  const centered = lines.filter((line) => line.centered)
  const groups: Line[][] = []
  for (let index = 0; index < centered.length; index += groups.at(-1)!.length) groups.push(groupFrom(centered, index))
  const block: TitleBlock = {}
  const [title, ...others] = groups
  if (title) block.title = titleText(title)!
  const credit = others.findIndex(([line]) => isCredit(line!.text))
  const subtitle = credit < 0 ? (others[0]?.[0]?.above ?? 4) < 4 : credit > 0
  if (subtitle) block.subtitle = titleText(others[0]!)!
  if (credit >= 0) {
    block.credit = titleText(others[credit]!)!
    const author = titleText(others[credit + 1] ?? [])
    if (author) block.author = author
  }
  const rest = others.slice(credit < 0 ? Number(subtitle) : credit + 2).flat()
  const source = titleText([...(credit > 0 ? others.slice(1, credit).flat() : []), ...rest])
  if (source) block.source = source
  const contact = titleText(lines.filter((line) => !line.centered))
  if (contact) block.contact = contact
  return block
}

/** The first page alone, without the time that the whole file takes. */
export function titlePageIn(file: string): TitleBlock {
  const start = file.indexOf('<TitlePage')
  const end = file.indexOf('</TitlePage>', start)
  try {
    return start < 0 || end < 0 ? {} : readTitlePage(parseXml(file.slice(start, end + '</TitlePage>'.length)))
  } catch {
    return {}
  }
}

const paragraph = (text: string, style = '', alignment = 'Center') =>
  element(
    'Paragraph',
    {
      Alignment: alignment,
      FirstIndent: '0.00',
      Leading: 'Regular',
      LeftIndent: '1.00',
      RightIndent: '7.74',
      SpaceBefore: 0,
      Spacing: 1,
      StartsNewPage: 'No',
    },
    text ? [element('Text', { Style: style || undefined }, [text])] : [],
  )

const styleOf = ({ bold, underline }: TitleText) => [bold && 'Bold', underline && 'Underline'].filter(Boolean)
const linesIn = (value: TitleText | undefined) => value?.text.split('\n').filter((line) => line.trim()) ?? []

/** The contact details end on this line. */
const lastLine = 57

export function writeTitlePage({
  title,
  subtitle,
  credit,
  author,
  source,
  contactLeft,
  contact,
}: TitleBlock): XmlElement {
  const blank = (count: number) => Array.from({ length: Math.max(0, count) }, () => paragraph(''))
  const hasSubtitle = !!subtitle?.text.trim()
  const extra = linesIn(source)
  const details = [...linesIn(contactLeft), ...linesIn(contact)]
  const upper = [
    ...blank(15),
    paragraph(title?.text ?? '', [...styleOf(title ?? { text: '' }), 'AllCaps'].join('+')),
    ...blank(2),
    paragraph(subtitle?.text || ' ', styleOf(subtitle ?? { text: '' }).join('+')),
    ...(author?.text.trim()
      ? [
          ...blank(hasSubtitle ? 2 : 1),
          paragraph(credit?.text || 'Written by'),
          ...blank(hasSubtitle ? 1 : 2),
          ...linesIn(author).map((line) => paragraph(line)),
        ]
      : []),
    ...(extra.length
      ? [...blank(4), ...extra.map((line) => paragraph(line, source ? styleOf(source).join('+') : ''))]
      : []),
  ]
  return element('TitlePage', {}, [
    element('Content', {}, [
      ...upper,
      ...(details.length ? blank(lastLine - upper.length - details.length) : []),
      ...details.map((line) => paragraph(line, '', 'Left')),
    ]),
  ])
}
