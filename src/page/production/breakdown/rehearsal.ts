import { newId } from '#domain/ids'
import { event, type System, whenQuiet } from '#page/core'

/** By then the browser has made faster code of it. */
const enough = 12

/** Whoever opens breakdown mode marks something soon, and the first mark shall come as fast as the tenth. */
export function rehearseTagging(system: System, times = enough): void {
  whenQuiet(() => {
    const { document } = system.db
    const paragraphId = document?.order.find((id) => document.paragraphs[id]?.content?.text)
    const [category] = system.read('offered-breakdown-tags')
    if (!paragraphId || !category || !system.read('breakdown-mode?')) return
    const words = { paragraphId, field: 'content', start: 0, end: 1, text: newId() }
    system.rehearse(event('tag-selection', { words, categoryId: category.id }))
    if (times > 1) rehearseTagging(system, times - 1)
  })
}
