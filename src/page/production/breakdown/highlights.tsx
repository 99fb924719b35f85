import { view } from '#page/core'
import { colorValue } from '#page/kit'

/** Only ids and names of the palette get here, whatever somebody stored. */
const rule = (id: string, color: string, isOpen: boolean) =>
  `.highlight-${CSS.escape(id)}{background:${colorValue(color, 20)}${isOpen ? `;box-shadow:0 2px ${colorValue(color, 50)}` : ''}}`

/** Every tagged word in its category's colour. */
export const Highlights = view('production/highlights', (_props, { subscribe }) => {
  const categories = new Map(subscribe('breakdown-tags').map((category) => [category.id, category]))
  const open = subscribe('open-tagging')?.taggingId
  const rules = (subscribe('order-ids', ['document', 'production', 'taggings']) ?? []).flatMap((id) => {
    const tagging = subscribe('tagging-by-id', id)
    const category = tagging && categories.get(tagging.category)
    return category && !category.disabled ? [rule(id, category.color, tagging.id === open)] : []
  })
  return <style>{rules.join('\n')}</style>
})
