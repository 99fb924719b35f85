import { type Category, taggingById } from '#domain/breakdown'
import { type Document, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { colorValue } from '#page/kit'

/** Only ids and names of the palette get here, whatever somebody stored. */
const rule = (id: Id, color: string, isOpen: boolean) =>
  `.highlight-${CSS.escape(id)}{background:${colorValue(color, 20)}${isOpen ? `;box-shadow:0 2px ${colorValue(color, 50)}` : ''}}`

/** Every tagged word in its category's colour. It is the same text as long as nobody tags or merges something. */
export function highlightRules(document: Document, categories: readonly Category[], openId: Id | undefined): string {
  const shown = new Map(categories.filter(({ disabled }) => !disabled).map((category) => [category.id, category.color]))
  const rules = orderIds({ document }, ['document', 'production', 'taggings']).flatMap((id) => {
    const tagging = taggingById(document, id)
    const color = tagging && shown.get(tagging.category)
    return color === undefined ? [] : [rule(id, color, tagging?.id === openId)]
  })
  return rules.join('\n')
}

export const Highlights = view('production/highlights', (_props, { subscribe }) => (
  <style>{subscribe('highlight-rules')}</style>
))
