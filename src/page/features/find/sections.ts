import { mainOrder } from '#domain/document'
import { event } from '#page/core'
import { shownIds } from '#page/editor'
import { stateOf } from './state'
import type { FindSection, FindState } from './types'

/** What lies over the sheet's upper edge while one searches. */
function coveredBy({ options }: FindState, windowHeight: number): number {
  const bar = 48
  const replaceRow = options.replacing ? 40 : 0
  return 8 + (options.listHidden ? bar + replaceRow : windowHeight * 0.4)
}

export const script: FindSection = {
  label: 'Script',
  icon: 'phosphor/file-text',
  order: 10,
  onPages: true,
  parts: (_db, translate) => [{ id: '', title: translate('find.script', 'Script'), orderPath: mainOrder }],
  show: ({ id: paragraphId, offset }, _part, { db, read }) => {
    const isPhone = read('narrow-screen?')
    const covered = isPhone ? 0 : coveredBy(stateOf(db), read('window-size')[1])
    const show = event('scroll-to-text', { paragraphId, offset, covered })
    const { sectionFocus } = db.ui
    if (sectionFocus && !shownIds(db.document?.order ?? [], sectionFocus).includes(paragraphId))
      return [event('focus-beat-section', { next: show })]
    return [...(isPhone ? [event('set-narrow-view', { view: 'document' })] : []), show]
  },
}
