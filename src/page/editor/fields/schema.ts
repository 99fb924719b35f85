import {
  type AttributeSpec,
  type DOMOutputSpec,
  type MarkSpec,
  type NodeSpec,
  Schema,
  type TagParseRule,
} from 'prosemirror-model'
import type { Edition } from '#domain/document'
import {
  inlineObjects,
  type MarkElement,
  type MarkKey,
  markElements,
  markKeys,
  type ObjectKey,
  objectElement,
  objectKeys,
} from './marks'

/** What a field belongs to; it decides which marks and objects it takes. */
export type DocKind =
  'document' | 'footnote' | 'comment' | 'input' | 'note' | 'inline-field' | 'outline-field' | (string & {})

type Variant = 'plain' | 'comment' | 'input' | 'note' | 'inline' | 'script' | 'outline' | 'general' | 'footnote'

const formatting: readonly MarkKey[] = ['b', 'i', 'u', 's']
const small = { marks: [...formatting, 'link'], objects: ['mention', 'tag', 'container-ref'] } as const
const whole = { marks: markKeys, objects: objectKeys.filter((key) => key !== 'citation') }

const variants: Record<Variant, { marks: readonly MarkKey[]; objects: readonly ObjectKey[] }> = {
  plain: { marks: formatting, objects: ['mention', 'tag'] },
  comment: small,
  input: small,
  note: whole,
  inline: whole,
  script: whole,
  outline: { marks: [...formatting, 'link', 'highlight', 'text-color'], objects: ['mention', 'tag'] },
  general: whole,
  footnote: { marks: markKeys, objects: objectKeys },
}

const scriptFields = new Set(['content', 'character', 'rightCharacter', 'rightContent'])

const variantOfKind: Readonly<Record<string, Variant>> = {
  comment: 'comment',
  input: 'input',
  note: 'note',
  'inline-field': 'inline',
  'outline-field': 'outline',
  footnote: 'footnote',
}

function variantOf(field: string, docKind: DocKind, edition: Edition): Variant {
  if (!scriptFields.has(field)) return 'plain'
  return variantOfKind[docKind] ?? (docKind === 'document' && edition === 'velmorapro' ? 'script' : 'general')
}

const toDOM = ({ tag, className, style, attributes }: MarkElement): [string, Record<string, string>] => [
  tag,
  {
    class: className,
    ...attributes,
    ...(style && {
      style: Object.entries(style)
        .map(([name, value]) => `${name}: ${value}`)
        .join('; '),
    }),
  },
]

/** What pasted pages and word processors write for our marks. */
const parseRules: Partial<Record<MarkKey, NonNullable<MarkSpec['parseDOM']>>> = {
  b: [
    { tag: 'strong' },
    // Google Docs wraps everything it copies in a <b> of normal weight.
    { tag: 'b', getAttrs: (node) => node.style.fontWeight !== 'normal' && null },
    { style: 'font-weight=400', clearMark: (mark) => mark.type.name === 'b' },
    { style: 'font-weight', getAttrs: (value) => /^(bold(er)?|[5-9]\d{2,})$/.test(value) && null },
  ],
  i: [
    { tag: 'em' },
    { tag: 'i' },
    { style: 'font-style=italic' },
    { style: 'font-style=normal', clearMark: (mark) => mark.type.name === 'i' },
  ],
  u: [{ tag: 'u' }, { style: 'text-decoration=underline' }, { style: 'text-decoration-line=underline' }],
  s: [{ tag: 's' }, { tag: 'del' }, { tag: 'strike' }, { style: 'text-decoration=line-through' }],
  link: [{ tag: 'a[href]', getAttrs: (node) => ({ value: node.getAttribute('href') }) }],
}

const ownRules: Partial<Record<MarkKey, TagParseRule>> = {
  'paragraph-link': { tag: 'span.paragraph-link', getAttrs: (node) => ({ value: node.dataset['target'] }) },
  highlight: { tag: 'span.paragraph-highlight[data-color]', getAttrs: (node) => ({ value: node.dataset['color'] }) },
  'text-color': { tag: 'span.paragraph-text-color', getAttrs: (node) => ({ value: node.dataset['color'] }) },
  'upper-case': { tag: 'span.upper-case-true' },
  'production-tagging': {
    tag: 'span.paragraph-highlight[data-id]',
    getAttrs: (node) => ({ value: node.dataset['id'] }),
  },
}

const value: Record<string, AttributeSpec> = { value: { default: true } }

/** What is written behind them has nothing to do with them. */
const endingMarks: ReadonlySet<string> = new Set(['link', 'paragraph-link', 'fact-id', 'production-tagging'])

const markSpec = (key: MarkKey, edition: Edition): MarkSpec => ({
  attrs: value,
  inclusive: !endingMarks.has(key),
  parseDOM: [...(parseRules[key] ?? []), ...(ownRules[key] ? [ownRules[key]] : [])],
  toDOM: (mark): DOMOutputSpec => [...toDOM(markElements[key](mark.attrs['value'], edition)), 0],
})

const objectSpec = (key: ObjectKey): NodeSpec => ({
  group: 'inline',
  inline: true,
  attrs: { target: {} },
  marks: '',
  leafText: () => inlineObjects[key].placeholder,
  parseDOM: [
    {
      tag: `span.${inlineObjects[key].className.split(' ').at(-1)}`,
      getAttrs: (node) => (node.dataset['target'] ? { target: node.dataset['target'] } : false),
    },
  ],
  toDOM: (node): DOMOutputSpec => {
    const element = objectElement(key, node.attrs['target'])
    return element.inner ? [...toDOM(element), [element.inner]] : toDOM(element)
  },
})

const known = new Map<string, Schema>()

/**
 * What a field may hold. Text and objects stand directly in the document, without blocks, and each object is one
 * character of the text: a position in the editor is the same number as an offset in the field.
 */
export function fieldSchema(field: string, docKind: DocKind, edition: Edition, multiLine = false): Schema {
  const variant = variantOf(field, docKind, edition)
  const name = `${variant} ${edition} ${multiLine}`
  const found = known.get(name)
  if (found) return found
  const { marks, objects } = variants[variant]
  const schema = new Schema({
    nodes: {
      doc: { content: 'inline*', ...(multiLine && { whitespace: 'pre' as const }) },
      text: { group: 'inline' },
      ...Object.fromEntries(objects.map((key) => [key, objectSpec(key)])),
    },
    marks: Object.fromEntries(
      markKeys.filter((key) => marks.includes(key)).map((key) => [key, markSpec(key, edition)]),
    ),
  })
  known.set(name, schema)
  return schema
}
