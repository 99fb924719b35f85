import { view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import './playback.css'

/** Behind the paragraphs that the edit on show changed. */
export const TouchedMark = view<ParagraphPartProps>(
  'history/touched-mark',
  ({ paragraphId }, { subscribe }) =>
    subscribe('playback')?.touched.has(paragraphId) === true && <i className="touched-paragraph" />,
)
