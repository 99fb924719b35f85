import { SaxesParser } from 'saxes'

/** An element with its children in their order; text between them stands among them. */
export interface XmlElement {
  tag: string
  attributes: Readonly<Record<string, string>>
  children: readonly (XmlElement | string)[]
}

/** Deeper than any script; a file that nests its elements without end is none. */
const deepest = 200
/** Ten times as many as the longest scripts have; each takes more room here than in its file. */
const mostElements = 400_000

/**
 * Reads a file into its root. Entities that a file defines for itself stay as they are written: they could name other
 * files, or grow without end. Throws where the file is no XML.
 */
export function parseXml(text: string): XmlElement {
  const parser = new SaxesParser()
  const open: { tag: string; attributes: Record<string, string>; children: (XmlElement | string)[] }[] = []
  let root: XmlElement | undefined
  let count = 0
  parser.on('error', (error) => {
    throw error
  })
  parser.on('opentag', ({ name, attributes }) => {
    if (open.length >= deepest) throw new Error('This file has too many elements within each other.')
    if (++count > mostElements) throw new Error('This file has too many elements.')
    const element = { tag: name, attributes: attributes as Record<string, string>, children: [] }
    open.at(-1)?.children.push(element)
    root ??= element
    open.push(element)
  })
  parser.on('closetag', () => open.pop())
  const addText = (piece: string) => open.at(-1)?.children.push(piece)
  parser.on('text', addText)
  parser.on('cdata', addText)
  parser.write(text.replace(/^\uFEFF/, '')).close()
  if (!root) throw new Error('This file is empty.')
  return root
}

export const childrenOf = (element: XmlElement | undefined, tag?: string): XmlElement[] =>
  (element?.children ?? []).flatMap((child) =>
    typeof child !== 'string' && (tag === undefined || child.tag === tag) ? [child] : [],
  )

export const childOf = (element: XmlElement | undefined, tag: string): XmlElement | undefined =>
  element?.children.find((child): child is XmlElement => typeof child !== 'string' && child.tag === tag)

/** All the text of an element, whatever stands in it: some programs put misspelled words into elements of their own. */
export const textOf = ({ children }: XmlElement): string =>
  children.map((child) => (typeof child === 'string' ? child : textOf(child))).join('')

type Attributes = Readonly<Record<string, string | number | undefined>>

/** An element to write; attributes without a value are left out. */
export const element = (
  tag: string,
  attributes: Attributes = {},
  children: readonly (XmlElement | string)[] = [],
): XmlElement => ({
  tag,
  attributes: Object.fromEntries(
    Object.entries(attributes).flatMap(([name, value]) => (value === undefined ? [] : [[name, String(value)]])),
  ),
  children,
})

const signs: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  '\n': '&#10;',
  '\r': '&#13;',
  '\t': '&#9;',
}

/** Characters that no XML may hold: a file with a single one of them can't be opened by anybody. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const controls = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g
const halfLetters = /[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g

export const withoutControls = (text: string): string => text.replace(controls, '').replace(halfLetters, '')

const escaped = (text: string, what: RegExp) => withoutControls(text).replace(what, (sign) => signs[sign]!)

/** A text as it stands between elements or as the value of an attribute. */
export const xmlText = (text: string): string => escaped(text, /[&<>"\n\r\t]/g)

function writeElement({ tag, attributes, children }: XmlElement, depth: number, lines: string[]): void {
  const indent = '  '.repeat(depth)
  const names = Object.entries(attributes).map(([name, value]) => ` ${name}="${xmlText(value)}"`)
  const start = `${indent}<${tag}${names.join('')}`
  if (children.length === 0) lines.push(`${start}/>`)
  else if (children.every((child) => typeof child === 'string'))
    lines.push(`${start}>${escaped(children.join(''), /[&<>\r]/g)}</${tag}>`)
  else {
    lines.push(`${start}>`)
    for (const child of children) if (typeof child !== 'string') writeElement(child, depth + 1, lines)
    lines.push(`${indent}</${tag}>`)
  }
}

export function writeXml(root: XmlElement): string {
  const lines = ['<?xml version="1.0" encoding="UTF-8" standalone="no" ?>']
  writeElement(root, 0, lines)
  return `${lines.join('\n')}\n`
}
