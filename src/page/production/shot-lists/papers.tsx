/*
 * Describes three schedule papers for the dialog that prints them: shot list, storyboard and scene
 * sides. The first two share one set of functions and accept a single day or the whole schedule.
 * Sides need a day with scenes to show, and their sheets come from a subscription that fetches
 * pages by scene and language.
 */
import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { sidesOfDay } from '#domain/reports/papers'
import { event, type Registries, type Subscribe, view } from '#page/core'
import { nameOfDay, PaperDay, paperLanguage, type SchedulePaper } from '../reports'

const Head = ({ children }: { children: ReactNode }) => (
  <div className="tw:flex tw:shrink-0 tw:items-center tw:px-6 tw:py-3">{children}</div>
)

/**
 * Passing a label for all days lets one choose the whole schedule, which the head for sides leaves
 * out.
 */
const ShotHead = view('production/shot-paper-head', (_props, { translate }) => (
  <Head>
    <PaperDay all={translate('shots.all-days', 'All Days')} />
  </Head>
))

const SidesHead = () => (
  <Head>
    <PaperDay />
  </Head>
)

/**
 * An empty list stands for no document, no day, or a day without scenes to print; the callers
 * below treat these alike.
 */
const scenesOf = (subscribe: Subscribe, dayId: Id | undefined) => {
  const document = subscribe('document')
  return document && dayId ? sidesOfDay(document, dayId, paperLanguage(subscribe), subscribe('schedule-index')) : []
}

/**
 * Spread into both the shot list and the storyboard, so a change here reaches the two of them.
 */
const shots: Pick<SchedulePaper, 'head' | 'choice' | 'label' | 'empty' | 'edit'> = {
  head: ShotHead,
  label: (subscribe, chosen) => nameOfDay(subscribe, chosen) ?? paperLanguage(subscribe).say('All Days'),
  // An empty choice means the whole schedule and is still a valid one, unlike the undefined that
  // sides return when there is nothing to print.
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
    isOfDay: true,
    icon: 'phosphor/file-text',
    name: (translate) => translate('shots.sides', 'Scene Sides'),
    title: 'Scene Sides',
    head: SidesHead,
    label: (subscribe, chosen) => nameOfDay(subscribe, chosen) ?? paperLanguage(subscribe).say('Day'),
    // Undefined here says that nothing can be printed, either for want of a day or because the day
    // has no scenes.
    choice: (subscribe, { dayId }) => (scenesOf(subscribe, dayId).length > 0 ? { dayId } : undefined),
    sheetsElsewhere: (subscribe, { dayId }) => {
      const scenes = scenesOf(subscribe, dayId)
      const { id: language } = paperLanguage(subscribe)
      // The failure is asked for with the same scenes and language as the pages below, since
      // together they identify the request.
      const isRefused = subscribe('fetch-state', 'scene-pages', scenes, language)?.failed
      // An empty list is a final answer, given for no scenes or a failed fetch. While pages have
      // not arrived the result is undefined, which keeps waiting apart from having none.
      return scenes.length === 0 || isRefused ? [] : subscribe('scene-pages', scenes, language)?.sheets
    },
    empty: (translate) => translate('shots.no-sides', 'Choose a day on which scenes of a script are shot.'),
  },
}
