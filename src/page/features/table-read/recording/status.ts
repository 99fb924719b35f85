import type { ExportStatus } from '#protocol'
import type { ExportJob, LocalJob, TableReadExports } from './types'

const isFinal = (state: ExportJob['state']): boolean => state === 'ready' || state === 'failed'

/**
 * Whether a message of the server says more than what is known. Messages may come in any order; one about the job that
 * this page began is always new.
 */
export function isNews(known: ExportStatus | undefined, next: ExportStatus, job: LocalJob | undefined): boolean {
  if (!known || next.counter > known.counter || (job && job.token === next.token)) return true
  if (next.counter < known.counter) return false
  return (!isFinal(known.state) || known.state === next.state) && next.progress >= known.progress
}

/** What the page does itself comes before what the server said last. */
export function jobOf({ jobs = {}, statuses = {} }: TableReadExports, draftId: string): ExportJob | undefined {
  const [local, status] = [jobs[draftId], statuses[draftId]]
  if (local) return { state: local.state, token: local.token, message: local.message, isActive: !isFinal(local.state) }
  return status && { ...status, isActive: !isFinal(status.state) }
}
