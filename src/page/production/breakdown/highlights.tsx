import { type Category, taggingById } from '#domain/breakdown'
import { type Document, orderIds, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Subscribe, view } from '#page/core'
import { colorValue } from '#page/kit'

/** Only ids and names of the palette get here, whatever somebody stored. */
const rule = (id: Id, style: string) => `.highlight-${CSS.escape(id)}{${style}}`

/** Kept as long as neither the tagging nor its colour changes, since few of many do. */
const backgrounds = new WeakMap<Paragraph, { color: string; text: string }>()

function background(tagging: Paragraph, color: string): string {
  const known = backgrounds.get(tagging)
  if (known?.color === color) return known.text
  const wash = `color-mix(in srgb, ${colorValue(color, 20)} var(--highlight-strength), transparent)`
  const text = rule(tagging.id, `background:${wash}`)
  backgrounds.set(tagging, { color, text })
  return text
}

/** A browser looks anew at what a changed sheet is about: so many taggings share one. */
const onSheet = 50

function sheets(document: Document, ids: readonly Id[], categories: readonly Category[], openId: Id | undefined) {
  const colors = new Map(categories.flatMap(({ id, disabled, color }) => (disabled ? [] : [[id, color] as const])))
  const colored = ids.flatMap((id) => {
    const tagging = taggingById(document, id)
    const color = tagging && colors.get(tagging.category)
    return tagging && color !== undefined ? [{ id, color, isOpen: tagging.id === openId }] : []
  })
  const rules = colored.map(({ id, color }) => background(document.paragraphs[id]!, color))
  const open = colored.filter(({ isOpen }) => isOpen)
  return [
    open.map(({ id, color }) => rule(id, `box-shadow:0 2px ${colorValue(color, 50)}`)).join(''),
    ...Array.from({ length: Math.ceil(rules.length / onSheet) }, (_, index) =>
      rules.slice(index * onSheet, (index + 1) * onSheet).join(''),
    ),
  ]
}

/** Every tagged word in its category's colour. Most changes of a document have nothing to do with that. */
export function highlightReader() {
  let known: { about: readonly unknown[]; sheets: readonly string[] } | undefined
  return (subscribe: Subscribe): readonly string[] => {
    const document = subscribe('document')
    if (!document) return []
    const categories = subscribe('breakdown-tags')
    const openId = subscribe('open-tagging')?.taggingId
    const ids = orderIds({ document }, ['document', 'production', 'taggings'])
    const about: (Paragraph | readonly Category[] | Id | undefined)[] = [categories, openId]
    for (const id of ids) about.push(document.paragraphs[id])
    if (known?.about.length !== about.length || about.some((each, index) => each !== known!.about[index]))
      known = { about, sheets: sheets(document, ids, categories, openId) }
    return known.sheets
  }
}

/** With high contrast the system takes all washes away. */
const lines = '@media (forced-colors:active){.paragraph-highlight[data-id]{text-decoration:underline double}}'

export const Highlights = view('production/highlights', (_props, { subscribe }) =>
  [lines, ...subscribe('highlight-rules')].map((rules, index) => <style key={index}>{rules}</style>),
)
