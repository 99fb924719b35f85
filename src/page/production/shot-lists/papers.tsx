import { sidesOfDay } from '#domain/reports/papers'
import { event, type Registries, type Subscribe, view } from '#page/core'
import { UiSelect } from '#page/kit'
import type { SchedulePaper } from '../reports'

/** Which day is printed; shots also of all days. */
const DayHead = view<{ withAll: boolean }>('production/paper-day', ({ withAll }, context) => {
  const { subscribe, dispatch, translate } = context
  const boardId = subscribe('current-board-id')
  const board = boardId === undefined ? undefined : subscribe('board-index', boardId)
  return (
    <div className="tw:flex tw:shrink-0 tw:items-center tw:px-6 tw:py-3">
      <UiSelect
        className="tw:w-44"
        aria-label={translate('call-sheet.day', 'Day')}
        placeholder={translate('call-sheet.select-day', 'Select day...')}
        value={subscribe('schedule-export')?.dayId ?? (withAll ? '' : undefined)}
        options={[
          ...(withAll ? [{ value: '', label: translate('shots.all-days', 'All Days') }] : []),
          ...(board?.dayIds ?? []).map((id) => ({
            value: id,
            label: translate('schedule.day-of', 'Day %1 of %2', [board!.days[id]!.number, board!.dayIds.length]),
          })),
        ]}
        onChange={(dayId) => dispatch(event('schedule-export-select-day', { dayId: dayId || undefined }))}
      />
    </div>
  )
})

const ShotHead = () => <DayHead withAll />
const SidesHead = () => <DayHead withAll={false} />

const dayName = (subscribe: Subscribe, dayId: string | undefined, otherwise: string): string => {
  const day = dayId === undefined ? undefined : subscribe('day-entry', dayId)
  return day ? `Day ${day.number} of ${day.count}` : otherwise
}

const shots: Pick<SchedulePaper, 'head' | 'choice' | 'label' | 'empty' | 'edit'> = {
  head: ShotHead,
  label: (subscribe, { dayId }) => dayName(subscribe, dayId, 'All Days'),
  choice: (_subscribe, { dayId }) => (dayId === undefined ? {} : { ids: [dayId] }),
  empty: (translate) => translate('shots.empty', 'Empty shot list'),
  edit: ({ dayId }) => event('open-shot-list-dialog', dayId === undefined ? {} : { dayId }),
}

/** What the dialog of all papers has of this room. */
export const schedulePapers: Registries['schedulePapers'] = {
  'shot-list': {
    ...shots,
    order: 36,
    icon: 'phosphor/video-camera',
    name: (translate) => translate('shots.title', 'Shot List'),
    title: 'Shot List',
  },
  storyboard: {
    ...shots,
    order: 37,
    icon: 'phosphor/image-square',
    name: (translate) => translate('shots.storyboard', 'Storyboard'),
    title: 'Storyboard',
  },
  sides: {
    order: 38,
    icon: 'phosphor/file-text',
    name: (translate) => translate('shots.sides', 'Scene Sides'),
    title: 'Scene Sides',
    head: SidesHead,
    label: (subscribe, { dayId }) => dayName(subscribe, dayId, 'Day'),
    choice: (subscribe, { dayId }) => {
      const document = subscribe('document')
      const hasScenes = document && dayId && sidesOfDay(document, dayId, subscribe('schedule-index')).length > 0
      return hasScenes ? { dayId } : undefined
    },
    isMadeLater: true,
    empty: (translate) =>
      translate('shots.sides-hint', 'The pages of the script with the scenes of the day are made for the file.'),
  },
}
