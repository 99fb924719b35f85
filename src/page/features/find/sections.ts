import { mainOrder } from '#domain/document'
import { event } from '#page/core'
import { shownIds } from '#page/editor'
import type { FindSection } from './types'

export const script: FindSection = {
  label: 'Script',
  icon: 'phosphor/file-text',
  order: 10,
  onPages: true,
  parts: (_db, translate) => [{ id: '', title: translate('find.script', 'Script'), orderPath: mainOrder }],
  show: ({ id: paragraphId, offset }, _part, { db, read }) => {
    const show = event('scroll-to-text', { paragraphId, offset })
    const { sectionFocus } = db.ui
    if (sectionFocus && !shownIds(db.document?.order ?? [], sectionFocus).includes(paragraphId))
      return [event('focus-beat-section', { next: show })]
    return [...(read('narrow-screen?') ? [event('set-narrow-view', { view: 'document' })] : []), show]
  },
}
