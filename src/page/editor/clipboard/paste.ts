import type { EditorView } from 'prosemirror-view'
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import type { System } from '#page/core'
import { cleanText } from './clean-text'
import { kindType, payloadType, readPayload } from './payload'

export interface PastePlace {
  paragraphId: Id
  orderPath: OrderPath
  field: string
}

const address = /https?:\/\/\S+/g
const isAddress = (text: string) => /^https?:\/\/\S+$/.test(text)

/** Text at the caret; the addresses in it become links. */
function insertText({ state, dispatch }: EditorView, text: string): void {
  const { from } = state.selection
  const tr = state.tr.insertText(text)
  const link = state.schema.marks['link']
  for (const match of link ? text.matchAll(address) : [])
    tr.addMark(from + match.index, from + match.index + match[0].length, link!.create({ value: match[0] }))
  dispatch(tr.scrollIntoView())
}

/** Prose keeps the headings and lists of a web page; they travel as Markdown. The page is read without running it. */
async function htmlToText(html: string, plain: string): Promise<string> {
  const { default: TurndownService } = await import('turndown')
  const page = new DOMParser().parseFromString(html, 'text/html')
  for (const element of page.querySelectorAll('script, style, head, template')) element.remove()
  const service = new TurndownService({ headingStyle: 'atx', bulletListMarker: '-', emDelimiter: '*' })
  return service.turndown(page.body).trim() || plain
}

/** What a paste does in a field of the document. Answers whether it was seen to. */
export function pasteIntoField(system: System, place: PastePlace, view: EditorView, event: ClipboardEvent): boolean {
  const data = event.clipboardData
  if (!data) return false
  const { db } = system
  const own = data.getData(payloadType)
  const payload = own ? readPayload(own) : undefined
  const text = cleanText(data.getData('text/plain'))
  const kind = data.getData(kindType) || undefined
  const { from, to, empty } = view.state.selection
  const isBlock = db.ui.blockSelection !== undefined
  const target = { ...place, offset: from, length: to - from }
  const paste = (pasted: { text: string } | { paragraphs: NonNullable<typeof payload>['paragraphs'] }) =>
    system.dispatch(['paste-paragraphs', { ...target, ...pasted, ...(payload && { topic: payload.topic }), kind }])

  system.components.fields.flush()
  if (payload && place.field === 'content') {
    paste({ paragraphs: payload.paragraphs })
    return true
  }
  if (own && !payload)
    system.dispatch([
      'add-toast',
      {
        kind: 'warn',
        text: system.translate('editor.damaged-clipboard', 'What was copied is damaged. Its text was pasted.'),
        duration: 4000,
      },
    ])
  if (!text.trim()) return own !== ''
  const isMultiLine = place.field !== 'content' || db.document?.paragraphs[place.paragraphId]?.kind === 'dual'
  const severalLines = text.trim().includes('\n')
  if (isBlock || (severalLines && !isMultiLine)) {
    const html = data.getData('text/html')
    const prose = db.appId === 'quorvel' && html !== '' && severalLines
    const written = prose ? htmlToText(html, text).catch(() => text) : undefined
    if (written) void written.then((markdown) => paste({ text: markdown }))
    else paste({ text })
    return true
  }
  if (!empty && isAddress(text.trim())) {
    system.dispatch(['toggle-inline-format', { link: text.trim() }])
    return true
  }
  if (kind && view.state.doc.content.size === 0) {
    const { paragraphId, orderPath } = place
    insertText(view, text)
    system.dispatch(['adopt-kind', { paragraphId, orderPath, kind }])
    return true
  }
  // A piece of our own text keeps its marks: the field reads them by itself.
  if (kind) return false
  insertText(view, isMultiLine ? text : text.replace(/\n/g, ' ').trimEnd())
  return true
}
