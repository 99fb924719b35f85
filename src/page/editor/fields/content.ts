import type { Mark, Node, Schema, Slice } from 'prosemirror-model'
import { type Attributes, type RichText, richText, richTextRuns, type TextRange } from '#domain/document'
import { markKeys, objectKeyOf } from './marks'

/** The marks of a field's schema that draw these attributes; what has no mark there is kept by the document alone. */
export const marksOf = (schema: Schema, attrs: Attributes): Mark[] =>
  markKeys.flatMap((key) => {
    const type = schema.marks[key]
    return type && attrs[key] ? [type.create({ value: attrs[key] })] : []
  })

/** One run of text as the editor holds it: an inline object, or text with its marks. */
export function inlineNode(schema: Schema, text: string, attrs: Attributes = {}): Node {
  const key = objectKeyOf(attrs)
  const object = key && schema.nodes[key]
  return object ? object.create({ target: attrs[key] }) : schema.text(text, marksOf(schema, attrs))
}

export const contentToDoc = (schema: Schema, content: RichText): Node =>
  schema.topNodeType.create(
    null,
    richTextRuns(content).map(({ text, attrs }) => inlineNode(schema, text, attrs)),
  )

/** The attributes that a piece of an editor's content stands for. */
export const attributesOfNode = (node: Node): Attributes => ({
  ...(!node.isText && { [node.type.name]: node.attrs['target'] }),
  ...Object.fromEntries(node.marks.map((mark) => [mark.type.name, mark.attrs['value']])),
})

function readRuns(visit: (each: (node: Node) => void) => void): RichText {
  let text = ''
  const ranges: TextRange[] = []
  visit((node) => {
    const start = text.length
    text += node.textContent || (node.type.spec.leafText?.(node) ?? '')
    ranges.push({ start, end: text.length, attrs: attributesOfNode(node) })
  })
  return richText(text, ranges)
}

export const docToContent = (doc: Node): RichText => readRuns((each) => doc.forEach(each))

export const sliceToContent = (slice: Slice): RichText => readRuns((each) => slice.content.forEach(each))

/** A place or a span of a field's text; `end` is wherever the text ends by then. */
export type SelectionRequest = { anchor: number; head: number } | { offset?: number | 'end'; length?: number | 'end' }

export function selectionRange(doc: Node, request: SelectionRequest): [from: number, to: number] {
  const end = doc.content.size
  const within = (position: number) => Math.max(0, Math.min(position, end))
  if ('anchor' in request) return [within(request.anchor), within(request.head)]
  const { offset = 0, length = 0 } = request
  const from = offset === 'end' ? end : within(offset)
  return [from, offset === 'end' || length === 'end' ? end : within(from + length)]
}
