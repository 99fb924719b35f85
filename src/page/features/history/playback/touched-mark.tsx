import { view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor/page/paragraph-view'
import './playback.css'

/** Behind the paragraphs that the edit on show changed. */
export const TouchedMark = view<ParagraphPartProps>(
  'editor.components.browse-changes/touched',
  ({ paragraphId }, { subscribe }) =>
    subscribe('playback')?.touched.has(paragraphId) === true && <i className="touched-paragraph" />,
)
