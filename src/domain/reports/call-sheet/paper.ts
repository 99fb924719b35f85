import { settingsOf, wholeSettings } from '#domain/schedule'
import type { Section } from '../pages'
import { boardOf, type PaperChoice, type PaperSource } from '../paper-source'
import { callSheetDay, type DaySource, scriptOf } from './day'
import { defaultLayouts } from './default-layout'
import { drawSheet, type Filling } from './draw-sheet'
import { readLayout } from './layout'

/** What a composed page says about a day; without one, what holds for all of them. */
export function fillingOf(source: DaySource, { boardId, dayId }: Pick<PaperChoice, 'boardId' | 'dayId'>): Filling {
  const { document, projectName, language } = source
  const day = dayId === undefined ? undefined : callSheetDay(source, dayId)
  return {
    language,
    day,
    script: scriptOf(source, boardId).script,
    project: projectName,
    startDate: settingsOf(document, boardOf(source, { boardId })?.board).startDate,
    unitSystem: wholeSettings(document).unitSystem,
  }
}

/** The call sheet of a day, on the page that was composed for it. */
export function callSheetPaper(source: PaperSource, choice: PaperChoice): Section[] {
  const layout = choice.layout === undefined ? defaultLayouts[source.language.id] : readLayout(choice.layout)
  return layout ? drawSheet(layout, { ...fillingOf(source, choice), generatedAt: source.generatedAt }).sections : []
}
