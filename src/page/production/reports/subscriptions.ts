import { storyElementName } from '#domain/document'
import { castRows, locationGroups, sceneRows } from '#domain/reports'
import { defineSubscriptions, stable } from '#page/core'

export const subscriptions = defineSubscriptions({
  'reports-tab': () => ['ui', 'scriptReports', 'tab'],
  'scenes-report': () =>
    stable((subscribe) => {
      const analysis = subscribe('paper-analysis')
      return analysis ? sceneRows(analysis, subscribe('document-format').elements.scene) : []
    }),
  'locations-report': () =>
    stable((subscribe) => {
      const analysis = subscribe('paper-analysis')
      return analysis ? locationGroups(analysis, subscribe('document-format').elements.scene) : []
    }),
  'cast-report': () =>
    stable((subscribe) => {
      const [document, analysis] = [subscribe('document'), subscribe('paper-analysis')]
      return document && analysis ? castRows({ document, analysis }) : []
    }),
  'report-speakers': () =>
    stable((subscribe) =>
      subscribe('story-elements', 'characters').map(({ id, name, color, ofSeries, count }) => {
        const element = id ? subscribe('paragraph-by-id', id) : undefined
        return {
          name: ((element && storyElementName(element)) || name).toUpperCase(),
          lines: count,
          color,
          gender: element?.gender,
          ...(id && { id }),
          ...(ofSeries && { ofSeries }),
        }
      }),
    ),
})
