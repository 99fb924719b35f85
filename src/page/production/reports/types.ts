import type { Id } from '#domain/ids'
import type { CastRow, LocationScene, SceneRow, ScriptReport, Speaker } from '#domain/reports'

export type ReportKind = 'scenes' | 'locations' | 'cast'
export type ReportsTab = ReportKind | 'characters'

/** Somebody on the page of who speaks. */
export interface ReportSpeaker extends Speaker {
  /** Absent for those that only the script names. */
  id?: Id
  color?: string
  /** The series tells about them, not this script. */
  ofSeries?: true
}

declare module '#page/core' {
  interface Modals {
    reports: undefined
  }
  interface UiState {
    scriptReports?: { tab: ReportsTab }
  }
  interface UiValues {
    /** Left out of the comparison; an empty text stands for those of whom nobody has said. */
    'hidden-genders': ReadonlySet<string>
  }
  interface Subscriptions {
    'reports-tab': () => ReportsTab | undefined
    'series-scripts': (projectId: Id) => { scripts: readonly (ScriptReport & { title: string })[] } | undefined
    /** Of all its scripts together, where the open document tells a whole series; nothing until the server has answered. */
    'series-report': () => ScriptReport | undefined
    'scenes-report': () => readonly SceneRow[]
    'locations-report': () => readonly LocationScene[]
    'cast-report': () => readonly CastRow[]
    'report-speakers': () => readonly ReportSpeaker[]
  }
  interface Events {
    /** What the open script holds, counted. `open: false` closes it. */
    'open-script-reports': { open?: boolean; tab?: ReportsTab }
    /** Saves the table that is shown, for spreadsheets. */
    'export-script-report': { kind: ReportKind }
  }
}
