/*
 * Reads a Final Draft title page into a title block and writes a block back as one. On the way in,
 * paragraphs are broken into trimmed lines that carry their style, their side and the number of
 * empty lines above them, and titleBlockOfLines makes the block from these. On the way out, title
 * and author are centred from the top, and counted blank paragraphs push the contact details down
 * to the foot.
 */
import type { TitleBlock, TitleText } from '../title-block'
import { type TitleLine, titleBlockOfLines } from '../title-lines'
import { childOf, childrenOf, element, parseXml, textOf, type XmlElement } from '../xml'

function linesOf(page: XmlElement | undefined): TitleLine[] {
  const lines: TitleLine[] = []
  let above = 0
  for (const paragraph of childrenOf(childOf(page, 'Content'), 'Paragraph')) {
    const runs = childrenOf(paragraph, 'Text')
    const style = runs.find(({ attributes }) => attributes['Style'])?.attributes['Style'] ?? ''
    const { Alignment: alignment } = paragraph.attributes
    for (const text of runs
      .map(textOf)
      .join('')
      .split(/\r\n|[\r\n]/)) {
      // Behind a tab begins the right half of the page.
      const [left = '', ...right] = alignment === 'Left' ? text.split(/\t+/) : [text]
      // In a left-aligned "Agent\t\tPhone" the halves are "Agent" and "Phone"; pieces behind
      // further tabs join the right half with spaces.
      const halves = [left, right.join(' ')].map((half) => half.trim())
      halves.forEach((half, index) => {
        if (half)
          lines.push({
            text: half,
            bold: style.includes('Bold'),
            underline: style.includes('Underline'),
            italic: style.includes('Italic'),
            centered: alignment === 'Center',
            atLeft: alignment !== 'Right' && index === 0,
            above,
          })
      })
      // Set only after both halves are through, so that two texts on one line get the same count;
      // a line with neither adds one to it.
      above = halves.some(Boolean) ? 0 : above + 1
    }
  }
  return lines
}

export const readTitlePage = (page: XmlElement | undefined): TitleBlock => titleBlockOfLines(linesOf(page))

/** The first page alone, without the time that the whole file takes. */
export function titlePageIn(file: string): TitleBlock {
  // Without a title page, or with one that doesn't end or can't be parsed, the result is an empty
  // block and no error.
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
/**
 * Blank lines within the contact details stay, as they take up room on the page; those at either
 * end go.
 */
const withGaps = (value: TitleText | undefined) => (value?.text.trim() ? value.text.trim().split('\n') : [])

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
  const [atLeft, atRight] = [withGaps(contactLeft), withGaps(contact)]
  // Where there is only one corner, it is the left one there.
  const side = atLeft.length > 0 ? 'Right' : 'Left'
  const details = [
    ...atLeft.map((line) => paragraph(line.trim(), '', 'Left')),
    ...atRight.map((line) => paragraph(line.trim(), '', side)),
  ]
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
      ...details,
    ]),
  ])
}
