import type { TitleBlock, TitleText } from './title-block'

// A first page is drawn with lines: which of them is the title follows from where it stands.

const isCredit = (line: string) =>
  /^(?:(?:written|screenplay|teleplay|story|created|adapted|directed)\b.*\bby|(?:a |an |original )?(?:screenplay|teleplay|story|script) by|by|écrit\b.*\bpar|(?:un )?scénario (?:de|par)):?$/i.test(
    line,
  )

export interface TitleLine {
  text: string
  bold?: boolean
  underline?: boolean
  italic?: boolean
  centered: boolean
  /** In the lower left corner. */
  atLeft?: boolean
  /** Empty lines above it. */
  above: number
}

const titleText = (lines: readonly TitleLine[]): TitleText | undefined =>
  lines.length === 0
    ? undefined
    : {
        text: lines.map(({ text }) => text).join('\n'),
        ...(lines.every(({ bold }) => bold) && { bold: true }),
        ...(lines.every(({ underline }) => underline) && { underline: true }),
        ...(lines.every(({ italic }) => italic) && { italic: true }),
      }

/** Whom to ask, and what else stands in a corner, such as the draft's date: a gap keeps them apart. */
function cornerText(lines: readonly TitleLine[]): TitleText | undefined {
  const text = lines.map((line, index) => (index > 0 && line.above > 0 ? `\n${line.text}` : line.text)).join('\n')
  const whole = titleText(lines)
  return whole && { ...whole, text }
}

/** Lines without a gap between them; one that says who wrote it stands alone, with or without a gap before the name. */
function groupsOf(lines: readonly TitleLine[]): TitleLine[][] {
  const groups: TitleLine[][] = []
  for (const line of lines) {
    const last = groups.at(-1)
    if (!last || line.above > 0 || isCredit(line.text) || isCredit(last[0]!.text)) groups.push([line])
    else last.push(line)
  }
  return groups
}

/** What the lines of a first page are. */
export function titleBlockOfLines(lines: readonly TitleLine[]): TitleBlock {
  const block: TitleBlock = {}
  const [title, ...others] = groupsOf(lines.filter((line) => line.centered))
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
  const corners = lines.filter((line) => !line.centered)
  const atRight = corners.filter((line) => !line.atLeft)
  const contact = cornerText(atRight.length ? atRight : corners)
  const contactLeft = atRight.length ? cornerText(corners.filter((line) => line.atLeft)) : undefined
  if (contactLeft) block.contactLeft = contactLeft
  if (contact) block.contact = contact
  return block
}
