/*
 * Supplies the rows of the script reports. Each report takes them either from the analysis of the
 * open script or, in a series, from one report computed over all its scripts. The list of speakers
 * then builds on the cast report and joins it with the story's characters.
 */
import { storyElementName } from '#domain/document'
import type { DocumentAnalysis } from '#domain/layout'
import { namesOfElement } from '#domain/outline'
import {
  castRows,
  locationScenes,
  type NumberFormat,
  type ScriptReport,
  sceneRows,
  seriesReport,
} from '#domain/reports'
import { at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import { remoteQuery } from '#protocol'

/** One of the reports: of the open script as it is now, or of all scripts of a series. */
const reportOf = <K extends keyof ScriptReport>(
  kind: K,
  rowsOf: (analysis: DocumentAnalysis, format: NumberFormat | undefined, subscribe: Subscribe) => ScriptReport[K],
) =>
  stable((subscribe: Subscribe): ScriptReport[K] | readonly never[] => {
    // In a series the analysis isn't asked for. Until the series report is there, the rows are an
    // empty list, so tables needn't handle undefined.
    if (subscribe('series-bible?')) return subscribe('series-report')?.[kind] ?? []
    const analysis = subscribe('paper-analysis')
    return analysis ? rowsOf(analysis, subscribe('document-format').elements.scene, subscribe) : []
  })

export const subscriptions = defineSubscriptions({
  'reports-tab': () => at('ui', 'scriptReports', 'tab'),
  'series-scripts': (projectId) => remoteQuery('project-report-data', { projectId }),
  'series-report': () => {
    // Kept between runs of the inner function: the report is computed again only if `scripts` is
    // another array than last time, compared by identity.
    let known: { scripts: Parameters<typeof seriesReport>[0]; report: ScriptReport } | undefined
    return (subscribe) => {
      const projectId = subscribe('current-project-id')
      const scripts = projectId ? subscribe('series-scripts', projectId)?.scripts : []
      if (scripts && known?.scripts !== scripts) known = { scripts, report: seriesReport(scripts) }
      // While the query has no answer this is undefined, even if an earlier report is still kept.
      return scripts && known?.report
    }
  },
  'scenes-report': () => reportOf('scenes', sceneRows),
  'locations-report': () => reportOf('locations', locationScenes),
  'cast-report': () =>
    reportOf('cast', (analysis, _format, subscribe) => castRows({ document: subscribe('document')!, analysis })),
  'report-speakers': () =>
    stable((subscribe) => {
      // Rows of the series by name, empty for a single script. Entries are taken out below as
      // characters claim them, so the order of the steps matters.
      const inSeries = new Map(subscribe('series-bible?') ? subscribe('cast-report').map((row) => [row.name, row]) : [])
      // A phone breaks the text into other lines; those of the paper count.
      const { characters = {} } = subscribe('paper-analysis') ?? {}
      const told = subscribe('story-elements', 'characters').map(({ id, name, color, ofSeries }) => {
        const element = id ? subscribe('story-element', id) : undefined
        const shown = ((element && storyElementName(element)) || name).toUpperCase()
        // A character may speak under several names. The set keeps a name from being counted
        // twice: with 4 lines as "ines" and 2 as "mrs ines", `own` is 6; a series row INES with 10
        // lines makes it 16.
        const names = new Set(element ? namesOfElement(element) : []).add(name.toLowerCase())
        const own = [...names].reduce((sum, each) => sum + (characters[each]?.lines ?? 0), 0)
        const lines = own + (inSeries.get(shown)?.lines ?? 0)
        // Without this the same character would be listed again at the end, from the series row.
        inSeries.delete(shown)
        return { name: shown, lines, color, gender: element?.gender, ...(id && { id }), ...(ofSeries && { ofSeries }) }
      })
      return [...told, ...inSeries.values()]
    }),
})
