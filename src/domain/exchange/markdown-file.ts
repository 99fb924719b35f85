import { newParagraph } from '#domain/document/builders'
import type { Paragraph } from '#domain/document/types'
import { NamedFootnotes } from './footnote-reader'
import { goesOn } from './hard-lines'
import { lineMarkerKind } from './line-kind'
import { textToParagraphs } from './text-reader'

// Files of other programs: their lines may end where a column did, lists go in by two blanks, and code stands in fences.

const fence = /^\s*(`{3,}|~{3,})[^`]*$/
const fenceEnd = /^(?:`{3,}|~{3,})$/
const item = /^(\s*)(?:[-*+]|\d+[.)])\s/
const rule = /^\s*(?:={3,}|(?:[-*_]\s*){3,})$/
/** Tags that stand within a text, and so may begin a line of it. */
const tagInText = '<(?!/?(?:a|b|code|del|em|i|ins|kbd|mark|q|s|small|span|strong|su[bp]|u)\\b)[a-z/!]'
const alone = new RegExp(`^\\s*(?:#{1,6}(?:\\s|$)|\\||\\[\\^[^\\]]+\\]:|${tagInText})`, 'i')
/** A line that goes on with nothing, such as a row of a table. */
const standsAlone = (line: string) => alone.test(line) || rule.test(line)
const isNote = (line: string) => /^\[\^[^\]]+\]:/.test(line)

/** Within a paragraph only the first number of a list begins one, and no list is as long as a year. */
function beginsBlock(line: string, isInList: boolean): boolean {
  const [, digits] = /^\s*(\d+)[.)](?:\s|$)/.exec(line) ?? []
  if (digits !== undefined) return digits === '1' || (isInList && digits.length < 4)
  return standsAlone(line) || item.test(line) || lineMarkerKind(line.trim()) !== undefined
}

/** Two blanks or a backslash say that the next line is one of its own. */
const hardEnd = /(?: {2}|\\)$/

/** Code is one paragraph, its fences included, which no sign in it changes. */
export function isFencedCode(text: string): boolean {
  const [first = '', ...others] = text.split('\n')
  const last = others.at(-1) ?? ''
  return fenceEnd.test(last) && first.startsWith(last) && !first.includes('`', last.length)
}

const isWrapped = (lines: readonly string[]) =>
  lines.some((line, index) => {
    const next = lines[index + 1]
    return line.length >= 50 && !standsAlone(line) && next !== undefined && goesOn(line.trim(), next.trim())
  })

/** As text has them: each level of a list goes in by four blanks. */
function withFullIndents(lines: readonly string[]): readonly string[] {
  const indents = lines.flatMap((line) => item.exec(line)?.[1]?.length || [])
  if (indents.every((indent) => indent >= 4)) return lines
  const outer: number[] = []
  return lines.map((line) => {
    const indent = item.exec(line)?.[1]?.length
    if (indent === undefined) {
      if (/^\S/.test(line)) outer.length = 0
      return line
    }
    while (outer.length > 0 && outer.at(-1)! >= indent) outer.pop()
    outer.push(indent)
    return '    '.repeat(outer.length - 1) + line.trim()
  })
}

const withOwnMarker = (line: string) =>
  line
    .replace(/^(\s*)\+(?=\s)/, '$1-')
    .replace(/^#{5,}(?=\s)/, '####')
    .replace(/^>\s*$/, '')
    .replace(/^>(?:\s*>)+/, '>')
    // Headings may close as they open, and be named for links.
    .replace(/^(#{1,4}\s.*?\S)\s*\{[#.][^{}]*\}$/, '$1')
    .replace(/^(#{1,4}\s.*?\S)\s+#+$/, '$1')

const withOwnSigns = (text: string) =>
  text
    // Pictures that lead somewhere are pictures; an address without a name is its own.
    .replace(/\[(!\[[^[\]]*\]\([^()\s]+\))\]\([^()\s]*\)/g, '$1')
    .replace(/<(https?:[^<>\s]+)>/g, '[$1]($1)')
    .replace(/(?<![\p{L}\p{N}_\\])__(?=[^\s_])([^_\n]+)(?<=[^\s\\])__(?![\p{L}\p{N}_])/gu, '**$1**')
    .replace(/<u>([^<>]+)<\/u>/gi, '[$1]{.underline}')
    // What leads to another file of the same folder leads nowhere from here.
    .replace(/(?<![!\\])\[([^[\]]+)\]\((?![a-z]+:|\/)[^()\s]*\)/gi, '$1')

/** A line alone with hyphens right below is a heading; a whole sentence has the break between two scenes there. */
function withUnderlinedHeadings(lines: readonly string[]): readonly string[] {
  const isHeading = (index: number) => {
    const [before = '', line = '', below = ''] = [lines[index - 1], lines[index], lines[index + 1]].map((each) =>
      each?.trim(),
    )
    const isSentence = /[.!?…,;:]["'”’»)]*$/.test(line) && below.length !== line.length
    return /^-{3,}$/.test(below) && line && !before && !isSentence && !beginsBlock(line, false)
  }
  return lines.map((line, index) => (isHeading(index) ? `## ${line.trim()}` : isHeading(index - 1) ? '' : line))
}

/** A footnote may have several paragraphs; here it is one. */
const withWholeNotes = (text: string): string =>
  text.replace(/^\[\^[^\]]+\]:.*(?:\n(?!\s*\[\^)(?:[ \t]*\n)*(?: {4}|\t).*)+/gm, (note) =>
    note.replace(/(?<!\s)\s*\n\s*/g, ' '),
  )

function joined(lines: readonly string[], wrapped: boolean): string[] {
  const paragraphs: string[] = []
  let isItem = false
  for (const line of lines) {
    const before = paragraphs.at(-1) ?? ''
    const isOpen = before.trim() && line.trim() && (!standsAlone(before) || isNote(before)) && !hardEnd.test(before)
    if (isOpen && wrapped && before.startsWith('>') && line.startsWith('>'))
      paragraphs.push(`${paragraphs.pop()} ${line.slice(1).trim()}`)
    else if (isOpen && !beginsBlock(line, isItem) && (wrapped || (isItem && /^\s{2}/.test(line))))
      paragraphs.push(`${paragraphs.pop()} ${line.trimStart()}`)
    else {
      paragraphs.push(line)
      isItem = item.test(line) || isNote(line)
    }
  }
  return paragraphs.map((line) => line.replace(hardEnd, ''))
}

type Part = { lines: readonly string[] } | { code: readonly string[] }

/** Lines of text, and between them code with its fences. */
function partsOf(lines: readonly string[]): Part[] {
  const parts: Part[] = []
  let read = 0
  for (let index = 0; index < lines.length; index++) {
    const sign = fence.exec(lines[index]!)?.[1]
    const end = sign ? lines.findIndex((line, at) => at > index && line.trim() === sign) : -1
    if (end < 0) continue
    parts.push({ lines: lines.slice(read, index) }, { code: lines.slice(index, end + 1) })
    read = end + 1
    index = end
  }
  return [...parts, { lines: lines.slice(read) }]
}

function codeParagraph(lines: readonly string[]): Paragraph {
  const indent = lines[0]!.search(/\S/)
  const code = lines.map((line) => line.slice(Math.min(indent, line.search(/\S|$/))))
  return newParagraph('general', { content: { text: code.join('\n') } })
}

const linkDefinition = /^\[(?!\^)([^[\]\n]+)\]:[ \t]*<?(https?:[^\s<>]+)>?(?:[ \t]+["'(][^\n]*)?$/gm

/** Links may have their addresses behind the text, as footnotes have what they say. */
function withOwnAddresses(text: string, addresses: ReadonlyMap<string, string>): string {
  if (addresses.size === 0) return text
  return text
    .replace(linkDefinition, '')
    .replace(/(?<!\\)\[([^[\]\n]+)\](?:\[([^[\]\n]*)\])?(?![([:])/g, (written, words: string, name = '') => {
      const address = addresses.get((name || words).toLowerCase())
      return address ? `[${words}](${address})` : written
    })
}

/** Footnotes may stand where their numbers do: "^[By a day.]". */
function withNotesBehind(text: string, part: number): string {
  const notes: string[] = []
  const numbered = text.replace(/(?<!\\)\^\[((?:[^[\]\n]|\[[^[\]\n]*\])+)\]/g, (_written, note: string) => {
    notes.push(`[^within-${part}-${notes.length}]: ${note}`)
    return `[^within-${part}-${notes.length - 1}]`
  })
  return [numbered, ...notes].join('\n')
}

/** The paragraphs of a Markdown file, its footnotes among them. Its first line may be its title, unless it has one. */
export function markdownToParagraphs(text: string, { hasTitle = false } = {}): Paragraph[] {
  const lines = withWholeNotes(text.replaceAll('\0', '').replace(/\r\n?/g, '\n')).split('\n')
  const wrapped = isWrapped(lines)
  const parts = partsOf(lines).map((part, index) => {
    if ('code' in part) return part
    const whole = joined(withFullIndents(withUnderlinedHeadings(part.lines)).map(withOwnMarker), wrapped)
    return { text: withNotesBehind(whole.map(withOwnSigns).join('\n'), index) }
  })
  const texts = parts.flatMap((part) => ('text' in part ? part.text : [])).join('\n')
  const footnotes = new NamedFootnotes(texts)
  const addresses = new Map(Array.from(texts.matchAll(linkDefinition), ([, name, to]) => [name!.toLowerCase(), to!]))
  return parts.flatMap((part, index) =>
    'code' in part
      ? codeParagraph(part.code)
      : textToParagraphs(withOwnAddresses(part.text, addresses), {
          defaultKind: 'general',
          isDocument: index === 0 && !hasTitle,
          footnotes,
          withPictures: true,
        }),
  )
}

/** What other programs say of a text above it: between rows of hyphens, or behind "%". */
const aboutText =
  /^\uFEFF?(?:---[ \t]*\r?\n((?:(?:[\w-]+:|[ \t#-]).*\r?\n)+?)(?:---|\.\.\.)[ \t]*(?:\r?\n|$)|((?:% .*\r?\n)+))/

/** Its title and who wrote it stand there as in other texts. */
export function withKnownTitle(text: string): string {
  const [about, entries = '', lines = ''] = aboutText.exec(text) ?? []
  if (about === undefined) return text
  const [title = '', author = ''] = lines
    ? lines.split(/\r?\n/).map((line) => line.slice(2))
    : ['title', 'author'].map((key) => new RegExp(`^${key}:[ \\t]*(.*)`, 'im').exec(entries)?.[1] ?? '')
  const known = Object.entries({ Title: title, Author: author }).flatMap(([key, value]) => {
    const words = value.trim().replace(/^(["'])(.*)\1$/, '$2')
    return words ? `${key}: ${words}` : []
  })
  return [...known, '', text.slice(about.length)].join('\n')
}
