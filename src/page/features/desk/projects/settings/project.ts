import { useViewContext } from '#page/core'
import type { Project } from '#protocol'

/** The project that the dialog is about, as soon as it is there. */
export function useSettingsProject(): Project | undefined {
  const { subscribe } = useViewContext()
  const projectId = subscribe('settings-project-id')
  return projectId === undefined ? undefined : subscribe('project-record', projectId)
}
