/*
 * Picks at most one hint for an empty line that isn't deleted. The order of the checks decides: a
 * beat's name wins over the title hint, and the key hint comes last.
 */
import type { Id } from '#domain/ids'
import { view } from '#page/core'

/** What an empty line says about itself: the beat that starts there, or the key that turns it into another element. */
export const LineHint = view<{ paragraphId: Id }>('editor/line-hint', ({ paragraphId }, { subscribe, translate }) => {
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  if (!paragraph || paragraph.del || paragraph.content?.text) return null
  const { kind, beatId } = paragraph
  if (beatId) {
    const beat = subscribe('paragraph-by-id', beatId)
    // Each step uses || so that an empty string falls through as well: a title of mere spaces
    // gives way to the act, then to the translated word.
    const name = beat?.title?.text.trim() || beat?.act || translate('editor.untitled', 'Untitled')
    return <span className="line-hint line-placeholder no-sel">{name}</span>
  }
  if (kind === 'title' && subscribe('order-ids')?.[0] === paragraphId)
    return <span className="line-hint no-sel">{translate('editor.your-title', 'Your title...')}</span>
  const isSwitched = kind === 'action' || kind === 'character'
  if (!isSwitched || subscribe('focused-paragraph-id') !== paragraphId) return null
  // The key hint goes for good once the done flag for this kind is set, and for a while when the
  // element menu is open.
  if (subscribe('done-flag?', ['tab', kind]) || subscribe('element-menu-open?')) return null
  return <span className="line-hint line-key no-sel">{kind === 'action' ? 'Tab →' : '← Tab'}</span>
})
