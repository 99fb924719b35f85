import { roleAtLeast } from '#domain/roles'
import { defineEffects, defineFeature, defineSubscriptions } from '#page/core'
import { defaultOptions, events } from './export'
import type { ExportOptions } from './types'
import { ExportDialog } from './views/export-dialog'

export type { ExportFormat, ExportOptions } from './types'

/** How scripts leave as files. */
export const exchange = defineFeature({
  name: 'exchange',
  events,
  subscriptions: defineSubscriptions({
    'export-options': () => (subscribe) => ({
      ...defaultOptions,
      ...(subscribe('ui-value', 'export-options') as ExportOptions | undefined),
    }),
    'exporting?': () => ['ui', 'exporting'],
    'export-restricted?': () => (subscribe) => {
      const projectId = subscribe('current-project-id')
      const project = projectId === undefined ? undefined : subscribe('project-by-id', projectId)
      const rule = project?.settings?.exportSettings.exportPermission
      return rule === 'all' || (rule === 'non-admin' && !roleAtLeast(project?.role, 'admin'))
    },
  }),
  modals: { export: ExportDialog },
  effects: defineEffects({
    saveFile: (_system, { name, content, type }) => {
      const url = URL.createObjectURL(new Blob([content], { type }))
      const link = Object.assign(document.createElement('a'), { href: url, download: name })
      link.click()
      setTimeout(() => URL.revokeObjectURL(url), 60_000)
    },
  }),
})
