/*
 * Turns a file into paragraphs, with title and author if it names them, and paragraphs into a
 * document. `readImport` picks a reader by extension; the reader decodes the bytes, splits off a
 * title page and has the rest cut into paragraphs. `documentOf` is a separate step that works on
 * paragraphs from any source.
 */
import { type Document, type Edition, newDocument, type Paragraph } from '#domain/document'
import { readFootnotes, textToParagraphs } from '#domain/exchange'
import type { ScriptSettings } from '#protocol'
import { invalid, Refusal } from './refusal'

export interface Imported {
  paragraphs: Paragraph[]
  title?: string
  writtenBy?: string
  importedFrom: ScriptSettings['importedFrom']
}

/** Text files come in whatever their program wrote; what isn't UTF-8 is nearly always Windows' Latin. */
function textOf(bytes: Uint8Array): string {
  // The first two bytes may be a byte order mark that tells UTF-16 apart. An empty file has
  // neither and is read as UTF-8.
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    // Without `fatal`, wrong bytes would silently become replacement characters and the fallback
    // would never run. A lone 0xE9, for instance, is no UTF-8 but an "é" in Windows-1252.
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

const titleKey = /^(title|credit|authors?|source|notes|draft date|date|contact|copyright|revision):(.*)$/i

/** Fountain files may begin with lines of "Key: value", some of them followed by indented lines, up to a blank one. */
function splitTitlePage(text: string): { fields: Map<string, string>; body: string } {
  const fields = new Map<string, string>()
  const lines = text.replace(/\r\n?/g, '\n').split('\n')
  if (!titleKey.test(lines[0] ?? '')) return { fields, body: text }
  let key = ''
  // The search doubles as the loop: it collects fields until the first line that is neither a key
  // nor indented, and that line's index is where the body starts. The first line is known to hold
  // a key, so `key` is set before an indented line needs it.
  const end = lines.findIndex((line) => {
    const [, name, value = ''] = titleKey.exec(line) ?? []
    // "Author" and "Authors" share one field this way, so `readText` has to ask only for `author`.
    if (name) key = name.toLowerCase().replace(/s$/, '')
    else if (!/^\s+\S/.test(line)) return true
    const more = (name ? value : line).trim().replace(/[*_]/g, '')
    // "Title: _Big_" followed by an indented "Fish" gives "Big Fish"; empty pieces are dropped, so
    // a bare "Title:" adds no space.
    fields.set(key, [fields.get(key), more].filter(Boolean).join(' '))
    return false
  })
  // `end` is -1 when the title page fills the whole text; `slice(-1)` would then take its last
  // line for the body.
  return { fields, body: end < 0 ? '' : lines.slice(end).join('\n') }
}

function readText(text: string, edition: Edition, importedFrom: Imported['importedFrom']): Imported {
  const { fields, body } = splitTitlePage(text)
  return {
    paragraphs: textToParagraphs(body, { defaultKind: edition === 'quorvel' ? 'general' : 'action' }),
    title: fields.get('title'),
    writtenBy: fields.get('author'),
    importedFrom,
  }
}

const readers: Record<string, (bytes: Uint8Array, edition: Edition) => Imported> = {
  fountain: (bytes, edition) => readText(textOf(bytes), edition, 'fountain'),
  txt: (bytes, edition) => readText(textOf(bytes), edition, 'text'),
  md: (bytes, edition) => readText(textOf(bytes), edition, 'text'),
}

/** Reads a file by its extension. */
export async function readImport(file: File, edition: Edition): Promise<Imported> {
  // "Night.TXT" gives `txt`. A name without a dot is taken whole.
  const read = readers[file.name.toLowerCase().split('.').at(-1) ?? '']
  if (!read) throw new Refusal('unsupported-type', 'Choose .fountain, .txt or .md')
  const imported = read(new Uint8Array(await file.arrayBuffer()), edition)
  if (imported.paragraphs.length === 0) throw invalid('There is no text in this file.')
  return imported
}

export function documentOf(paragraphs: readonly Paragraph[], edition: Edition): Document {
  if (edition !== 'quorvel') return newDocument(edition, paragraphs)
  const { text, footnotes } = readFootnotes(paragraphs)
  // The new document gets the running text only. Footnotes are then added to the same `paragraphs`
  // by id, and `footnotes` keeps their order.
  const document = newDocument(edition, text)
  if (footnotes.length === 0) return document
  return {
    ...document,
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(footnotes.map((footnote) => [footnote.id, footnote])) },
    footnotes: footnotes.map(({ id }) => id),
  }
}
