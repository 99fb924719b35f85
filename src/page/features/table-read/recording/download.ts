/*
 * Builds the event that saves a recording as an MP3, named after the current script, or Untitled
 * if it has no title.
 */
import { recordingPath } from '#domain/table-read'
import { event, type ViewContext } from '#page/core'

/** Brings a recording to the writer's disk. */
export function downloadEvent({ subscribe, env }: ViewContext, exportId: string) {
  const url = `${env.clientConfig?.filesUrl ?? ''}${recordingPath(exportId)}`
  return event('download-exported-file', {
    url,
    name: subscribe('current-script')?.title || 'Untitled',
    extension: 'mp3',
  })
}
