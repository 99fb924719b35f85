import { beatOrder } from '#domain/outline'
import type { FindSection } from '../find'
import { isOnBoard } from './view'

export const findSection: FindSection = {
  label: 'Beats',
  icon: 'phosphor/kanban',
  order: 20,
  parts: (_db, translate) => [{ id: '', title: translate('find.beats', 'Beats'), orderPath: beatOrder }],
  show: ({ id: beatId }, _part, { read }) =>
    isOnBoard(read('workspace-view')) ? [['go-to-beat', { beatId }]] : [['open-beat-panel', { beatId }]],
}
