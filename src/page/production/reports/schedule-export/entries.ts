import { boardName, filterText, type PaperChoice, relatedText, reportedIds } from '#domain/reports/papers'
import { entityById, type SavedViewKind } from '#domain/schedule'
import type { Registries, Subscribe } from '#page/core'
import { CategoryHead, ReportHead } from './heads'
import { resourcesInSight, stripsInSight } from './in-sight'
import { paperLanguage } from './language'
import type { ScheduleExport } from './types'

/** What a report is about, as it was chosen. */
function reported(
  subscribe: Subscribe,
  chosen: ScheduleExport,
): Pick<PaperChoice, 'ids' | 'categoryId' | 'filter'> | undefined {
  const source = subscribe('paper-source')
  const boardId = subscribe('current-board-id')
  if (!source || boardId === undefined) return undefined
  const { kind, categoryId, resourceId, scopeIds, relatedIds } = chosen
  const scope = {
    categoryId,
    resourceId,
    scopeIds: new Set(Object.keys(scopeIds)),
    relatedIds: new Set(Object.keys(relatedIds)),
  }
  const filter = relatedText(source, boardId, Object.keys(relatedIds))
  return { ids: reportedIds(source, boardId, kind, scope), categoryId, filter }
}

const nameOfBoard = (subscribe: Subscribe): string | undefined => {
  const document = subscribe('document')
  const board = document && entityById(document, 'schedule/board', subscribe('current-board-id'))
  return board && boardName(board, paperLanguage(subscribe))
}

const nameOfCategory = (subscribe: Subscribe, { categoryId }: ScheduleExport): string =>
  subscribe('paper-source')?.categories.find(({ id }) => id === categoryId)?.label ??
  paperLanguage(subscribe).say('All categories')

function hiddenIn(subscribe: Subscribe, kind: SavedViewKind): string | undefined {
  const source = subscribe('paper-source')
  return source && filterText(source, subscribe('view-filters', kind))
}

const report = { head: ReportHead, choice: reported }

/** The papers that this room makes; others add theirs. */
export const schedulePapers: Registries['schedulePapers'] = {
  board: {
    order: 10,
    icon: 'phosphor/rows',
    name: (translate) => translate('papers.board', 'Strip Board'),
    title: 'Strip Board',
    label: nameOfBoard,
    empty: (translate) => translate('papers.no-days', 'No days yet'),
    choice: (subscribe) => {
      const { hidePauses, hideColors } = subscribe('view-settings', 'board')
      return {
        ids: stripsInSight(subscribe),
        filter: hiddenIn(subscribe, 'board'),
        view: { hidePauses, hideColors, columns: subscribe('strip-columns', 'board') },
      }
    },
  },
  dood: {
    order: 20,
    icon: 'phosphor/grid-nine',
    name: (translate) => translate('papers.day-out-of-days', 'Day Out of Days'),
    title: 'Day Out of Days',
    label: nameOfCategory,
    head: CategoryHead,
    empty: (translate) => translate('papers.no-dated-days', 'No dated schedule days or resources in this category.'),
    choice: (subscribe, { categoryId }) => {
      const { resourceSort } = subscribe('view-settings', 'dood')
      return {
        categoryId,
        ids: resourcesInSight(subscribe),
        filter: hiddenIn(subscribe, 'dood'),
        view: { resourceSort },
      }
    },
  },
  'day-report': {
    order: 40,
    icon: 'phosphor/calendar',
    name: (translate) => translate('papers.day-reports', 'Day Reports'),
    title: 'Day Reports',
    empty: (translate) => translate('papers.no-days-match', 'No days match this selection.'),
    ...report,
  },
  'strip-report': {
    order: 50,
    icon: 'phosphor/file-text',
    name: (translate) => translate('papers.strip-reports', 'Strip Reports'),
    title: 'Strip Reports',
    empty: (translate) => translate('papers.no-strips-match', 'No strips match this selection.'),
    ...report,
  },
  resources: {
    order: 60,
    icon: 'phosphor/users',
    name: (translate) => translate('papers.resources', 'Resources'),
    title: 'Resources',
    label: (subscribe, chosen) =>
      chosen.resourceId === undefined
        ? nameOfCategory(subscribe, chosen)
        : subscribe('resource-name', chosen.resourceId),
    empty: (translate) => translate('papers.no-resources-match', 'No resources match this selection.'),
    ...report,
  },
}
