import { beatOrder, elementOrder } from '#domain/outline'
import type { FindSection } from '../find'
import { isOnBoard } from './view'

export const findSection: FindSection = {
  label: 'Beats',
  icon: 'phosphor/kanban',
  order: 20,
  parts: ({ appId }, translate) => [
    { id: '', title: translate('find.beats', 'Beats'), orderPath: beatOrder },
    ...(appId === 'quorvel'
      ? []
      : [
          {
            id: 'storylines',
            title: translate('elements.storylines', 'Storylines'),
            orderPath: elementOrder('storylines'),
          },
          {
            id: 'characters',
            title: translate('elements.characters', 'Characters'),
            orderPath: elementOrder('characters'),
          },
          {
            id: 'locations',
            title: translate('elements.locations', 'Locations'),
            orderPath: elementOrder('locations'),
          },
        ]),
  ],
  show: ({ id }, part, { read }) => {
    if (part.id !== '') return [['open-story-element', { elementId: id }]]
    return isOnBoard(read('workspace-view')) ? [['go-to-beat', { beatId: id }]] : [['open-beat-panel', { beatId: id }]]
  },
}
