import type { Attributes, Edition } from '#domain/document'
import { linkTarget, paletteColor } from '#domain/document'

/** The element that draws a mark or an inline object, on the static page and in a field alike. */
export interface MarkElement {
  tag: 'strong' | 'em' | 'u' | 's' | 'a' | 'span'
  className: string
  style?: Readonly<Record<string, string>>
  attributes?: Readonly<Record<string, string>>
  /** An empty element within it, which looks otherwise. */
  inner?: 'em'
}

/** What a value may add to a class: it comes from collaborators, and a blank in it would bring any class in. */
const classPart = (value: unknown) => String(value).replace(/[^\w-]/g, '')

const fragment = (tag: MarkElement['tag'], className = ''): MarkElement => ({
  tag,
  className: `paragraph-fragment${className && ` ${className}`}`,
})

const targeted = (className: string, target: unknown): MarkElement => ({
  tag: 'span',
  className,
  attributes: { 'data-target': String(target) },
})

function highlight(color: unknown, edition?: Edition): MarkElement {
  const background = paletteColor(String(color), 20, edition)
  return {
    ...fragment('span', `paragraph-highlight${color && !background ? ` highlight-${classPart(color)}` : ''}`),
    attributes: { 'data-color': String(color) },
    // Laid on with the theme's strength, so that text keeps its contrast at night.
    ...(background && { style: { '--highlight': background } }),
  }
}

function textColor(color: unknown, edition?: Edition): MarkElement {
  const value = paletteColor(String(color), 70, edition)
  return {
    ...fragment('span', 'paragraph-text-color'),
    attributes: { 'data-color': String(color) },
    ...(value && { style: { '--paragraph-text-color': value } }),
  }
}

/** Links that may not be opened stay readable as plain text. */
function link(target: unknown): MarkElement {
  const href = linkTarget(String(target))
  return href
    ? { ...fragment('a', 'u'), attributes: { href, target: '_blank', rel: 'noopener noreferrer' } }
    : fragment('span')
}

/** Attribute of the text → its element, the outermost first. */
export const markElements = {
  link,
  'paragraph-link': (target) => targeted('paragraph-fragment paragraph-link', target),
  highlight,
  'production-tagging': (id) => ({
    ...fragment('span', `paragraph-highlight highlight-${classPart(id)}`),
    attributes: { 'data-id': String(id) },
  }),
  'fact-id': (id) => ({ ...fragment('span', `fact-${classPart(id)}`), attributes: { 'data-id': String(id) } }),
  'text-color': textColor,
  b: () => fragment('strong'),
  i: () => fragment('em'),
  u: () => fragment('u'),
  s: () => fragment('s'),
  'upper-case': () => fragment('span', 'upper-case-true'),
} satisfies Partial<Record<keyof Attributes, (value: unknown, edition?: Edition) => MarkElement>>

export type MarkKey = keyof typeof markElements
export const markKeys = Object.keys(markElements) as MarkKey[]

interface InlineObject extends Pick<MarkElement, 'className' | 'inner'> {
  placeholder: string
}

/** Objects within the text: each stands for one character of it. In a range with several, the first one counts. */
export const inlineObjects = {
  mention: { placeholder: ' ', className: 'mention' },
  tag: { placeholder: ' ', className: 'tag' },
  footnote: { placeholder: '*', className: 'paragraph-fragment footnote' },
  'container-ref': { placeholder: '#', className: 'container-ref' },
  citation: { placeholder: '*', className: 'paragraph-fragment cited', inner: 'em' },
} as const satisfies Partial<Record<keyof Attributes, InlineObject>>

export type ObjectKey = keyof typeof inlineObjects
export const objectKeys = Object.keys(inlineObjects) as ObjectKey[]

export function objectElement(key: ObjectKey, target: unknown): MarkElement {
  const { className, inner }: InlineObject = inlineObjects[key]
  return { ...targeted(className, target), ...(inner && { inner }) }
}

export const objectKeyOf = (attrs: Attributes): ObjectKey | undefined => objectKeys.find((key) => attrs[key])
